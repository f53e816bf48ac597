#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/ads/IRewardedVideos.h"

namespace Engine {
class Slider;
}

namespace Entities::Level {

// Where there is no network that sells advertisements, a window of some seconds stands in for each video.
class StandInVideos : public Orvo::Core::AServiceManager<StandInVideos>, public IRewardedVideos {
public:
    static void Describe(Engine::TypeBuilder<StandInVideos>& type);

    Engine::Task<bool> Show(std::string locationID) override;
    VideoWithSkipType CurrentSkipAvailable() const override { return VideoWithSkipType::Video; }
    bool IsFreeSkipActive() const override { return false; }
    bool SkipitsEnabled() const override { return false; }
    bool TryToSpendSkipit(std::string_view, int) override { return false; }
    Engine::Signal<>& SkipStateChanged() override { return _skipStateChanged; }

protected:
    void RegisterService() override;
    void UnregisterService() override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    Engine::Signal<> _skipStateChanged;
};

// Closes by itself; who closes it earlier has watched nothing.
class StandInVideoWindow : public Orvo::View::WindowController<> {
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

}  // namespace Entities::Level
