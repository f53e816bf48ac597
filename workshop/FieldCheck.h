#pragma once

#include "workshop/Mistakes.h"

namespace App {

// What a part of any file lacks or says in vain, as far as it shows by itself: a price of 0, a sale that ends before it begins.
void CheckFields(const Engine::Json& part, const std::string& path, TellMistake tell);

}  // namespace App
