#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/types/Type.h"

namespace Engine {

// The rules of ./play --check for some fields of designers' data, as they are written in a file.
struct FieldRules {
    // Without this field, an object does nothing for players. The example is shown to designers.
    struct Needed {
        const char *field, *example;
    };
    // Each entry of the list has a higher number than the one before it, or the same if mayStay. number names the field of an entry that
    // is compared. If it is empty, the entries are numbers.
    struct Rising {
        const char *list, *number;
        bool mayStay = false;
    };

    std::vector<Needed> needed;
    std::vector<Rising> rising;
    // Numbers that must be more than 0, because a reward gives nothing otherwise.
    std::vector<const char*> counted;

    // Returns the rules for the class that "$type" names. They don't hold for derived classes.
    static const FieldRules& Of(std::string_view type);
    static void Add(const Type& (*type)(), FieldRules rules);
};

// Registers rules when the program starts. Define such a variable below the Describe function of the class:
// static const Engine::RulesOf<Lamp> rules({.needed = {{"socket", "data/sockets/wall"}}});
template <class T>
struct RulesOf {
    explicit RulesOf(FieldRules rules) { FieldRules::Add(&Type::Of<T>, std::move(rules)); }
};

}  // namespace Engine
