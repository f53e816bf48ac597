#pragma once

#include <filesystem>

#include "engine/Fwd.h"
#include "engine/json/Json.h"

namespace App {

// Creates a page with all types that designers can use, and their fields. The descriptions come from the comments in the sources, the examples from
// content.
namespace TypesPage {

// Creates the page and returns its path.
std::filesystem::path Write();

// Returns the values that the fields of a class have if designers don't set them.
Engine::Json DefaultsOf(const Engine::Type& type);

}  // namespace TypesPage

}  // namespace App
