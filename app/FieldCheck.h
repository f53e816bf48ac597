#pragma once

#include "app/BattleCheck.h"
#include "engine/json/Json.h"

namespace App {

// What a part of any file lacks or says in vain, as far as it shows by itself: a price of 0, a sale that ends before it begins.
void CheckFields(const Engine::Json& part, const std::string& path, TellMistake tell);

// Of what may be anything.
Engine::Json Member(const Engine::Json& data, const char* name);
std::string TextOf(const Engine::Json& data);
std::string Below(const std::string& path, std::string_view name);

}  // namespace App
