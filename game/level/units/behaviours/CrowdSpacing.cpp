/*
 * Works out how strongly walking enemies that overlap push each other sideways and hold each other
 * up. Update reads the active separation modules into places, sorts the narrow ones into a grid
 * and then steers each walker, which adds up the pressure of its neighbours and hands it to Press.
 * Wide enemies stay in a list of their own that every walker goes through.
 */
#include "game/level/units/behaviours/CrowdSpacing.h"

#include "game/level/run/EnemyField.h"
#include "game/level/units/behaviours/MovementModules.h"

namespace Entities::Level {

namespace {

constexpr float CellSize = 0.6f;
constexpr int MaxCells = 64;
// Two places in the grid thus reach 0.6 at most, the size of one cell, so a narrow walker searches
// no more than three columns and three rows. One wide enemy in the grid would raise _widest for
// everybody.
constexpr float WideRadius = CellSize / 2;

}  // namespace

void CrowdSpacing::Update(const EnemyField& enemies) {
    _read.clear();
    _wide.clear();
    _widest = 0;
    for (int i = 0; i < enemies.Count(); ++i) {
        const EnemyController& enemy = *enemies.Enemies()[i];
        const EnemyField::Line& line = enemies.Lines()[i];
        SeparationBehaviourModuleInstance* separation = line.health > 0 ? enemy.Separation() : nullptr;
        if (!separation || !separation->IsActive()) continue;
        // An enemy that was not asked has no walker: it still pushes others but is not steered
        // itself.
        Place place{.x = line.position.x,
                    .z = line.position.z,
                    .radius = separation->Radius(),
                    .weight = separation->BehaviourModule().Weight,
                    .id = enemy.InstanceId(),
                    .layer = line.layer,
                    .walker = separation->WasAsked() ? separation : nullptr};
        if (place.radius > WideRadius) {
            _wide.push_back(place);
        } else {
            _read.push_back(place);
            _widest = std::max(_widest, place.radius);
        }
    }
    Sort();
    _near.resize(_places.size());
    for (const Place& place : _places) Steer(place);
    for (const Place& place : _wide) Steer(place);
}

// Positions beyond the grid fall into its border cells. Sorting and searching clamp alike, so
// enemies out there are still found.
int CrowdSpacing::CellOf(float position, float start, int count) const {
    return std::clamp(static_cast<int>((position - start) / CellSize), 0, count - 1);
}

// Counted, summed, filled.
void CrowdSpacing::Sort() {
    _places.resize(_read.size());
    if (_read.empty()) return;
    auto [left, right] = std::ranges::minmax(_read, {}, &Place::x);
    auto [near, far] = std::ranges::minmax(_read, {}, &Place::z);
    _startX = left.x;
    _startZ = near.z;
    _columns = CellOf(right.x, _startX, MaxCells) + 1;
    _rows = CellOf(far.z, _startZ, MaxCells) + 1;
    // One entry more than there are cells, so that the last cell too can read its end from the
    // next entry.
    _starts.assign(static_cast<std::size_t>(_columns * _rows) + 1, 0);
    _cells.clear();
    for (const Place& place : _read) {
        _cells.push_back(CellOf(place.z, _startZ, _rows) * _columns + CellOf(place.x, _startX, _columns));
        ++_starts[_cells.back()];
    }
    int sum = 0;
    // Each entry becomes the end of its cell, and filling from the back lowers it to the start.
    // Counts of 2, 0, 1 and the spare 0 turn into 2, 2, 3, 3 and end as 0, 2, 2, 3.
    for (int& start : _starts) start = sum += start;
    for (std::size_t i = _read.size(); i-- > 0;) _places[--_starts[_cells[i]]] = _read[i];
}

// Everybody near by first, without a branch that would be guessed wrong half of the time.
void CrowdSpacing::Steer(const Place& own) {
    if (!own.walker) return;
    Pressure pressure;
    for (const Place& other : _wide) Add(own, other, pressure);
    if (!_places.empty()) {
        const Place** end = _near.data();
        float reach = own.radius + _widest;
        int fromX = CellOf(own.x - reach, _startX, _columns), toX = CellOf(own.x + reach, _startX, _columns);
        int fromZ = CellOf(own.z - reach, _startZ, _rows), toZ = CellOf(own.z + reach, _startZ, _rows);
        for (int z = fromZ; z <= toZ; ++z) {
            int last = _starts[z * _columns + toX + 1];
            for (int i = _starts[z * _columns + fromX]; i < last; ++i) {
                *end = &_places[i];
                // Moves on by 1 only if the place is near; otherwise the next one overwrites it.
                // _near has room for all places, and each is visited once at most.
                end += IsNear(own, _places[i]);
            }
        }
        for (const Place** near = _near.data(); near < end; ++near) Add(own, **near, pressure);
    }
    own.walker->Press(pressure.push, pressure.blocked);
}

bool CrowdSpacing::IsNear(const Place& own, const Place& other) {
    float x = other.x - own.x, z = other.z - own.z, reach = own.radius + other.radius;
    return x * x + z * z < reach * reach;
}

void CrowdSpacing::Add(const Place& own, const Place& other, Pressure& pressure) {
    constexpr float DeadAhead = 0.05f;
    // A walker meets itself in the lists, hence the test of the IDs. What passes IsNear has a
    // reach above 0, so the division below holds.
    if (!IsNear(own, other) || own.layer != other.layer || own.id == other.id) return;
    float x = other.x - own.x, z = other.z - own.z, reach = own.radius + other.radius;
    float distance = std::sqrt(x * x + z * z);
    // Straight ahead there is no side to turn to. The lower ID is pushed towards positive x and
    // the higher one towards negative, so that the two part.
    if (std::abs(x) < DeadAhead) x = own.id < other.id ? -1.0f : 1.0f;
    // The heavier one yields less. With weights 1 and 3, radii of 0.3 and a distance of 0.3, the
    // light one gets 0.5 * 0.75 = 0.375 and the heavy one 0.125.
    float share = own.weight + other.weight > 0 ? other.weight / (own.weight + other.weight) : 0.5f;
    float overlap = (1 - distance / reach) * share;
    // Only enemies at a lower z hold this one up, and the strongest of them counts, not their sum.
    if (z < 0) pressure.blocked = std::max(pressure.blocked, -z * overlap / std::max(distance, 0.05f));
    pressure.push += x >= 0 ? -overlap : overlap;
}

}  // namespace Entities::Level
