#pragma once

#include "engine/tasks/Task.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Level {

class CellController;
class IWeaponWithMagazine;
class SkillManager;
class TowerChargeBehaviourInstance;
class TowerController;

// Shows the charge of a tower. The bar empties while the tower is charged, and fills up until the next charge.
class ChargeBehaviourController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ChargeBehaviourController>& type);
    void LinkTower(TowerController* tower);
    void UnlinkTower() { LinkTower(nullptr); }

protected:
    void OnFrame() override;

private:
    void RelinkCharge();
    TowerChargeBehaviourInstance* FindCharge() const;
    void SetFill(float fill, bool isActive) const;

    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isChargeAvailable;
    Engine::Ref<Orvo::CustomUI::AProgressBarController> _chargeFill;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isChargeActive;
    Engine::Ref<TowerController> _linkedTower;
    Engine::Ref<SkillManager> _skillManager;
    Engine::Ref<TowerChargeBehaviourInstance> _charge;
};

// Shows the charge from the player's skills. If several skills have a charge, shows the first one, for whichever towers it is.
class ChargeBarController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ChargeBarController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    void Relink();

    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleVisible;
    Engine::Ref<Orvo::CustomUI::AProgressBarController> _chargeFill;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleCharged;
    Engine::Ref<SkillManager> _skillManager;
    Engine::Ref<TowerChargeBehaviourInstance> _charge;
};

// Shows a bar while a tower reloads. The bar belongs to one place on the grid (_towerSlotIndex).
class ReloadingBarController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ReloadingBarController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    void OnOccupiedTowerChanged();

    int _towerSlotIndex = 0;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleVisible;
    Engine::Ref<CellController> _linkedCell;
    Engine::Ref<IWeaponWithMagazine> _weapon;
};

}  // namespace Entities::Level
