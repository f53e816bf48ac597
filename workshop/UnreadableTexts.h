#pragma once

#include <string>
#include <vector>

#include "engine/Fwd.h"

namespace App {

// Finds texts that players can't read: those that don't fit, are too small, overlap, or are outside the screen or below its notch.
std::vector<std::string> FindUnreadableTexts(const Engine::StageObject& root);
// Finds texts with a low contrast. Compares two pictures of the screen, one of them without texts.
std::vector<std::string> FindFaintTexts(const Engine::StageObject& root);

}  // namespace App
