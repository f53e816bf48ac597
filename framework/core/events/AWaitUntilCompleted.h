#pragma once

#include "engine/tasks/FrameWaits.h"

namespace Orvo::Core {

// A wait that ends when Complete is called. The waiting task continues in the next update phase.
class AWaitUntilCompleted : public Engine::FrameTest, public Engine::Tracked {
public:
    bool await_ready() const { return _completed; }
    bool Holds() override { return _completed; }

protected:
    AWaitUntilCompleted() : FrameTest(Engine::FramePhase::Update) {}
    void Complete() { _completed = true; }

private:
    bool _completed = false;
};

}  // namespace Orvo::Core
