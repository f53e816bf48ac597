#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/Fwd.h"
#include "game/level/view/ui/TowerInfo.h"

// The armory shows all towers and the highest tier of each that the player has seen in a battle.
namespace Entities::Loadout {

using Level::ATowerDefinition;

// Shows a badge while there is a new tower that the player hasn't looked at in the armory.
class ArmoryManager : public Orvo::Loader::ALoadableServiceManager<ArmoryManager> {
public:
    static void Describe(Engine::TypeBuilder<ArmoryManager>& type);

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    void ListenToTowers();
    void UpdateNotification();

    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _armoryNotificationHolder;
};

// Shows a tower at one tier. Locked until the player has placed the tower at that tier or a higher one in a battle. The reward of the player level
// that unlocks the tower also reveals its first tier.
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
    std::vector<Engine::Ref<ArmoryTowerButton>> _towerButtons;  // one for each tier
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _levelUnlockText;
    std::string _unlockedAtLevel, _comingSoon;  // localization terms for _levelUnlockText
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _lockedState;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _notificationToggle;
    Engine::Ref<ATowerDefinition> _tower;
};

}  // namespace Entities::Loadout
