#pragma once

#include <filesystem>

#include "engine/tasks/Task.h"

namespace Entities::Level {
struct RunEndedEvent;
struct RunStartedEvent;
}  // namespace Entities::Level

namespace App {

// Takes whoever builds the game straight into one stage, which may also play itself and tell how it went. The same seed
// gives the same battle. It has a save of its own, which goes away with it.
class StagePlay {
public:
    StagePlay(int stage, int seed, bool automatic, int towerLevel = 1);
    ~StagePlay();
    StagePlay(const StagePlay&) = delete;
    void Start() { GoToStage(*this); }

private:
    static Engine::Task<> GoToStage(StagePlay& self);
    void OnRunStarted(const Entities::Level::RunStartedEvent& event);
    void OnRunEnded(const Entities::Level::RunEndedEvent& event);

    int _stage;
    int _seed;
    bool _automatic;
    int _towerLevel;  // that the player has reached with all of them
    std::filesystem::path _save;
};

}  // namespace App
