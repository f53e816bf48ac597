#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "engine/content/AssetReview.h"
#include "engine/json/Json.h"

namespace App {

// Reports a mistake and its field: ReportMistake for the current file, ReportMistakeIn for any file.
using Engine::ReportMistake;
using ReportMistakeIn = Engine::FunctionRef<void(const std::string& id, std::string_view mistake, std::string_view path)>;

struct CheckedContent {
    std::map<std::string, Engine::Json> files;     // the content of each file; the keys are the IDs, such as data/world/frontier
    std::map<Engine::Object*, std::string> names;  // the objects that were read from the files, and their IDs
    // The IDs of all files to which another file refers; the lists of all definitions of a kind don't count.
    std::set<std::string> named;

    const Engine::Json& File(const std::string& id) const;  // null if there is no such file
};

// Returns a member of data of any type, or null if there is none.
Engine::Json Member(const Engine::Json& data, const char* name);
std::string TextOf(const Engine::Json& data);
std::string Below(const std::string& path, std::string_view name);
void CollectTexts(const Engine::Json& data, std::set<std::string>& into);
std::set<std::string> TextsIn(const Engine::Json& data);
// Calls act for all objects and lists in data, with their paths.
void ForEachPart(const Engine::Json& data, const std::string& path, Engine::FunctionRef<void(const Engine::Json& part, const std::string& path)> act);

}  // namespace App
