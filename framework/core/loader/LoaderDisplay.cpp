#include "framework/core/loader/LoaderDisplay.h"

#include "engine/Time.h"
#include "engine/content/Content.h"
#include "engine/types/Type.h"
#include "framework/core/text/FormatHelper.h"

namespace Orvo::Loader {

void LoaderDisplay::OnCreate() {
    Component::OnCreate();
    _progressSlider->SetRange(0, 1);
    _progressSlider->SetWholeNumbers(false);
    if (_loadReportToggle) {
        _loadReportToggle->ValueChanged.AddListener({this, &LoaderDisplay::OnToggleValueChanged});
        _loadReportToggle->SetOn(false);
    }
    OnToggleValueChanged(false);
    if (_failureRoot) _failureRoot->SetActive(false);
    if (_retryButton) {
        _loaderController->LoadFailedSignal().AddListener({this, &LoaderDisplay::ShowFailure});
        _retryButton->Clicked.AddListener({this, &LoaderDisplay::Retry});
    }
    const LoadSetupDefinition* setup = _loaderController->Setup();
    if (!setup) return;  // the controller reports the missing setup
    for (ALoadItemDefinition* item : setup->GetValidLoadItemsSorted()) _loadItems.emplace_back(item);
}

void LoaderDisplay::OnToggleValueChanged(bool state) {
    if (_loadReportRoot) _loadReportRoot->SetActive(state);
}

void LoaderDisplay::OnFrame() {
    if (!_loaderController) return;
    float progress = std::clamp(_loaderController->GetLoadingProgress(), 0.0f, 1.0f);
    _progressSlider->SetValue(progress);
    if (_loadPercentageText) _loadPercentageText->SetText(Utils::FormatHelper::FormatPercent(std::lrint(progress * 100)));
    RefreshReport();
}

void LoaderDisplay::RefreshReport() {
    if (!_loadReportTextArea || (_loadReportToggle && !_loadReportToggle->IsOn())) return;
    if (Engine::Time::UnscaledNow() < _nextReportRefreshAt) return;
    _nextReportRefreshAt = Engine::Time::UnscaledNow() + REPORT_REFRESH_INTERVAL;
    std::vector<std::string> lines;
    if (!_failure.empty()) lines.push_back(_failure);
    for (const auto& item : _loadItems) {
        if (item) lines.push_back(item->GetLoadingDetail());
    }
    _loadReportTextArea->SetText(fmt::format("{}", fmt::join(lines, "\n")));
}

// Removes the exception's class name, because the display has only room for one sentence.
static std::string WithoutClass(const std::string& reason) {
    std::size_t end = reason.find(": ");
    return end == std::string::npos ? reason : reason.substr(end + 2);
}

void LoaderDisplay::ShowFailure(const LoadFailure& failure) {
    _failure = failure.Reason;
    // If the content is an unpacked folder, this is a developer's machine, so the error itself is shown.
    bool isForMakers = !failure.IsDeviceFull && std::filesystem::is_directory(Engine::Content::Root());
    if (_failureText) _failureText->SetText(isForMakers ? WithoutClass(failure.Reason) : (failure.IsDeviceFull ? _deviceFull : _trouble).ToString());
    if (_failureRoot) _failureRoot->SetActive(true);
}

void LoaderDisplay::Retry() {
    _failure.clear();
    if (_failureRoot) _failureRoot->SetActive(false);
    _loaderController->Retry();
}

void LoaderDisplay::Describe(Engine::TypeBuilder<LoaderDisplay>& type) {
    using Self = LoaderDisplay;
    type.Field<&Self::_loaderController>().Needed();
    type.Field<&Self::_progressSlider>().Needed();
    type.Fields<&Self::_loadPercentageText, &Self::_loadReportRoot, &Self::_loadReportTextArea, &Self::_loadReportToggle, &Self::_failureRoot,
                &Self::_failureText, &Self::_trouble, &Self::_deviceFull, &Self::_retryButton>();
}

}  // namespace Orvo::Loader
