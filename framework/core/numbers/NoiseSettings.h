#pragma once

#include "engine/objects/DataSheet.h"

namespace Orvo::NoiseGen {

// Smoothly changing values, such as the height of a landscape. They are the sum of several noise layers, each finer and weaker than the
// previous one. The same seed returns the same values.
class ABaseNoiseSettings : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<ABaseNoiseSettings>& type);

    float Evaluate(const Engine::Vector3& point) const { return Evaluate(point, Seed); }
    float Evaluate(const Engine::Vector3& point, int seed) const;
    // Returns an upper limit for all values.
    float MaxPossibleValue() const;

    int Seed = 1234;
    float Strength = 1;
    int NumLayers = 1;
    float BaseRoughness = 1;  // frequency of the first layer
    float Roughness = 2;      // factor for the frequency of each further layer
    float Persistence = 0.5f;
    Engine::Vector3 Center{0, 0, 0};  // added to each position before the noise is calculated, to select another part of the noise
    float MinValue = 0;               // subtracted from each value; lower ones become 0

protected:
    // Converts the noise of one layer, from -1 to 1, to its height. weight is passed on to the next layer.
    virtual float Shape(float noise, float& weight) const = 0;
    virtual float HighestNoise() const = 0;  // the noise at which Shape is highest

private:
    template <class Field>
    float SumUp(Field noiseAt) const;
};

// Noise that forms round hills when used as terrain height.
class SimpleNoiseSettings : public ABaseNoiseSettings {
protected:
    float Shape(float noise, float&) const override { return (noise + 1) / 2; }
    float HighestNoise() const override { return 1; }
};

// Sharp ridges. Finer layers are only added on the ridges.
class RigidNoiseSettings : public ABaseNoiseSettings {
public:
    static void Describe(Engine::TypeBuilder<RigidNoiseSettings>& type);

    float WeightMultiplier = 0.8f;

protected:
    float Shape(float noise, float& weight) const override;
    float HighestNoise() const override { return 0; }
};

// A layer of noise. The values of all layers are added.
struct NoiseLayer {
    static void Describe(Engine::TypeBuilder<NoiseLayer>& type);
    static float Evaluate(const std::vector<NoiseLayer>& layers, const Engine::Vector3& point);

    bool Enabled = true;
    bool UseFirstLayerAsMask = false;  // multiplies this layer with the first one
    Engine::Ref<ABaseNoiseSettings> NoiseSettings;
};

}  // namespace Orvo::NoiseGen
