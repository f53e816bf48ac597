#pragma once

#include "app/IWorkshop.h"
#include "app/Options.h"
#include "engine/tasks/Task.h"
#include "game/level/fight/Fwd.h"
#include "workshop/OwnSave.h"

namespace App {

// Starts a stage directly. Can play it automatically and print the result. The same seed gives the same battle. Uses a temporary save, unless a save
// is given: then the player first claims all chests and upgrades towers.
class StagePlay final : public AutomaticPlayer {
public:
    explicit StagePlay(const Options& options);
    void Start() override { GoToStage(*this); }

private:
    // The measurements of a run for balancing.
    struct Measurements {
        int mostEnemies = 0;   // the greatest number of enemies that existed at the same time
        float emptyField = 0;  // the longest time without enemies, in seconds
        int drafts = 0;
        float shortestPause = 0;  // the shortest time between two drafts, in seconds
        float lastDraft = 0;
    };
    static Engine::Task<> GoToStage(StagePlay& self);
    static Engine::Task<> Watch(StagePlay& self);
    void PrepareTowers();
    void OnRunStarted(const Entities::Level::RunStartedEvent& event);
    void OnRunEnded(const Entities::Level::RunEndedEvent& event);

    const Options _options;
    OwnSave _ownSave;
    bool _isFighting = false;
    Measurements _measurements;
};

}  // namespace App
