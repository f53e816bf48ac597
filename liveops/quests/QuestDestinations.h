#pragma once

#include "game/startup/NavigationDestinations.h"

// Destinations for quests of this game, in addition to screens and windows.
namespace Entities::Quests {

// Selects the highest unlocked stage in Hard mode. The next destination in the list should open the screen with the stages.
class HardStageNavigationDestination : public Global::ANavigationDestination {
public:
    bool IsValid() const override;
    Engine::Task<> Navigate() override;
};

// Shows a video ad.
class VideoNavigationDestination : public Global::ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<VideoNavigationDestination>& type);
    bool IsValid() const override;
    Engine::Task<> Navigate() override;

private:
    std::string _locationID = "quest";  // the location of the video ad
};

}  // namespace Entities::Quests
