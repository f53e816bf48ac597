#pragma once

#include "workshop/Mistakes.h"

namespace App {

// What players of one language would read in another, or not at all.
void FindWrongTranslations(const CheckedContent& content, TellMistakeIn tell);
// A card that works out a value which its text doesn't say, and the other way round.
void FindUnsaidValues(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
