#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Finds modules of seasons that no window and no button shows.
void FindIdleModules(const CheckedContent& content, TellMistakeIn tell);
// Finds files that refer to all challenges except one, such as the quests that count the floors of challenges.
void FindMissingChallenges(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
