#pragma once

#include "game/level/fight/Fwd.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

// The data of all enemies that searches for targets need, in one array in the order of spawning. Each enemy has one entry and updates it
// when the data change. All positions are updated before every physics step.
class EnemyField {
public:
    struct Entry {
        Engine::Vector3 position{0, 0, 0};
        float health = 0;
        float priority = 0;  // targeting priority of the enemy's rank, plus 1 if the enemy shoots
        std::uint8_t layer = 0;
        TargetabilityState targetability = TargetabilityState::Untargetable;

        bool IsTargetable() const { return health > 0 && targetability == TargetabilityState::Targetable; }
    };

    // Stored in each enemy, to find its entry in the array.
    class Handle {
    public:
        bool IsSet() const { return _index >= 0; }

    private:
        friend class EnemyField;
        int _index = -1;  // index of the entry, or a higher one if earlier entries were removed
    };

    const std::vector<EnemyController*>& Enemies() const { return _enemies; }
    std::span<const Entry> Entries() const { return _entries; }
    int Count() const { return static_cast<int>(_enemies.size()); }
    bool IsEmpty() const { return _enemies.empty(); }
    // A quick check before the exact distance is calculated. Returns false if the enemy and its front can't be within distance of position.
    bool MayBeWithin(int enemy, float distance, const Engine::Vector3& position) const {
        constexpr float MostInOneStep = 0.5f;
        Engine::Vector3 offset = _entries[enemy].position - position;
        float maxDistance = distance + _longestFront + MostInOneStep;
        return glm::dot(offset, offset) <= maxDistance * maxDistance;
    }
    // Returns the greatest distance between the position and the front of an enemy.
    float LongestFront() const { return _longestFront; }

    // Called by EnterField and LeaveField of the enemy. front is the distance between the enemy's position and its front.
    void Add(EnemyController& enemy, Handle& handle, const Engine::Transform& transform, const Entry& entry, float front);
    void Remove(const Handle& handle);
    void Clear();
    void Refresh(const Handle& handle, const Entry& entry);
    // Updates all positions.
    void RefreshPositions();

private:
    int Find(const Handle& handle) const;

    struct TrackedTransform {
        Handle* handle;
        const Engine::Transform* transform;
    };
    std::vector<EnemyController*> _enemies;
    std::vector<TrackedTransform> _transforms;
    std::vector<Entry> _entries;
    float _longestFront = 0;
};

}  // namespace Entities::Level
