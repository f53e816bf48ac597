#pragma once

#include <array>
#include <atomic>
#include <compare>
#include <cstdint>

namespace Engine {

// Identifies an object, and tells whether it still exists without reading its memory. HasEnded returns false for an ID that was never set.
// Aligned to its size, because the processor can't exchange atomic IDs otherwise, and the game would need libatomic.
class alignas(std::uint64_t) ObjectId {
public:
    bool WasSet() const { return _slot != 0; }
    bool HasEnded() const { return Generations[_slot].load(std::memory_order_relaxed) != _generation; }

    auto operator<=>(const ObjectId&) const = default;
    std::uint64_t Number() const { return std::uint64_t{_generation} << 32 | _slot; }

    static ObjectId Take();
    void End() const;

private:
    // The greatest number of tracked objects at a time. The array has its full size from the start, because unused memory pages cost nothing.
    static constexpr std::size_t Capacity = std::size_t{1} << 22;
    static std::array<std::atomic<std::uint32_t>, Capacity> Generations;

    std::uint32_t _slot = 0;
    std::uint32_t _generation = 0;
};

// The base of all objects that can be referred to by a Ref or by a callback.
class Tracked {
public:
    ObjectId Id() const;

protected:
    Tracked() = default;
    Tracked(const Tracked&) noexcept {}
    Tracked& operator=(const Tracked&) noexcept { return *this; }
    virtual ~Tracked() { EndTracking(); }

    // Makes all references to this object null, even if its memory is released later.
    void EndTracking();

private:
    mutable std::atomic<ObjectId> _id;  // created at the first call of Id, on any thread
};

}  // namespace Engine
