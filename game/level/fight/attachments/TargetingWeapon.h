/*
 * Runs the attack loop of a weapon between enabling and disabling, and owns the resolver that
 * picks its targets. OnInitialize has to come before EnableBehaviour, which otherwise does
 * nothing. Subclasses supply the loop as ShootingRoutine.
 */
#pragma once

#include "game/level/fight/attachments/WeaponRange.h"
#include "game/level/fight/targeting/ITargetResolver.h"

namespace Entities::Level {

// A weapon that chooses its targets. While it is enabled, a loop attacks after each cooldown.
template <class TConfig>
class TargetingWeapon : public WithStats<WeaponWith<TConfig>, WeaponRange>, public IWeaponWithCooldown {
public:
    void EnableBehaviour() override {
        // Also keeps a second call from starting a second loop.
        if (!this->IsInitialized() || this->IsBehaviourEnabled()) return;
        WeaponWith<TConfig>::EnableBehaviour();
        this->StartLoop([this] { return ShootingRoutine(); });
    }
    void DisableBehaviour() override {
        this->StopLoop();
        WeaponWith<TConfig>::DisableBehaviour();
    }
    void Terminate() override {
        // Runs the override of the subclass too, while range and resolver still exist.
        this->DisableBehaviour();
        WeaponWith<TConfig>::Terminate();
        this->TerminateRange();
        if (_targetResolver) _targetResolver->Terminate();
        _targetResolver = nullptr;
    }
    void ResetCooldown() override { this->SetCooldownProgress(0); }
    void OnParentSlotChanged() override { this->UpdateRangeVisualizer(); }

    bool ShootsAtFixedPoint() const { return _targetResolver && _targetResolver->IsFixedPoint(); }
    float GetCooldown() override { return this->CooldownSeconds(); }
    // Progress is the remaining fraction: 0.25 of 2 seconds gives 0.5.
    float GetCurrentCooldown() override { return this->CooldownProgress() * this->CooldownSeconds(); }

protected:
    void OnInitialize(TConfig& config) override {
        WeaponWith<TConfig>::OnInitialize(config);
        this->InitializeRange(*this, config);
        // Takes its own copy, because Initialize and Terminate act on the resolver of this weapon
        // alone.
        _targetResolver = config.TargetResolver() ? config.TargetResolver()->GetCopy() : nullptr;
        if (_targetResolver && this->Run()) _targetResolver->Initialize(*this->Run(), *this);
    }
    virtual Engine::Task<> ShootingRoutine() = 0;

    std::shared_ptr<ITargetResolver> _targetResolver;
};

}  // namespace Entities::Level
