#include "engine/physics/Contacts.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/objects/Names.h"
#include "engine/objects/StageObject.h"
#include "engine/physics/Rigidbody.h"

namespace Engine {

Contacts& Contacts::Current() {
    static Contacts contacts;
    return contacts;
}

void Contacts::Add(Collider& collider) {
    if (_freeSlots.empty()) {
        _freeSlots.push_back(static_cast<int>(_slots.size()));
        _slots.push_back(0);
    }
    collider._slot = _freeSlots.back();
    _freeSlots.pop_back();
    _slots[collider._slot] = static_cast<std::uint32_t>(_records.size());
    _records.push_back({.collider = &collider, .serial = ++_lastSerial});
    _isStale = true;
}

void Contacts::Remove(Collider& collider) {
    if (collider._slot < 0) return;
    Record& record = _records[_slots[collider._slot]];
    record.collider = nullptr;
    record.serial = 0;
    _freeSlots.push_back(std::exchange(collider._slot, -1));
    _isStale = true;
}

void Contacts::Add(Rigidbody& body) {
    body._place = static_cast<int>(_bodies.size());
    _bodies.push_back(&body);
}

void Contacts::Remove(Rigidbody& body) {
    if (body._place >= 0) _bodies[std::exchange(body._place, -1)] = nullptr;
}

void Contacts::SetLayersMeet(int a, int b, bool meet) {
    auto set = [&](int layer, int other) {
        std::uint32_t bit = 1u << other;
        _apart[layer] = meet ? _apart[layer] & ~bit : _apart[layer] | bit;
    };
    set(a, b);
    set(b, a);
}

void Contacts::Step(float seconds) {
    Move(seconds);
    if (_records.empty() && _pairs.empty()) return;
    Sort();
    FindPairs();
    Compare();
    Tell();
}

void Contacts::Move(float seconds) {
    std::size_t kept = 0;
    for (Rigidbody* body : _bodies) {
        if (!body) continue;
        body->_place = static_cast<int>(kept);
        _bodies[kept++] = body;
        body->Move(seconds);
    }
    _bodies.resize(kept);
}

void Contacts::Compact() {
    std::size_t kept = 0;
    for (Record& record : _records) {
        if (!record.collider) continue;
        _slots[record.collider->_slot] = static_cast<std::uint32_t>(kept);
        if (&record != &_records[kept]) _records[kept] = record;
        ++kept;
    }
    _records.resize(kept);
}

void Contacts::Sort() {
    if (_isStale) Compact();
    _isStale = false;
    _wide.clear();
    _entries.clear();
    Vector3 min(std::numeric_limits<float>::max()), max(-min);
    for (std::uint32_t i = 0; i < _records.size(); ++i) {
        Record& record = _records[i];
        if (!record.collider->_isMet) record.collider->Meet();
        const StageObject& object = record.collider->GetObject();
        if (std::uint64_t change = object.GetTransform().ChangeCount(); change != record.seen) {
            record.seen = change;
            record.shape = record.collider->GetShape();
            record.extent = record.shape.Extent();
        }
        record.layer = static_cast<std::uint32_t>(object.Layer()) & 31;
        if (record.extent.x > CellSize / 2 || record.extent.z > CellSize / 2) {
            _wide.push_back({record.shape.centre, record.extent, record.layer, i});
            continue;
        }
        min = glm::min(min, record.shape.centre);
        max = glm::max(max, record.shape.centre);
        _entries.push_back({record.shape.centre, record.extent, record.layer, i});
    }
    if (_entries.empty()) return;

    auto cells = [](float length) { return std::clamp(static_cast<int>(length / CellSize) + 1, 1, MaxCells); };
    _startX = min.x;
    _startZ = min.z;
    _columns = cells(max.x - min.x);
    _rows = cells(max.z - min.z);
    // Counted, summed, filled.
    _cellStarts.assign(static_cast<std::size_t>(_columns * _rows) + 1, 0);
    _cellOf.resize(_entries.size());
    for (std::size_t i = 0; i < _entries.size(); ++i) {
        const Vector3& centre = _entries[i].centre;
        _cellOf[i] = CellAlong(centre.z, _startZ, _rows) * _columns + CellAlong(centre.x, _startX, _columns);
        ++_cellStarts[_cellOf[i] + 1];
    }
    for (std::size_t cell = 1; cell < _cellStarts.size(); ++cell) _cellStarts[cell] += _cellStarts[cell - 1];
    static std::vector<Entry> unsorted;
    std::swap(unsorted, _entries);
    _entries.resize(unsorted.size());
    for (std::size_t i = 0; i < unsorted.size(); ++i) _entries[_cellStarts[_cellOf[i]]++] = unsorted[i];
    for (std::size_t cell = _cellStarts.size() - 1; cell > 0; --cell) _cellStarts[cell] = _cellStarts[cell - 1];
    _cellStarts[0] = 0;
}

void Contacts::FindPairs() {
    std::swap(_pairs, _pairsBefore);
    _pairs.clear();
    for (const Record& record : _records) {
        if (!record.collider->_listens) continue;
        std::size_t first = _pairs.size();
        FindPairsOf(record);
        std::sort(_pairs.begin() + static_cast<std::ptrdiff_t>(first), _pairs.end(), [](const Pair& a, const Pair& b) { return a.Key() < b.Key(); });
    }
}

void Contacts::FindPairsOf(const Record& record) {
    const Collider& own = *record.collider;
    Search(record.shape.centre, record.extent, ~_apart[record.layer], [&](const Entry& entry) {
        const Record& found = _records[entry.record];
        const Collider& other = *found.collider;
        // Of two who listen, the older one finds the other.
        if (&other == &own || (other._listens && found.serial < record.serial)) return;
        const Ref<Rigidbody>& body = own._body.WasSet() ? own._body : other._body;
        if (!body.WasSet() || (own._body.WasSet() && own._body == other._body)) return;
        if (record.shape.Touches(found.shape)) _pairs.push_back({{own._slot, record.serial}, {other._slot, found.serial}});
    });
}

void Contacts::Compare() {
    _events.clear();
    auto now = _pairs.begin(), before = _pairsBefore.begin();
    while (now != _pairs.end() || before != _pairsBefore.end()) {
        bool isOver = now == _pairs.end() || (before != _pairsBefore.end() && before->Key() < now->Key());
        bool isNew = !isOver && (before == _pairsBefore.end() || now->Key() < before->Key());
        if (isOver) {
            _events.push_back({*before++, Change::Exit});
        } else if (isNew) {
            _events.push_back({*now++, Change::Enter});
        } else {
            _events.push_back({*now++, Change::Stay});
            ++before;
        }
    }
}

void Contacts::Tell() {
    // Listeners may do anything, but no step begins within another, so the list stays.
    for (const Event& event : _events) {
        Tell(event, event.pair.a, event.pair.b);
        Tell(event, event.pair.b, event.pair.a);
    }
}

Collider* Contacts::Find(const Party& party) const {
    std::uint32_t place = _slots[party.slot];
    return place < _records.size() && _records[place].serial == party.serial ? _records[place].collider : nullptr;
}

void Contacts::Tell(const Event& event, const Party& own, const Party& other) {
    // Who was switched off or destroyed meanwhile takes part no more.
    Collider* collider = Find(own);
    if (!collider || !collider->_listens) return;
    for (std::size_t i = 0; i < collider->_listeners.size(); ++i) {
        IContactListener* listener = collider->_listeners[i].Get();
        Collider* touched = Find(other);
        if (!touched || Find(own) != collider) return;
        if (!listener || (event.change == Change::Stay && !listener->WantsStay())) continue;
        bool isTrigger = collider->IsTrigger() || touched->IsTrigger();
        Guarded(ShortName(typeid(*listener)), [&] {
            if (!isTrigger && event.change == Change::Enter) listener->OnCollisionEnter(*collider, *touched);
            if (!isTrigger) return;
            if (event.change == Change::Enter) listener->OnTriggerEnter(*collider, *touched);
            if (event.change == Change::Stay) listener->OnTriggerStay(*collider, *touched);
            if (event.change == Change::Exit) listener->OnTriggerExit(*collider, *touched);
        });
    }
}

}  // namespace Engine
