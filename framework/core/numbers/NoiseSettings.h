#pragma once

#include "engine/objects/DataSheet.h"

namespace Orvo::NoiseGen {

// Values that change gently from place to place, such as the height of hills: several layers, each finer and weaker than the last.
// The same seed gives the same landscape.
class ABaseNoiseSettings : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<ABaseNoiseSettings>& type);

    float Evaluate(const Engine::Vector3& point) const { return Evaluate(point, Seed); }
    float Evaluate(const Engine::Vector3& point, int seed) const;
    // What no place is above.
    float MaxPossibleValue() const;

    int Seed = 1234;
    float Strength = 1;
    int NumLayers = 1;
    float BaseRoughness = 1;  // how close the hills of the first layer lie
    float Roughness = 2;      // by how much closer those of the next
    float Persistence = 0.5f;
    Engine::Vector3 Center{0, 0, 0};  // where to look, in the noise itself
    float MinValue = 0;       // what lies lower is level

protected:
    // Of one layer, from its noise between -1 and 1. The weight is for the layer after it.
    virtual float Shape(float noise, float& weight) const = 0;
    virtual float HighestNoise() const = 0;  // where that is at its highest

private:
    template <class Field>
    float SumUp(Field noiseAt) const;
};

// Round hills.
class SimpleNoiseSettings : public ABaseNoiseSettings {
protected:
    float Shape(float noise, float&) const override { return (noise + 1) / 2; }
    float HighestNoise() const override { return 1; }
};

// Sharp ridges, on which alone the finer ones grow.
class RigidNoiseSettings : public ABaseNoiseSettings {
public:
    static void Describe(Engine::TypeBuilder<RigidNoiseSettings>& type);

    float WeightMultiplier = 0.8f;

protected:
    float Shape(float noise, float& weight) const override;
    float HighestNoise() const override { return 0; }
};

// One of several such landscapes that lie upon each other.
struct NoiseLayer {
    static void Describe(Engine::TypeBuilder<NoiseLayer>& type);
    static float Evaluate(const std::vector<NoiseLayer>& layers, const Engine::Vector3& point);

    bool Enabled = true;
    bool UseFirstLayerAsMask = false;  // rises only where the first layer does, and as far
    Engine::Ref<ABaseNoiseSettings> NoiseSettings;
};

}  // namespace Orvo::NoiseGen
