#pragma once

#include "app/BattleCheck.h"
#include "engine/json/Json.h"

namespace App {

// Steps of a lesson that would never end.
void CheckLesson(Engine::Object& asset, TellMistake tell);

// What shows only beside all other files: lessons that begin on another screen or again and again, and hands that find nothing to point at.
using TellMistakeIn = Engine::FunctionRef<void(const std::string& id, std::string_view what, std::string_view path)>;
void CheckLessons(const std::map<std::string, Engine::Json>& files, TellMistakeIn tell);

}  // namespace App
