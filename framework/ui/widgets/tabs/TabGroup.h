#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Button;
}
namespace Entities::Unlockables {
class LockedDisplayView;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}

// Several pages in one place, of which one is seen.
namespace Orvo::CustomUI {

// One page: what leads to it, and what changes when it is seen.
class TabController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<TabController>& type);
    const std::vector<Engine::Ref<Engine::Button>>& Buttons() const { return _buttons; }
    // That is for the player to see. Nobody is kept from choosing it.
    bool IsUnlocked() const { return Conditions::ConditionExtensions::TryEvaluate(_unlockCondition); }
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
};

class TabGroupController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<TabGroupController>& type);
    TabController* CurrentTab() const { return _currentTab.Get(); }
    // Where it begins, if it hasn't begun yet.
    void SetInitialTab(TabController* tab) { _initialTab = tab; }
    // None leaves no page.
    void SelectTab(TabController* tab, bool immediate = false);
    Utils::SafeSignal<TabController*> OnTabChanged;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    // What moves with a tab would lead a tutorial's finger astray.
    void SettleTogglesInTutorial();

    std::vector<Engine::Ref<TabController>> _tabs;
    Engine::Ref<TabController> _defaultTab;
    std::vector<Engine::Ref<StateControls::AToggleableBehaviour>> _togglesSettledInTutorial;
    Engine::Ref<TabController> _initialTab;
    Engine::Ref<TabController> _currentTab;
};

}  // namespace Orvo::CustomUI
