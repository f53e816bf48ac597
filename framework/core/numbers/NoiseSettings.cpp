#include "framework/core/numbers/NoiseSettings.h"

#include <glm/gtc/noise.hpp>

#include "engine/types/Type.h"

namespace Orvo::NoiseGen {

using Engine::Vector3;

float ABaseNoiseSettings::Evaluate(const Vector3& point) const {
    // Each seed looks at another part of the same endless field, beside its seams at whole numbers.
    Vector3 center(static_cast<float>(Seed % 1009) + 0.137f, static_cast<float>(Seed / 1009 % 1013) + 0.731f, 0.419f);
    float sum = 0, frequency = BaseRoughness, amplitude = 1, weight = 1;
    for (int layer = 0; layer < NumLayers; ++layer) {
        sum += Shape(glm::simplex(point * frequency + center), weight) * amplitude;
        frequency *= Roughness;
        amplitude *= Persistence;
    }
    return std::max(0.0f, sum - MinValue) * Strength;
}

float RigidNoiseSettings::Shape(float noise, float& weight) const {
    float ridge = 1 - std::abs(noise);
    float shaped = ridge * ridge * weight;
    weight = std::clamp(shaped * WeightMultiplier, 0.0f, 1.0f);
    return shaped;
}

void ABaseNoiseSettings::Describe(Engine::TypeBuilder<ABaseNoiseSettings>& type) {
    type.Field("seed", &ABaseNoiseSettings::Seed);
    type.Field("strength", &ABaseNoiseSettings::Strength);
    type.Field("numLayers", &ABaseNoiseSettings::NumLayers);
    type.Field("baseRoughness", &ABaseNoiseSettings::BaseRoughness);
    type.Field("roughness", &ABaseNoiseSettings::Roughness);
    type.Field("persistence", &ABaseNoiseSettings::Persistence);
    type.Field("minValue", &ABaseNoiseSettings::MinValue);
}
void RigidNoiseSettings::Describe(Engine::TypeBuilder<RigidNoiseSettings>& type) {
    type.Base<ABaseNoiseSettings>();
    type.Field("weightMultiplier", &RigidNoiseSettings::WeightMultiplier);
}
static const std::tuple<Engine::Described<SimpleNoiseSettings>, Engine::Described<RigidNoiseSettings>> described;

}  // namespace Orvo::NoiseGen
