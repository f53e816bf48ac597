/*
 * Compares the noise with fixed reference values, then checks the height settings and layers built
 * on it. The settings are sampled along a line to prove range, smoothness and the effect of the
 * seed, while the layer test works out the expected sums from a single sampled height.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "framework/core/numbers/Noise.h"
#include "framework/core/numbers/NoiseSettings.h"

namespace Orvo::NoiseGen {
namespace {

// In the last two cases all coordinates are whole numbers. Gradient noise is zero at such points
// whatever the seed is.
TEST(Noise, MatchesTheReferenceValues) {
    struct {
        Engine::Vector3 place;
        int seed;
        float value;
    } cases[] = {{{0.5f, 0.25f, 0.125f}, 0, 0.34345448f},
                 {{-3, -1.5f, 7.75f}, 0, 0.50433914f},
                 {{1.3f, -2.6f, 300.25f}, 1234, -0.57183764f},
                 {{-2.4f, -1, -1.3f}, 1, 0.88001432f},
                 {{0, 0, 0}, 77, 0},
                 {{-1, -2, -3}, 1, 0}};
    for (const auto& testCase : cases) EXPECT_NEAR(Noise(testCase.seed).Evaluate(testCase.place), testCase.value, 1e-5f) << testCase.seed;
    EXPECT_EQ(Noise(257).Evaluate({0.5f, 0.25f, 0.125f}), Noise().Evaluate({0.5f, 0.25f, 0.125f})) << "257 permutes nothing";
}

TEST(Noise, IsSmoothWithinItsRangeAndDependsOnTheSeed) {
    Engine::Application application;
    auto& round = Engine::DataSheet::Create<SimpleNoiseSettings>();
    auto& sharp = Engine::DataSheet::Create<RigidNoiseSettings>();
    // The casts give both pointers one type, without which the braced list could not be looped
    // over.
    for (ABaseNoiseSettings* hills : {static_cast<ABaseNoiseSettings*>(&round), static_cast<ABaseNoiseSettings*>(&sharp)}) {
        hills->NumLayers = 3;
        hills->MinValue = 0.2f;
        float lowest = 1e9f, highest = 0, steepest = 0, last = hills->Evaluate({0, 0, 0});
        for (int step = 1; step < 2000; ++step) {
            float height = hills->Evaluate({static_cast<float>(step) / 100, -3, 0.5f});
            lowest = std::min(lowest, height);
            highest = std::max(highest, height);
            // The first step is left out because last then holds the height at the origin, which
            // is not a neighbor on the sampled line.
            if (step > 1) steepest = std::max(steepest, std::abs(height - last));
            last = height;
        }
        EXPECT_GE(lowest, 0);
        // Without this, a constant height would pass the other checks.
        EXPECT_GT(highest, lowest + 0.5f);
        EXPECT_LE(highest, hills->MaxPossibleValue());
        EXPECT_LT(steepest, 0.25f);
        hills->Seed = 77;
        // last is still the height at x = 19.99 with the old seed, so the same point is compared.
        // It also shows that a seed changed after use takes effect.
        EXPECT_NE(hills->Evaluate({19.99f, -3, 0.5f}), last);
    }
    // Three layers that halve in strength reach 1 + 0.5 + 0.25 = 1.75, and MinValue is taken off.
    EXPECT_FLOAT_EQ(round.MaxPossibleValue(), 1.75f - 0.2f);
}

TEST(Noise, AddsLayersAndAppliesTheFirstAsMask) {
    Engine::Application application;
    auto& plain = Engine::DataSheet::Create<SimpleNoiseSettings>();
    std::vector<NoiseLayer> layers = {{.NoiseSettings = &plain}, {.UseFirstLayerAsMask = true, .NoiseSettings = &plain}};
    Engine::Vector3 position(0.5f, 0.25f, 0.125f);
    float height = plain.Evaluate(position);
    // Both layers have the same height h. The second is multiplied by the first as its mask, which
    // gives h + h * h.
    EXPECT_FLOAT_EQ(NoiseLayer::Evaluate(layers, position), height + height * height);
    layers[0].Enabled = false;
    EXPECT_FLOAT_EQ(NoiseLayer::Evaluate(layers, position), height * height) << "A disabled first layer is still the mask";
    EXPECT_EQ(NoiseLayer::Evaluate({}, position), 0);
}

}  // namespace
}  // namespace Orvo::NoiseGen
