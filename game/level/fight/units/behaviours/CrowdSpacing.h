#pragma once

#include <cstdint>
#include <vector>

#include "engine/math/Vector.h"

namespace Entities::Level {

class EnemyField;
class SeparationBehaviourModuleInstance;

// Calculates how walking enemies push each other aside and slow each other down. Handles all of them in one pass over flat arrays, in
// each physics step, or in every other step if there are very many.
class CrowdSpacing {
public:
    void Update(const EnemyField& enemies);

private:
    // An enemy with the values that the calculation needs.
    struct Body {
        float x = 0, z = 0;
        float radius = 0;
        float weight = 0;
        int id = 0;
        std::uint8_t layer = 0;                               // only enemies of the same layer affect each other
        SeparationBehaviourModuleInstance* walker = nullptr;  // null if the enemy stands still
        float push = 0;                                       // sideways push by the others
        float blocked = 0;
    };

    void Sort();
    int CellOf(float position, float start, int count) const;
    void SeparateFromNext(Body& unit);
    static bool IsNear(const Body& unit, const Body& other);
    static void Separate(Body& unit, Body& other);
    static void AddPush(Body& unit, const Body& other, float overlap, const Engine::Vector2& offset, float distance);

    std::vector<Body> _unsorted, _sorted;  // in the order of the run, and sorted by cell
    std::vector<Body> _wide;               // enemies that are wider than a cell
    float _widest = 0;                     // greatest radius of the enemies that aren't in _wide
    std::vector<Body*> _nearBodies;
    std::vector<int> _cells, _starts;
    float _startX = 0, _startZ = 0;
    int _columns = 0, _rows = 0;
};

}  // namespace Entities::Level
