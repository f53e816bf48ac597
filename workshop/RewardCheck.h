#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Finds quests whose points aren't counted.
void FindUnkeptPoints(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
