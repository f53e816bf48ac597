#pragma once

#include "app/Mistakes.h"

namespace App {

// What no field of a season can tell by itself: that it never comes, that it shares with another what it remembers, that some of its rewards can't
// be reached. Some have no dates of their own, and are named by others.
void CheckSeason(Engine::Object& asset, const std::map<Engine::Object*, std::string>& names, bool isNamed, TellMistake tell);

// Modules that nothing in the game ever shows.
void FindIdleModules(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
