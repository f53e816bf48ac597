/*
 * Runs the navigation bar. A click on a NavigationButton asks the ScreenManager for a screen, and
 * the NavigationController follows the signals of the ScreenManager rather than the buttons, so
 * screen changes started elsewhere update the bar too. Show decides from the screen's ID whether
 * the bar and the top panel are visible and which button is highlighted. The IDs of opened screens
 * are collected for NavigationScreenSeenCondition.
 */
#include "game/common/Navigation.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/LiftedCovers.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/VisualInfoBubbles.h"
#include "game/common/Messages.h"
#include "game/common/ViewExtensions.h"

namespace Entities::Global {

using Orvo::Core::AGame;
using Orvo::View::ScreenManager;

void NavigationButton::OnCreate() {
    if (_button) _button->Clicked.AddListener({this, &NavigationButton::OnButtonClicked});
    if (!_screenDefinition) return;
    _visual.ApplyPresets(&_screenDefinition->Visual());
    if (_bubbleButton) Orvo::InfoBubbles::VisualInfoBubbleButton::SetVisuals(_bubbleButton->GetObject(), {&_screenDefinition->Visual()});
    if (auto* requirement = _screenDefinition->UnlockRequirement()) {
        requirement->AddFollower({this, &NavigationButton::OnUnlockStateChanged});
    }
    // Sets the first state. Also needed if there is no requirement, as nothing else would then set
    // the toggle.
    OnUnlockStateChanged();
}

// Expects a _screenDefinition: OnCreate calls and registers this only after checking for one.
void NavigationButton::OnUnlockStateChanged() {
    if (_lockedToggle) _lockedToggle->SetState(!_screenDefinition->IsUnlocked());
}

void NavigationButton::SetHighlighted(bool highlighted, bool immediate) {
    if (_selectedToggle) _selectedToggle->SetState(highlighted, immediate);
}

void NavigationButton::OnButtonClicked() {
    auto* screens = AGame::Service<ScreenManager>();
    if (!screens || !_screenDefinition) return;
    // A locked screen isn't opened; the bubble, if there is one, appears instead.
    if (!_screenDefinition->IsUnlocked()) return _bubbleButton ? _bubbleButton->TryShowBubble() : void();
    // Ignores clicks on the button of the current screen and clicks during a change.
    if (screens->CurrentScreenID() != _screenDefinition->ID() && !screens->IsChanging()) screens->ChangeScreen(*_screenDefinition);
}

void NavigationController::OnCreate() {
    auto* screens = AGame::Service<ScreenManager>();
    if (!screens) return;
    screens->OnScreenWillChangeSignal.AddListener({this, &NavigationController::OnScreenWillChange});
    screens->OnScreenStartChangingSignal.AddListener({this, &NavigationController::OnScreenStartChanging});
    screens->OnScreenChangedSignal.AddListener({this, &NavigationController::OnScreenChanged});
    screens->OnScreenChangeEndedSignal.AddListener({this, &NavigationController::OnScreenChangeEnded});
    Show(screens->CurrentScreenID(), true);
}

// Highlights the button of the next screen immediately. The bar itself is shown or hidden only when the old screen disappears.
void NavigationController::OnScreenWillChange() {
    auto* next = AGame::Service<ScreenManager>()->NextScreenDefinition();
    // If the next screen has no bar, the old highlight stays, since the bar is about to disappear
    // anyway.
    if (next && IsIn(_screensWithNavigation, next->ID())) Highlight(next->ID(), false);
}

void NavigationController::OnScreenStartChanging(const Orvo::View::ScreenChangingData& change) { Show(change.NewScreenID(), false); }

void NavigationController::OnScreenChangeEnded(bool hasChanged) {
    // If the change failed, this takes back the highlight that OnScreenWillChange gave to the next
    // screen's button.
    Show(AGame::Service<ScreenManager>()->CurrentScreenID(), false);
    auto* messages = hasChanged ? nullptr : AGame::Service<MessagesManager>();
    if (messages && !_wayIsBlocked.IsEmpty()) messages->SpawnHintMessageBig({.Title = _wayIsBlocked});
}

bool NavigationController::IsIn(const Screens& screens, const std::string& screenId) {
    // Compares IDs rather than pointers, because callers know the screen only by its ID, and skips
    // empty entries.
    return std::ranges::any_of(screens, [&](const auto& screen) { return screen && screen->ID() == screenId; });
}

void NavigationController::Show(const std::string& screenId, bool immediate) {
    bool isShown = IsIn(_screensWithNavigation, screenId);
    // Acts only on a real change, so that going from one screen with the bar to another doesn't
    // register an arrival again.
    if (_root && _root->IsActive() != isShown) {
        _root->SetActive(isShown);
        if (isShown) Engine::LiftedCovers::AddArrival(*_root);  // it appears where the previous screen may have had its back button
    }
    // Kept in a field, so that SetTopPanelHidden(false) can restore the state that the current
    // screen wants.
    _hasScreenTopPanel = isShown && !IsIn(_screensWithoutTopPanel, screenId);
    ShowTopPanel();
    if (isShown) Highlight(screenId, immediate);
}

void NavigationController::SetTopPanelHidden(bool isHidden) {
    // std::exchange returns the old value, so a repeated call with the same value changes nothing.
    if (std::exchange(_isTopPanelHidden, isHidden) != isHidden) ShowTopPanel();
}

void NavigationController::ShowTopPanel() {
    if (_topPanel) _topPanel->SetActive(_hasScreenTopPanel && !_isTopPanelHidden);
}

// Goes through all buttons, so the previous highlight is removed in the same pass. A button
// without a definition is set to not highlighted.
void NavigationController::Highlight(const std::string& screenId, bool immediate) {
    for (const auto& button : _buttons) {
        if (button) button->SetHighlighted(button->ScreenDefinition() && button->ScreenDefinition()->ID() == screenId, immediate);
    }
}

// Is met as soon as one of its screens was opened. Without a bar or with an empty list, it isn't
// met.
class NavigationScreenSeenCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<NavigationScreenSeenCondition>& type) {
        type.Base<ABoolCondition>();
        type.Both("ScreenDefinitions", &NavigationScreenSeenCondition::_screenDefinitions);
    }

protected:
    bool GetValue() const override {
        auto* shell = AGame::Service<ViewExtensions>();
        NavigationController* bar = shell ? shell->Navigation() : nullptr;
        return bar && std::ranges::any_of(_screenDefinitions, [&](const auto& screen) { return screen && bar->HasSeen(screen->ID()); });
    }

private:
    std::vector<Engine::Ref<NavigationScreenDefinition>> _screenDefinitions;
};

void NavigationScreenDefinition::Describe(Engine::TypeBuilder<NavigationScreenDefinition>& type) {
    type.Base<FetchableScreenDefinition>();
    type.Fields<&NavigationScreenDefinition::_unlockRequirement, &NavigationScreenDefinition::_visual>();
}
void NavigationButton::Describe(Engine::TypeBuilder<NavigationButton>& type) {
    using Self = NavigationButton;
    type.Field<&Self::_screenDefinition>().Needed();
    type.Fields<&Self::_button, &Self::_visual, &Self::_lockedToggle, &Self::_bubbleButton, &Self::_selectedToggle>();
}
void NavigationController::Describe(Engine::TypeBuilder<NavigationController>& type) {
    using Self = NavigationController;
    type.Fields<&Self::_root, &Self::_topPanel, &Self::_buttons, &Self::_screensWithNavigation, &Self::_screensWithoutTopPanel,
                &Self::_wayIsBlocked>();
}

}  // namespace Entities::Global
