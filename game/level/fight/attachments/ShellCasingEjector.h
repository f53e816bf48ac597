#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"

namespace Engine {
class MeshRenderer;
}
namespace Orvo::Utils {
class GlobalLayerMask;
}

namespace Entities::Level {

// Throws spent casings out of a weapon. They tumble, bounce on the ground and fade, wherever the weapon turns meanwhile.
class ShellCasingEjector : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ShellCasingEjector>& type);
    // No more than there may be at once.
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

    Engine::Ref<Engine::MeshRenderer> _casing;  // what they look like
    Engine::Vector2 _ejectSpeedRange{1.2f, 2.2f};
    float _spreadAngle = 20;
    float _spinSpeed = 720;
    float _gravityModifier = 1;
    Engine::Ref<Orvo::Utils::GlobalLayerMask> _groundMask;  // they fall through all else
    float _bounce = 0.45f;   // the part of their speed that is left, upwards
    float _dampen = 0.35f;   // and that is lost, along the ground
    float _lifetime = 3;
    float _fadeOutFraction = 0.35f;  // the last part of their life
    int _maxCasings = 40;

    std::vector<Casing> _casings;  // the first ones fly, the others wait
    std::size_t _flying = 0;
};

}  // namespace Entities::Level
