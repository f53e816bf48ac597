#pragma once

#include "engine/objects/Component.h"

namespace Entities::Level {

// Slows the battle down as its object appears, such as the burst of a giant.
class SlowMotionTrigger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SlowMotionTrigger>& type);

protected:
    void OnEnable() override;

private:
    float _scale = 0.15f;
    float _duration = 0.7f;  // in real time
};

}  // namespace Entities::Level
