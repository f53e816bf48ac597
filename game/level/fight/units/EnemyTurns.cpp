#include "game/level/fight/units/EnemyTurns.h"

#include "engine/objects/Fetch.h"
#include "engine/physics/Rigidbody.h"
#include "engine/tasks/FrameWaits.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModuleInstance.h"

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
    _all.push_back({&enemy, enemy._turn});
    if (!std::exchange(_isGoing, true)) Go();
}

Engine::Task<> EnemyTurns::Go() {
    struct End {
        EnemyTurns& turns;
        ~End() {
            turns._all.clear();
            turns._isGoing = false;
        }
    } end{*this};
    while (!_all.empty()) {
        co_await Engine::NextFixedStep();
        GiveTurns();
    }
}

void EnemyTurns::GiveTurns() {
    // Enemies that are added during the loop have acted in this step already.
    std::size_t count = _all.size(), kept = 0;
    for (std::size_t i = 0; i < count; ++i) {
        Fetch(i, count);
        Entry entry = _all[i];
        if (EnemyController* enemy = entry.Due()) {
            enemy->Act(entry.turn);
            _all[kept++] = entry;
        }
    }
    _all.erase(_all.begin() + static_cast<std::ptrdiff_t>(kept), _all.begin() + static_cast<std::ptrdiff_t>(count));
}

// Prefetches in several stages, because each object contains the address of the next one.
void EnemyTurns::Fetch(std::size_t i, std::size_t count) const {
    if (EnemyController* fourth = i + 8 < count ? _all[i + 8].enemy.Get() : nullptr) {
        Engine::Fetch(&fourth->_turn);
        Engine::Fetch(&fourth->_run);
    }
    if (EnemyController* third = i + 6 < count ? _all[i + 6].Due() : nullptr) {
        Engine::Fetch(third->_acting, sizeof(EnemyController::Acting) * static_cast<std::size_t>(third->_actingCount));
        Engine::Fetch(&third->GetTransform().LocalScale());
        if (Engine::Rigidbody* body = third->Rigidbody()) Engine::Fetch(&body->Velocity);
    }
    if (EnemyController* second = i + 4 < count ? _all[i + 4].Due() : nullptr) {
        for (int module = 0; module < second->_actingCount; ++module) Engine::Fetch(second->_acting[module].module.get());
    }
    if (EnemyController* next = i + 2 < count ? _all[i + 2].Due() : nullptr) {
        for (int module = 0; module < next->_actingCount; ++module) Engine::Fetch(next->_acting[module].module->ReadsFirst());
    }
}

}  // namespace Entities::Level
