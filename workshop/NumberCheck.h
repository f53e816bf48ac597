#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Finds numbers that contradict each other, such as steps that decrease, a minimum above the maximum, and seasons that overlap.
void CheckNumbers(const Engine::Json& part, const std::string& path, TellMistake tell);

}  // namespace App
