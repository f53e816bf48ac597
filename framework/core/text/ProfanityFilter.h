#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::Utils {

// What players write for others to read: without bad words, addresses of sites, shouting and rows of signs.
class ProfanityFilter : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ProfanityFilter>& type);
    // The text itself when there is nothing to object to.
    std::string ReplaceAll(std::string_view text) const;
    bool Contains(std::string_view text) const { return ReplaceAll(text) != text; }

private:
    std::vector<std::string> _words;    // "rot" alone, "rot*" also where others begin with it, "*rot*" wherever it is
    std::vector<std::string> _domains;  // such as "com"
    int _maxCapitals = 3;               // in a row
    int _maxSigns = 2;
};

// Makes up words, such as names, from one syllable of each list.
class WordGenerator : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<WordGenerator>& type);
    // The same for the same seed. Empty where there are no syllables.
    std::string GenerateRandomWord(int seed) const;

private:
    std::vector<std::vector<std::string>> _syllables;
};

}  // namespace Orvo::Utils
