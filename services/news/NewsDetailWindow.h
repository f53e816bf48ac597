#pragma once

#include "framework/scheduling/taskqueue/AQueueableTask.h"

namespace Orvo::News {

// Grants rewards that the player earned, but didn't claim until the letter ended. Opens the letter again to show them.
class GiveEndedLettersTask : public TaskQueue::AQueueableTask {
public:
    bool WaitsForOtherWindows() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;
};

}  // namespace Orvo::News
