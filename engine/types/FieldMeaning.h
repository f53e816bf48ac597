#pragma once

#include <optional>
#include <string>
#include <vector>

namespace Engine {

// Describes what a field of designers' data refers to, so that ./play --check can compare it with other data. TypeMember has a
// function for each member.
struct FieldMeaning {
    std::string nameKind;                                  // the text is a name of this kind, such as "screen": see KnownNames
    std::string owner;                                     // the text names a state or another part of the object in this other field
    std::vector<std::string> shown;                        // the states of the object that the class can show
    std::optional<std::vector<std::string>> placeholders;  // the names of all placeholders that the game replaces in the text
};

}  // namespace Engine
