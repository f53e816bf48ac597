#pragma once

#include <memory>
#include <vector>

#include "engine/Fwd.h"

namespace App {

// Texts and names are looked at while they are read, when it is known where they stand.
std::vector<std::shared_ptr<Engine::JsonConverter>> ChecksWhileReading();

}  // namespace App
