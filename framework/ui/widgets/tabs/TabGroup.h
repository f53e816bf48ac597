#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/scheduling/Fwd.h"
#include "framework/stats/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"

// Several pages in the same place, of which only one is visible.
namespace Orvo::CustomUI {

// A page: the buttons that open it, and the toggles that show it.
class TabController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<TabController>& type);
    const std::vector<Engine::Ref<Engine::Button>>& Buttons() const { return _buttons; }
    // Returns whether the tab is displayed as unlocked. A locked tab can still be selected.
    bool IsUnlocked() const { return Conditions::ConditionExtensions::TryEvaluate(_unlockCondition); }
    // Returns true if the tutorial or one that follows it needs this tab.
    bool IsNeededBy(const Tutorials::ATutorialStepList* tutorial) const;
    void SetState(bool isSelected, bool immediate = false);
    void RefreshUnlockState();

protected:
    void OnShow() override;

private:
    std::vector<Engine::Ref<Engine::Button>> _buttons;
    std::vector<Engine::Ref<StateControls::AToggleableBehaviour>> _toggles;
    std::shared_ptr<Conditions::ICondition> _unlockCondition;
    Engine::Ref<StateControls::AToggleableBehaviour> _unlockState;
    Engine::Ref<Entities::Unlockables::LockedDisplayView> _lockedView;
    std::vector<Engine::Ref<Tutorials::ATutorialStepList>> _tutorials;  // the tutorials that point at elements of this page
};

class TabGroupController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<TabGroupController>& type);
    TabController* CurrentTab() const { return _currentTab.Get(); }
    // Sets the tab that is selected at the start. Has no effect afterwards.
    void SetInitialTab(TabController* tab) { _initialTab = tab; }
    // Shows the page of this tab and hides all others. If tab is null, hides all pages.
    void SelectTab(TabController* tab, bool immediate = false);
    Utils::SafeSignal<TabController*> OnTabChanged;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnShow() override;

private:
    void OnTutorialInitialized();
    // Selects the tab that the running tutorial needs, if there is one.
    void SelectTabOfTutorial();
    // Skips the animations of certain toggles during a tutorial, because the tutorial would point at a moving target.
    void SettleTogglesInTutorial();

    std::vector<Engine::Ref<TabController>> _tabs;
    Engine::Ref<TabController> _defaultTab;
    std::vector<Engine::Ref<StateControls::AToggleableBehaviour>> _togglesSettledInTutorial;
    Engine::Ref<TabController> _initialTab;
    Engine::Ref<TabController> _currentTab;
    bool _hasStarted = false;
};

}  // namespace Orvo::CustomUI
