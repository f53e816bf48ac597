#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Points that a quest promises, and that nothing counts.
void FindUnkeptPoints(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
