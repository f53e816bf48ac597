#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "framework/core/Fwd.h"

namespace Entities::Level {

// Throws empty casings out of a weapon. They tumble, bounce on the ground and fade out, and don't move with the weapon.
class ShellCasingEjector : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ShellCasingEjector>& type);
    // Ejects count casings, but never shows more than maxCasings at once.
    void Eject(int count);

protected:
    void OnFrame() override;
    void OnDestroy() override;

private:
    struct Casing {
        Engine::Ref<Engine::MeshRenderer> Body;
        Engine::Vector3 Velocity{0, 0, 0};
        Engine::Vector3 Spin{0, 0, 0};  // degrees per second
        float Ground = 0;
        float Age = 0;
    };
    Casing* TakeCasing();
    void Throw(Casing& casing) const;
    void Move(Casing& casing, float seconds) const;

    Engine::Ref<Engine::MeshRenderer> _casing;              // template of a casing
    Engine::Vector2 _ejectSpeedRange{1.2f, 2.2f};           // least and greatest speed in world units per second
    float _spreadAngle = 20;                                // greatest angle in degrees between the direction of a casing and this object's z axis
    float _spinSpeed = 720;                                 // greatest spin in degrees per second
    float _gravityModifier = 1;                             // factor of the earth's gravity
    Engine::Ref<Orvo::Utils::GlobalLayerMask> _groundMask;  // layers on which casings bounce; they fall through all others
    float _bounce = 0.45f;                                  // fraction of the vertical speed that is kept after a bounce
    float _dampen = 0.35f;                                  // fraction of the horizontal speed that is lost in a bounce
    float _lifetime = 3;                                    // seconds
    float _fadeOutFraction = 0.35f;                         // last fraction of the lifetime, in which a casing fades out
    int _maxCasings = 40;                                   // most casings that are visible at once

    std::vector<Casing> _casings;  // the first _flyingCount ones are visible, the others are pooled
    std::size_t _flyingCount = 0;
};

}  // namespace Entities::Level
