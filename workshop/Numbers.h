#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "workshop/Mistakes.h"

namespace App {

// A number or a duration in designers' data, and what is known about its field.
struct Number {
    // An entry of a list that contains the number.
    struct Entry {
        std::size_t start, length;  // the position of the index in the path
    };

    const std::string* file;                 // the ID of the file
    std::string path;                        // "tierData[1].attributeMultipliers[0].multiplier"
    const std::string* field;                // the class that defines the field, and the path below its object: "EnemyDefinition.health"
    double value;                            // durations in seconds
    const Engine::Json* text;                // the value as it is written
    std::vector<const std::string*> traits;  // texts beside the number and around it, such as "currency": "data/currencies/gems"
    std::vector<Entry> entries;              // the outermost first
    bool isConfirmed;                        // designers have confirmed the value with "$confirmed"

    // The value 1 is too common to be a slip.
    bool IsRight() const { return isConfirmed || value == 1; }
};

// The numbers of all files that can be compared with each other. Numbers without a usual size, such as positions, are left out.
class Numbers {
public:
    // Reports confirmed values that don't exist.
    Numbers(const CheckedContent& content, ReportMistakeIn report);

    const std::vector<Number>& All() const { return _all; }

private:
    friend class NumberReader;

    std::vector<Number> _all;
    std::unordered_set<std::string> _texts;  // equal fields and traits have the same address
};

// Finds numbers that are much larger or smaller than all others of the same field.
void FindUnusualSizes(const std::vector<Number>& numbers, ReportMistakeIn report);
// Finds a level, tier or rarity that is weaker than the one before, if the same field rises in all other lists.
void FindWrongSteps(const std::vector<Number>& numbers, ReportMistakeIn report);

}  // namespace App
