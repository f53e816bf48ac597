/*
 * Rates a tower by its damage per second and its tier.
 */
#include "game/level/ui/TowerPower.h"


namespace Entities::Level {

int TowerPower(const ATowerDefinition& tower, int tier) {
    constexpr int HelperPower = 50;
    auto* weapon = Engine::As<WeaponConfig>(tower.BaseConfig());
    int base = weapon && weapon->Cooldown() > 0 ? std::max(Engine::Truncate<int>(weapon->Damage() / weapon->Cooldown() * 10), 1) : HelperPower;
    // Grows with every second tier: a base of 80 stays 80 at tier 1 and is 160 at tiers 2 and 3.
    return base * (tier / 2 + 1);
}

}  // namespace Entities::Level
