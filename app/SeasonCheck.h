#pragma once

#include "app/BattleCheck.h"

namespace App {

// What no field of a season can tell by itself: that it never comes, or that two of its modules share what they remember.
void CheckSeason(Engine::Object& asset, bool isNamed, TellMistake tell);

}  // namespace App
