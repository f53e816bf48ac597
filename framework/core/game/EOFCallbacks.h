#pragma once

#include <tsl/ordered_set.h>

#include "framework/core/game/IOnEndOfFrameHandler.h"

namespace Orvo::Core {

// Actions that run once when the frame ends, in the order in which they came. One that comes while they run is for the
// next frame.
class EOFCallbacks final : public AEndOfFrameHandler {
public:
    void AddOnce(Engine::Action<> action);
    bool Remove(const Engine::Action<>& action) { return _next.erase(action) > 0; }
    bool Contains(const Engine::Action<>& action) const { return _next.contains(action); }
    void Clear() { _next.clear(); }

    // Switches itself off in a frame that had nothing for it.
    void OnEndOfFrame() override;

private:
    tsl::ordered_set<Engine::Action<>> _running;
    tsl::ordered_set<Engine::Action<>> _next;
};

}  // namespace Orvo::Core
