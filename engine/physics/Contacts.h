#pragma once

#include "engine/physics/Collider.h"

namespace Engine {

// All colliders and moving bodies, and their contacts. Each step moves the bodies, sorts the colliders into a grid and notifies the listeners.
// Everything happens in the order in which the colliders were enabled, so that the same start always has the same result.
class Contacts {
public:
    static Contacts& Current();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    // Must be called when the size, the parent or the listeners of a collider may have changed.
    void Changed(const Collider& collider);
    void Add(Rigidbody& body);
    void Remove(Rigidbody& body);

    void Step(float seconds);

    // Calls visit(Collider&, const ColliderShape&) for each collider on these layers that may touch the axis-aligned box.
    template <class Visit>
    void ForEachNear(const Vector3& centre, const Vector3& extent, std::uint32_t layers, bool triggers, Visit&& visit) {
        IncludeNewColliders();
        Search(centre, extent, layers, _wide.size(), [&](const Entry& entry) {
            Vector3 gap = glm::max(glm::abs(entry.centre - centre) - extent, Vector3(0));
            if (glm::dot(gap, gap) > entry.reach * entry.reach) return;
            const Record& record = _records[entry.record];
            if (record.collider && (triggers || !record.collider->IsTrigger())) visit(*record.collider, record.shape);
        });
    }

    void SetLayersCollide(int a, int b, bool collide);

private:
    static constexpr float CellSize = 1;  // colliders that are wider are stored in a separate list
    static constexpr int MaxCells = 128;

    // Cached data of a collider. Most of it is updated only when something has changed.
    struct Record {
        Collider* collider = nullptr;  // null after the collider was disabled
        const StageObject* object = nullptr;
        const Rigidbody* body = nullptr;
        std::uint64_t serial = 0;  // a number that the collider gets when it is enabled; later colliders have higher numbers
        std::uint32_t slot = 0;
        std::uint32_t treeChangeSeen = 0;
        // The change counts of the collider's transform and of its parent's when the shape was calculated.
        std::uint64_t poseChangeSeen = 0, parentChangeSeen = 0;
        std::uint8_t layer = 0;
        bool listens = false;
        bool wantsStay = false;
        bool isBall = false;
        bool isWide = false;
        bool hasFarBody = false;  // true if its Rigidbody is on an ancestor
        float reach = 0;          // the radius of a sphere that contains the collider
        Vector3 extent{0, 0, 0};  // half the size of the axis-aligned box around the collider
        bool isPlaced = false;    // false if the following values must be calculated again, even if the transform hasn't changed
        Quaternion rotation{1, 0, 0, 0};
        Vector3 scale{1, 1, 1};
        Vector3 offset{0, 0, 0};  // the offset from the object's position to the middle of the shape
        ColliderShape shape;
    };
    // A copy of the data that is needed to search for colliders, stored compactly so that searches read little memory.
    struct Entry {
        Vector3 centre;
        float reach;
        std::uint32_t record;
        std::uint32_t slot;
        std::uint8_t layer;
        bool isBall;
        bool listens;
        bool hasBody;
    };
    // Identifies a collider while it is enabled. Another collider can use the slot after the next step at the earliest.
    struct Slot {
        Collider* collider = nullptr;
        std::uint32_t record = 0;
        std::uint32_t mark = 0;
    };
    // The contacts of one collider that has listeners: a range of the list of all contacts.
    struct Neighbors {
        std::uint64_t serial;
        std::uint32_t slot;
        std::uint32_t first;
        std::uint32_t count;
        bool wantsStay;  // if false, lasting contacts aren't reported
    };
    struct Touching {
        std::vector<Neighbors> neighbors;
        std::vector<std::uint32_t> slots;
        std::span<const std::uint32_t> Of(const Neighbors& neighbors) const { return std::span(slots).subspan(neighbors.first, neighbors.count); }
    };
    enum class Change : std::uint8_t { Enter, Stay, Exit };
    struct Event {
        std::uint32_t slot;
        std::uint32_t otherSlot;
        Change change;
    };

    void Move(float seconds);
    void Sort();
    void Compact();
    void IncludeNewColliders();
    void Refresh(Record& record);
    void ReadCollider(Record& record);
    void Place(Record& record);
    void Write(Entry& entry, std::uint32_t index) const;
    void SortIntoGrid();
    void FindTouching();
    void FindNeighbors(const Record& record);
    bool IsNeighbor(const Record& record, const Entry& entry) const;
    void Compare();
    void Compare(const Neighbors& now, std::span<const std::uint32_t> before);
    void Notify(Change change, std::uint32_t receiver, std::uint32_t other);
    int CellAlong(float position, float start, int count) const { return std::clamp(static_cast<int>((position - start) / CellSize), 0, count - 1); }
    // Searches the first `wide` entries of the list of wide colliders, and the grid.
    template <class Visit>
    void Search(const Vector3& centre, const Vector3& extent, std::uint32_t layers, std::size_t wide, Visit&& visit) const;

    std::vector<Record> _records;    // the data of all colliders, in the order in which they were enabled
    std::size_t _includedCount = 0;  // the number of records that are in the grid; later ones are new
    std::vector<Slot> _slots;
    std::vector<std::uint32_t> _freeSlots;
    std::vector<std::uint32_t> _restingSlots;
    std::vector<Rigidbody*> _bodies;
    std::uint64_t _lastSerial = 0;
    std::uint32_t _lastMark = 0;
    bool _hasGaps = false;

    std::vector<Entry> _wide;  // wide colliders, which aren't in the grid; the first ones are those with a Rigidbody
    std::size_t _wideBodies = 0;
    std::vector<Entry> _entries;                     // the colliders in the grid, sorted by cell
    std::vector<Entry> _wideWithoutBody, _unsorted;  // only used during Sort; members so that their memory is reused
    std::vector<std::uint32_t> _cellStarts;
    std::vector<std::uint32_t> _cellOf;
    float _startX = 0, _startZ = 0;
    Vector3 _from{0, 0, 0}, _to{0, 0, 0};  // the box around all colliders in the grid
    float _widestInGrid = 0;               // half the width of the widest collider in the grid
    int _columns = 0, _rows = 0;

    std::vector<const Entry*> _near;
    Touching _now, _before;
    std::vector<Event> _events;
    std::uint32_t _ignoredLayers[32] = {};  // for each layer, a mask of the layers that it doesn't touch
};

template <class Visit>
void Contacts::Search(const Vector3& centre, const Vector3& extent, std::uint32_t layers, std::size_t wide, Visit&& visit) const {
    for (std::size_t i = 0; i < wide; ++i) {
        if (layers >> _wide[i].layer & 1) visit(_wide[i]);
    }
    bool isOutside = glm::any(glm::lessThan(centre + extent, _from)) || glm::any(glm::greaterThan(centre - extent, _to));
    if (_entries.empty() || isOutside) return;
    float margin = _widestInGrid + ColliderShape::Contact, reachX = extent.x + margin, reachZ = extent.z + margin;
    int fromX = CellAlong(centre.x - reachX, _startX, _columns), toX = CellAlong(centre.x + reachX, _startX, _columns);
    int fromZ = CellAlong(centre.z - reachZ, _startZ, _rows), toZ = CellAlong(centre.z + reachZ, _startZ, _rows);
    for (int z = fromZ; z <= toZ; ++z) {
        const Entry* last = &_entries[0] + _cellStarts[z * _columns + toX + 1];
        for (const Entry* entry = &_entries[0] + _cellStarts[z * _columns + fromX]; entry < last; ++entry) {
            if (layers >> entry->layer & 1) visit(*entry);
        }
    }
}

}  // namespace Engine
