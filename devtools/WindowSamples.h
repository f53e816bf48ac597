#pragma once

#include "framework/core/collections/Params.h"

namespace Orvo::Debugging {

// Fills windows that are usually opened with something, such as the level that was reached or what was won, so that one can look at any of
// them at any time. What only a night has, such as a tower that stands, is there during one.
class WindowSamples {
public:
    // Also opens what is a question by itself, such as data/windows/quitQuestion. The window after a night ends the one that is on.
    static void Open(const std::string& id);
    // None for a window that needs nothing, or nothing that could be made up.
    static Core::Param For(const std::string& windowID);
};

}  // namespace Orvo::Debugging
