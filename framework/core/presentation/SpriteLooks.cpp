// Effects that designers add to sprites in the world.
#include "engine/content/AssetReview.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"

namespace Orvo::StateControls {

using Engine::Random;

// Adds a pulsing light to the sprite. With a random phase, each sprite pulses at a different time.
class InnerPulseSpriteSetup : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<InnerPulseSpriteSetup>& type) {
        using Self = InnerPulseSpriteSetup;
        type.Fields<&Self::_randomizePhaseOnEnable, &Self::_phase, &Self::_overrideShaderValues, &Self::_pulseCenter, &Self::_pulseArea>();
        type.Field<&Self::_pulseSpeed>().Between(0, 10);
        type.Field<&Self::_maskSoftness>().Between(0.001, 0.5);
        type.Field<&Self::_brightness>().Between(0, 1);
    }

protected:
    void OnEnable() override {
        auto* sprite = GetComponent<Engine::SpriteRenderer>();
        if (!sprite) return;
        float phase = _randomizePhaseOnEnable ? Random::Separately([] { return Random::Range(0.0f, 2 * glm::pi<float>()); }) : _phase;
        sprite->OwnValues.SetFloat("_PulsePhase", phase);
        if (!_overrideShaderValues) return;
        sprite->OwnValues.SetVector("_PulseCenter", {_pulseCenter, 0, 0});
        sprite->OwnValues.SetVector("_PulseArea", {_pulseArea, 0, 0});
        sprite->OwnValues.SetFloat("_PulseSpeed", _pulseSpeed);
        sprite->OwnValues.SetFloat("_MaskSoftness", _maskSoftness);
        sprite->OwnValues.SetFloat("_GlowAmount", _brightness);
    }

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
    static void Describe(Engine::TypeBuilder<RandomSpriteOnEnable>& type) { type.Field<&RandomSpriteOnEnable::_sprites>().Needed(); }

protected:
    void OnEnable() override {
        auto* renderer = GetComponent<Engine::SpriteRenderer>();
        if (!renderer || _sprites.empty()) return;
        int count = static_cast<int>(_sprites.size());
        renderer->SetSprite(_sprites[Random::Separately([count] { return Random::Range(0, count); })].Get());
    }

private:
    std::vector<Engine::Ref<Engine::Sprite>> _sprites;
};

static const Engine::NeedsComponent<InnerPulseSpriteSetup, Engine::SpriteRenderer> pulseNeedsSprite;
static const Engine::NeedsComponent<RandomSpriteOnEnable, Engine::SpriteRenderer> randomNeedsSprite;

}  // namespace Orvo::StateControls
