#pragma once

#include "game/level/fight/attachments/AAttachmentController.h"

namespace Entities::Level {

// The muzzles of a weapon, which fire one after the other. Each muzzle goes through the angles of the shooting pattern on its own.
class Muzzles : public IShootOriginProvider {
public:
    // Returns the next muzzle, or the transform of the weapon if it has none.
    Engine::Transform* GetShootOrigin(bool consume) override;
    Engine::Transform* ShootOriginAt(int index) override;

protected:
    static void DescribeMuzzles(auto& type) { type.Field("shootOriginList", &Muzzles::_muzzles); }
    virtual Engine::Transform& WeaponItself() = 0;
    std::size_t MuzzleCount() const { return _muzzles.size(); }
    // Returns the angle for the next shot in degrees.
    float NextPatternAngle(const std::vector<float>& pattern);
    void RestartPattern() { std::ranges::fill(_patternIndices, 0); }

private:
    int NextIndex() const { return (_last + 1) % static_cast<int>(std::max<std::size_t>(_muzzles.size(), 1)); }

    std::vector<Engine::Ref<Engine::Transform>> _muzzles;
    int _last = 0;                     // muzzle that was used last
    std::vector<int> _patternIndices;  // next angle of the pattern for each muzzle
};

}  // namespace Entities::Level
