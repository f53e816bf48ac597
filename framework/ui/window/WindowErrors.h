#pragma once

#include <exception>
#include <string_view>

#include "engine/callbacks/FunctionRef.h"

namespace Orvo::View {

class WindowDetail;

// Handles exceptions in the code of a window, so that they don't affect other windows. They are logged and reported to the window manager, and the
// window continues.
namespace WindowErrors {

// Calls code and handles its exceptions. Returns false if there was one. hookName is appended to the log message.
bool Guard(const WindowDetail& window, std::string_view hookName, Engine::FunctionRef<void()> code);
void Report(const WindowDetail& window, std::string_view hookName, const std::exception_ptr& error);

}  // namespace WindowErrors

}  // namespace Orvo::View
