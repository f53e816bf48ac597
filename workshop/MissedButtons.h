#pragma once

#include <string>
#include <vector>

#include "engine/Fwd.h"

namespace App {

// Where a thumb on a small phone errs: buttons that it can't hit, such as reach into one another, what can't be used and looks as if, and more than one
// in amber.
std::vector<std::string> FindMissedButtons(const Engine::StageObject& root);

}  // namespace App
