#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Finds mistakes in tutorials that need other files: a start on the wrong screen, endless repetitions, and missing targets of the hand.
void CheckLessons(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
