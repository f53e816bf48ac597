#pragma once

#include <string>
#include <vector>

#include "engine/Fwd.h"

namespace App {

// What a player can't read there: texts without the room that they need, too small ones, those beyond the edge of the screen or under its notch,
// and such as lie over one another.
std::vector<std::string> FindUnreadableTexts(const Engine::StageObject& root);
// Those that hardly stand out from what is behind them, for which it takes two pictures.
std::vector<std::string> FindFaintTexts(const Engine::StageObject& root);

}  // namespace App
