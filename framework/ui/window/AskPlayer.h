#pragma once

#include <optional>

#include "engine/tasks/Task.h"
#include "framework/core/collections/Params.h"

namespace Orvo::View {

class WindowDefinition;
class WindowDetail;
struct WindowReturnData;

// What a window that was opened just now closes with. Nothing when it never comes up.
Engine::Task<WindowReturnData> AnswerOf(WindowDetail* window);

// Opens a window that closes with a yes or a no, and waits for it. None, and a word in the log, when it can't be opened; none
// also when it closes without an answer.
//
//     bool goesOn = (co_await AskPlayer(_question.Get(), setup)).value_or(false);
Engine::Task<std::optional<bool>> AskPlayer(WindowDefinition* window, Core::Param context = {});

}  // namespace Orvo::View
