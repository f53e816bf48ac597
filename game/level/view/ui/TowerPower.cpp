/*
 * Rates a tower with a single number. AttackOf turns the weapon config into hits and seconds, then
 * TowerPower applies the current modifiers to cooldown and damage and computes the damage over
 * time. The config is the one for tier 1 whatever tier is passed, so the tier acts only through
 * the final multiplier.
 */
#include "game/level/view/ui/TowerPower.h"

#include "engine/math/Truncate.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/towers/configs/BeamWeaponConfigs.h"
#include "game/level/fight/towers/configs/RangedWeaponConfig.h"
#include "game/level/view/ui/TowerBonuses.h"

namespace Entities::Level {

namespace {

// An attack of a weapon: how many times it hits, and how many seconds it takes.
struct Attack {
    float hits = 1;
    float seconds = 0;
};

Attack AttackOf(const WeaponConfig& weapon) {
    if (auto* sprayConfig = Engine::As<const SprayWeaponConfig>(&weapon)) {
        // A spray of 3 seconds with a DamageFrequency of 0.5 counts 3 / 0.5 = 6 hits. The check
        // avoids a division by zero.
        return {sprayConfig->DamageFrequency > 0 ? sprayConfig->Duration / sprayConfig->DamageFrequency : 1, sprayConfig->Duration};
    }
    auto* directionalLaser = Engine::As<const DirectionalLaserWeaponConfig>(&weapon);
    auto* trackingLaser = Engine::As<const TrackingLaserWeaponConfig>(&weapon);
    if (directionalLaser || trackingLaser) {
        auto hits = static_cast<float>(directionalLaser ? directionalLaser->TotalHits : trackingLaser->TotalHits);
        return {hits, hits * (directionalLaser ? directionalLaser->DamageFrequency : trackingLaser->DamageFrequency)};
    }
    auto* gun = Engine::As<const RangedWeaponConfig>(&weapon);
    // Counts at least one projectile for each factor, so a 0 in the config doesn't erase the
    // damage.
    return gun ? Attack{static_cast<float>(std::max(gun->BurstProjectiles, 1) * std::max(gun->ConcurrentProjectiles, 1))} : Attack();
}

}  // namespace

int TowerPower(ATowerDefinition& tower, int tier) {
    constexpr int HelperPower = 50;
    auto* weapon = Engine::As<WeaponConfig>(tower.TryGetAttachmentConfig(1));
    Attack attack = weapon ? AttackOf(*weapon) : Attack();
    // std::get throws if the modified value no longer holds a float.
    auto total = [&](const AttributeDefinition* attribute, float value) { return std::get<float>(WithCurrentModifiers(attribute, &tower, value)); };
    float seconds = weapon ? total(GlobalAttributes::Cooldown(), weapon->Cooldown()) + attack.seconds : 0;
    float damage = weapon ? total(GlobalAttributes::Damage(), weapon->Damage()) * attack.hits : 0;
    // 12 damage in 1.5 seconds gives 12 / 1.5 * 10 = 80. Very weak weapons still get 1.
    int base = seconds > 0 ? std::max(Engine::Truncate<int>(damage / seconds * 10), 1) : HelperPower;
    // Integer division raises the factor at every second tier: 1 for tiers 0 and 1, 2 for tiers 2
    // and 3, 3 for tier 4.
    return base * (tier / 2 + 1);
}

}  // namespace Entities::Level
