#include "framework/core/presentation/SpriteLooks.h"

#include "engine/content/AssetReview.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"

namespace Orvo::StateControls {

using Engine::Random;

void InnerPulseSpriteSetup::Apply() {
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

void RandomSpriteOnEnable::OnEnable() {
    auto* renderer = GetComponent<Engine::SpriteRenderer>();
    if (!renderer || _sprites.empty()) return;
    int count = static_cast<int>(_sprites.size());
    renderer->SetSprite(_sprites[Random::Separately([count] { return Random::Range(0, count); })].Get());
}

void InnerPulseSpriteSetup::Describe(Engine::TypeBuilder<InnerPulseSpriteSetup>& type) {
    using Self = InnerPulseSpriteSetup;
    type.Fields<&Self::_randomizePhaseOnEnable, &Self::_phase, &Self::_overrideShaderValues, &Self::_pulseCenter, &Self::_pulseArea>();
    type.Field<&Self::_pulseSpeed>().Between(0, 10);
    type.Field<&Self::_maskSoftness>().Between(0.001, 0.5);
    type.Field<&Self::_brightness>().Between(0, 1);
}
void RandomSpriteOnEnable::Describe(Engine::TypeBuilder<RandomSpriteOnEnable>& type) { type.Field<&RandomSpriteOnEnable::_sprites>().Needed(); }
static const Engine::NeedsComponent<InnerPulseSpriteSetup, Engine::SpriteRenderer> pulseNeedsSprite;
static const Engine::NeedsComponent<RandomSpriteOnEnable, Engine::SpriteRenderer> randomNeedsSprite;

}  // namespace Orvo::StateControls
