#pragma once

#include <string>
#include <vector>

namespace App {

// Looks through all that designers wrote, without playing it. Each mistake names its file, its field, and what would be right.
std::vector<std::string> FindMistakesInContent();

}  // namespace App
