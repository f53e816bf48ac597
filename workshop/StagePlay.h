#pragma once

#include "app/Options.h"
#include "engine/tasks/Task.h"
#include "game/level/fight/Fwd.h"
#include "workshop/OwnSave.h"

namespace App {

// Takes whoever builds the game straight into one stage, which may also play itself and tell how it went. The same seed
// gives the same battle. It has a save of its own, which goes away with it, unless it goes on with one that is kept: there the
// player takes his chests and spends all he can on his towers before he fights.
class StagePlay {
public:
    explicit StagePlay(const Options& options);
    void Start() { GoToStage(*this); }

private:
    // What whoever balances the game wants to know of a run.
    struct Course {
        int mostEnemies = 0;     // at once
        float emptyField = 0;    // the longest time in which nobody was there, in seconds
        int drafts = 0;
        float shortestPause = 0; // between two of them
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
    Course _course;
};

}  // namespace App
