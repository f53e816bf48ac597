#pragma once

#include <optional>

#include "engine/tasks/Task.h"
#include "framework/core/collections/Params.h"

namespace Orvo::View {

class WindowDefinition;
class WindowDetail;
struct WindowReturnData;

// Returns the result of a window that has just been opened. Returns an empty result if the window can't be opened.
Engine::Task<WindowReturnData> AnswerOf(WindowDetail* window);

// Opens a window that closes with a bool, and waits for it. Returns nullopt if window is null, if it closes without an answer,
// or if it can't be opened. Only the last case is logged.
//
//     bool goesOn = (co_await AskPlayer(_question.Get(), setup)).value_or(false);
Engine::Task<std::optional<bool>> AskPlayer(WindowDefinition* window, Core::Param context = {});

}  // namespace Orvo::View
