#pragma once

#include <string>
#include <vector>

#include "engine/math/Rect.h"
#include "workshop/DrawnInterface.h"

namespace App {

// A text that other elements disturb, or that disturbs them.
struct CrowdedText {
    const Engine::Text* text;
    Engine::Rect area;    // the letters, in pixels of the screen
    std::string problem;  // such as "touches the edge of Plate"
};

// Returns true for the sign that a list continues. The player can scroll to the elements below it.
bool IsSignOfList(const Engine::StageObject& object);

// Finds texts below root that lie under or over an image that isn't their background, or touch one, or touch the edge of their background or another
// text. Also finds texts that became much smaller than their style, and words that are broken without a hyphen.
std::vector<CrowdedText> FindCrowdedTexts(const Engine::StageObject& root, const DrawnInterface& drawn = {});

}  // namespace App
