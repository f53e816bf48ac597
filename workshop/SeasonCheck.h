#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Modules that nothing in the game ever shows.
void FindIdleModules(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
