/*
 * Keeps one list of acting enemies per run and steps it from a single task. Add starts the task if
 * none is going. The task waits for a physics step, lets the entries act that are still valid, and
 * ends once the list is empty.
 */
#include "game/level/fight/units/EnemyTurns.h"

#include "engine/objects/Fetch.h"
#include "engine/tasks/FrameWaits.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyController.h"

namespace Entities::Level {

EnemyTurns& EnemyTurns::Of(RunInstance& run) {
    if (!run.EnemyTurns) run.EnemyTurns = std::make_shared<Level::EnemyTurns>();
    return *run.EnemyTurns;
}

EnemyController* EnemyTurns::Entry::Due() const {
    EnemyController* due = enemy.Get();
    return due && due->_turn == turn ? due : nullptr;
}

void EnemyTurns::Add(EnemyController& enemy) {
    _all.push_back({&enemy, enemy._turn, enemy.ReadsToAct()});
    if (!std::exchange(_isGoing, true)) Go();
}

Engine::Task<> EnemyTurns::Go() {
    // Runs also when the task is destroyed while it waits, so a later Add can start a new one.
    struct End {
        EnemyTurns& turns;
        ~End() {
            turns._all.clear();
            turns._isGoing = false;
        }
    } end{*this};
    while (!_all.empty()) {
        co_await Engine::NextFixedStep();
        RunDueTurns();
    }
}

void EnemyTurns::RunDueTurns() {
    constexpr std::size_t Ahead = 4;  // the number of enemies between a prefetch and the use of its memory
    // Enemies that are added during the loop have acted in this step already.
    std::size_t count = _all.size(), kept = 0;
    for (std::size_t i = 0; i < count; ++i) {
        if (i + Ahead < count && _all[i + Ahead].enemy) {
            for (auto memory : _all[i + Ahead].reads) Engine::Fetch(memory.data(), memory.size());
        }
        EnemyController* enemy = _all[i].Due();
        if (!enemy) continue;
        enemy->Act(_all[i].turn);
        // Closes gaps without changing the order: if B of A, B, C is outdated, C moves to slot 1,
        // and the erase below removes slot 2.
        if (kept != i) _all[kept] = _all[i];
        ++kept;
    }
    _all.erase(_all.begin() + static_cast<std::ptrdiff_t>(kept), _all.begin() + static_cast<std::ptrdiff_t>(count));
}

}  // namespace Entities::Level
