#pragma once

#include <cstdint>
#include <vector>

#include "engine/math/Vector.h"

namespace Entities::Level {

class EnemyField;
class SeparationBehaviourModuleInstance;

// Tells those of a crowd who are on their way how the others press them aside and hold them up: in one pass over flat arrays, before
// each physics step.
class CrowdSpacing {
public:
    void Update(const EnemyField& enemies);

private:
    struct Place {
        float x = 0, z = 0;
        float radius = 0;
        float weight = 0;
        int id = 0;
        std::uint8_t layer = 0;  // who flies passes over all others
        SeparationBehaviourModuleInstance* walker = nullptr;  // none of one who stands
        float push = 0;     // what the others do to him
        float blocked = 0;
    };

    void Sort();
    int CellOf(float position, float start, int count) const;
    void MeetLaterOnes(Place& own);
    static bool IsNear(const Place& own, const Place& other);
    static void Meet(Place& one, Place& other);
    static void Press(Place& own, const Place& other, float overlap, const Engine::Vector2& way, float distance);

    std::vector<Place> _read, _places;  // as they come, and by cell
    std::vector<Place> _wide;           // who is wider than a cell
    float _widest = 0;                  // of the others
    std::vector<Place*> _near;
    std::vector<int> _cells, _starts;
    float _startX = 0, _startZ = 0;
    int _columns = 0, _rows = 0;
};

}  // namespace Entities::Level
