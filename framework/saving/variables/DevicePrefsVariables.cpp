/*
 * Stores variables in the device's preferences and reads them back. Load in the header applies the
 * initial value first and calls LoadValue only if the key exists, so the initial value stays if
 * LoadValue throws. Booleans, integers and floats use the typed entries; other types pass through
 * ToText and FromText, which have to match each other. Lists and the dictionary join such texts
 * with separators that aren't escaped.
 */
#include "framework/saving/variables/DevicePrefsVariables.h"

#include <charconv>

#include "engine/content/AssetReview.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/types/Type.h"

namespace Orvo::DataStructures {

namespace Preferences = Engine::Preferences;

static const Engine::Reviewed<Saving::IPersistentVariable> reviewed([](const Saving::IPersistentVariable& variable, Engine::AssetReview& review) {
    if (variable.SaveID() == DevicePrefsKey("")) review.Report("All variables without an ID share one value. Set an ID.", "uniqueSaveID");
});

// The key is also the address of the entry: with another product name or ID, a value that was
// stored before is no longer found.
std::string DevicePrefsKey(std::string_view uniqueSaveID) { return fmt::format("{}_{}", Engine::Paths::ProductName, uniqueSaveID); }
bool HasDevicePrefs(const std::string& key) { return Preferences::Has(key); }

namespace {

// Converts a value to text that doesn't depend on the language, so that it can still be read after the player changes the language.
template <class T>
std::string ToText(const T& value) {
    return fmt::format("{}", value);
}

template <class T>
T FromText(std::string_view text) {
    T value{};
    // std::from_chars accepts neither leading spaces nor a plus sign, so both are skipped here.
    // For " +5 ", start is 2 and the trimmed text is "5". If nothing but spaces is left, trimmed
    // is empty and the check below throws.
    std::size_t start = std::min(text.find_first_not_of(" +"), text.size());
    std::string_view trimmed = text.substr(start, text.find_last_not_of(' ') + 1 - start);
    auto [end, error] = std::from_chars(trimmed.data(), trimmed.data() + trimmed.size(), value);
    // Checking end as well rejects text with a valid beginning, such as "12abc" or "1.5" for an
    // int.
    if (error != std::errc() || end != trimmed.data() + trimmed.size()) throw std::invalid_argument(fmt::format("'{}' isn't a number", text));
    return value;
}
template <>
std::string FromText(std::string_view text) {
    return std::string(text);
}
template <>
DateTime FromText(std::string_view text) {
    std::optional<DateTime> time = DateTime::Parse(text);
    return time ? *time : throw std::invalid_argument(fmt::format("'{}' is no date", text));
}

// As a non-template overload, this is preferred to the template above when the value is a
// DateTime.
std::string ToText(const DateTime& time) { return time.ToInvariantText(); }

// Splits the text at each separator. Empty parts are kept, but an empty text has no parts.
std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    if (text.empty()) return parts;
    // The parts are views into text and don't own their characters, so callers keep the string
    // alive while they use them. "a;;b" gives "a", "" and "b".
    for (const auto& part : std::views::split(text, separator)) parts.emplace_back(part.begin(), part.end());
    return parts;
}

}  // namespace

template <class T>
void ADevicePrefsStructVariable<T>::SaveValue() {
    // GetValue loads a stored entry first if that hasn't happened yet, so saving an untouched
    // variable doesn't replace a readable entry with the initial value.
    const T& value = this->GetValue();
    // This branch includes bool, which is stored as 1 or 0. LoadValue must choose the same kind of
    // entry for each type.
    if constexpr (std::is_integral_v<T>) Preferences::SetInt(this->SaveID(), value);
    else if constexpr (std::is_floating_point_v<T>) Preferences::SetFloat(this->SaveID(), value);
    else Preferences::SetString(this->SaveID(), ToText(value));
    Preferences::Save();
}

template <class T>
T ADevicePrefsStructVariable<T>::LoadValue() {
    // bool has to be tested before the integers because std::is_integral_v is true for it too.
    if constexpr (std::is_same_v<T, bool>) return Preferences::GetInt(this->SaveID()) == 1;
    else if constexpr (std::is_integral_v<T>) return Preferences::GetInt(this->SaveID());
    else if constexpr (std::is_floating_point_v<T>) return Preferences::GetFloat(this->SaveID());
    else return FromText<T>(Preferences::GetString(this->SaveID()));
}

template <class TList>
void ADevicePrefsListVariable<TList>::SaveValue() {
    // The ints 1, 2 and 3 become "1;2;3". An empty list becomes an empty text, for which Split
    // returns no parts, so it is loaded as an empty list.
    Preferences::SetString(this->SaveID(), fmt::format("{}", fmt::join(this->GetValue(), std::string_view(&SEPARATOR, 1))));
    Preferences::Save();
}

template <class TList>
TList ADevicePrefsListVariable<TList>::LoadValue() {
    TList values;
    std::string text = Preferences::GetString(this->SaveID());
    // One unreadable item throws and discards the whole list, not just that item.
    for (std::string_view item : Split(text, SEPARATOR)) values.push_back(FromText<typename TList::value_type>(item));
    return values;
}

void DevicePrefsDictionaryIntByStringVariable::SaveValue() {
    std::string text;
    for (const auto& [key, value] : GetValue()) {
        // The text is empty only before the first entry, since each entry adds at least
        // VALUE_SEPARATOR, even if its key is empty.
        if (!text.empty()) text += KEY_SEPARATOR;
        text += key + VALUE_SEPARATOR + ToText(value);
    }
    Preferences::SetString(SaveID(), text);
    Preferences::Save();
}

tsl::ordered_map<std::string, int> DevicePrefsDictionaryIntByStringVariable::LoadValue() {
    tsl::ordered_map<std::string, int> values;
    std::string text = Preferences::GetString(SaveID());
    for (std::string_view entry : Split(text, KEY_SEPARATOR)) {
        std::vector<std::string_view> parts = Split(entry, VALUE_SEPARATOR);
        // "gold" has one part and throws here. "gold=" has two, but the second is empty, so
        // FromText throws instead.
        if (parts.size() < 2) throw std::invalid_argument(fmt::format("'{}' has no value", entry));
        // emplace doesn't overwrite an existing key, so a repeated key is reported instead of one
        // of its values being picked silently.
        if (!values.emplace(std::string(parts[0]), FromText<int>(parts[1])).second)
            throw std::invalid_argument(fmt::format("'{}' occurs twice", parts[0]));
    }
    return values;
}

static const Engine::Described<DevicePrefsBoolVariable, DevicePrefsIntVariable, DevicePrefsFloatVariable, DevicePrefsStringVariable,
                               DevicePrefsDateTimeVariable, DevicePrefsIntListVariable, DevicePrefsFloatListVariable, DevicePrefsStringListVariable,
                               DevicePrefsDictionaryIntByStringVariable>
    described;

// The bodies of SaveValue and LoadValue are in this file, so each type that a class in the header
// uses needs an instantiation here, or linking fails. The dictionary class isn't a template and
// needs none.
template class ADevicePrefsStructVariable<bool>;
template class ADevicePrefsStructVariable<int>;
template class ADevicePrefsStructVariable<float>;
template class ADevicePrefsStructVariable<std::string>;
template class ADevicePrefsStructVariable<DateTime>;
template class ADevicePrefsListVariable<std::vector<int>>;
template class ADevicePrefsListVariable<std::vector<float>>;
template class ADevicePrefsListVariable<std::vector<std::string>>;

}  // namespace Orvo::DataStructures
