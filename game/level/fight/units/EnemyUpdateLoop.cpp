/*
 * Lets the enemies of a run act from one shared task that lives as long as there are entries. Add
 * stores an enemy with its current activation number, and each physics step drops the entries
 * whose number no longer matches. The flag for a running task keeps a second one from starting.
 */
#include "game/level/fight/units/EnemyUpdateLoop.h"

#include "engine/objects/Fetch.h"
#include "engine/tasks/FrameWaits.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyController.h"

namespace Entities::Level {

EnemyUpdateLoop& EnemyUpdateLoop::Of(RunInstance& run) {
    if (!run.EnemyUpdateLoop) run.EnemyUpdateLoop = std::make_shared<Level::EnemyUpdateLoop>();
    return *run.EnemyUpdateLoop;
}

EnemyController* EnemyUpdateLoop::Entry::ActiveEnemy() const {
    EnemyController* found = enemy.Get();
    return found && found->_activation == activation ? found : nullptr;
}

void EnemyUpdateLoop::Add(EnemyController& enemy) {
    _entries.push_back({&enemy, enemy._activation, enemy.MemoryUsedByAct()});
    // The entry is stored before Run starts, because Run ends as soon as it finds the list empty.
    if (!std::exchange(_isRunning, true)) Run();
}

Engine::Task<> EnemyUpdateLoop::Run() {
    struct End {
        EnemyUpdateLoop& loop;
        ~End() {
            loop._entries.clear();
            loop._isRunning = false;
        }
    } end{*this};
    while (!_entries.empty()) {
        co_await Engine::NextFixedStep();
        UpdateEnemies();
    }
}

void EnemyUpdateLoop::UpdateEnemies() {
    constexpr std::size_t Ahead = 4;  // the number of enemies between a prefetch and the use of its memory
    // Leaves out enemies that are added during the loop, because EnemyController calls Act before it adds itself.
    std::size_t count = _entries.size(), keptCount = 0;
    for (std::size_t i = 0; i < count; ++i) {
        if (i + Ahead < count && _entries[i + Ahead].enemy) {
            for (auto bytes : _entries[i + Ahead].memory) Engine::Prefetch(bytes.data(), bytes.size());
        }
        EnemyController* enemy = _entries[i].ActiveEnemy();
        if (!enemy) continue;
        // Entries are reached by index, because Act can lead to Add, and push_back may move the
        // whole vector.
        enemy->Act(_entries[i].activation);
        if (keptCount != i) _entries[keptCount] = _entries[i];
        ++keptCount;
    }
    _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(keptCount), _entries.begin() + static_cast<std::ptrdiff_t>(count));
}

}  // namespace Entities::Level
