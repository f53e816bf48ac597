#pragma once

#include <string>
#include <vector>

#include "engine/Fwd.h"

namespace App {

struct LongText {
    std::string path;       // of the element in its template
    std::string problem;    // such as "'Abonnement' has only 60% of its size"
    std::string definedIn;  // the ID of the template with the element
};

// Finds texts that don't fit into their own element, in the selected language. Looks at all texts that the template defines, also at hidden ones, such
// as those of a button that only appears in some cases. If the template shows a skin or its shards, tries the names of all skins. Countdowns show
// "23h 59m".
std::vector<LongText> FindLongTexts(const Engine::StageObject& original);

}  // namespace App
