#pragma once

#include "framework/core/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Entities::WorldProgress {

using Level::StageDiffMode;

// Connects a StageDiffModeSwitcher with the screen that contains it: returns the current mode, and requests another one.
struct StageScrollerContext {
    std::function<StageDiffMode()> GetStageMode;
    Engine::Action<StageDiffMode> SetStageModeCallback;
    Engine::Ref<Engine::Signal<StageDiffMode>> StageModeChangedSignal;
    bool OnlyShowsChests = false;  // true until all new chests have appeared

    StageDiffMode Mode() const { return GetStageMode ? GetStageMode() : StageDiffMode::Normal; }
};

class StageDiffModeButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<StageDiffModeButton>& type);

    void SetLockedState(bool isLocked) { Orvo::View::SetToggle(_lockedToggle, isLocked); }
    void SetSelectedState(bool isSelected) { Orvo::View::SetToggle(_selectedToggle, isSelected); }
    void SetNotificationState(bool hasNotification) { Orvo::View::SetToggle(_notificationToggle, hasNotification); }
    Engine::Signal<> ButtonClickedSignal;

protected:
    void OnCreate() override;

private:
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _lockedToggle, _selectedToggle, _notificationToggle;
};

// Shows a button for each difficulty mode.
class StageDiffModeSwitcher : public Engine::Component {
public:
    struct StageModeTab {
        static void Describe(Engine::TypeBuilder<StageModeTab>& type);
        StageDiffMode Mode = StageDiffMode::Normal;
        Engine::Ref<StageDiffModeButton> Button;
    };
    using ModeStates = std::map<StageDiffMode, bool>;
    static void Describe(Engine::TypeBuilder<StageDiffModeSwitcher>& type);

    std::shared_ptr<StageScrollerContext> Context;
    StageDiffMode CurrentStageDiffMode() const { return Context ? Context->Mode() : StageDiffMode::Normal; }
    void Refresh();
    // Sets for each mode whether its button looks locked. Modes that the map doesn't contain keep their state.
    void SetLockStates(const ModeStates& isLocked);
    void SetNotificationStates(const ModeStates& hasNotification);
    // Returns the button of the mode, or null if there is none.
    Engine::RectTransform* GetModeButtonTransform(StageDiffMode mode) const;

protected:
    void OnCreate() override;

private:
    void Set(const ModeStates& states, void (StageDiffModeButton::*set)(bool)) const;

    std::vector<StageModeTab> _stageModeTabs;
};

}  // namespace Entities::WorldProgress
