#pragma once

#include "engine/physics/Collider.h"

namespace Engine {

// All bodies of the running game, and who touches whom. In each step they move, are sorted into a flat grid that is made
// anew, and those who listen are told. The order is that in which the colliders were enabled, so the same start has the
// same end.
class Contacts {
public:
    static Contacts& Current();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Add(Rigidbody& body);
    void Remove(Rigidbody& body);

    void Step(float seconds);

    // Calls visit(Collider&, const Shape&) for those of these layers that may touch the upright box.
    template <class Visit>
    void Near(const Vector3& centre, const Vector3& extent, std::uint32_t layers, bool triggers, Visit&& visit) {
        if (_isStale) Sort();
        Search(centre, extent, layers, [&](const Entry& entry) {
            const Record& record = _records[entry.record];
            if (record.collider && (triggers || !record.collider->IsTrigger())) visit(*record.collider, record.shape);
        });
    }

    void SetLayersMeet(int a, int b, bool meet);

private:
    static constexpr float CellSize = 2;  // what is wider stands in a list of its own
    static constexpr int MaxCells = 128;

    struct Record {
        Collider* collider = nullptr;  // none once it is gone
        std::uint64_t serial = 0;      // a new one each time it is enabled
        std::uint64_t seen = 0;        // the change of its place that the shape tells of
        Shape shape;
        Vector3 extent{0, 0, 0};
        std::uint32_t layer = 0;
    };
    // What a search reads of a collider.
    struct Entry {
        Vector3 centre;
        Vector3 extent;
        std::uint32_t layer;
        std::uint32_t record;
    };
    struct Party {
        int slot;
        std::uint64_t serial;
        bool operator==(const Party&) const = default;
    };
    struct Pair {
        Party a, b;
        auto Key() const { return std::pair(a.serial, b.serial); }
    };
    enum class Change : std::uint8_t { Enter, Stay, Exit };
    struct Event {
        Pair pair;
        Change change;
    };

    void Move(float seconds);
    void Compact();
    void Sort();
    void FindPairs();
    void FindPairsOf(const Record& record);
    void Compare();
    void Tell();
    void Tell(const Event& event, const Party& own, const Party& other);
    Collider* Find(const Party& party) const;
    int CellAlong(float position, float start, int count) const {
        return std::clamp(static_cast<int>((position - start) / CellSize), 0, count - 1);
    }
    template <class Visit>
    void Search(const Vector3& centre, const Vector3& extent, std::uint32_t layers, Visit&& visit) const;

    std::vector<Record> _records;  // in the order in which they were enabled
    std::vector<std::uint32_t> _slots;  // from a collider's slot to its record
    std::vector<int> _freeSlots;
    std::vector<Rigidbody*> _bodies;
    std::uint64_t _lastSerial = 0;
    bool _isStale = false;

    std::vector<Entry> _wide;
    std::vector<Entry> _entries;  // by cell
    std::vector<std::uint32_t> _cellStarts;
    std::vector<std::uint32_t> _cellOf;
    float _startX = 0, _startZ = 0;
    int _columns = 0, _rows = 0;

    std::vector<Pair> _pairs, _pairsBefore;  // by serials
    std::vector<Event> _events;
    std::uint32_t _apart[32] = {};  // layers that pass through each other
};

template <class Visit>
void Contacts::Search(const Vector3& centre, const Vector3& extent, std::uint32_t layers, Visit&& visit) const {
    auto test = [&](const Entry& entry) {
        if (!(layers >> entry.layer & 1)) return;
        Vector3 gap = glm::abs(entry.centre - centre) - (entry.extent + extent);
        if (gap.x <= 0 && gap.y <= 0 && gap.z <= 0) visit(entry);
    };
    for (const Entry& entry : _wide) test(entry);
    if (_entries.empty()) return;
    float reachX = extent.x + CellSize / 2, reachZ = extent.z + CellSize / 2;
    int fromX = CellAlong(centre.x - reachX, _startX, _columns), toX = CellAlong(centre.x + reachX, _startX, _columns);
    int fromZ = CellAlong(centre.z - reachZ, _startZ, _rows), toZ = CellAlong(centre.z + reachZ, _startZ, _rows);
    for (int z = fromZ; z <= toZ; ++z) {
        for (std::uint32_t i = _cellStarts[z * _columns + fromX]; i < _cellStarts[z * _columns + toX + 1]; ++i) test(_entries[i]);
    }
}

}  // namespace Engine
