#pragma once

#include "game/startup/NavigationDestinations.h"

// Where quests of this game are done, besides screens and windows.
namespace Entities::Quests {

// Chooses the hardest night in Hard mode that is open. The screen with the stages comes next in the list.
class HardStageNavigationDestination : public Global::ANavigationDestination {
public:
    bool IsValid() const override;
    Engine::Task<> Navigate() override;
};

// A video, for those who ask for one.
class VideoNavigationDestination : public Global::ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<VideoNavigationDestination>& type);
    bool IsValid() const override;
    Engine::Task<> Navigate() override;

private:
    std::string _locationID = "quest";
};

}  // namespace Entities::Quests
