#pragma once

#include "engine/tasks/Task.h"
#include "framework/stats/Fwd.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/level/draft/mod_behaviours/AModBehaviour.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"

namespace Entities::Level {

class ATowerDefinition;

// Grants bonuses to towers for ChargeDuration seconds after each cooldown.
class TowerChargeBehaviourTemplate : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<TowerChargeBehaviourTemplate>& type);
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;

    std::shared_ptr<ITowerFilter> TowerFilter;                                                 // the towers that are charged; all if null
    std::vector<std::shared_ptr<Orvo::Modifiers::ISimpleModifierTemplate>> ModifierTemplates;  // the bonuses while the towers are charged
    float ChargeDuration = 5;                                                                  // seconds for which the towers stay charged
    float ChargeCooldown = 5;                                                                  // seconds between two charges
    bool ResetCooldownWhenActivated = false;                     // lets the towers' weapons shoot immediately when a charge begins
    bool StartCharged = false;                                   // begins with a charge instead of the cooldown
    Level::AttachmentConfigOverrides AttachmentConfigOverrides;  // changes of the weapons while the towers are charged
};

class TowerChargeBehaviourInstance : public AModBehaviourInstance, public Orvo::Modifiers::IModifierProvider {
public:
    TowerChargeBehaviourInstance(IModBehaviourDefinition& definition, const TowerChargeBehaviourTemplate& rule);
    ~TowerChargeBehaviourInstance() override { _cancellation.request_stop(); }
    void Initialize() override;
    void Terminate() override;

    bool State() const { return _state; }  // whether the towers are charged now
    bool AffectsTower(const ATowerDefinition* tower) const;
    float ChargeCooldown() const { return _chargeCooldown; }
    float ChargeDuration() const { return _chargeDuration; }
    // Remaining seconds of the cooldown and of the charge. Only one of them is running, and the other value is 0.
    float CurrentChargeCooldown = 0;
    float CurrentChargeRemaining = 0;

    Orvo::Modifiers::ModifierList GetCurrentModifiers() override { return _state ? _modifiers : Orvo::Modifiers::ModifierList(); }
    Engine::Signal<Orvo::Modifiers::IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

private:
    Engine::Task<> Run(std::stop_token token);
    // Waits for length seconds and stores the remaining time in `remaining`. The last frame usually ends a little after the phase. The next phase becomes
    // shorter by this time.
    Engine::Task<> CountDown(float& remaining, float length, float nextLength, std::stop_token token);
    void Toggle(bool state);

    std::shared_ptr<ITowerFilter> _towers;
    Orvo::Modifiers::ModifierList _modifiers;
    AttachmentConfigOverrides _overrides;
    float _chargeDuration;
    float _chargeCooldown;
    bool _resetCooldown;
    bool _startCharged;
    bool _state = false;
    float _phaseCarry = 0;
    std::stop_source _cancellation;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Level
