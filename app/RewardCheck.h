#pragma once

#include "app/Mistakes.h"

namespace App {

// What a quest or a chest promises and doesn't give, or gives for nothing.
void CheckRewards(Engine::Object& asset, TellMistake tell);
void FindUnkeptPoints(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
