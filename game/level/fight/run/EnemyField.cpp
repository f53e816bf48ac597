/*
 * Keeps three parallel arrays in which one index stands for the same enemy, so each addition or
 * removal must change all of them. Handles remember an index that removals can leave too high, and
 * Find corrects it on the next lookup.
 */
#include "game/level/fight/run/EnemyField.h"

#include "engine/objects/Fetch.h"
#include "engine/objects/Transform.h"

namespace Entities::Level {

void EnemyField::Add(EnemyController& enemy, Handle& handle, const Engine::Transform& transform, const Entry& entry, float front) {
    if (handle.IsSet()) return;
    handle._index = Count();
    _enemies.push_back(&enemy);
    _transforms.push_back({&handle, &transform});
    _entries.push_back(entry);
    constexpr float Rounding = 0.01f;
    _longestFront = std::max(_longestFront, front + Rounding);
}

void EnemyField::Remove(const Handle& handle) {
    int index = Find(handle);
    if (index < 0) return;
    // Marks the enemy as absent, so that Add accepts its handle again.
    _transforms[index].handle->_index = -1;
    _enemies.erase(_enemies.begin() + index);
    _transforms.erase(_transforms.begin() + index);
    _entries.erase(_entries.begin() + index);
}

void EnemyField::Clear() {
    for (const TrackedTransform& tracked : _transforms) tracked.handle->_index = -1;
    _enemies.clear();
    _transforms.clear();
    _entries.clear();
    // Removing single enemies doesn't lower this value; only Clear does, so MayBeWithin may let
    // through too many enemies but not too few.
    _longestFront = 0;
}

int EnemyField::Find(const Handle& handle) const {
    // Earlier entries may have been removed since _index was set.
    int index = std::min(handle._index, Count() - 1);
    while (index >= 0 && _transforms[index].handle != &handle) --index;
    // Stores the corrected index to shorten the next search. For example, 5 becomes 3 after two
    // earlier entries were removed.
    if (index >= 0) _transforms[index].handle->_index = index;
    return index;
}

void EnemyField::Refresh(const Handle& handle, const Entry& entry) {
    if (int index = Find(handle); index >= 0) _entries[index] = entry;
}

void EnemyField::RefreshPositions() {
    for (int i = 0; i < Count(); ++i) {
        if (i + 8 < Count()) Engine::PrefetchToMove(_transforms[i + 8].transform);
        _entries[i].position = _transforms[i].transform->Position();
    }
}

}  // namespace Entities::Level
