#include <gtest/gtest.h>

#include "engine/Application.h"
#include "framework/core/numbers/NoiseSettings.h"

namespace Orvo::NoiseGen {
namespace {

TEST(Noise, MakesGentleHillsThatASeedDecides) {
    Engine::Application application;
    auto& round = Engine::DataSheet::Create<SimpleNoiseSettings>();
    auto& sharp = Engine::DataSheet::Create<RigidNoiseSettings>();
    for (ABaseNoiseSettings* hills : {static_cast<ABaseNoiseSettings*>(&round), static_cast<ABaseNoiseSettings*>(&sharp)}) {
        hills->NumLayers = 3;
        hills->MinValue = 0.2f;
        float lowest = 1e9f, highest = 0, steepest = 0, last = hills->Evaluate({0, 0, 0});
        for (int step = 1; step < 2000; ++step) {
            float height = hills->Evaluate({static_cast<float>(step) / 100, -3, 0.5f});
            lowest = std::min(lowest, height);
            highest = std::max(highest, height);
            if (step > 1) steepest = std::max(steepest, std::abs(height - last));
            last = height;
        }
        EXPECT_GE(lowest, 0);
        EXPECT_GT(highest, lowest + 0.5f);
        EXPECT_LE(highest, 1.75f - 0.2f);
        EXPECT_LT(steepest, 0.2f);
        hills->Seed = 77;
        EXPECT_NE(hills->Evaluate({19.99f, -3, 0.5f}), last);
    }
}

}  // namespace
}  // namespace Orvo::NoiseGen
