#pragma once

#include "workshop/Mistakes.h"

namespace App {

// Finds missing, empty and unused translations.
void FindWrongTranslations(const CheckedContent& content, TellMistakeIn tell);
// Finds cards whose text doesn't contain a calculated value, or contains one that isn't calculated.
void FindUnsaidValues(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
