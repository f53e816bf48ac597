#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::Utils {

// Filters text that players write for others: swear words, web addresses, markup, and long sequences of capitals or punctuation.
class ProfanityFilter : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ProfanityFilter>& type);
    // Returns the text without leading and trailing spaces, and with everything forbidden replaced or removed.
    std::string ReplaceAll(std::string_view text) const;
    // Returns whether ReplaceAll would change the text, so also if it begins or ends with a space.
    bool Contains(std::string_view text) const { return ReplaceAll(text) != text; }

private:
    // The forbidden words. "rot" matches only the whole word, "rot*" also longer words that begin with it, and "*rot*" any word that contains it.
    std::vector<std::string> _words;
    std::vector<std::string> _domains;  // top-level domains such as "com"; an address that ends with one of them is broken up by a space
    int _maxCapitals = 3;               // allowed number of capitals in a row; any further ones are converted to small letters
    int _maxSigns = 2;
};

// Creates random words, such as names, from one syllable of each list.
class WordGenerator : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<WordGenerator>& type);
    // Returns a random word for the seed. The same seed always returns the same word. Returns "" if there are no syllables.
    std::string GenerateRandomWord(int seed) const;

private:
    std::vector<std::vector<std::string>> _syllables;
};

}  // namespace Orvo::Utils
