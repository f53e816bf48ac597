#pragma once

#include <array>

#include "engine/callbacks/Signal.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// The strength of one side in a level: the current value, the highest one, and the latest values for a graph.
struct PowerCurve {
    static constexpr int HISTORY_SIZE = 256;
    void Record(float power);

    float Power = 0;
    float Peak = 0;
    std::array<float, HISTORY_SIZE> History{};
    int HistoryHead = 0;  // index of the oldest value, which is replaced next
};

// Measures the strength of all living enemies, to compare it with the power of the player. Peak and history continue from
// level to level.
class RuntimeDifficultyMonitor {
public:
    static const PowerCurve& AlivePower() { return _alivePower; }
    static int WaveIndex() { return _waveIndex; }
    static bool IsActive() { return _isActive; }
    static float ClosestEnemyDistance() { return _closestEnemyDistance; }
    static Engine::Signal<>& Changed() { return _changed; }

    static void NotifyWaveStarted(int waveIndex);
    static void NotifySpawn(const EnemyDefinition* definition);
    static void NotifyRemoved(const EnemyDefinition* definition);
    static void NotifyClosestEnemyDistance(float distance) {
        _closestEnemyDistance = distance;
    }  // sends no signal, because it is called in every frame
    static void NotifyLevelEnded();
    static void Reset();

private:
    static inline PowerCurve _alivePower;
    static inline int _waveIndex = 0;
    static inline bool _isActive = false;
    static inline float _closestEnemyDistance = 0;
    static inline Engine::Signal<> _changed;
};

// Measures the power that the player has gained by towers and skills in the level.
class RuntimePlayerPowerMonitor {
public:
    static constexpr float TOWER_BASE_POWER = 10;
    static constexpr float META_LEVEL_POWER = 2;  // power that each level of a tower above 1 adds
    static constexpr float ELEMENTAL_WEAKNESS_MULT = 2;
    static constexpr float NEW_TOWER_EXTRA_POWER = 8;
    static constexpr std::array<float, 6> RARITY_POWER{2, 4, 7, 12, 18, 25};

    static const PowerCurve& PlayerPower() { return _player; }
    static bool IsActive() { return _isActive; }
    static Engine::Signal<>& Changed() { return _changed; }

    static void NotifyActivated();
    static void NotifyReset();
    static void NotifyTowerPlaced(const ATowerDefinition* definition, float elementalMultiplier);
    static void NotifySkillSelected(int rarityNumber, bool isNewTower);
    static void Add(float power);
    static void Reset();

private:
    static inline PowerCurve _player;
    static inline bool _isActive = false;
    static inline Engine::Signal<> _changed;
};

}  // namespace Entities::Level
