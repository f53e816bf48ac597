#include "game/level/fight/units/behaviours/CrowdSpacing.h"

#include "engine/objects/Fetch.h"
#include "game/level/fight/run/EnemyField.h"
#include "game/level/fight/units/behaviours/MovementModules.h"

namespace Entities::Level {

namespace {

constexpr float CellSize = 0.6f;
constexpr int MaxCells = 64;
constexpr float WideRadius = CellSize / 2;

}  // namespace

void CrowdSpacing::Update(const EnemyField& enemies) {
    _read.clear();
    _wide.clear();
    _widest = 0;
    for (int i = 0; i < enemies.Count(); ++i) {
        if (i + 8 < enemies.Count()) Engine::Fetch(enemies.Enemies()[i + 8]->Separation(), sizeof(SeparationBehaviourModuleInstance));
        const EnemyController& enemy = *enemies.Enemies()[i];
        const EnemyField::Line& line = enemies.Lines()[i];
        SeparationBehaviourModuleInstance* separation = line.health > 0 ? enemy.Separation() : nullptr;
        if (!separation || !separation->IsActive()) continue;
        bool isWide = separation->Radius() > WideRadius;
        if (!isWide) _widest = std::max(_widest, separation->Radius());
        // Fills the element in place, because copying it would be slower.
        Place& place = (isWide ? _wide : _read).emplace_back();
        place.x = line.position.x;
        place.z = line.position.z;
        place.radius = separation->Radius();
        place.weight = separation->BehaviourModule().Weight;
        place.id = enemy.InstanceId();
        place.layer = line.layer;
        place.walker = separation->WasAsked() ? separation : nullptr;
    }
    Sort();
    // Compares each pair once. Wide enemies are compared with all others, because they reach beyond the neighboring cells.
    for (std::size_t i = 0; i < _wide.size(); ++i) {
        for (std::size_t other = i + 1; other < _wide.size(); ++other) Separate(_wide[i], _wide[other]);
        for (Place& place : _places) Separate(_wide[i], place);
    }
    _near.resize(_places.size());
    for (Place& place : _places) SeparateFromNext(place);
    for (const auto* places : {&_wide, &_places}) {
        for (const Place& place : *places) {
            if (place.walker) place.walker->Press(place.push, place.blocked);
        }
    }
}

int CrowdSpacing::CellOf(float position, float start, int count) const {
    return std::clamp(static_cast<int>((position - start) / CellSize), 0, count - 1);
}

// Sorts the places by cell with a counting sort.
void CrowdSpacing::Sort() {
    _places.resize(_read.size());
    if (_read.empty()) return;
    auto [leftmost, rightmost] = std::ranges::minmax(_read, {}, &Place::x);
    auto [near, far] = std::ranges::minmax(_read, {}, &Place::z);
    _startX = leftmost.x;
    _startZ = near.z;
    _columns = CellOf(rightmost.x, _startX, MaxCells) + 1;
    _rows = CellOf(far.z, _startZ, MaxCells) + 1;
    _starts.assign(static_cast<std::size_t>(_columns * _rows) + 1, 0);
    _cells.clear();
    for (const Place& place : _read) {
        _cells.push_back(CellOf(place.z, _startZ, _rows) * _columns + CellOf(place.x, _startX, _columns));
        ++_starts[_cells.back()];
    }
    int sum = 0;
    for (int& start : _starts) start = sum += start;
    for (std::size_t i = _read.size(); i-- > 0;) _places[--_starts[_cells[i]]] = _read[i];
}

// Collects all near places first, without a branch that the processor would often predict wrongly.
void CrowdSpacing::SeparateFromNext(Place& unit) {
    Place** end = _near.data();
    float reach = unit.radius + _widest;
    int fromX = CellOf(unit.x - reach, _startX, _columns), toX = CellOf(unit.x + reach, _startX, _columns);
    int ownZ = CellOf(unit.z, _startZ, _rows), toZ = CellOf(unit.z + reach, _startZ, _rows);
    for (int z = ownZ; z <= toZ; ++z) {
        Place* last = _places.data() + _starts[z * _columns + toX + 1];
        for (Place* other = z == ownZ ? &unit + 1 : _places.data() + _starts[z * _columns + fromX]; other < last; ++other) {
            *end = other;
            end += IsNear(unit, *other);
        }
    }
    Place place = unit;  // a local copy, which the compiler can keep in registers
    for (Place** near = _near.data(); near < end; ++near) Separate(place, **near);
    unit = place;
}

bool CrowdSpacing::IsNear(const Place& unit, const Place& other) {
    float x = other.x - unit.x, z = other.z - unit.z, reach = unit.radius + other.radius;
    return x * x + z * z < reach * reach;
}

void CrowdSpacing::Separate(Place& unit, Place& other) {
    constexpr float DeadAhead = 0.05f;
    if (!IsNear(unit, other) || unit.layer != other.layer || (!unit.walker && !other.walker)) return;
    float x = other.x - unit.x, z = other.z - unit.z;
    float distance = std::sqrt(x * x + z * z), overlap = 1 - distance / (unit.radius + other.radius);
    if (std::abs(x) < DeadAhead) x = unit.id < other.id ? -1.0f : 1.0f;
    Press(unit, other, overlap, {x, z}, distance);
    Press(other, unit, overlap, {-x, -z}, distance);
}

// Avoids branches that depend on the positions, because the processor would often predict them wrongly.
void CrowdSpacing::Press(Place& unit, const Place& other, float overlap, const Engine::Vector2& offset, float distance) {
    overlap *= unit.weight == other.weight ? 0.5f : other.weight / (unit.weight + other.weight);
    unit.push -= std::copysign(overlap, offset.x);
    unit.blocked = std::max(unit.blocked, -offset.y * overlap / std::max(distance, 0.05f));
}

}  // namespace Entities::Level
