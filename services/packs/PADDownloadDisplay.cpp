/*
 * Turns the state of the delivery manager into text, a slider and two windows. The display redraws
 * everything from the manager at each StateChanged and keeps no progress of its own. The windows
 * work differently: they take their text from the context they are opened with, and send the
 * player's answer back through the actions in it. The manager thus decides when a window appears
 * and what an answer does.
 */
#include "services/packs/PADDownloadDisplay.h"

#include "engine/types/Type.h"
#include "framework/ui/view/OptionalWidgets.h"

namespace Orvo::FetchableAssets {

using View::SetText;

void PADDownloadDisplay::OnCreate() {
    if (_perPackToggle) {
        // The list of packs starts out hidden, whatever the toggle was set to before. No event is
        // sent for this, so the visibility is applied by hand below.
        _perPackToggle->SetOnWithoutNotify(false);
        _perPackToggle->ValueChanged.AddListener({this, &PADDownloadDisplay::ApplyPerPackVisibility});
    }
    ApplyPerPackVisibility();
    // The manager may not be registered yet when this component is created, so the connection is
    // made once it is.
    Core::AGame::WhenService<PlayAssetDeliveryManager>().Then({this, &PADDownloadDisplay::HandleManagerFound});
}

void PADDownloadDisplay::HandleManagerFound(PlayAssetDeliveryManager& manager) {
    manager.StateChanged.AddListener({this, &PADDownloadDisplay::RefreshAll});
    // Draws the current state at once, because a download may have begun or ended before the
    // listener was added.
    RefreshAll(manager);
}

void PADDownloadDisplay::RefreshAll(PlayAssetDeliveryManager& manager) {
    if (_visibleWhileActiveRoot) _visibleWhileActiveRoot->SetActive(manager.IsActive());
    if (_progressSlider) _progressSlider->SetNormalizedValue(manager.NormalizedProgress());
    SetText(_progressLabel, ProgressText(manager));
    std::string lines;
    for (const PADPackProgress& pack : manager.Packs()) {
        // The line break goes before each line except the first, so the text neither starts nor
        // ends with an empty line.
        lines += fmt::format("{}{}  {}  {} / {}", lines.empty() ? "" : "\n", pack.Name, Engine::EnumText(pack.Status),
                             FormatBytes(pack.DownloadedBytes), FormatBytes(pack.SizeBytes));
    }
    SetText(_perPackLabel, std::move(lines));
    // Has to follow SetText, because the visibility depends on whether the label has text now.
    ApplyPerPackVisibility();
}

std::string PADDownloadDisplay::ProgressText(const PlayAssetDeliveryManager& manager) {
    // Waiting for Wi-Fi takes precedence over the progress text, even if other packs are still
    // being downloaded.
    if (manager.HasWaitingForWifi()) {
        auto waiting = std::ranges::count(manager.Packs(), AssetPackStatus::WaitingForWifi, &PADPackProgress::Status);
        return _waitingFormat.WithLocalizedParameters({{"COUNT", std::to_string(waiting)}, {"SIZE", FormatBytes(manager.BytesRemaining())}});
    }
    // The percentage is rounded to the nearest whole number: 0.456 becomes 46, and 0.996 already
    // shows as 100 although bytes remain.
    return _progressFormat.WithLocalizedParameters({{"DOWNLOADED", FormatBytes(manager.BytesDownloaded())},
                                                    {"TOTAL", FormatBytes(manager.TotalBytesToDownload())},
                                                    {"REMAINING", FormatBytes(manager.BytesRemaining())},
                                                    {"PERCENT", std::to_string(std::lround(manager.NormalizedProgress() * 100))}});
}

void PADDownloadDisplay::ApplyPerPackVisibility() {
    if (!_perPackLabel) return;
    // The toggle must exist and be on for the label to show. With _hidePerPackWhenEmpty, the label
    // must also have text, so an empty list leaves no gap when the toggle is on.
    bool isHidden = _hidePerPackWhenEmpty && _perPackLabel->GetText().empty();
    _perPackLabel->GetObject().SetActive(_perPackToggle && _perPackToggle->IsOn() && !isHidden);
}

void PADWaitingForWifiWindowController::OnCreate() {
    WindowController::OnCreate();
    if (_useMobileDataButton) _useMobileDataButton->Clicked.AddListener({this, &PADWaitingForWifiWindowController::OnUseMobileData});
    if (_waitForWifiButton) _waitForWifiButton->Clicked.AddListener({this, &PADWaitingForWifiWindowController::OnWait});
}

void PADWaitingForWifiWindowController::PrepareToOpenWindow(const PADWaitingForWifiContext& context) {
    // The count and size are those of the moment when the window was opened; they don't follow the
    // download afterwards.
    SetText(_messageText, _messageFormat.WithLocalizedParameters(
                              {{"COUNT", std::to_string(context.PacksWaiting.size())}, {"SIZE", FormatBytes(context.BytesPending)}}));
}

void PADWaitingForWifiWindowController::OnUseMobileData() {
    // The answer is passed on while the window is still open with its context, and only then is
    // the window closed.
    CurrentContext().RequestMobileData();
    CloseWindow();
}

void PADConnectionErrorWindowController::OnCreate() {
    WindowController::OnCreate();
    if (_retryButton) _retryButton->Clicked.AddListener({this, &PADConnectionErrorWindowController::OnRetry});
    if (_closeButton) _closeButton->Clicked.AddListener({this, &PADConnectionErrorWindowController::OnClose});
}

void PADConnectionErrorWindowController::PrepareToOpenWindow(const PADConnectionErrorContext& context) {
    SetText(_messageText, _message);
    // A dash takes the place of the names if none are given. Two failed packs "a" and "b" become
    // "a, b". The line with the error is only added if there is a message, so the details can be a
    // single line.
    std::string packs = context.FailedPacks.empty() ? "—" : fmt::format("{}", fmt::join(context.FailedPacks, ", "));
    std::string details = Localization::EngineLocalizedString("WaitingForWifi", "Packs").WithLocalizedParameter("PACKS", packs);
    if (!context.ErrorMessage.empty())
        details += "\n" + Localization::EngineLocalizedString("WaitingForWifi", "Error").WithLocalizedParameter("ERROR", context.ErrorMessage);
    SetText(_detailsText, std::move(details));
}

void PADConnectionErrorWindowController::OnRetry() {
    CurrentContext().RetryNow();
    // If the window stays open, the player can press the button again, and each press makes a new
    // request.
    if (_closeOnRetry) CloseWindow();
}

void PADDownloadDisplay::Describe(Engine::TypeBuilder<PADDownloadDisplay>& type) {
    using Self = PADDownloadDisplay;
    type.Fields<&Self::_visibleWhileActiveRoot, &Self::_progressSlider, &Self::_progressLabel, &Self::_perPackLabel, &Self::_perPackToggle,
                &Self::_hidePerPackWhenEmpty>();
    // These names must match the parameters that ProgressText passes, as must those of
    // _waitingFormat below.
    type.Field<&Self::_progressFormat>().Placeholders({"DOWNLOADED", "TOTAL", "REMAINING", "PERCENT"});
    type.Field<&Self::_waitingFormat>().Placeholders({"COUNT", "SIZE"});
}
void PADWaitingForWifiWindowController::Describe(Engine::TypeBuilder<PADWaitingForWifiWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Fields<&PADWaitingForWifiWindowController::_messageText, &PADWaitingForWifiWindowController::_useMobileDataButton,
                &PADWaitingForWifiWindowController::_waitForWifiButton>();
    type.Field<&PADWaitingForWifiWindowController::_messageFormat>().Placeholders({"COUNT", "SIZE"});
}
void PADConnectionErrorWindowController::Describe(Engine::TypeBuilder<PADConnectionErrorWindowController>& type) {
    using Self = PADConnectionErrorWindowController;
    type.Base<BaseWindowController>();
    type.Fields<&Self::_messageText, &Self::_detailsText, &Self::_message, &Self::_retryButton, &Self::_closeButton, &Self::_closeOnRetry>();
}

}  // namespace Orvo::FetchableAssets
