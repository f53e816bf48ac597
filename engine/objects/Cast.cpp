/*
 * Maps dynamic types to byte offsets in a hash table that is read without a lock and changed under
 * a mutex. After Find returns Unknown, the caller works out the offset and passes it to Remember.
 * A full table is replaced by a larger copy, while readers may go on using the old one.
 */
#include "engine/objects/Cast.h"

#include <mutex>

namespace Engine {

std::size_t CastTable::Hash(const std::type_info* type) {
    auto address = reinterpret_cast<std::size_t>(type);
    // Drops the lowest bits, which alignment makes nearly the same for all addresses.
    return address >> 4 ^ address >> 11;
}

std::ptrdiff_t CastTable::Find(const std::type_info* type) const {
    const Table* table = _table.load(std::memory_order_acquire);
    if (!table) return Unknown;
    // Ends at the latest at an empty entry, because Remember keeps at least half of the table
    // empty.
    for (std::size_t at = Hash(type);; ++at) {
        const Entry& entry = table->entries[at & table->mask];
        const std::type_info* entryType = entry.type.load(std::memory_order_acquire);
        if (entryType == type) return entry.distance;
        if (!entryType) return Unknown;
    }
}

void CastTable::Insert(Table& table, const std::type_info* type, std::ptrdiff_t distance) {
    std::size_t at = Hash(type);
    while (const std::type_info* entryType = table.entries[at & table.mask].type.load(std::memory_order_relaxed)) {
        // Another thread may have stored the type between this thread's Find and its lock.
        if (entryType == type) return;
        ++at;
    }
    Entry& entry = table.entries[at & table.mask];
    entry.distance = distance;
    // Stored after the distance: a reader that sees the type through its acquire load also sees
    // the distance.
    entry.type.store(type, std::memory_order_release);
    ++table.count;
}

std::ptrdiff_t CastTable::Remember(const std::type_info* type, const void* object, const void* part) {
    std::ptrdiff_t distance = part ? static_cast<const std::byte*>(part) - static_cast<const std::byte*>(object) : NotOne;
    static std::mutex mutex;
    std::scoped_lock lock(mutex);
    Table* table = _table.load(std::memory_order_relaxed);
    // Grows from 8 to 16 entries before the fifth type is added. Sizes stay powers of two, as the
    // mask requires.
    if (!table || table->count * 2 > table->mask) {
        std::size_t size = table ? (table->mask + 1) * 2 : 8;
        auto* larger = new Table{size - 1, 0, table, new Entry[size]()};
        for (std::size_t i = 0; table && i <= table->mask; ++i) {
            if (const std::type_info* entryType = table->entries[i].type.load(std::memory_order_relaxed)) {
                Insert(*larger, entryType, table->entries[i].distance);
            }
        }
        _table.store(larger, std::memory_order_release);
        table = larger;
    }
    Insert(*table, type, distance);
    return distance;
}

}  // namespace Engine
