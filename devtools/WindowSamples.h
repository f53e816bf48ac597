#pragma once

#include "framework/core/collections/Params.h"

namespace Orvo::Debugging {

// Provides sample data for windows that need data, such as a reward or the level that was reached. So each window can be opened at any time, except
// the windows of a battle, which only open during one.
namespace WindowSamples {

// Opens a window or a question with sample data. id is the ID of its data asset, such as data/windows/quitQuestion. To open the report of a
// battle, the current battle is ended.
void Open(const std::string& id);
// Returns the sample data for a window, or an empty value if the window needs no data or has no sample.
Core::Param For(const std::string& windowID);

}  // namespace WindowSamples

}  // namespace Orvo::Debugging
