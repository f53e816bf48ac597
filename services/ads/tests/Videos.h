#pragma once

#include "engine/objects/Component.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "services/ads/IRewardedVideos.h"

namespace Orvo::Ads {

// Each takes a second, and the test says whether the player stays.
struct Videos : Engine::Component, IRewardedVideos {
    static void Describe(Engine::TypeBuilder<Videos>&) {}
    Engine::Task<bool> Show(std::string) override {
        co_await Engine::UnscaledSeconds(1);
        co_return watches;
    }
    VideoWithSkipType CurrentSkipAvailable() const override { return VideoWithSkipType::Video; }
    bool IsFreeSkipActive() const override { return false; }
    bool SkipitsEnabled() const override { return false; }
    bool TryToSpendSkipit(std::string_view, int) override { return false; }
    Engine::Signal<>& SkipStateChanged() override { return changed; }
    bool watches = true;
    Engine::Signal<> changed;
};

}  // namespace Orvo::Ads
