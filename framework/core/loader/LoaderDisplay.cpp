/*
 * Mirrors the state of the loader controller on screen. OnCreate connects the signals and takes a
 * list of the items, and OnFrame then polls the progress and, at a slower pace, rebuilds the
 * report. A failure arrives as a signal instead: ShowFailure stores its reason, which also becomes
 * the first line of the report, and Retry clears it before it hands control back to the
 * controller. Optional widgets are tested before each use, so a display can leave them out.
 */
#include "engine/Time.h"
#include "engine/content/Content.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "framework/core/loader/BaseLoaderController.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/text/FormatHelper.h"

namespace Orvo::Loader {

// Removes the exception's class name, because the display has only room for one sentence.
static std::string WithoutClass(const std::string& reason) {
    // Cuts after the first ": " only, so "LoadError: item: no data" becomes "item: no data". A
    // reason without this separator stays whole.
    std::size_t end = reason.find(": ");
    return end == std::string::npos ? reason : reason.substr(end + 2);
}

// Shows the progress of the boot, and optionally a report with one line per item. If the boot fails, shows a localized message and a button
// to retry. Developers see the error itself. Only the controller and the progress bar are required.
class LoaderDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LoaderDisplay>& type) {
        using Self = LoaderDisplay;
        type.Field<&Self::_loaderController>().Needed();
        type.Field<&Self::_progressSlider>().Needed();
        type.Fields<&Self::_loadPercentageText, &Self::_loadReportRoot, &Self::_loadReportTextArea, &Self::_loadReportToggle, &Self::_failureRoot,
                    &Self::_failureText, &Self::_trouble, &Self::_deviceFull, &Self::_retryButton>();
    }

    void OnToggleValueChanged(bool state) {
        if (_loadReportRoot) _loadReportRoot->SetActive(state);
    }

protected:
    void OnCreate() override {
        _progressSlider->SetRange(0, 1);
        // With a range from 0 to 1, whole numbers would leave the bar only empty or full.
        _progressSlider->SetWholeNumbers(false);
        if (_loadReportToggle) {
            _loadReportToggle->ValueChanged.AddListener({this, &LoaderDisplay::OnToggleValueChanged});
            _loadReportToggle->SetOn(false);
        }
        // Called directly as well, so that the report starts hidden even if there is no toggle to
        // send the change.
        OnToggleValueChanged(false);
        if (_failureRoot) _failureRoot->SetActive(false);
        if (_retryButton) {
            _loaderController->LoadFailedSignal().AddListener({this, &LoaderDisplay::ShowFailure});
            _retryButton->Clicked.AddListener({this, &LoaderDisplay::Retry});
        }
        const LoadSetupDefinition* setup = _loaderController->Setup();
        if (!setup) return;  // the controller reports the missing setup
        // The list is taken once, so dependencies that are added during the boot don't reorder the
        // report.
        for (ALoadItemDefinition* item : setup->GetValidLoadItemsSorted()) _loadItems.emplace_back(item);
    }

    void OnFrame() override {
        if (!_loaderController) return;
        float progress = std::clamp(_loaderController->GetLoadingProgress(), 0.0f, 1.0f);
        _progressSlider->SetValue(progress);
        // Rounds to the nearest whole percent: 0.456 is shown as 46.
        if (_loadPercentageText) _loadPercentageText->SetText(Utils::FormatHelper::FormatPercent(std::lrint(progress * 100)));
        RefreshReport();
    }

private:
    static constexpr double REPORT_REFRESH_INTERVAL = 0.25;

    void RefreshReport() {
        // Without a toggle the text is still refreshed. While the toggle is off, the method
        // returns before it touches the timer, so the report isn't held back by more than the rest
        // of one interval when it is switched on.
        if (!_loadReportTextArea || (_loadReportToggle && !_loadReportToggle->IsOn())) return;
        // Uses unscaled time, so that the report keeps its pace if the game slows or pauses its
        // clock. After a refresh at 10.0 the next one comes at 10.25 or in the first frame after
        // it.
        if (Engine::Time::UnscaledNow() < _nextReportRefreshAt) return;
        _nextReportRefreshAt = Engine::Time::UnscaledNow() + REPORT_REFRESH_INTERVAL;
        std::vector<std::string> lines;
        if (!_failure.empty()) lines.push_back(_failure);
        for (const auto& item : _loadItems) {
            if (item) lines.push_back(item->GetLoadingDetail());
        }
        _loadReportTextArea->SetText(fmt::format("{}", fmt::join(lines, "\n")));
    }

    void ShowFailure(const LoadFailure& failure) {
        _failure = failure.Reason;
        // If the content is an unpacked folder, this is a developer's machine, so the error itself is shown.
        bool isForDevelopers = !failure.IsDeviceFull && std::filesystem::is_directory(Engine::Content::Root());
        const Localization::EngineLocalizedString& message = failure.IsDeviceFull ? _deviceFull : _trouble;
        if (_failureText) _failureText->SetText(isForDevelopers ? WithoutClass(failure.Reason) : message.ToString());
        if (_failureRoot) _failureRoot->SetActive(true);
    }

    void Retry() {
        // The old failure is cleared before the new attempt. In the opposite order, a failure that
        // is signalled during Retry() would be wiped out at once.
        _failure.clear();
        if (_failureRoot) _failureRoot->SetActive(false);
        _loaderController->Retry();
    }

    Engine::Ref<BaseLoaderController> _loaderController;
    Engine::Ref<Engine::Slider> _progressSlider;
    Engine::Ref<Engine::Text> _loadPercentageText;
    Engine::Ref<Engine::StageObject> _loadReportRoot;
    Engine::Ref<Engine::Text> _loadReportTextArea;
    Engine::Ref<Engine::Toggle> _loadReportToggle;
    Engine::Ref<Engine::StageObject> _failureRoot;
    Engine::Ref<Engine::Text> _failureText;
    Engine::Ref<Engine::Button> _retryButton;
    // _deviceFull is shown if the device is full, and _trouble for other failures outside a
    // developer's machine.
    Localization::EngineLocalizedString _trouble, _deviceFull;

    // The full reason of the last failure, including the class name; empty while there is none.
    std::string _failure;
    ALoadItemDefinition::Items _loadItems;
    // Zero lets the first refresh happen without a wait.
    double _nextReportRefreshAt = 0;
};

}  // namespace Orvo::Loader
