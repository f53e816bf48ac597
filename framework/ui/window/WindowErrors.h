#pragma once

#include <exception>
#include <string_view>

#include "engine/callbacks/FunctionRef.h"

namespace Orvo::View {

class WindowDetail;

// What goes wrong in the code of one window must not take the others along: it is logged, told to the window manager, and
// the window goes its way.
class WindowErrors {
public:
    // False when there was one. The text ends the line in the log.
    static bool Guard(const WindowDetail& window, std::string_view where, Engine::FunctionRef<void()> code);
    static void Report(const WindowDetail& window, std::string_view where, const std::exception_ptr& error);
};

}  // namespace Orvo::View
