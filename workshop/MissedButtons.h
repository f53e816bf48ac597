#pragma once

#include <string>
#include <vector>

#include "engine/Fwd.h"

namespace App {

// Finds buttons that are too small for a thumb on a small phone or overlap, and disabled buttons that look enabled. Also finds screens with more than
// one amber button, because that colour marks the most important action.
std::vector<std::string> FindMissedButtons(const Engine::StageObject& root);

}  // namespace App
