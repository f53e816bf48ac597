#pragma once

#include <filesystem>

namespace App {

// Creates a page with all types that designers can use, and their fields. The descriptions come from the comments in the sources, the examples from
// content.
namespace TypesPage {

// Creates the page and returns its path.
std::filesystem::path Write();

}  // namespace TypesPage

}  // namespace App
