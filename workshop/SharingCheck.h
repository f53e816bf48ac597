#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Finds content that conflicts with other content: equal IDs, shared stars or blueprints, unsuitable cards, and variables with the same place in the
// save.
void FindSharedIDs(const CheckedContent& content, TellMistakeIn tell);
void FindSharedProgress(const CheckedContent& content, TellMistakeIn tell);
void FindStrangeCards(const CheckedContent& content, TellMistakeIn tell);
void FindUnsafeSaves(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
