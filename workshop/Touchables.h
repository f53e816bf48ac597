#pragma once

#include <utility>
#include <vector>

#include "engine/objects/StageObject.h"

namespace App {

// What a finger could touch at this moment, and where.
using Touchables = std::vector<std::pair<Engine::StageObject*, Engine::Vector2>>;
Touchables WhatCanBeTouched();

}  // namespace App
