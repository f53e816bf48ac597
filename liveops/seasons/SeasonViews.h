#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/modules/SeasonLookModules.h"

namespace Engine {
class Button;
class Text;
}  // namespace Engine
namespace Orvo::Localization {
class LocalizeStringEvent;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}
namespace Orvo::Timer {
class SimpleTimerView;
}
namespace Orvo::View {
class BaseWindowController;
class WindowDefinition;
}

// Components that designers can add to a SeasonController.
namespace Orvo::Seasonality {

// A button that opens a window about the run.
class OpenSeasonWindowComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<OpenSeasonWindowComponent>& type);

protected:
    void InitializeSeason() override;
    void TerminateSeason() override;

private:
    void OnClick();

    Engine::Ref<Engine::Button> _openSeasonWindowButton;
    Engine::Ref<View::WindowDefinition> _seasonWindow;
};

// Closes a window when the season that it shows is over.
class CloseWindowSeasonComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<CloseWindowSeasonComponent>& type);

protected:
    void TerminateSeason() override;

private:
    Engine::Ref<View::BaseWindowController> _window;
};

class StateSeasonComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<StateSeasonComponent>& type);
    void Refresh() override;

private:
    Engine::Ref<StateControls::AMultiStateBehaviour> _state;
};

// Counts down to the next change of the season's state.
class TimerSeasonComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<TimerSeasonComponent>& type);
    void Refresh() override;

private:
    Engine::Ref<Timer::SimpleTimerView> _timer;
};

// Is on while the season is active.
class ToggleWhenSeasonActiveSeasonComponent : public ASeasonComponent {
public:
    static void Describe(Engine::TypeBuilder<ToggleWhenSeasonActiveSeasonComponent>& type);
    void Refresh() override;

private:
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

class TitleSeasonComponent : public ASeasonModuleComponent<TitleSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<TitleSeasonComponent>& type);
    void Refresh() override;

protected:
    bool SwitchesModuleToggle() const override { return false; }

private:
    Engine::Ref<Localization::LocalizeStringEvent> _titleText;
    Engine::Ref<Localization::LocalizeStringEvent> _descriptionText;
};

// Applies the images, colours and texts of the season.
class VisualPresetSeasonComponent : public ASeasonModuleComponent<VisualPresetSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<VisualPresetSeasonComponent>& type);
    void Refresh() override;

protected:
    bool SwitchesModuleToggle() const override { return false; }

private:
    VisualPresets::VisualSwitcherBundle _switcherBundle;
};

// Shows only whether a module is active.
class ToggleUniqueModuleComponent : public AUniqueSeasonModuleComponent<UniqueSeasonModule> {};

// Shows how many things of the season need the player's attention.
class NotificationHolderModuleComponent : public AUniqueSeasonModuleComponent<NotificationHolderSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<NotificationHolderModuleComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    Engine::Ref<NotificationIcons::GlobalNotificationHolder> _holder;  // may outlive the module
    Engine::Ref<StateControls::AToggleableBehaviour> _notificationEnabled;
    Engine::Ref<Engine::Text> _count;
};

// Shows whether a module is active, without a SeasonController. Searches for the season each time the view is shown.
class DisplayIfTimedModuleActive : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<DisplayIfTimedModuleActive>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void Refresh(SeasonInstance*, ASeasonModule&);

    Engine::Ref<SeasonModuleID> _moduleID;
    Engine::Ref<StateControls::AToggleableBehaviour> _isActiveToggle;
    Engine::Ref<TimedSeasonModule> _module;
};

}  // namespace Orvo::Seasonality
