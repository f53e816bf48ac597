#pragma once

#include "app/Mistakes.h"

namespace App {

// What no field of a tower, an enemy or a stage can tell by itself: that it aims at nobody, never walks, or never comes. The names are
// those of all files.
void CheckBattle(Engine::Object& asset, const std::map<Engine::Object*, std::string>& names, TellMistake tell);

}  // namespace App
