#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/objects/StageObject.h"

namespace App {

// The objects that can be touched now, each with a position on the screen.
using Touchables = std::vector<std::pair<Engine::StageObject*, Engine::Vector2>>;
Touchables FindTouchables();
// Returns the position of the first object that has this name, or whose parent has it. Returns nullopt if there is none.
std::optional<Engine::Vector2> PlaceOf(std::string_view name, const Touchables& touchables);
// Taps on that position. Returns false if there is none.
bool Tap(std::string_view name);

// Returns the names of the object and of its parents below and including the root, such as "Shop/Cards/Price".
std::string PathIn(const Engine::StageObject& root, const Engine::StageObject& object);

// Returns the size of one unit of the interface's layout (1080 x 1920) in pixels of the screen.
float PixelsPerUnit();

}  // namespace App
