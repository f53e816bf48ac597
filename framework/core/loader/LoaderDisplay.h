#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "framework/core/loader/BaseLoaderController.h"
#include "framework/core/localization/LocalizedString.h"

namespace Orvo::Loader {

// Shows the progress of the boot, and optionally a report with one line per item. If the boot fails, shows a localized message and a button
// to retry. Developers see the error itself. Only the controller and the progress bar are required.
class LoaderDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LoaderDisplay>& type);
    void OnToggleValueChanged(bool state);

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    static constexpr double REPORT_REFRESH_INTERVAL = 0.25;
    void RefreshReport();
    void ShowFailure(const LoadFailure& failure);
    void Retry();

    Engine::Ref<BaseLoaderController> _loaderController;
    Engine::Ref<Engine::Slider> _progressSlider;
    Engine::Ref<Engine::Text> _loadPercentageText;
    Engine::Ref<Engine::StageObject> _loadReportRoot;
    Engine::Ref<Engine::Text> _loadReportTextArea;
    Engine::Ref<Engine::Toggle> _loadReportToggle;
    Engine::Ref<Engine::StageObject> _failureRoot;
    Engine::Ref<Engine::Text> _failureText;
    Engine::Ref<Engine::Button> _retryButton;

    Localization::EngineLocalizedString _trouble, _deviceFull;

    std::string _failure;
    ALoadItemDefinition::Items _loadItems;
    double _nextReportRefreshAt = 0;
};

}  // namespace Orvo::Loader
