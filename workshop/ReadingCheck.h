#pragma once

#include <memory>
#include <vector>

#include "engine/Fwd.h"

namespace App {

// Returns converters that check texts and names while they are read, because their path is known then.
std::vector<std::shared_ptr<Engine::JsonConverter>> ChecksWhileReading();

}  // namespace App
