#pragma once

#include "game/level/fight/units/IUnit.h"

namespace Engine {
class Transform;
}

namespace Entities::Level {

class EnemyController;

// What searches for targets read of all enemies, side by side in memory and in the order in which they were spawned. Each
// enemy writes its own line when it changes; where they are is read before every physics step.
class EnemyField {
public:
    struct Line {
        Engine::Vector3 position{0, 0, 0};
        float health = 0;
        float priority = 0;  // of its rank, and one more for those that shoot
        std::uint8_t layer = 0;
        TargetabilityState targetability = TargetabilityState::Untargetable;

        bool IsTargetable() const { return health > 0 && targetability == TargetabilityState::Targetable; }
    };

    // An enemy has one for the field, by which it finds his line.
    class Place {
    public:
        bool IsTaken() const { return _line >= 0; }

    private:
        friend class EnemyField;
        int _line = -1;  // or further up, once others have left
    };

    const std::vector<EnemyController*>& Enemies() const { return _enemies; }
    std::span<const Line> Lines() const { return _lines; }
    int Count() const { return static_cast<int>(_enemies.size()); }
    bool IsEmpty() const { return _enemies.empty(); }
    // False for most of a crowd: neither he nor his front can be so near to a place now, and he needn't be looked at closely.
    bool MayBeWithin(int enemy, float distance, const Engine::Vector3& place) const {
        constexpr float MostInOneStep = 0.5f;
        Engine::Vector3 way = _lines[enemy].position - place;
        float reach = distance + _longestFront + MostInOneStep;
        return glm::dot(way, way) <= reach * reach;
    }
    // How far the front of one of them is ahead of his place, at most.
    float LongestFront() const { return _longestFront; }

    // An enemy comes and goes by his own EnterField and LeaveField. The last number says how far his front is ahead of him.
    void Add(EnemyController& enemy, Place& place, const Engine::Transform& transform, const Line& line, float front);
    void Remove(const Place& place);
    void Clear();
    void Refresh(const Place& place, const Line& line);
    // Reads where all of them are.
    void RefreshPlaces();

private:
    int Find(const Place& place) const;

    struct Member {
        Place* place;
        const Engine::Transform* transform;
    };
    std::vector<EnemyController*> _enemies;
    std::vector<Member> _members;
    std::vector<Line> _lines;
    float _longestFront = 0;
};

}  // namespace Entities::Level
