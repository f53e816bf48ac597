#pragma once

#include "engine/callbacks/Signal.h"

namespace Orvo::Core {

// Is called at the end of each frame, before it is drawn, while it is enabled.
class IOnEndOfFrameHandler {
public:
    using EnabledChange = Engine::Signal<IOnEndOfFrameHandler&, bool>;

    virtual ~IOnEndOfFrameHandler() = default;
    virtual EnabledChange& OnEndOfFrameCallbackChange() = 0;
    virtual bool EndOfFrameCallbackEnabled() const = 0;
    virtual void OnEndOfFrame() = 0;
};

class AEndOfFrameHandler : public IOnEndOfFrameHandler, public Engine::Tracked {
public:
    EnabledChange& OnEndOfFrameCallbackChange() override { return _change; }
    bool EndOfFrameCallbackEnabled() const override { return _enabled; }
    void SetEndOfFrameCallbackEnabled(bool enabled) {
        if (std::exchange(_enabled, enabled) != enabled) _change.Dispatch(*this, enabled);
    }

private:
    EnabledChange _change;
    bool _enabled = true;
};

}  // namespace Orvo::Core
