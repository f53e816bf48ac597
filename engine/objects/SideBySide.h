#pragma once

#include <memory>
#include <memory_resource>

namespace Engine {

// An allocator for std::allocate_shared that places objects next to each other in memory, because they are used together. The memory is released with
// the last of them.
template <class T>
class SideBySide {
public:
    using value_type = T;

    explicit SideBySide(std::size_t bytes) : _memory(std::make_shared<std::pmr::monotonic_buffer_resource>(bytes)) {}
    template <class U>
    SideBySide(const SideBySide<U>& other) : _memory(other._memory) {}

    T* allocate(std::size_t count) { return static_cast<T*>(_memory->allocate(count * sizeof(T), alignof(T))); }
    void deallocate(T*, std::size_t) {}
    bool operator==(const SideBySide&) const = default;

private:
    template <class U>
    friend class SideBySide;
    std::shared_ptr<std::pmr::monotonic_buffer_resource> _memory;
};

}  // namespace Engine
