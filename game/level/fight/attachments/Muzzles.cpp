/*
 * Picks where each shot starts, cycling through the muzzles, and steps each muzzle through the
 * pattern on its own.
 */
#include "game/level/fight/attachments/Muzzles.h"

namespace Entities::Level {

Engine::Transform* Muzzles::ShootOriginAt(int index) {
    if (_muzzleOfModel) return _muzzleOfModel.Get();
    Engine::Transform* muzzle = index >= 0 && index < static_cast<int>(_muzzles.size()) ? _muzzles[index].Get() : nullptr;
    return muzzle ? muzzle : &WeaponTransform();
}

Engine::Transform* Muzzles::GetShootOrigin(bool consume) {
    int next = NextIndex();
    if (consume) _last = next;
    return ShootOriginAt(next);
}

float Muzzles::NextPatternAngle(const std::vector<float>& pattern) {
    if (pattern.empty()) return 0;
    _patternIndices.resize(std::max<std::size_t>(_muzzles.size(), 1), 0);
    // To get the angle of the muzzle that fires next, call this before GetShootOrigin(true) moves
    // on.
    return pattern[_patternIndices[NextIndex()]++ % pattern.size()];
}

}  // namespace Entities::Level
