#pragma once

#include <array>
#include <span>

#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"

namespace Entities::Level {

class EnemyController;
class RunInstance;

// Parts of memory that are read together, to prefetch them.
using MemoryToFetch = std::array<std::span<const std::byte>, 6>;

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
        // Stored here, because reading these addresses from the enemy would mean waiting for memory.
        MemoryToFetch reads;
        EnemyController* Due() const;
    };
    Engine::Task<> Go();
    void RunDueTurns();

    std::vector<Entry> _all;
    bool _isGoing = false;
};

}  // namespace Entities::Level
