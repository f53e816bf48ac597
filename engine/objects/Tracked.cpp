/*
 * Hands out object IDs made of a slot and a generation, so that a stale ID is recognized by
 * comparing two numbers. An object takes its ID on the first call of Id, which also records its
 * address in the table that FindTracked reads. Ending an ID raises the generation of its slot and
 * puts the slot back for reuse.
 */
#include "engine/objects/FindTracked.h"

#include <mutex>
#include <stdexcept>
#include <vector>

namespace Engine {

std::array<std::atomic<std::uint32_t>, ObjectId::Capacity> ObjectId::Generations{};

namespace {

struct FreeSlots {
    std::mutex mutex;
    std::vector<std::uint32_t> returned;
    // Starts at 1, because WasSet treats slot 0 as an ID that was never set.
    std::uint32_t next = 1;
};

// The objects by the slots of their IDs. As long as ObjectId::Generations; here, too, unused memory pages cost nothing.
std::array<std::atomic<const Tracked*>, std::size_t{1} << 22> Objects{};
// The cast keeps the low half of Number, which is the slot.
std::atomic<const Tracked*>& ObjectOf(ObjectId id) { return Objects[static_cast<std::uint32_t>(id.Number())]; }

// Never destroyed, because static objects may still use it while the program ends.
FreeSlots& Slots() {
    static auto& slots = *new FreeSlots;
    return slots;
}

}  // namespace

ObjectId ObjectId::Take() {
    FreeSlots& slots = Slots();
    std::scoped_lock lock(slots.mutex);
    ObjectId id;
    if (!slots.returned.empty()) {
        id._slot = slots.returned.back();
        slots.returned.pop_back();
    } else {
        if (slots.next == Capacity) throw std::length_error("Too many objects are remembered at once");
        id._slot = slots.next++;
    }
    id._generation = Generations[id._slot].load(std::memory_order_relaxed);
    return id;
}

void ObjectId::End() const {
    FreeSlots& slots = Slots();
    std::scoped_lock lock(slots.mutex);
    Generations[_slot].fetch_add(1, std::memory_order_relaxed);
    slots.returned.push_back(_slot);
}

ObjectId Tracked::Id() const {
    ObjectId id = _id.load(std::memory_order_relaxed);
    if (id.WasSet()) return id;
    ObjectId taken = ObjectId::Take();
    ObjectOf(taken).store(this, std::memory_order_relaxed);
    // Two threads may get here for the same object. The one that loses gives its slot back and
    // returns the winner's ID, which the failed exchange has written to id.
    if (_id.compare_exchange_strong(id, taken)) return taken;
    taken.End();
    return id;
}

const Tracked* FindTracked(ObjectId id) { return !id.WasSet() || id.HasEnded() ? nullptr : ObjectOf(id).load(std::memory_order_relaxed); }

void Tracked::EndTracking() {
    ObjectId id = _id.load(std::memory_order_relaxed);
    // The destructor calls this again after an explicit call. Without the check, the slot would be
    // returned twice and later given to two objects.
    if (id.WasSet() && !id.HasEnded()) id.End();
}

}  // namespace Engine
