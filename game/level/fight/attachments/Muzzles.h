#pragma once

#include "game/level/fight/attachments/AAttachmentController.h"

namespace Entities::Level {

// Where the shots of a weapon leave it, one muzzle after the other. Each turns its shots by the angles of a pattern in turn.
class Muzzles : public IShootOriginProvider {
public:
    // The next one; the weapon itself where there is none.
    Engine::Transform* GetShootOrigin(bool consume) override;
    Engine::Transform* ShootOriginAt(int index) override;

protected:
    static void DescribeMuzzles(auto& type) { type.Field("shootOriginList", &Muzzles::_muzzles); }
    virtual Engine::Transform& WeaponItself() = 0;
    std::size_t MuzzleCount() const { return _muzzles.size(); }
    // For the shot that leaves the next muzzle.
    float NextPatternAngle(const std::vector<float>& pattern);
    void RestartPattern() { std::ranges::fill(_patternIndices, 0); }

private:
    int NextIndex() const { return (_last + 1) % static_cast<int>(std::max<std::size_t>(_muzzles.size(), 1)); }

    std::vector<Engine::Ref<Engine::Transform>> _muzzles;
    int _last = 0;
    std::vector<int> _patternIndices;  // one for each muzzle
};

}  // namespace Entities::Level
