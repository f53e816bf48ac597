#pragma once

#include "workshop/Mistakes.h"

namespace App {

// What shows only beside all other files: lessons that begin on another screen or again and again, and hands that find nothing to point at.
void CheckLessons(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
