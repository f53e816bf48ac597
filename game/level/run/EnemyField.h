#pragma once

#include "game/level/units/IUnit.h"

namespace Entities::Level {

class EnemyController;

// What searches for targets read of all enemies, side by side in memory and in the order in which they were spawned. Each
// enemy writes its own line when it changes, and all of them before every physics step.
class EnemyField {
public:
    struct Line {
        Engine::Vector3 position{0, 0, 0};
        Engine::Vector3 front{0, 0, 0};
        float health = 0;
        float priority = 0;  // of its rank, and one more for those that shoot
        std::uint8_t layer = 0;
        TargetabilityState targetability = TargetabilityState::Untargetable;

        bool IsTargetable() const { return health > 0 && targetability == TargetabilityState::Targetable; }
    };

    const std::vector<EnemyController*>& Enemies() const { return _enemies; }
    std::span<const Line> Lines() const { return _lines; }
    int Count() const { return static_cast<int>(_enemies.size()); }
    bool IsEmpty() const { return _enemies.empty(); }

    void Add(EnemyController& enemy);
    void Remove(const EnemyController& enemy);
    void Clear();
    // Reads one enemy again, or all.
    void Refresh(const EnemyController& enemy);
    void RefreshAll();

private:
    int Find(const EnemyController& enemy) const;

    std::vector<EnemyController*> _enemies;
    std::vector<Line> _lines;
};

}  // namespace Entities::Level
