#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

// The values of an enumeration and their names in the source. The names are found automatically for the values from -1 to 127 and for powers of two.
// Others must be added with Add.
class EnumNames {
public:
    struct Entry {
        std::string_view name;
        std::int64_t value;
    };

    template <class E>
    static EnumNames& Of() {
        static EnumNames names(List<E>(std::make_index_sequence<CandidateCount>()), &Candidate<E>);
        return names;
    }

    // Returns all values with their names, sorted by their unsigned values.
    std::span<const Entry> Entries() const { return _entries; }
    // Returns the name of the value, or the number if it has no name.
    std::string TextOf(std::int64_t value) const;
    // Converts a text to a value, and returns false if that isn't possible. Accepts a name, a number, or several names separated by commas: "Fire,
    // Ice".
    bool TryParse(std::string_view text, std::int64_t& value) const;
    // Adds a name by which a value can be read. The first name of a value is the one that is written.
    void Add(std::string_view name, std::int64_t value);

private:
    static constexpr std::size_t SmallCount = 129;
    static constexpr std::size_t CandidateCount = SmallCount + 56;

    template <class E>
    static constexpr std::int64_t Candidate(std::size_t index) {
        std::int64_t value = index < SmallCount ? static_cast<std::int64_t>(index) - 1 : std::int64_t{1} << (index - SmallCount + 7);
        return static_cast<std::int64_t>(static_cast<std::underlying_type_t<E>>(value));
    }
    // Returns the compiler's text "[Values = <Color::Red, (Color)7, …>]" for many values in one function, which compiles faster than one function for
    // each value.
    template <auto... Values>
    static consteval std::string_view Spell() {
        return __PRETTY_FUNCTION__;
    }
    template <class E, std::size_t... Index>
    static consteval std::string_view List(std::index_sequence<Index...>) {
        return Spell<static_cast<E>(Candidate<E>(Index))...>();
    }

    EnumNames(std::string_view spelled, std::int64_t (*candidate)(std::size_t));

    std::vector<Entry> _entries;
};

template <class E>
std::string EnumText(E value) {
    return EnumNames::Of<E>().TextOf(static_cast<std::int64_t>(value));
}

template <class E>
std::optional<E> ParseEnum(std::string_view text) {
    std::int64_t value = 0;
    if (!EnumNames::Of<E>().TryParse(text, value)) return std::nullopt;
    return static_cast<E>(value);
}

template <class E>
std::vector<E> EnumValues() {
    std::vector<E> values;
    for (const EnumNames::Entry& entry : EnumNames::Of<E>().Entries()) values.push_back(static_cast<E>(entry.value));
    return values;
}

}  // namespace Engine
