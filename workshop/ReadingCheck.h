#pragma once

#include <memory>
#include <vector>

#include "engine/Fwd.h"

namespace App {

// Returns converters that check texts, names and bonuses while they are read, because their path is known then. isUnlikely is
// true while one of them reports a value that was read, but is probably a mistake.
std::vector<std::shared_ptr<Engine::JsonConverter>> ChecksWhileReading(bool& isUnlikely);

}  // namespace App
