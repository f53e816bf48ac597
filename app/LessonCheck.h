#pragma once

#include "app/BattleCheck.h"

namespace App {

// Steps of a lesson that would never end.
void CheckLesson(Engine::Object& asset, TellMistake tell);

}  // namespace App
