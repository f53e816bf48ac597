/*
 * Cleans text that players may see and builds random words from syllables. ReplaceAll first hides
 * listed words with stars, then breaks web addresses, and finally limits runs of capitals and
 * signs while it copies the result. The search runs on a lowercase copy, whose positions are
 * mapped back to the original text. The word lists and limits are fields of the type description.
 */
#include "framework/core/text/ProfanityFilter.h"

#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/random/StandaloneEngineRandom.h"

namespace Orvo::Utils {

using icu::UnicodeString;

// Converts each character separately, so that the length and all positions stay the same.
static UnicodeString Lower(const UnicodeString& text) {
    UnicodeString lower = text;
    for (int i = 0; i < lower.length(); ++i) lower.setCharAt(i, static_cast<char16_t>(u_tolower(lower.charAt(i))));
    return lower;
}

// Joins letters that stand alone, such as those of "r o t". positions[i] is the position of the i-th returned character in the text.
static UnicodeString JoinLoneLetters(const UnicodeString& text, std::vector<int>& positions) {
    auto isLetter = [&](int at) { return at >= 0 && at < text.length() && u_isalpha(text.charAt(at)); };
    auto isAlone = [&](int at) { return isLetter(at) && !isLetter(at - 1) && !isLetter(at + 1); };
    UnicodeString joined;
    // Drops the characters between two lone letters: "r o t" becomes "rot" with positions 0, 2, 4.
    // In "a bad" the space stays, because b has a neighbour.
    for (int i = 0, before = -1; i < text.length(); ++i) {
        int next = i;
        while (next < text.length() && !isLetter(next)) ++next;
        if (next == i) before = i;
        else if (isAlone(before) && isAlone(next)) continue;
        joined.append(text.charAt(i));
        positions.push_back(i);
    }
    return joined;
}

static void HideWord(UnicodeString& text, UnicodeString word) {
    // A star at an end of the word lets letters follow or precede the match there. This has to be
    // read before the stars are removed.
    bool mayContinueAfter = word.endsWith(UnicodeString(u'*')), mayBeginBefore = word.startsWith(UnicodeString(u'*'));
    word.findAndReplace(UnicodeString(u'*'), UnicodeString());
    // A word made only of stars would leave nothing to search for.
    if (word.isEmpty()) return;
    std::vector<int> positions;
    UnicodeString lower = JoinLoneLetters(Lower(text), positions);
    for (int at = lower.indexOf(word); at >= 0; at = lower.indexOf(word, at + 1)) {
        int end = at + word.length();
        // "rot" leaves "rotten" alone because a letter follows, while "rot*" turns it into
        // "***ten".
        bool isForbidden = (mayBeginBefore || at == 0 || !u_isalpha(lower.charAt(at - 1))) &&
                           (mayContinueAfter || end == lower.length() || !u_isalpha(lower.charAt(end)));
        // Writes through the positions, so "r o t" becomes "* * *" and its spaces stay. The
        // lowercase copy isn't changed, so overlapping matches are still found.
        for (int i = at; isForbidden && i < end; ++i) text.setCharAt(positions[i], u'*');
    }
}

static void BreakAddress(UnicodeString& text, const UnicodeString& domain) {
    UnicodeString ending = UnicodeString(u'.') + domain, lower = Lower(text);
    for (int at = lower.indexOf(ending); at >= 0; at = lower.indexOf(ending, at + 1)) {
        int end = at + ending.length();
        // With the domain "com", "shop.com" becomes "shop com". ".community" stays because a
        // letter follows, and so does a dot at the very start.
        if (at > 0 && (end >= lower.length() || !u_isalnum(lower.charAt(end)))) text.setCharAt(at, u' ');
    }
}

std::string ProfanityFilter::ReplaceAll(std::string_view text) const {
    UnicodeString filtered = UnicodeString::fromUTF8({text.data(), static_cast<int>(text.size())}), limited;
    for (const std::string& word : _words) HideWord(filtered, Lower(UnicodeString::fromUTF8(word)));
    for (const std::string& domain : _domains) BreakAddress(filtered, Lower(UnicodeString::fromUTF8(domain)));
    int capitals = 0, signs = 0;
    for (int i = 0; i < filtered.length(); ++i) {
        char16_t letter = filtered.charAt(i);
        capitals = u_isupper(letter) ? capitals + 1 : 0;
        // Stars don't count as signs and end a run; otherwise the limit would cut the stars of
        // hidden words.
        signs = u_ispunct(letter) && letter != u'*' ? signs + 1 : 0;
        bool isMarkup = letter == u'<' || letter == u'>';
        // With a limit of 3 capitals, "STOPP" becomes "STOpp". Surplus signs and angle brackets
        // are dropped, not replaced.
        if (signs <= _maxSigns && !isMarkup) limited.append(capitals > _maxCapitals ? static_cast<char16_t>(u_tolower(letter)) : letter);
    }
    std::string result;
    limited.trim().toUTF8String(result);
    return result;
}

std::string WordGenerator::GenerateRandomWord(int seed) const {
    // The generator is created anew for each call, so the word depends on the seed and the
    // syllables, not on earlier calls.
    StandaloneEngineRandom random(seed);
    std::string word;
    // Takes one item from each list in order, so the number of lists sets the number of syllables.
    for (const auto& choice : _syllables) word += RandomHelper::RandomItem(choice, &random);
    return word;
}

void ProfanityFilter::Describe(Engine::TypeBuilder<ProfanityFilter>& type) {
    type.Fields<&ProfanityFilter::_words, &ProfanityFilter::_domains, &ProfanityFilter::_maxCapitals, &ProfanityFilter::_maxSigns>();
}
void WordGenerator::Describe(Engine::TypeBuilder<WordGenerator>& type) { type.Field<&WordGenerator::_syllables>(); }

}  // namespace Orvo::Utils
