#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/callbacks/FunctionRef.h"

namespace Engine {
class Object;
}

namespace App {

// What no field of a tower, an enemy or a stage can tell by itself: that it aims at nobody, never walks, or never comes. The names are
// those of all files.
using TellMistake = Engine::FunctionRef<void(std::string_view what, std::string_view path)>;
void CheckBattle(Engine::Object& asset, const std::map<Engine::Object*, std::string>& names, TellMistake tell);

}  // namespace App
