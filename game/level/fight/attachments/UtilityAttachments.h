#pragma once

#include "engine/physics/Collider.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/towers/configs/BeamWeaponConfigs.h"
#include "game/level/fight/towers/configs/UtilityConfigs.h"

namespace Entities::Level {

enum class VitalNumberType;

// The base of attachments that do something for the player after each cooldown, such as healing, and show the amount as a number.
template <class TConfig>
class UtilityAttachmentWith : public AttachmentWith<TConfig> {
public:
    static void Describe(Engine::TypeBuilder<UtilityAttachmentWith>& type) {
        type.template Base<AAttachmentController>();
        type.template Fields<&UtilityAttachmentWith::_activationParticle, &UtilityAttachmentWith::_activationParticlePosition>();
    }
    void EnableBehaviour() override {
        if (!this->IsInitialized() || this->IsBehaviourEnabled()) return;
        AttachmentWith<TConfig>::EnableBehaviour();
        this->StartLoop([this] {
            return ActRepeatedly(*this, _secondsLeft, _activationParticle, _activationParticlePosition,
                                 {this, &UtilityAttachmentWith::ExecuteAction});
        });
    }
    void DisableBehaviour() override {
        this->StopLoop();
        AttachmentWith<TConfig>::DisableBehaviour();
    }
    void Terminate() override {
        DisableBehaviour();
        AttachmentWith<TConfig>::Terminate();
    }
    void ResetCooldown() override { _secondsLeft = 0; }

protected:
    virtual void ExecuteAction() = 0;

private:
    Engine::Ref<Engine::ParticleSystem> _activationParticle;     // shown whenever the attachment heals, shields or earns coins
    Engine::Ref<Engine::Transform> _activationParticlePosition;  // position of the particles; if null, the position of this object
    float _secondsLeft = 0;
};
Engine::Task<> ActRepeatedly(AAttachmentController& attachment, float& secondsLeft, Engine::Ref<Engine::ParticleSystem> particles,
                             Engine::Ref<Engine::Transform> place, Engine::Action<> act);

class HealAttachmentController : public UtilityAttachmentWith<HealAttachmentConfig> {
protected:
    void ExecuteAction() override;
};
class ShieldAttachmentController : public UtilityAttachmentWith<ShieldAttachmentConfig> {
protected:
    void ExecuteAction() override;
};
class CoinGainAttachmentController : public UtilityAttachmentWith<CoinAttachmentConfig> {
protected:
    void ExecuteAction() override;
};

// Hits the first unit that the owner touches. Its settings may remove the owner afterwards.
class TouchDamageWeapon : public WeaponWith<TouchWeaponConfig>, public Engine::IContactListener {
public:
    void ResetCooldown() override {}
    void OnTriggerEnter(Engine::Collider& ownCollider, Engine::Collider& other) override;

protected:
    void OnInitialize(TouchWeaponConfig& config) override {
        WeaponWith::OnInitialize(config);
        _hasHit = false;
    }

private:
    bool _hasHit = false;
};

}  // namespace Entities::Level
