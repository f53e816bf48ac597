#pragma once

#include <memory>
#include <memory_resource>

namespace Engine {

// For std::allocate_shared: what is used together lies side by side in memory, which goes with the last of it.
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
