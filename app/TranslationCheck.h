#pragma once

#include "app/Mistakes.h"

namespace App {

// What players of one language would read in another, or not at all.
void FindWrongTranslations(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
