#pragma once

#include <string>
#include <vector>

#include "engine/Fwd.h"

namespace App {

// Finds buttons that are too small for a thumb on a small phone or overlap, disabled buttons that look enabled, and screens with more than one amber
// button.
std::vector<std::string> FindMissedButtons(const Engine::StageObject& root);

}  // namespace App
