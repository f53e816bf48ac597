/*
 * Turns noise into layered heights and describes the settings to the engine's type system. SumUp
 * holds the loop over the layers for both Evaluate, which feeds it real noise, and
 * MaxPossibleValue, which feeds it the highest noise. The virtual Shape decides how a layer looks,
 * and NoiseLayer adds up several settings objects.
 */
#include "framework/core/numbers/NoiseSettings.h"

#include "engine/types/Type.h"
#include "framework/core/numbers/Noise.h"

namespace Orvo::NoiseGen {

using Engine::Vector3;

template <class Field>
float ABaseNoiseSettings::SumUp(Field noiseAt) const {
    // weight lives across the loop, since Shape may change it for the next layer. Frequencies and
    // amplitudes are 1, 2, 4 and 1, 0.5, 0.25 for three layers with the default factors.
    float sum = 0, frequency = BaseRoughness, amplitude = 1, weight = 1;
    for (int layer = 0; layer < NumLayers; ++layer) {
        sum += Shape(noiseAt(frequency), weight) * amplitude;
        frequency *= Roughness;
        amplitude *= Persistence;
    }
    return std::max(0.0f, sum - MinValue) * Strength;
}

float ABaseNoiseSettings::Evaluate(const Vector3& point, int seed) const {
    Noise noise(seed);
    return SumUp([&](float frequency) { return noise.Evaluate(point * frequency + Center); });
}

// Takes the same path as Evaluate, so MinValue and Strength are included. Three layers of
// SimpleNoiseSettings with default values give 1 + 0.5 + 0.25 = 1.75.
float ABaseNoiseSettings::MaxPossibleValue() const {
    return SumUp([&](float) { return HighestNoise(); });
}

// Noise 0 is the crest. With weight 1 and the default multiplier, noise 0 returns 1 and passes on
// 0.8, while noise 0.5 returns 0.25 and passes on 0.2.
float RigidNoiseSettings::Shape(float noise, float& weight) const {
    float ridge = 1 - std::abs(noise);
    float shaped = ridge * ridge * weight;
    weight = std::clamp(shaped * WeightMultiplier, 0.0f, 1.0f);
    return shaped;
}

float NoiseLayer::Evaluate(const std::vector<NoiseLayer>& layers, const Vector3& point) {
    if (layers.empty()) return 0;
    auto height = [&](const NoiseLayer& layer) { return layer.NoiseSettings ? layer.NoiseSettings->Evaluate(point) : 0; };
    // The first height is calculated even if that layer is disabled, because later layers may
    // still use it as a mask.
    float first = height(layers.front()), sum = layers.front().Enabled ? first : 0;
    for (const NoiseLayer& layer : layers | std::views::drop(1)) {
        if (layer.Enabled) sum += height(layer) * (layer.UseFirstLayerAsMask ? first : 1);
    }
    return sum;
}

void ABaseNoiseSettings::Describe(Engine::TypeBuilder<ABaseNoiseSettings>& type) {
    using Self = ABaseNoiseSettings;
    type.Fields<&Self::Seed, &Self::Strength>();
    type.Field<&Self::NumLayers>().Between(1, 8);
    type.Field<&Self::Persistence>().Between(0, 1);
    type.Fields<&Self::BaseRoughness, &Self::Roughness, &Self::Center, &Self::MinValue>();
}
void RigidNoiseSettings::Describe(Engine::TypeBuilder<RigidNoiseSettings>& type) {
    type.Base<ABaseNoiseSettings>();
    type.Field<&RigidNoiseSettings::WeightMultiplier>();
}
void NoiseLayer::Describe(Engine::TypeBuilder<NoiseLayer>& type) {
    type.Fields<&NoiseLayer::Enabled, &NoiseLayer::UseFirstLayerAsMask>();
    type.Field<&NoiseLayer::NoiseSettings>().Needed();
}
static const Engine::Described<SimpleNoiseSettings> described;

}  // namespace Orvo::NoiseGen
