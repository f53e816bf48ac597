#pragma once

#include <array>
#include <span>

#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// The memory that an enemy reads when it acts. It is prefetched.
using MemoryToFetch = std::array<std::span<const std::byte>, 6>;

// Calls all active enemies of a run in every physics step, in the order in which they were added. One loop for all enemies can prefetch
// the next ones into the cache, which makes steps with many enemies much faster.
class EnemyUpdateLoop : public std::enable_shared_from_this<EnemyUpdateLoop> {
public:
    static EnemyUpdateLoop& Of(RunInstance& run);

    // Calls the enemy in every step until it is disabled. If the enemy is enabled again, it must be added again.
    void Add(EnemyController& enemy);

private:
    struct Entry {
        Engine::Ref<EnemyController> enemy;
        std::uint32_t activation;  // the entry is outdated if the enemy has a different number
        // Stored here, because reading these addresses from the enemy would mean waiting for memory.
        MemoryToFetch memory;
        EnemyController* ActiveEnemy() const;  // null if the entry is outdated
    };
    Engine::Task<> Run();
    void UpdateEnemies();

    std::vector<Entry> _entries;
    bool _isRunning = false;
};

}  // namespace Entities::Level
