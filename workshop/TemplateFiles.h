#pragma once

#include <string>

#include "engine/Fwd.h"

namespace App {

// Returns the ID of the template or scene that defines an element, such as templates/ui/close. Finds it by the names of the element and the objects
// above it. Returns an empty string if the element was created by code.
std::string TemplateOf(const Engine::StageObject& element);

}  // namespace App
