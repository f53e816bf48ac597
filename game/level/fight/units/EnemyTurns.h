#pragma once

#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"

namespace Entities::Level {

class EnemyController;
class RunInstance;

// All enemies of a run who act, in the order in which they began: each has his turn in every physics step. One loop for all of them knows who
// comes next, and has him brought from memory meanwhile. With a crowd most of a step would be waiting for that.
class EnemyTurns : public std::enable_shared_from_this<EnemyTurns> {
public:
    static EnemyTurns& Of(RunInstance& run);

    // He has one until he begins or ends to act anew.
    void Add(EnemyController& enemy);

private:
    struct Entry {
        Engine::Ref<EnemyController> enemy;
        std::uint32_t turn;
        EnemyController* Due() const;
    };
    Engine::Task<> Go();
    void GiveTurns();
    void Fetch(std::size_t i, std::size_t count) const;

    std::vector<Entry> _all;
    bool _isGoing = false;
};

}  // namespace Entities::Level
