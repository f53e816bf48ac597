#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Offers that nobody can buy, since they aren't worth their price, and those that give goods away.
void FindUnfairOffers(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
