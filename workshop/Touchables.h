#pragma once

#include <utility>
#include <vector>

#include "engine/objects/StageObject.h"

namespace App {

// The objects that can be touched now, each with a position on the screen.
using Touchables = std::vector<std::pair<Engine::StageObject*, Engine::Vector2>>;
Touchables WhatCanBeTouched();

// Returns the size of one unit of the interface's layout (1080 x 1920) in pixels of the screen.
float PixelsPerUnit();

}  // namespace App
