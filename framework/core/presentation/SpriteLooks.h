#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"

// Effects that designers add to sprites in the world.
namespace Orvo::StateControls {

// Adds a pulsing light to the sprite. With a random phase, each sprite pulses at a different time.
class InnerPulseSpriteSetup : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<InnerPulseSpriteSetup>& type);
    void Apply();

protected:
    void OnEnable() override { Apply(); }

private:
    bool _randomizePhaseOnEnable = true;
    float _phase = 0;
    bool _overrideShaderValues = false;        // if false, the values below are those of the sprite's material
    Engine::Vector2 _pulseCenter{0.5f, 0.5f};  // as fractions of the sprite's size
    Engine::Vector2 _pulseArea{0.72f, 0.78f};
    float _pulseSpeed = 1.6f;
    float _maskSoftness = 0.12f;
    float _brightness = 0.1f;
};

// Shows a random sprite each time the object is enabled.
class RandomSpriteOnEnable : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RandomSpriteOnEnable>& type);

protected:
    void OnEnable() override;

private:
    std::vector<Engine::Ref<Engine::Sprite>> _sprites;
};

}  // namespace Orvo::StateControls
