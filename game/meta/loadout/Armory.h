#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/screen/BaseScreenController.h"
#include "game/level/view/ui/TowerInfo.h"

namespace Orvo::Localization {
class LocalizeStringEvent;
}
namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}

// Where the player sees how far each of his towers has ever grown in a battle.
namespace Entities::Loadout {

using Level::ATowerDefinition;

// Keeps a badge on while he has met a tower that he hasn't looked at since.
class ArmoryManager : public Orvo::Loader::ALoadableServiceManager<ArmoryManager> {
public:
    static void Describe(Engine::TypeBuilder<ArmoryManager>& type);

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    void FollowTowers();
    void UpdateNotification();

    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _armoryNotificationHolder;
};

// A tower at one tier, hidden until it has stood in a battle.
class ArmoryTowerButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ArmoryTowerButton>& type);
    void SetTower(std::shared_ptr<Level::TowerInstance> tower);

private:
    Engine::Ref<Level::TowerInstanceDisplay> _towerDisplay;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _lockedState;
    std::shared_ptr<Level::TowerInstance> _tower;
};

class ArmoryTowerSection : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ArmoryTowerSection>& type);
    void DisplayTower(ATowerDefinition& tower);
    ATowerDefinition* TowerDefinition() const { return _tower.Get(); }

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    std::vector<Engine::Ref<ArmoryTowerButton>> _towerButtons;  // by their tiers
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _levelUnlockText;
    std::string _unlockedAtLevel, _comingSoon;  // terms for that text
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _lockedState;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _notificationToggle;
    Engine::Ref<ATowerDefinition> _tower;
};

// Shows what is the case when the player comes; when he leaves, nothing is new any more.
class ArmoryScreenController : public Orvo::View::BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<ArmoryScreenController>& type);

protected:
    void PrepareScreen(const Orvo::Core::Params& params) override;
    void OnScreenClosing() override;

private:
    void DestroyTowerSections();

    Engine::Ref<Engine::StageObject> _ownedContainer;
    Engine::Ref<Engine::StageObject> _lockedContainer;
    Engine::Ref<ArmoryTowerSection> _towerSection;
};

}  // namespace Entities::Loadout
