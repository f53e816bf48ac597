#include "game/level/units/behaviours/CrowdSpacing.h"

#include "engine/objects/StageObject.h"
#include "game/level/units/behaviours/MovementModules.h"

namespace Entities::Level {

namespace {

constexpr float CellSize = 0.6f;
constexpr int MaxCells = 64;
constexpr float WideRadius = CellSize / 2;

}  // namespace

void CrowdSpacing::Update(const std::vector<EnemyController*>& enemies) {
    _read.clear();
    _wide.clear();
    for (EnemyController* enemy : enemies) {
        SeparationBehaviourModuleInstance* separation = enemy->Separation();
        if (!separation || !separation->IsActive() || !enemy->IsAlive()) continue;
        Engine::Vector3 position = enemy->Position();
        Place place{.x = position.x,
                    .z = position.z,
                    .radius = separation->Radius(),
                    .weight = separation->BehaviourModule().Weight,
                    .id = enemy->InstanceId(),
                    .layer = static_cast<std::uint8_t>(enemy->GetObject().Layer()),
                    .walker = separation->WasAsked() ? separation : nullptr};
        (place.radius > WideRadius ? _wide : _read).push_back(place);
    }
    Sort();
    for (const Place& place : _places) Steer(place);
    for (const Place& place : _wide) Steer(place);
}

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

void CrowdSpacing::Steer(const Place& own) const {
    if (!own.walker) return;
    Pressure pressure;
    for (const Place& other : _wide) Add(own, other, pressure);
    if (!_places.empty()) {
        float reach = own.radius + WideRadius;
        int fromX = CellOf(own.x - reach, _startX, _columns), toX = CellOf(own.x + reach, _startX, _columns);
        int fromZ = CellOf(own.z - reach, _startZ, _rows), toZ = CellOf(own.z + reach, _startZ, _rows);
        for (int z = fromZ; z <= toZ; ++z) {
            int last = _starts[z * _columns + toX + 1];
            for (int i = _starts[z * _columns + fromX]; i < last; ++i) Add(own, _places[i], pressure);
        }
    }
    own.walker->Press(pressure.push, pressure.blocked);
}

void CrowdSpacing::Add(const Place& own, const Place& other, Pressure& pressure) {
    constexpr float DeadAhead = 0.05f;
    float x = other.x - own.x, z = other.z - own.z, reach = own.radius + other.radius;
    float square = x * x + z * z;
    if (square >= reach * reach || own.layer != other.layer || own.id == other.id) return;
    if (std::abs(x) < DeadAhead) x = own.id < other.id ? -1.0f : 1.0f;
    float distance = std::sqrt(square);
    float share = own.weight + other.weight > 0 ? other.weight / (own.weight + other.weight) : 0.5f;
    float overlap = (1 - distance / reach) * share;
    if (z < 0) pressure.blocked = std::max(pressure.blocked, -z * overlap / std::max(distance, 0.05f));
    pressure.push += x >= 0 ? -overlap : overlap;
}

}  // namespace Entities::Level
