#pragma once

#include <array>
#include <atomic>
#include <compare>
#include <cstdint>

namespace Engine {

// Tells whether an object still exists without touching its memory. An id that was never set names nothing that could
// end, so it never reads as ended.
class ObjectId {
public:
    bool WasSet() const { return _slot != 0; }
    bool HasEnded() const { return Generations[_slot].load(std::memory_order_relaxed) != _generation; }

    auto operator<=>(const ObjectId&) const = default;
    std::uint64_t Number() const { return std::uint64_t{_generation} << 32 | _slot; }

    static ObjectId Take();
    void End() const;

private:
    // Reserved but untouched pages cost nothing, so the table is simply as large as it could ever get.
    static constexpr std::size_t Capacity = std::size_t{1} << 22;
    static std::array<std::atomic<std::uint32_t>, Capacity> Generations;

    std::uint32_t _slot = 0;
    std::uint32_t _generation = 0;
};

// Base of everything that a Ref, a callback or a weak event may remember, and whose end they must notice.
class Tracked {
public:
    ObjectId Id() const;

protected:
    Tracked() = default;
    Tracked(const Tracked&) noexcept {}
    Tracked& operator=(const Tracked&) noexcept { return *this; }
    virtual ~Tracked() { EndTracking(); }

    // From now on everyone who remembers this object finds none, though its memory may stand a little longer.
    void EndTracking();

private:
    mutable std::atomic<ObjectId> _id;  // taken by the first who asks, on whatever thread
};

}  // namespace Engine
