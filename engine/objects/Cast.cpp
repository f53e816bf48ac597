#include "engine/objects/Cast.h"

#include <mutex>

namespace Engine {

void CastTable::Insert(Table& table, const std::type_info* type, std::ptrdiff_t distance) {
    std::size_t at = Hash(type);
    while (const std::type_info* known = table.entries[at & table.mask].type.load(std::memory_order_relaxed)) {
        if (known == type) return;
        ++at;
    }
    Entry& entry = table.entries[at & table.mask];
    entry.distance = distance;
    entry.type.store(type, std::memory_order_release);
    ++table.count;
}

void CastTable::Remember(const std::type_info* type, std::ptrdiff_t distance) {
    static std::mutex mutex;
    std::scoped_lock lock(mutex);
    Table* table = _table.load(std::memory_order_relaxed);
    if (!table || table->count * 2 > table->mask) {
        std::size_t size = table ? (table->mask + 1) * 2 : 8;
        auto* larger = new Table{size - 1, 0, table, new Entry[size]()};
        for (std::size_t i = 0; table && i <= table->mask; ++i) {
            if (const std::type_info* known = table->entries[i].type.load(std::memory_order_relaxed)) {
                Insert(*larger, known, table->entries[i].distance);
            }
        }
        _table.store(larger, std::memory_order_release);
        table = larger;
    }
    Insert(*table, type, distance);
}

}  // namespace Engine
