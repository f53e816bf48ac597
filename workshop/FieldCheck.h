#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Finds missing and useless values in a part of a file, such as an empty reward or a field that is ignored.
void CheckFields(const Engine::Json& part, const std::string& path, TellMistake tell);

}  // namespace App
