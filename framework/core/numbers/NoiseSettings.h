#pragma once

#include "engine/objects/DataSheet.h"

namespace Orvo::NoiseGen {

// Values that change gently from place to place, such as the height of hills: several layers, each finer and weaker than the last.
// The same seed gives the same landscape.
class ABaseNoiseSettings : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<ABaseNoiseSettings>& type);

    float Evaluate(const Engine::Vector3& point) const;

    int Seed = 1234;
    float Strength = 1;
    int NumLayers = 1;
    float BaseRoughness = 1;  // how close the hills of the first layer lie
    float Roughness = 2;      // by how much closer those of the next
    float Persistence = 0.5f;
    float MinValue = 0;       // what lies lower is level

protected:
    // Of one layer, from its noise between -1 and 1. The weight is for the layer after it.
    virtual float Shape(float noise, float& weight) const = 0;
};

// Round hills.
class SimpleNoiseSettings : public ABaseNoiseSettings {
public:
    static void Describe(Engine::TypeBuilder<SimpleNoiseSettings>& type) { type.Base<ABaseNoiseSettings>(); }

protected:
    float Shape(float noise, float&) const override { return (noise + 1) / 2; }
};

// Sharp ridges, on which alone the finer ones grow.
class RigidNoiseSettings : public ABaseNoiseSettings {
public:
    static void Describe(Engine::TypeBuilder<RigidNoiseSettings>& type);

    float WeightMultiplier = 0.8f;

protected:
    float Shape(float noise, float& weight) const override;
};

}  // namespace Orvo::NoiseGen
