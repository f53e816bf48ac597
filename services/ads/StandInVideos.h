#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/ui/window/WindowController.h"
#include "services/ads/IRewardedVideos.h"

namespace Engine {
class Slider;
}

namespace Orvo::Ads {

// Where there is no network that sells advertisements, a window of some seconds stands in for each video.
class StandInVideos : public Core::AServiceManager<StandInVideos>, public IRewardedVideos {
public:
    static void Describe(Engine::TypeBuilder<StandInVideos>& type);

    VideoWithSkipType CurrentSkipAvailable() const override { return VideoWithSkipType::Video; }
    bool IsFreeSkipActive() const override { return false; }
    bool SkipitsEnabled() const override { return false; }
    bool TryToSpendSkipit(std::string_view, int) override { return false; }
    Engine::Signal<>& SkipStateChanged() override { return _skipStateChanged; }

protected:
    Engine::Task<bool> Show(std::string locationID) override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    Engine::Ref<View::WindowDefinition> _window;
    Engine::Signal<> _skipStateChanged;
};

// Closes by itself; who closes it earlier has watched nothing.
class StandInVideoWindow : public View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<StandInVideoWindow>& type);

protected:
    void OnWindowOpened() override;
    void OnWindowClosing() override;

private:
    Engine::Task<> Run();

    Engine::Ref<Engine::Slider> _progress;
    float _seconds = 3;
    Engine::Task<> _video;
};

}  // namespace Orvo::Ads
