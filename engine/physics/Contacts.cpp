/*
 * Runs the physics step: it moves the bodies, brings the cached shape of each collider up to date,
 * sorts the colliders into a flat grid over x and z, and tells listeners which contacts began,
 * last or ended. Records stay in the order of enabling and are renumbered when gaps are closed, so
 * contact lists and events name colliders by slot, which stays the same while a collider is
 * enabled. The contacts of the last step are kept and compared with the new ones. A removed
 * collider leaves an empty record and a resting slot behind until the next step has cleaned up.
 */
#include "engine/physics/Contacts.h"

#include <algorithm>
#include <cstring>

#include "engine/Log.h"
#include "engine/objects/Fetch.h"
#include "engine/objects/StageObject.h"
#include "engine/physics/Rigidbody.h"

namespace Engine {

Contacts& Contacts::Current() {
    static Contacts contacts;
    return contacts;
}

// Appends the record with the highest serial so far, which keeps _records sorted by serial.
// Compare relies on that order. Changed comes last because it finds the record through the slot.
void Contacts::Add(Collider& collider) {
    if (_freeSlots.empty()) {
        _freeSlots.push_back(static_cast<std::uint32_t>(_slots.size()));
        _slots.emplace_back();
    }
    std::uint32_t slot = _freeSlots.back();
    _freeSlots.pop_back();
    collider._slot = static_cast<int>(slot);
    _slots[slot] = {&collider, static_cast<std::uint32_t>(_records.size())};
    _records.push_back({.collider = &collider, .object = &collider.GetObject(), .serial = ++_lastSerial, .slot = slot});
    Changed(collider);
}

// Only empties the record, because entries of the grid still refer to records by index. The slot
// rests instead of becoming free, because contact lists may still name it. A second call does
// nothing, since _slot is already -1.
void Contacts::Remove(Collider& collider) {
    if (collider._slot < 0) return;
    auto slot = static_cast<std::uint32_t>(std::exchange(collider._slot, -1));
    _records[_slots[slot].record].collider = nullptr;
    _slots[slot].collider = nullptr;
    _restingSlots.push_back(slot);
    _hasGaps = true;
}

// Makes the next Refresh read everything again. The stored count is one off on purpose: with a
// tree count of 7 it becomes 6, so the comparison fails. hasFarBody must be false for this, or the
// count of the body would be added to the sum.
void Contacts::Changed(const Collider& collider) {
    if (collider._slot < 0) return;
    Record& record = _records[_slots[collider._slot].record];
    record.treeChangeSeen = record.object->TreeChangeCount() - 1;
    record.hasFarBody = false;
    record.isPlaced = false;
    record.poseChangeSeen = 0;
}

void Contacts::Add(Rigidbody& body) {
    body._place = static_cast<int>(_bodies.size());
    _bodies.push_back(&body);
}

// Leaves a null entry, which Move closes later, so the places of the other bodies stay valid even
// if this is called while Move runs.
void Contacts::Remove(Rigidbody& body) {
    if (body._place >= 0) _bodies[std::exchange(body._place, -1)] = nullptr;
}

// Sets both directions, because a search reads only the mask of the listening collider's layer.
// Turning off 3 and 5 sets bit 5 in mask 3 and bit 3 in mask 5.
void Contacts::SetLayersCollide(int a, int b, bool collide) {
    auto set = [&](int layer, int other) {
        std::uint32_t bit = 1u << (other & 31), &apart = _ignoredLayers[layer & 31];
        apart = collide ? apart & ~bit : apart | bit;
    };
    set(a, b);
    set(b, a);
}

// The order matters: the grid needs the positions after the move, and the events must be complete
// before the first listener runs, because listeners may add or remove colliders.
void Contacts::Step(float seconds) {
    Move(seconds);
    Sort();
    FindTouching();
    Compare();
    // Listeners can change colliders, but they can't start another step, so the list of events stays valid.
    for (std::size_t i = 0; i < _events.size(); ++i) {
        auto [slot, otherSlot, change] = _events[i];
        Notify(change, slot, otherSlot);
        Notify(change, otherSlot, slot);
    }
}

// Closes the gaps of removed bodies in the same pass. The loop uses indexes and reads the size
// again each time, so a body that is added meanwhile is moved in this step too.
void Contacts::Move(float seconds) {
    std::size_t keptCount = 0;
    for (std::size_t i = 0; i < _bodies.size(); ++i) {
        // Prefetches later entries: first the bodies, then their transforms.
        if (i + 8 < _bodies.size()) Prefetch(_bodies[i + 8], sizeof(Rigidbody));
        if (Rigidbody* laterBody = i + 4 < _bodies.size() ? _bodies[i + 4] : nullptr) PrefetchToMove(&laterBody->GetTransform());
        Rigidbody* body = _bodies[i];
        if (!body) continue;
        // The place must be right before the body moves, so that a removal during its move clears
        // the correct entry.
        body->_place = static_cast<int>(keptCount);
        _bodies[keptCount++] = body;
        body->Move(seconds);
    }
    _bodies.resize(keptCount);
}

// Keeps the order of the records and tells each slot the new index. If the middle one of three
// records is empty, the third moves from index 2 to 1.
void Contacts::Compact() {
    if (!std::exchange(_hasGaps, false)) return;
    std::size_t keptCount = 0;
    for (Record& record : _records) {
        if (!record.collider) continue;
        _slots[record.slot].record = static_cast<std::uint32_t>(keptCount);
        if (&record != &_records[keptCount]) _records[keptCount] = record;
        ++keptCount;
    }
    _records.resize(keptCount);
}

void Contacts::ReadCollider(Record& record) {
    Collider& collider = *record.collider;
    collider.FindBodyAndListeners();
    record.body = collider._body.Get();
    // A body on another object has its own tree count, which Refresh must then watch as well.
    record.hasFarBody = record.body && &record.body->GetObject() != record.object;
    record.layer = static_cast<std::uint8_t>(record.object->Layer() & 31);
    record.listens = !collider._listeners.empty();
    record.wantsStay = std::ranges::any_of(collider._listeners, [](const auto& listener) { return listener->WantsStay(); });
}

// Returns true if two values have the same bytes. This comparison is faster than operator==, and is always true for a copied value.
template <class T>
static bool IsSame(const T& a, const T& b) {
    // 0.0 and -0.0 count as different here, which only costs another call of Place.
    return std::memcmp(&a, &b, sizeof(T)) == 0;
}

// Checks two things separately: the tree counts for the body, layer and listeners, and the change
// counts of the transforms for the shape. If neither has changed, the cached record stays as it
// is.
void Contacts::Refresh(Record& record) {
    std::uint32_t tree = record.object->TreeChangeCount();
    if (record.hasFarBody) {
        const Rigidbody* body = record.collider->_body.Get();
        tree += body ? body->GetObject().TreeChangeCount() : 0;
    }
    if (tree != record.treeChangeSeen) {
        ReadCollider(record);
        // Calculates the sum again, because ReadCollider may have found another body. With counts
        // of 5 and 9 it stores 14, and a change of either object gives 15.
        record.treeChangeSeen = record.object->TreeChangeCount() + (record.hasFarBody ? record.body->GetObject().TreeChangeCount() : 0);
    }

    const Transform& transform = record.object->GetTransform();
    const Transform* parent = transform.Parent();
    std::uint64_t parentChangeSeen = parent ? parent->ChangeCount() : 0;
    if (record.isPlaced && transform.OwnChangeCount() == record.poseChangeSeen && parentChangeSeen == record.parentChangeSeen) return;
    // If only the local position has changed, the size and the offset in world space are still
    // right, and a new centre is enough. This avoids GetShape for colliders that just slide.
    bool hasOnlyMoved = record.isPlaced && parentChangeSeen == record.parentChangeSeen && IsSame(transform.LocalRotation(), record.rotation) &&
                        IsSame(transform.LocalScale(), record.scale);
    if (!hasOnlyMoved) Place(record);
    Vector3 position = transform.LocalPosition();
    record.shape.centre = record.offset + (parent ? Vector3(parent->LocalToWorld() * Vector4(position, 1)) : position);
    record.poseChangeSeen = transform.OwnChangeCount();
    record.parentChangeSeen = parentChangeSeen;
}

void Contacts::Place(Record& record) {
    const Transform& transform = record.object->GetTransform();
    record.isPlaced = true;
    record.rotation = transform.LocalRotation();
    record.scale = transform.LocalScale();
    record.shape = record.collider->GetShape();
    record.offset = record.shape.centre - transform.Position();
    record.isBall = record.shape.half == Vector3(0);
    record.extent = record.shape.Extent();
    record.reach = glm::length(record.shape.half) + record.shape.radius;
    // Height doesn't count, because the grid has no layers along y. An upright capsule with a
    // radius of 0.5 has an extent of 0.5 in x and z, so it still fits into the grid.
    record.isWide = std::max(record.extent.x, record.extent.z) > CellSize / 2;
}

// Writes directly to its destination, because copying a new entry would slow down the CPU.
void Contacts::Write(Entry& entry, std::uint32_t index) const {
    const Record& record = _records[index];
    entry.centre = record.shape.centre;
    entry.reach = record.reach;
    entry.record = index;
    entry.slot = record.slot;
    entry.layer = record.layer;
    entry.isBall = record.isBall;
    entry.listens = record.listens;
    entry.hasBody = record.body;
}

// Appends colliders that were enabled since the last Sort to the wide list, whatever their size.
// Queries between steps find them there without a new sort, and the next Sort puts them where they
// belong.
void Contacts::IncludeNewColliders() {
    for (; _includedCount < _records.size(); ++_includedCount) {
        Record& record = _records[_includedCount];
        if (!record.collider) continue;
        Refresh(record);
        Write(_wide.emplace_back(), static_cast<std::uint32_t>(_includedCount));
    }
}

void Contacts::Sort() {
    // Must come first, because Refresh uses the collider of each record without checking for null.
    Compact();
    _wide.clear();
    _wideWithoutBody.clear();
    _unsorted.clear();
    _widestInGrid = 0;
    for (std::uint32_t i = 0; i < _records.size(); ++i) {
        Record& record = _records[i];
        if (i + 8 < _records.size()) Prefetch(&_records[i + 8].object->Components());
        if (i + 4 < _records.size()) PrefetchToMove(&_records[i + 4].object->GetTransform());
        Refresh(record);
        Write((!record.isWide ? _unsorted : record.body ? _wide : _wideWithoutBody).emplace_back(), i);
        if (!record.isWide) _widestInGrid = std::max({_widestInGrid, record.extent.x, record.extent.z});
    }
    _includedCount = _records.size();
    // Wide colliders with a body come first, so a listener without a body can stop searching here:
    // two colliders without bodies never form a contact.
    _wideBodies = _wide.size();
    _wide.insert(_wide.end(), _wideWithoutBody.begin(), _wideWithoutBody.end());
    SortIntoGrid();
}

// Sorts the colliders by the cells of the grid, with a counting sort.
void Contacts::SortIntoGrid() {
    // Also empties the grid if there is nothing to sort, which Search checks before it uses the
    // cells.
    _entries.resize(_unsorted.size());
    if (_unsorted.empty()) return;
    Vector3 min(std::numeric_limits<float>::max()), max(-min);
    _from = min, _to = max;
    for (const Entry& entry : _unsorted) {
        float reach = entry.reach + ColliderShape::Contact;
        min = glm::min(min, entry.centre);
        max = glm::max(max, entry.centre);
        _from = glm::min(_from, entry.centre - reach);
        _to = glm::max(_to, entry.centre + reach);
    }
    // A length of 2.5 gives 3 cells. Beyond 128 cells, CellAlong puts all farther colliders into
    // the last one, so the result stays right but that cell gets fuller.
    auto cells = [](float length) { return std::clamp(static_cast<int>(length / CellSize) + 1, 1, MaxCells); };
    _startX = min.x;
    _startZ = min.z;
    _columns = cells(max.x - min.x);
    _rows = cells(max.z - min.z);
    _cellStarts.assign(static_cast<std::size_t>(_columns * _rows) + 1, 0);
    _cellOf.resize(_unsorted.size());
    for (std::size_t i = 0; i < _unsorted.size(); ++i) {
        const Vector3& centre = _unsorted[i].centre;
        _cellOf[i] = CellAlong(centre.z, _startZ, _rows) * _columns + CellAlong(centre.x, _startX, _columns);
        // Counts one place further on, so that the sums below become the starts of the cells.
        // Cells with 2, 0 and 3 colliders give 0, 2, 0, 3 and then 0, 2, 2, 5.
        ++_cellStarts[_cellOf[i] + 1];
    }
    for (std::size_t cell = 1; cell < _cellStarts.size(); ++cell) _cellStarts[cell] += _cellStarts[cell - 1];
    // Uses each start as a write position and advances it, which keeps the order of the records
    // within a cell. Afterwards each value is the end of its cell: 2, 2, 5, 5 in the example.
    for (std::size_t i = 0; i < _unsorted.size(); ++i) _entries[_cellStarts[_cellOf[i]]++] = _unsorted[i];
    // Shifts the ends by one place, which turns them into starts again: 0, 2, 2, 5. It runs
    // backwards so that no value is overwritten before it is copied.
    for (std::size_t cell = _cellStarts.size() - 1; cell > 0; --cell) _cellStarts[cell] = _cellStarts[cell - 1];
    _cellStarts[0] = 0;
}

void Contacts::FindTouching() {
    // Swapping keeps the memory of both lists for reuse.
    std::swap(_now, _before);
    _now.neighbors.clear();
    _now.slots.clear();
    for (const Record& record : _records) {
        if (record.listens) FindNeighbors(record);
    }
}

// First collects all nearby colliders without a branch, because the CPU would mispredict it half of the time. Then checks which of them touch.
void Contacts::FindNeighbors(const Record& record) {
    // Each record has at most one entry, so this is enough room even if all of them are near.
    _near.resize(_records.size());
    const Entry** end = _near.data();
    const Vector3 centre = record.shape.centre;
    // Searches around the box itself, because most of the sphere around a long box is empty.
    const Vector3 core = record.isBall ? Vector3(0) : record.extent;
    const float reach = (record.isBall ? record.reach : 0) + ColliderShape::Contact;
    Search(centre, core + reach, ~_ignoredLayers[record.layer], record.body ? _wide.size() : _wideBodies, [&](const Entry& entry) {
        Vector3 gap = glm::max(glm::abs(entry.centre - centre) - core, Vector3(0));
        float touchingDistance = reach + entry.reach;
        *end = &entry;
        // The pointer advances only for a hit; otherwise the next entry overwrites this one.
        end += glm::dot(gap, gap) <= touchingDistance * touchingDistance;
    });
    auto first = static_cast<std::uint32_t>(_now.slots.size());
    bool wantsStay = record.wantsStay;
    for (const Entry** near = _near.data(); near < end; ++near) {
        if (!IsNeighbor(record, **near)) continue;
        // Stores the slot, not the record, because Compact may renumber the records before the
        // next step reads this list.
        _now.slots.push_back((*near)->slot);
        wantsStay |= _records[(*near)->record].wantsStay;
    }
    // Added even without any contacts, so that Compare can report those that have ended.
    _now.neighbors.push_back({record.serial, record.slot, first, static_cast<std::uint32_t>(_now.slots.size()) - first, wantsStay});
}

// The test of serials also rejects the collider itself, which its own search finds. For two balls,
// the distance check in FindNeighbors was already exact, so Touches is skipped.
bool Contacts::IsNeighbor(const Record& record, const Entry& entry) const {
    if (!record.body && !entry.hasBody) return false;
    const Record& other = _records[entry.record];
    // If both colliders have listeners, only the older one reports the pair.
    if (entry.listens && other.serial <= record.serial) return false;
    if (record.body && other.body == record.body) return false;
    return (record.isBall && entry.isBall) || record.shape.Touches(other.shape);
}

// Walks through both lists once, side by side, since both are sorted by serial. A collider without
// an earlier entry is compared with an empty list.
void Contacts::Compare() {
    _events.clear();
    auto before = _before.neighbors.begin();
    for (const Neighbors& now : _now.neighbors) {
        while (before != _before.neighbors.end() && before->serial < now.serial) ++before;
        bool isKnown = before != _before.neighbors.end() && before->serial == now.serial;
        auto slotsBefore = isKnown ? _before.Of(*before) : std::span<const std::uint32_t>();
        // Lists with the same slots in another order get past this check, but then produce no
        // events.
        if (now.wantsStay || !std::ranges::equal(slotsBefore, _now.Of(now))) Compare(now, slotsBefore);
    }
    // The slots in _restingSlots belonged to disabled colliders. No list of contacts refers to them any more, so they can be reused.
    _freeSlots.insert(_freeSlots.end(), _restingSlots.begin(), _restingSlots.end());
    _restingSlots.clear();
}

// Finds the differences with marks instead of nested loops. For 4, 7 before and 7, 9 now, it marks
// 4 and 7, clears 7 as lasting, reports 9 as Enter, and 4, still marked, as Exit.
void Contacts::Compare(const Neighbors& now, std::span<const std::uint32_t> before) {
    auto first = static_cast<std::ptrdiff_t>(_events.size());
    std::uint32_t mark = ++_lastMark;
    for (std::uint32_t slot : before) _slots[slot].mark = mark;
    for (std::uint32_t slot : _now.Of(now)) {
        bool wasTouching = _slots[slot].mark == mark;
        if (wasTouching) _slots[slot].mark = 0;
        if (!wasTouching || now.wantsStay) _events.push_back({now.slot, slot, wasTouching ? Change::Stay : Change::Enter});
    }
    for (std::uint32_t slot : before) {
        // Removed colliders get no Exit. Their slots become free right after the comparison, so a
        // listener could enable another collider there before the event is sent.
        if (_slots[slot].mark == mark && _slots[slot].collider) _events.push_back({now.slot, slot, Change::Exit});
    }
    auto isOlder = [&](const Event& a, const Event& b) { return _slots[a.otherSlot].record < _slots[b.otherSlot].record; };
    // Sorts only the events of this collider, by the order of enabling. The order of the search
    // depends on cells, and slot numbers are reused, so neither would do.
    std::sort(_events.begin() + first, _events.end(), isOlder);
}

void Contacts::Notify(Change change, std::uint32_t receiver, std::uint32_t other) {
    Collider* collider = _slots[receiver].collider;
    if (!collider) return;
    // Reads the size again each time, because a listener may change the list.
    for (std::size_t i = 0; i < collider->_listeners.size(); ++i) {
        IContactListener* listener = collider->_listeners[i].Get();
        // Skips colliders that a listener has disabled or destroyed meanwhile.
        Collider* touched = _slots[other].collider;
        if (!touched || _slots[receiver].collider != collider) return;
        // Asks each listener again, because one that wants Stay causes these events for the others
        // too.
        if (!listener || (change == Change::Stay && !listener->WantsStay())) continue;
        bool isTrigger = collider->IsTrigger() || touched->IsTrigger();
        // An exception is reported here, so the remaining listeners and events still get their
        // turn.
        try {
            if (isTrigger && change == Change::Enter) listener->OnTriggerEnter(*collider, *touched);
            if (isTrigger && change == Change::Stay) listener->OnTriggerStay(*collider, *touched);
            if (isTrigger && change == Change::Exit) listener->OnTriggerExit(*collider, *touched);
            if (!isTrigger && change == Change::Enter) listener->OnCollisionEnter(*collider, *touched);
        } catch (...) {
            ReportGuarded("A listener of a contact", std::current_exception());
        }
    }
}

}  // namespace Engine
