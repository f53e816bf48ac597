#pragma once

#include <atomic>
#include <cstddef>
#include <type_traits>
#include <typeinfo>

namespace Engine {

// Remembers, for one class or interface, how far into an object of each dynamic type it lies. Any thread may ask.
class CastTable {
public:
    static constexpr std::ptrdiff_t Unknown = PTRDIFF_MIN;
    static constexpr std::ptrdiff_t NotOne = PTRDIFF_MIN + 1;

    std::ptrdiff_t Find(const std::type_info* type) const;
    // Told where the class lies in one whole object, or that it doesn't; answers the distance.
    std::ptrdiff_t Remember(const std::type_info* type, const void* whole, const void* part);

private:
    struct Entry {
        std::atomic<const std::type_info*> type;
        std::ptrdiff_t distance;
    };
    struct Table {
        std::size_t mask;
        std::size_t count;
        Table* outgrown;  // readers may still be in it
        Entry* entries;
    };
    static std::size_t Hash(const std::type_info* type);
    static void Insert(Table& table, const std::type_info* type, std::ptrdiff_t distance);

    std::atomic<Table*> _table = nullptr;
};

template <class T>
inline constinit CastTable CastTableOf;

// The object seen as a T, class or interface, or none when it isn't one. Costs a few nanoseconds, so it suits lookups on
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
        auto* whole = const_cast<std::byte*>(static_cast<const std::byte*>(dynamic_cast<const void*>(object)));
        std::ptrdiff_t distance = CastTableOf<Target>.Find(type);
        if (distance == CastTable::Unknown) distance = CastTableOf<Target>.Remember(type, whole, dynamic_cast<const Target*>(object));
        return distance == CastTable::NotOne ? nullptr : reinterpret_cast<T*>(whole + distance);
    }
}

template <class T, class U>
bool Is(U* object) {
    return As<const T>(object) != nullptr;
}

}  // namespace Engine
