#pragma once

#include "engine/objects/Component.h"
#include "framework/ui/Fwd.h"

namespace Entities::Level {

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

}  // namespace Entities::Level
