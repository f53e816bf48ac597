#pragma once

#include <atomic>
#include <cstddef>
#include <type_traits>
#include <typeinfo>

namespace Engine {

// Caches, for one class or interface, its byte offset in objects of each dynamic type. Thread-safe.
class CastTable {
public:
    static constexpr std::ptrdiff_t Unknown = PTRDIFF_MIN;
    static constexpr std::ptrdiff_t NotOne = PTRDIFF_MIN + 1;

    std::ptrdiff_t Find(const std::type_info* type) const;
    // Stores the offset of part in `object`, or NotOne if part is null. Returns the stored value.
    std::ptrdiff_t Remember(const std::type_info* type, const void* object, const void* part);

private:
    struct Entry {
        std::atomic<const std::type_info*> type;
        std::ptrdiff_t distance;
    };
    struct Table {
        std::size_t mask;
        std::size_t count;
        Table* outgrown;  // not deleted, because other threads may still read it
        Entry* entries;
    };
    static std::size_t Hash(const std::type_info* type);
    static void Insert(Table& table, const std::type_info* type, std::ptrdiff_t distance);

    std::atomic<Table*> _table = nullptr;
};

template <class T>
inline constinit CastTable CastTableOf;

// Returns the object as a T, which can be a class or an interface, or null if it isn't one. The call takes a few nanoseconds, so it can be used for
// every hit and every spawn.
template <class T, class U>
T* As(U* object) {
    using Target = std::remove_const_t<T>;
    if constexpr (std::is_convertible_v<U*, T*>) {
        return object;
    } else {
        static_assert(std::is_polymorphic_v<U>, "Only a class with virtual functions knows what else it is");
        if (!object) return nullptr;
        const std::type_info* type = &typeid(*object);
        auto* wholeObject = const_cast<std::byte*>(static_cast<const std::byte*>(dynamic_cast<const void*>(object)));
        std::ptrdiff_t distance = CastTableOf<Target>.Find(type);
        if (distance == CastTable::Unknown) distance = CastTableOf<Target>.Remember(type, wholeObject, dynamic_cast<const Target*>(object));
        return distance == CastTable::NotOne ? nullptr : reinterpret_cast<T*>(wholeObject + distance);
    }
}

template <class T, class U>
bool Is(U* object) {
    return As<const T>(object) != nullptr;
}

}  // namespace Engine
