#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Modules that nothing in the game ever shows.
void FindIdleModules(const CheckedContent& content, TellMistakeIn tell);
// Files that refer to each challenge except one, such as the quests that count the floors of challenges.
void FindMissingChallenges(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
