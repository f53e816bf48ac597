#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Finds missing and useless values in a part of a file, such as a price of 0 or a sale that ends before it begins.
void CheckFields(const Engine::Json& part, const std::string& path, TellMistake tell);

}  // namespace App
