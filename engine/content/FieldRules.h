#pragma once

#include <string_view>
#include <vector>

#include "engine/types/Type.h"

namespace Engine {

// The rules of ./play --check for some numbers in designers' data, as they are written in a file.
struct FieldRules {
    // A list whose numbers must increase from entry to entry. If allowsEqual is true, successive numbers may be equal. `number` is the name of the
    // compared field in each entry. If it is empty, the entries themselves are numbers.
    struct Rising {
        const char *list, *number;
        bool allowsEqual = false;
    };

    std::vector<Rising> rising;
    // The names of fields whose number must be above 0, such as the amount of a reward.
    std::vector<const char*> positive;

    // Returns the rules for the class that "$type" names. The rules of a class don't apply to its derived classes.
    static const FieldRules& Of(std::string_view type);
    static void Add(const Type& (*type)(), FieldRules rules);
};

// Registers rules when the program starts. Define such a variable below the Describe function of the class:
// static const Engine::RulesOf<Lamp> rules({.rising = {{"levels", "brightness"}}});
template <class T>
struct RulesOf {
    explicit RulesOf(FieldRules rules) { FieldRules::Add(&Type::Of<T>, std::move(rules)); }
};

}  // namespace Engine
