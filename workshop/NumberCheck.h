#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Numbers of a part of any file that make no sense beside each other: steps that fall, a least that is more than the most, ranks that nobody pays.
void CheckNumbers(const Engine::Json& part, const std::string& path, TellMistake tell);

}  // namespace App
