#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/types/TypeFwd.h"

namespace Engine {
class Sprite;
}

// What designers put beside a sprite in the world.
namespace Orvo::StateControls {

// Lets a light come and go within the sprite. Each pulses at a time of its own, or all of them together.
class InnerPulseSpriteSetup : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<InnerPulseSpriteSetup>& type);
    void Apply();

protected:
    void OnEnable() override { Apply(); }

private:
    bool _randomizePhaseOnEnable = true;
    float _phase = 0;
    Engine::Vector2 _pulseCenter{0.5f, 0.5f};  // as parts of the sprite
    Engine::Vector2 _pulseArea{0.72f, 0.78f};
    float _pulseSpeed = 1.6f;
    float _maskSoftness = 0.12f;
    float _brightness = 0.1f;
};

// Another picture each time that the object comes up.
class RandomSpriteOnEnable : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RandomSpriteOnEnable>& type);

protected:
    void OnEnable() override;

private:
    std::vector<Engine::Ref<Engine::Sprite>> _sprites;
};

}  // namespace Orvo::StateControls
