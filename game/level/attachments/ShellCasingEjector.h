#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/math/Vector.h"

namespace Entities::Level {

// Throws spent casings out of a weapon, by the particle system on its own object.
class ShellCasingEjector : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ShellCasingEjector>& type);
    void Eject(int count);

protected:
    void OnCreate() override;

private:
    float _casingSize = 0.05f;
    Engine::Vector2 _ejectSpeedRange{1.2f, 2.2f};
    float _spreadAngle = 20;
    float _spinSpeed = 720;
    float _gravityModifier = 1;
    float _lifetime = 3;
    int _maxCasings = 40;
};

}  // namespace Entities::Level
