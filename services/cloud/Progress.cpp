/*
 * Reduces the JSON texts of a save to short marks, one for each part, and uses them together with
 * the progress IDs to tell what one save has that another lacks. AddPart registers a part under a
 * name that also says which members count; MarkOf takes this name apart again and lets MarkReader
 * hash the text in one pass. Parts must be added before the copying constructor or Mark can fill
 * in their marks. Resume carries over the IDs of the previous session, and Mark then updates marks
 * and IDs as texts change. SaveIDsWithNewProgress looks in one direction only, so finding a
 * conflict takes a call from each side.
 */
#include "services/cloud/Progress.h"

#include <fmt/ranges.h>

#include <bit>
#include <charconv>
#include <nlohmann/json.hpp>

#include "engine/json/Json.h"
#include "engine/types/Type.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/core/text/StringHelper.h"

namespace Orvo::CloudSave {

using Engine::Json;

// Not symmetric, so a value and a name can't change places unnoticed. The results are stored and
// compared later: with another formula, Resume would find other marks than the stored ones and
// take unchanged parts for new progress.
static std::uint64_t Mix(std::uint64_t first, std::uint64_t second) {
    std::uint64_t mixed = (first ^ (second * 0x9e3779b97f4a7c15)) * 0xbf58476d1ce4e5b9;
    return mixed ^ (mixed >> 31);
}
static std::uint64_t Hash(std::string_view text) { return Mix(Core::StringExtensions::StableHash(text), text.size() + 1); }

using NameHashes = std::vector<std::uint64_t>;
static bool Contains(const NameHashes& names, std::uint64_t name) { return std::ranges::find(names, name) != names.end(); }

// Calculates the mark of a JSON text: a hash of its content. Empty values count as 0, so that members which a newer version adds don't change the mark.
// The order of members has no effect either. Reads the text directly, because a tree of a large save takes longer to create than a frame lasts.
class MarkReader {
public:
    // If `only` isn't empty, only members with these names count, on any level. Those in `without` don't count.
    MarkReader(std::string_view text, const NameHashes& only, const NameHashes& without)
        : _at(text.data()), _end(_at + text.size()), _only(only), _without(without) {}

    // Returns nullopt if the text isn't JSON.
    std::optional<std::uint64_t> Read() {
        std::uint64_t mark = ReadValue(_only.empty());
        if (Next() != 0) Fail();
        return _hasFailed ? std::nullopt : std::optional(mark);
    }

private:
    // Consumes the value even if it doesn't count, so that reading can go on behind it. With "won"
    // in `only`, {"night":{"won":3,"lost":2}} starts uncounted; 3 gets a mark, 2 gives 0, and so
    // the mark of "night" comes from 3 alone.
    std::uint64_t ReadValue(bool counts) {
        switch (Next()) {
            case '{':
            case '[': {
                // Limits the recursion, so that deeply nested text fails instead of using up the
                // stack.
                if (++_depth > Engine::JsonMaxDepth) return Fail();
                std::uint64_t sum = Take('{') ? ReadMembers(counts) : ReadItems(counts);
                --_depth;
                return sum;
            }
            case '"': {
                std::string_view text = ReadText();
                return counts && !text.empty() ? Hash(text) : 0;
            }
            case 't': return TakeWord("true", counts);
            case 'f': return TakeWord("false", 0);
            case 'n': return TakeWord("null", 0);
            default: return ReadNumber(counts);
        }
    }

    std::uint64_t ReadMembers(bool counts) {
        std::uint64_t sum = 0;
        if (Take('}')) return 0;
        do {
            if (Next() != '"') return Fail();
            std::uint64_t name = Hash(ReadText());
            if (!Take(':')) return Fail();
            std::uint64_t mark = ReadValue(counts || Contains(_only, name));
            // Mixing in the name keeps equal values of different members apart, while adding makes
            // their order irrelevant.
            if (mark != 0 && !Contains(_without, name)) sum += Mix(mark, name);
        } while (Take(','));
        return Take('}') ? sum : Fail();
    }

    std::uint64_t ReadItems(bool counts) {
        std::uint64_t sum = 0, place = 0;
        Take('[');
        if (Take(']')) return 0;
        do {
            std::uint64_t mark = ReadValue(counts);
            // Empty items take a place too: in [0,5] the 5 has place 2, so the mark differs from
            // that of [5], but [5,0] has the same mark as [5].
            std::uint64_t name = counts ? ++place : 1;  // if only some members count, the order of a list has no effect on the mark
            if (mark != 0) sum += Mix(mark, name);
        } while (Take(','));
        return Take(']') ? sum : Fail();
    }

    // 1 and 1.0 become the same double and get the same mark. At the end of the text, or for a
    // number outside the range of double, from_chars reports an error, and the whole text counts
    // as unreadable.
    std::uint64_t ReadNumber(bool counts) {
        double number = 0;
        auto [end, error] = std::from_chars(_at, _end, number);
        if (error != std::errc()) return Fail();
        _at = end;
        return counts && number != 0 ? Mix(std::bit_cast<std::uint64_t>(number), 1) : 0;
    }

    // Returns the content of a string. It is valid until the next call.
    std::string_view ReadText() {
        const char *quoted = _at, *end = _at + 1;
        bool hasEscapes = false;
        for (; end < _end && *end != '"'; ++end) {
            if (*end != '\\') continue;
            hasEscapes = true;
            ++end;
        }
        // A backslash as the last character moves `end` beyond _end, so a test for equality
        // wouldn't notice that the closing quote is missing.
        if (end >= _end) return Fail(), std::string_view();
        _at = end + 1;
        if (!hasEscapes) return {quoted + 1, end};
        Json text = Json::parse(quoted, _at, nullptr, false);
        if (!text.is_string()) return Fail(), std::string_view();
        _unescaped = text.get<std::string>();
        return _unescaped;
    }

    // Returns the first character after spaces, or 0 at the end.
    char Next() {
        while (_at != _end && (*_at == ' ' || *_at == '\n' || *_at == '\r' || *_at == '\t')) ++_at;
        return _at == _end ? '\0' : *_at;
    }
    bool Take(char token) {
        if (Next() != token) return false;
        ++_at;
        return true;
    }
    std::uint64_t TakeWord(std::string_view word, std::uint64_t mark) {
        if (!std::string_view(_at, _end).starts_with(word)) return Fail();
        _at += word.size();
        return mark;
    }
    // At the end of the text, Next returns 0 and Take finds no token, so the loops and the
    // recursion run out by themselves. Read then discards the sum.
    std::uint64_t Fail() {
        _hasFailed = true;
        _at = _end;
        return 0;
    }

    const char* _at;
    const char* _end;
    // Both lists are only referenced and must outlive the reader.
    const NameHashes& _only;
    const NameHashes& _without;
    std::string _unescaped;
    int _depth = 0;
    bool _hasFailed = false;
};

static std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (auto part : text | std::views::split(separator)) parts.emplace_back(part.begin(), part.end());
    return parts;
}

// An empty list gives no names rather than one empty name, because splitting an empty text yields
// no parts. MarkReader relies on this: everything counts only if `only` is empty.
static NameHashes NamesIn(const std::string& list) {
    NameHashes names;
    for (const std::string& name : Split(list, ',')) names.push_back(Hash(name));
    return names;
}

static std::string MarkOf(const std::string& part, const std::string& text) {
    std::vector<std::string> words = Split(part, ' ');  // the name of a part consists of three words, see AddPart
    if (words.size() != 3) return "";
    NameHashes only = NamesIn(words[1]), without = NamesIn(words[2]);
    std::optional<std::uint64_t> read = MarkReader(text, only, without).Read();
    // Text that isn't JSON is hashed as a whole, so the lists of names have no effect on it. A
    // mark of 0, as for {} or {"gold":0}, becomes "", which stands for a part without content.
    std::uint64_t mark = read ? *read : Hash(text);
    return mark == 0 ? "" : fmt::format("{:x}", mark);
}

static std::string_view SaveIDOf(std::string_view part) { return part.substr(0, part.find(' ')); }

Progress::Progress(const Progress& parts, const TextsById& texts, TextsById progressIDs)
    : _marks(parts._marks), _progressIDs(std::move(progressIDs)), _sums(parts._sums) {
    // Takes over the names of the parts, but calculates their marks anew. An object that the save
    // lacks leaves its parts with an empty mark.
    for (auto& [part, mark] : _marks) {
        auto text = texts.find(std::string(SaveIDOf(part)));
        mark = text == texts.end() ? "" : MarkOf(part, text->second);
    }
}

void Progress::AddPart(const std::string& saveID, const std::vector<std::string>& only, const std::vector<std::string>& without, bool isSum) {
    // For example, "wallet" with only "gold" becomes "wallet gold ", which Split turns into three
    // words, the last one empty. A space in a name would give more words and thus no mark, and a
    // comma would split the name in two. Stored marks and IDs are found by this text, so they no
    // longer match if its format changes.
    std::string part = fmt::format("{} {} {}", saveID, fmt::join(only, ","), fmt::join(without, ","));
    if (isSum) _sums.insert(part);
    _marks[std::move(part)];
}

std::string Progress::NewProgressID(const std::string& part, const std::string& mark) const {
    return _sums.contains(part) ? Utils::StringHelper::GetGloballyUniqueID(8) : mark;
}

void Progress::Resume(const Progress& before) {
    _progressIDs = before._progressIDs;
    for (const auto& [part, mark] : _marks) {
        auto previousMark = before._marks.find(part);
        // A part that the previous session didn't know, or that is empty now, gets no new ID.
        if (previousMark != before._marks.end() && previousMark->second != mark && !mark.empty()) _progressIDs[part] = NewProgressID(part, mark);
    }
}

bool Progress::Mark(const std::string& saveID, const std::string& text, bool isPlayed) {
    bool hasChanged = false;
    for (auto& [part, mark] : _marks) {
        std::string now = SaveIDOf(part) == saveID ? MarkOf(part, text) : mark;
        if (now == mark) continue;
        // An automatic change must not alter the ID. A part without an ID is represented by its
        // mark, so the old mark is kept as its ID before the new one is stored: if "a1" becomes
        // "b2", ProgressIDIn still returns "a1". An existing ID stays as it is.
        if (isPlayed) _progressIDs[part] = NewProgressID(part, now);
        else _progressIDs.try_emplace(part, mark);
        mark = std::move(now);
        hasChanged = true;
    }
    return hasChanged;
}

const std::string& Progress::ProgressIDIn(const std::string& part) const {
    // Gives the returned reference something lasting to refer to if the part is unknown.
    static const std::string none;
    auto id = _progressIDs.find(part);
    if (id != _progressIDs.end()) return id->second;
    auto mark = _marks.find(part);
    return mark == _marks.end() ? none : mark->second;
}

// Returns the parts in which the player has made progress that `since` lacks. Parts without content are left out, such as the saved state of a battle
// that is over.
std::vector<std::string> Progress::SaveIDsWithNewProgress(const Progress& since) const {
    std::vector<std::string> parts;
    for (const auto& [part, mark] : _marks) {
        // Equal marks settle the matter only if at least one side has no ID. If both have one,
        // different IDs mean different progress even if the contents are equal, as with sums. An
        // object with several new parts appears several times in the result.
        bool haveIDs = _progressIDs.contains(part) && since._progressIDs.contains(part);
        auto other = since._marks.find(part);
        bool isSame = ProgressIDIn(part) == since.ProgressIDIn(part) || (!haveIDs && other != since._marks.end() && other->second == mark);
        if (!mark.empty() && !isSame) parts.emplace_back(SaveIDOf(part));
    }
    return parts;
}

// IDs have no influence, but parts without content do, so fingerprints are comparable only between
// saves with the same set of parts.
std::string Progress::Fingerprint() const {
    std::uint64_t sum = 0;
    for (const auto& [part, mark] : _marks) sum += Mix(Hash(part), Hash(mark));
    return fmt::format("{:x}", sum);
}

// _sums isn't among the saved members, so an object that is read back can't tell which parts are
// sums. MirroredSave therefore gets its parts from the config and passes the earlier progress only
// to Resume.
void Progress::Describe(Engine::TypeBuilder<Progress>& type) {
    type.Saved("marks", &Progress::_marks).Replace();
    type.Saved("deeds", &Progress::_progressIDs).Replace();
}
void ProgressPart::Describe(Engine::TypeBuilder<ProgressPart>& type) {
    type.Fields<&ProgressPart::Variable, &ProgressPart::IsSum>();
    type.Field<&ProgressPart::Only>().Names("saved name");
    type.Field<&ProgressPart::Without>().Names("saved name");
}

}  // namespace Orvo::CloudSave
