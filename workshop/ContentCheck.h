#pragma once

#include <string>
#include <vector>

namespace App {

// Checks all of content without playing the game. Each mistake names its file, the field, and the correct value.
std::vector<std::string> FindMistakesInContent();

}  // namespace App
