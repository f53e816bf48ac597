#pragma once

#include "game/level/fight/attachments/AAttachmentController.h"

namespace Entities::Level {

// The muzzles of a weapon, which fire one after the other. Each muzzle goes through the angles of the shooting pattern on its own.
class Muzzles : public IShootOriginProvider {
public:
    // Returns the muzzle for the next shot, or the transform of the weapon if it has no muzzles. If consume is true, the next call returns the
    // following muzzle.
    Engine::Transform* GetShootOrigin(bool consume) override;
    Engine::Transform* ShootOriginAt(int index) override;
    // Lets all shots start at this place of the model that holds the weapon, such as the hero. If it is null or destroyed, the muzzles of the weapon
    // are used.
    void SetMuzzleOfModel(Engine::Transform* muzzle) { _muzzleOfModel = muzzle; }

protected:
    static void DescribeMuzzles(auto& type) { type.Field("shootOriginList", &Muzzles::_muzzles); }
    virtual Engine::Transform& WeaponTransform() = 0;
    std::size_t MuzzleCount() const { return _muzzles.size(); }
    // Returns the angle for the next shot in degrees.
    float NextPatternAngle(const std::vector<float>& pattern);
    void RestartPattern() { std::ranges::fill(_patternIndices, 0); }

private:
    int NextIndex() const { return (_last + 1) % static_cast<int>(std::max<std::size_t>(_muzzles.size(), 1)); }

    std::vector<Engine::Ref<Engine::Transform>> _muzzles;
    Engine::Ref<Engine::Transform> _muzzleOfModel;
    int _last = 0;                     // index of the muzzle that fired last
    std::vector<int> _patternIndices;  // for each muzzle, the index of its next angle in the pattern
};

}  // namespace Entities::Level
