#pragma once

#include "framework/core/collections/Params.h"

namespace Orvo::Debugging {

// Provides sample data for windows that need some, such as the level that was reached or a reward. So each window can be opened at any time. Windows
// of a battle only open during one.
class WindowSamples {
public:
    // id can also be a question, such as data/windows/quitQuestion. Opening the report of a battle ends the current one.
    static void Open(const std::string& id);
    // Returns no data for windows that need none, and for those without a sample.
    static Core::Param For(const std::string& windowID);
};

}  // namespace Orvo::Debugging
