/*
 * Switches between tabs so that one is selected at a time, and lets a running tutorial bring up
 * the tab it needs. Clicks, the start of the group and tutorials all go through SelectTab, which
 * updates every tab before it stores the current one and notifies listeners. Each tab passes its
 * state on to its toggles and refreshes its lock display at the same time.
 */
#include "framework/ui/widgets/tabs/TabGroup.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/features/LockedDisplayView.h"
#include "framework/ui/tutorials/TutorialStep.h"
#include "framework/ui/tutorials/TutorialsManager.h"

namespace Orvo::CustomUI {

using Core::AGame;
using Tutorials::TutorialsManager;

void TabController::OnShow() {
    AViewBehaviour::OnShow();
    RefreshUnlockState();
}

// Follows the chain of tutorials from the given one, so a tab also counts as needed if a later
// tutorial in the chain lists it. With A and B following each other and neither listed, the loop
// ends after eight steps and returns false. A null tutorial needs no tab.
bool TabController::IsNeededBy(const Tutorials::ATutorialStepList* tutorial) const {
    constexpr int LongestChain = 8;  // because tutorials can follow each other in a circle
    for (int i = 0; tutorial && i < LongestChain; ++i) {
        if (Engine::Holds(_tutorials, tutorial)) return true;
        auto* steps = Engine::As<const Tutorials::TutorialStepList>(tutorial);
        tutorial = steps ? steps->ChainedStepList() : nullptr;
    }
    return false;
}

void TabController::SetState(bool isSelected, bool immediate) {
    for (const auto& toggle : _toggles) {
        if (toggle) toggle->SetState(isSelected, immediate);
    }
    RefreshUnlockState();
}

void TabController::RefreshUnlockState() {
    bool isUnlocked = IsUnlocked();
    if (_unlockState) _unlockState->SetState(isUnlocked);
    if (!_lockedView) return;
    if (isUnlocked) _lockedView->SetHidden();
    else _lockedView->SetLockedWithCondition(_unlockCondition.get());
}

// TabGroupController

void TabGroupController::OnCreate() {
    AViewBehaviour::OnCreate();
    for (const auto& tab : _tabs) {
        if (!tab) continue;
        for (const auto& button : tab->Buttons()) {
            if (!button) continue;
            button->Clicked.AddListener([self = Engine::Ref(this), tab] {
                // Clicking the current tab does nothing, so its toggles don't run again and no
                // change is reported.
                if (self && self->_currentTab != tab) self->SelectTab(tab.Get());
            });
        }
    }
}

void TabGroupController::OnStart() {
    AViewBehaviour::OnStart();
    if (auto* tutorials = AGame::Service<TutorialsManager>()) {
        tutorials->TutorialInitialized.AddListener({this, &TabGroupController::OnTutorialInitialized});
    }
    // Puts all tabs into the unselected state at once, so that the selection below starts from a
    // known state. Listeners of OnTabChanged therefore receive null first.
    SelectTab(nullptr, true);
    SelectTab(_initialTab ? _initialTab.Get() : _defaultTab.Get());
    _hasStarted = true;
    SelectTabOfTutorial();
}

void TabGroupController::OnShow() {
    AViewBehaviour::OnShow();
    // Before OnStart has run, a tab chosen here would be replaced by the initial one; OnStart
    // makes this call itself at its end.
    if (_hasStarted) SelectTabOfTutorial();
}

void TabGroupController::OnTutorialInitialized() {
    if (IsVisible()) SelectTabOfTutorial();
    SettleTogglesInTutorial();
}

void TabGroupController::SelectTabOfTutorial() {
    auto* tutorials = AGame::Service<TutorialsManager>();
    auto* tutorial = tutorials ? tutorials->CurrentTutorialStepList() : nullptr;
    // The first match in the order of _tabs wins. Without a tutorial no tab matches, and the
    // current selection stays.
    auto tab = std::ranges::find_if(_tabs, [tutorial](const auto& member) { return member && member->IsNeededBy(tutorial); });
    if (tab != _tabs.end() && *tab != _currentTab) SelectTab(tab->Get(), true);
}

void TabGroupController::SelectTab(TabController* tab, bool immediate) {
    // Iterates over a copy, so the loop stays valid even if a state change leads to code that
    // modifies _tabs.
    for (const auto& member : std::vector(_tabs)) {
        if (member) member->SetState(member == tab, immediate);
    }
    SettleTogglesInTutorial();
    // Set before the dispatch, so listeners that read the current tab already get the new one.
    _currentTab = tab;
    OnTabChanged.Dispatch(tab);
}

void TabGroupController::SettleTogglesInTutorial() {
    auto* tutorials = AGame::Service<TutorialsManager>();
    if (!tutorials || !tutorials->IsTutorialActive()) return;
    for (const auto& toggle : _togglesSettledInTutorial) {
        // Applies the toggle's own state again with the immediate flag, so the state itself stays
        // the same.
        if (toggle) toggle->SetState(toggle->State(), true);
    }
}

void TabController::Describe(Engine::TypeBuilder<TabController>& type) {
    using Self = TabController;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_buttons, &Self::_toggles, &Self::_unlockCondition, &Self::_unlockState, &Self::_lockedView, &Self::_tutorials>();
}
void TabGroupController::Describe(Engine::TypeBuilder<TabGroupController>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&TabGroupController::_tabs>().Needed();
    type.Fields<&TabGroupController::_defaultTab, &TabGroupController::_togglesSettledInTutorial>();
}

}  // namespace Orvo::CustomUI
