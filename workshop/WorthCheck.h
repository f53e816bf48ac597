#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Finds offers that cost more than they are worth, or much less.
void FindUnfairOffers(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
