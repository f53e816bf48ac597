#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "engine/content/AssetReview.h"
#include "engine/json/Json.h"

namespace App {

// What is wrong, and in which field: of the file that is looked at, or of any.
using Engine::TellMistake;
using TellMistakeIn = Engine::FunctionRef<void(const std::string& id, std::string_view what, std::string_view path)>;

struct CheckedContent {
    std::map<std::string, Engine::Json> files;     // by their names, such as data/world/frontier
    std::map<Engine::Object*, std::string> names;  // of what was read from them
    std::set<std::string> named;                   // by others than their lists

    const Engine::Json& File(const std::string& id) const;  // or nothing
};

// Of what may be anything.
Engine::Json Member(const Engine::Json& data, const char* name);
std::string TextOf(const Engine::Json& data);
std::string Below(const std::string& path, std::string_view name);
void CollectTexts(const Engine::Json& data, std::set<std::string>& into);
// All objects and lists of a file, each with its place.
void ForEachPart(const Engine::Json& data, const std::string& path, Engine::FunctionRef<void(const Engine::Json& part, const std::string& path)> act);

}  // namespace App
