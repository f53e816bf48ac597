/*
 * Computes how strongly living enemies press on each other from the side and from the front.
 * Update copies the active ones into flat arrays, sorts the narrow ones into a grid, adds a push
 * to both bodies of each close pair, and hands the sums to the walkers, whose Steer applies them.
 * SeparateFromNext relies on the order and cell starts that Sort leaves behind.
 */
#include "game/level/fight/units/behaviours/CrowdSpacing.h"

#include "engine/objects/Fetch.h"
#include "game/level/fight/run/EnemyField.h"
#include "game/level/fight/units/behaviours/MovementModules.h"

namespace Entities::Level {

namespace {

constexpr float CellSize = 0.6f;
constexpr int MaxCells = 64;
// Two bodies with radii of at most 0.3 touch within 0.6, which is one cell, so narrow bodies only
// need to search neighboring cells.
constexpr float WideRadius = CellSize / 2;

}  // namespace

void CrowdSpacing::Update(const EnemyField& enemies) {
    _unsorted.clear();
    _wide.clear();
    _widest = 0;
    for (int i = 0; i < enemies.Count(); ++i) {
        if (i + 8 < enemies.Count()) Engine::Prefetch(enemies.Enemies()[i + 8]->Separation(), sizeof(SeparationBehaviourModuleInstance));
        const EnemyController& enemy = *enemies.Enemies()[i];
        const EnemyField::Entry& entry = enemies.Entries()[i];
        SeparationBehaviourModuleInstance* separation = entry.health > 0 ? enemy.Separation() : nullptr;
        if (!separation || !separation->IsActive()) continue;
        bool isWide = separation->Radius() > WideRadius;
        if (!isWide) _widest = std::max(_widest, separation->Radius());
        // Fills the element in place, because copying it would be slower.
        Body& body = (isWide ? _wide : _unsorted).emplace_back();
        body.x = entry.position.x;
        body.z = entry.position.z;
        body.radius = separation->Radius();
        body.weight = separation->BehaviourModule().Weight;
        body.id = enemy.InstanceId();
        body.layer = entry.layer;
        body.walker = separation->HasSteered() ? separation : nullptr;
    }
    Sort();
    // Compares each pair once. Wide enemies are compared with all others, because they reach beyond the neighboring cells.
    for (std::size_t i = 0; i < _wide.size(); ++i) {
        for (std::size_t other = i + 1; other < _wide.size(); ++other) Separate(_wide[i], _wide[other]);
        for (Body& body : _sorted) Separate(_wide[i], body);
    }
    _nearBodies.resize(_sorted.size());
    for (Body& body : _sorted) SeparateFromNext(body);
    for (const auto* bodies : {&_wide, &_sorted}) {
        for (const Body& body : *bodies) {
            if (body.walker) body.walker->SetPush(body.push, body.blocked);
        }
    }
}

int CrowdSpacing::CellOf(float position, float start, int count) const {
    // Positions beyond the last cell share that cell. Searches still find them, because their
    // ranges are clamped in the same way.
    return std::clamp(static_cast<int>((position - start) / CellSize), 0, count - 1);
}

// Sorts the bodies by cell with a counting sort.
void CrowdSpacing::Sort() {
    _sorted.resize(_unsorted.size());
    if (_unsorted.empty()) return;
    auto [leftmost, rightmost] = std::ranges::minmax(_unsorted, {}, &Body::x);
    auto [near, far] = std::ranges::minmax(_unsorted, {}, &Body::z);
    _startX = leftmost.x;
    _startZ = near.z;
    _columns = CellOf(rightmost.x, _startX, MaxCells) + 1;
    _rows = CellOf(far.z, _startZ, MaxCells) + 1;
    _starts.assign(static_cast<std::size_t>(_columns * _rows) + 1, 0);
    _cells.clear();
    for (const Body& body : _unsorted) {
        _cells.push_back(CellOf(body.z, _startZ, _rows) * _columns + CellOf(body.x, _startX, _columns));
        ++_starts[_cells.back()];
    }
    // The sums turn counts into cell ends, and filling backwards lowers each end to its cell's
    // start. Counts 2, 0, 1 and the extra 0 become 2, 2, 3, 3, then 0, 2, 2, 3.
    int sum = 0;
    for (int& start : _starts) start = sum += start;
    for (std::size_t i = _unsorted.size(); i-- > 0;) _sorted[--_starts[_cells[i]]] = _unsorted[i];
}

// Collects all near bodies first, without a branch that the processor would often predict wrongly.
void CrowdSpacing::SeparateFromNext(Body& unit) {
    Body** end = _nearBodies.data();
    float reach = unit.radius + _widest;
    int fromX = CellOf(unit.x - reach, _startX, _columns), toX = CellOf(unit.x + reach, _startX, _columns);
    int ownZ = CellOf(unit.z, _startZ, _rows), toZ = CellOf(unit.z + reach, _startZ, _rows);
    // In its own row the search starts right after the unit, because earlier bodies have already
    // been compared with it. So each pair is visited once.
    for (int z = ownZ; z <= toZ; ++z) {
        Body* last = _sorted.data() + _starts[z * _columns + toX + 1];
        for (Body* other = z == ownZ ? &unit + 1 : _sorted.data() + _starts[z * _columns + fromX]; other < last; ++other) {
            *end = other;
            end += IsNear(unit, *other);
        }
    }
    Body body = unit;  // a local copy, which the compiler can keep in registers
    for (Body** near = _nearBodies.data(); near < end; ++near) Separate(body, **near);
    unit = body;
}

bool CrowdSpacing::IsNear(const Body& unit, const Body& other) {
    float x = other.x - unit.x, z = other.z - unit.z, reach = unit.radius + other.radius;
    return x * x + z * z < reach * reach;
}

void CrowdSpacing::Separate(Body& unit, Body& other) {
    constexpr float DeadAhead = 0.05f;
    if (!IsNear(unit, other) || unit.layer != other.layer || (!unit.walker && !other.walker)) return;
    float x = other.x - unit.x, z = other.z - unit.z;
    float distance = std::sqrt(x * x + z * z), overlap = 1 - distance / (unit.radius + other.radius);
    // Nearly aligned bodies take their side from the ids, so the lower id goes towards positive x
    // in whatever order the pair arrives. AddPush uses only the sign of x.
    if (std::abs(x) < DeadAhead) x = unit.id < other.id ? -1.0f : 1.0f;
    AddPush(unit, other, overlap, {x, z}, distance);
    AddPush(other, unit, overlap, {-x, -z}, distance);
}

// Avoids branches that depend on the positions, because the processor would often predict them wrongly.
void CrowdSpacing::AddPush(Body& unit, const Body& other, float overlap, const Engine::Vector2& offset, float distance) {
    // The lighter body yields more: with weights 1 and 3 it takes 0.75 of the overlap, the other
    // 0.25. Equal weights are handled apart, which also avoids 0 / 0.
    overlap *= unit.weight == other.weight ? 0.5f : other.weight / (unit.weight + other.weight);
    unit.push -= std::copysign(overlap, offset.x);
    // Enemies walk towards lower z, so only a body in front gives a positive value here. The
    // strongest obstacle counts, not the sum.
    unit.blocked = std::max(unit.blocked, -offset.y * overlap / std::max(distance, 0.05f));
}

}  // namespace Entities::Level
