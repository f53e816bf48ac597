#pragma once

#include <string>
#include <vector>

#include "engine/Fwd.h"

namespace App {

constexpr float LowestAlpha = 0.3f;  // elements with a lower opacity count as invisible

// Finds texts that players can't read: those that don't fit, are too small, overlap, or are outside the screen or below its notch. Also
// finds placeholders such as "{VALUE}" that the game has not replaced.
std::vector<std::string> FindUnreadableTexts(const Engine::StageObject& root);
// Returns a message such as "needs 300 x 40 and has 200 x 40" if a text doesn't fit into its rectangle even at its smallest size, or an empty string.
std::string MissingSpaceOf(const Engine::Text& text);
// Returns the size of the letters after all scaling, in units of the layout.
float SizeOnScreen(const Engine::Text& text);
// Finds texts with a low contrast below any of the roots. Compares two pictures of the screen, one of them without texts. Each picture can take a
// second, so pass all roots at once.
std::vector<std::string> FindFaintTexts(const std::vector<const Engine::StageObject*>& roots);

}  // namespace App
