/*
 * Implements attachments that help their owner on a timer, and a weapon that deals damage by
 * touch. ActRepeatedly is the shared timer: it waits for the cooldown, spawns particles and calls
 * the given action. The healing, shield and coin actions each change one value and show the amount
 * as a number at the attachment. Touch damage is driven by trigger events instead.
 */
#include "game/level/fight/attachments/UtilityAttachments.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/scene/LayerExtensions.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/targeting/CombatUtility.h"
#include "game/level/fight/towers/PlayerVariables.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/VitalNumbers.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// Waits a full cooldown before the first action. secondsLeft belongs to the caller and must
// outlive the task, as must the attachment, because the task holds only references to them.
Engine::Task<> ActRepeatedly(AAttachmentController& attachment, float& secondsLeft, Engine::Ref<Engine::ParticleSystem> particles,
                             Engine::Ref<Engine::Transform> place, Engine::Action<> act) {
    for (secondsLeft = attachment.CooldownSeconds();;) {
        for (; secondsLeft > 0; secondsLeft -= FrameSeconds()) co_await attachment.NextFrame();
        const Engine::Transform& location = place ? *place : attachment.GetTransform();
        HitParticles::Spawn(particles.Get(), location.Position(), 1, location.Rotation());
        act();
        // Starts the next cooldown. If the frame lasted longer than the rest of the previous cooldown, the next one is shortened by the excess, but
        // by at most one cooldown.
        float cooldown = std::max(0.0f, attachment.CooldownSeconds());
        // With a cooldown of 1, a rest of -0.3 becomes 0.7, and a rest of -1.5 is limited to -1
        // and becomes 0.
        secondsLeft = std::max(-cooldown, secondsLeft) + cooldown;  // with this order of arguments, std::max turns NaN into -cooldown
        // Without this wait, a cooldown of 0 would repeat the action forever within one frame,
        // since the inner loop would never suspend.
        if (secondsLeft <= 0) co_await attachment.NextFrame();
    }
}

namespace {

// Decimals are cut off, so 12.5 is shown as 12.
void Show(AAttachmentController& attachment, float amount, VitalNumberType type) {
    VitalNumberSpawnerService::Show(static_cast<int>(amount), attachment.GetTransform().Position(), type, false);
}

}  // namespace

void HealAttachmentController::ExecuteAction() {
    IUnit* owner = OwnerUnit();
    if (!owner) return;
    owner->HealByPercent(Config().HealPercentage);
    // Shows the percentage of the full health, for example 12.5 for 5% of 250, however much health
    // was missing.
    Show(*this, Config().HealPercentage / 100 * owner->MaxHealth(), VitalNumberType::Heal);
}

void ShieldAttachmentController::ExecuteAction() {
    auto* player = Engine::As<PlayerController>(OwnerUnit());
    if (!player) return;
    // Adds to the present shield. Owners other than the player get nothing.
    player->SetShield(player->Shield() + Config().ShieldGain);
    Show(*this, Config().ShieldGain, VitalNumberType::Shield);
}

void CoinGainAttachmentController::ExecuteAction() {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* global = Orvo::Currencies::CurrencyGlobalData::Instance();
    PlayerVariables* variables = CurrentLevel::Variables();
    if (!currencies || !global || !variables) return;
    // The multiplied gain is a whole number, so the amount added and the amount shown agree.
    int gain = variables->MultiplyRunCoins(Config().CoinGain);
    currencies->AddCurrency({global->RunCoins.Get(), static_cast<double>(gain)}, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Show(*this, static_cast<float>(gain), VitalNumberType::Coin);
}

void TouchDamageWeapon::OnTriggerEnter(Engine::Collider&, Engine::Collider& other) {
    if (!IsBehaviourEnabled() || _hasHit || (OwnerUnit() && OwnerUnit()->IsHeld()) ||
        !Orvo::Utils::LayerExtensions::IsInLayerMask(other, TargetMask()))
        return;
    // Set before the target is looked up, so a collider on a matching layer uses up the hit even
    // if nothing there can take damage.
    _hasHit = true;
    Engine::Vector3 position = GetTransform().Position();
    HitParticles::Spawn(Config().HitParticles.Get(), other.ClosestPoint(position));
    IDamageable* target = CombatUtility::TryGetDamageableFromCollider(other);
    if (target) {
        Hits::InitiateAttack(OwnerUnit(), *target, GetAttackInfo(), position);
        CountAttack();
    }
    // Comes last, because the attack above still needs the owner.
    if (Config().TerminateOnHit && OwnerUnit()) OwnerUnit()->Terminate();
}

static const Engine::Described<HealAttachmentController, ShieldAttachmentController, CoinGainAttachmentController, TouchDamageWeapon> described;

}  // namespace Entities::Level
