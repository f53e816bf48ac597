#pragma once

#include "engine/objects/Component.h"

namespace Entities::Level {

// Slows the battle down when its object appears, for example the explosion of a giant.
class SlowMotionTrigger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SlowMotionTrigger>& type);

protected:
    void OnEnable() override;

private:
    float _scale = 0.15f;
    float _duration = 0.7f;  // in seconds of real time
};

}  // namespace Entities::Level
