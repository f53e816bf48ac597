#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Two that would take something from each other: an ID, stars, cards, a place in the save.
void FindSharedIDs(const CheckedContent& content, TellMistakeIn tell);
void FindSharedProgress(const CheckedContent& content, TellMistakeIn tell);
void FindStrangeCards(const CheckedContent& content, TellMistakeIn tell);
void FindUnsafeSaves(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
