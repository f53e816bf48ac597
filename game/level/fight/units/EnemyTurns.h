#pragma once

#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"

namespace Entities::Level {

class EnemyController;
class RunInstance;

// Calls all active enemies of a run in every physics step, in the order in which they were added. One loop for all enemies can prefetch
// the next ones into the cache, which makes steps with many enemies much faster.
class EnemyTurns : public std::enable_shared_from_this<EnemyTurns> {
public:
    static EnemyTurns& Of(RunInstance& run);

    // Calls the enemy in every step until it is disabled. If the enemy is enabled again, it must be added again.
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
