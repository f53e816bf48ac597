#pragma once

#include <tsl/ordered_set.h>

#include "framework/core/game/IOnEndOfFrameHandler.h"

namespace Orvo::Core {

// Calls each action once at the end of the frame, in the order in which they were added. Actions that are added meanwhile are called in the
// next frame.
class EOFCallbacks final : public AEndOfFrameHandler {
public:
    void AddOnce(Engine::Action<> action);
    bool Remove(const Engine::Action<>& action) { return _next.erase(action) > 0; }
    bool Contains(const Engine::Action<>& action) const { return _next.contains(action); }
    void Clear() { _next.clear(); }

    // Calls the actions of this frame. If there were none, isn't called again until an action is added.
    void OnEndOfFrame() override;

private:
    tsl::ordered_set<Engine::Action<>> _running;
    tsl::ordered_set<Engine::Action<>> _next;
};

}  // namespace Orvo::Core
