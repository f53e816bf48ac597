#pragma once

namespace Engine {

// Implemented by components that protect their button, such as a high price on it. While IgnoresRepeatedTaps returns true, a tap doesn't count if it
// quickly follows another one at the same place. The player may have meant the element that was there before.
struct IRepeatedTapFilter {
    virtual ~IRepeatedTapFilter() = default;
    virtual bool IgnoresRepeatedTaps() const = 0;
};

}  // namespace Engine
