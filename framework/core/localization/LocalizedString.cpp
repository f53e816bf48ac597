/*
 * Builds texts from a term and named values, reports when such a text may have changed, and
 * converts the strings to and from JSON. A new term, variable value or language leads to Changed,
 * which dispatches StringChanged; listeners then request the text again, as no finished text is
 * stored. The signal and its subscriptions are only created by the first call of StringChanged, so
 * an unobserved string costs no notifications. Code that adds or replaces variables must therefore
 * subscribe to them if the signal already exists.
 */
#include "framework/core/localization/LocalizedString.h"

#include <charconv>

#include "engine/Log.h"
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/text/FormatHelper.h"

namespace Orvo::Localization {

// Has a table and an entry, so it doesn't count as empty. Unless the texts contain this entry, it
// is shown as "Invalid/Undefined Term".
const EngineLocalizedString EngineLocalizedString::UNDEFINED("Invalid", std::string(UNDEFINED_TERM));
// Has a fallback, so ToString returns that instead of UNDEFINED_TERM.
const EngineLocalizedString EngineLocalizedString::EMPTY = [] {
    EngineLocalizedString empty;
    empty.SetFallback("");
    return empty;
}();

static std::string ToText(const LocalVariable::Value& value) {
    if (auto* text = std::get_if<std::string>(&value)) return *text;
    return std::visit([](const auto& number) { return Utils::FormatHelper::FormatLargeNumber(number); }, value);
}

void LocalVariable::Set(Value value) {
    // Spares listeners an update if nothing changed. Variants of different types are never equal,
    // so int 5 and float 5 count as a change.
    if (_value == value) return;
    _value = std::move(value);
    _changed.Dispatch();
}

std::string LocalVariable::ToString() const { return ToText(_value); }

// Each variable is created anew with its current value, so setting a parameter of the copy doesn't
// affect the original. The signal isn't copied: listeners stay with the original.
LocalizedString::LocalizedString(const LocalizedString& other) : Tracked(), _table(other._table), _entry(other._entry) {
    for (const auto& [name, variable] : other._variables) _variables.emplace(name, std::make_shared<LocalVariable>(variable->Get()));
}

LocalizedString& LocalizedString::operator=(const LocalizedString& other) {
    // Copying first makes self-assignment work. This string keeps its own signal and listeners,
    // which is why it subscribes to the new variables.
    LocalizedString copy(other);
    _variables.swap(copy._variables);
    if (_stringChanged) {
        for (const auto& [name, variable] : _variables) variable->ValueChanged().AddListener({this, &LocalizedString::Changed});
    }
    // Comes last because it notifies the listeners, who should find the new variables in place.
    SetTerm(std::move(copy._table), std::move(copy._entry));
    return *this;
}

void LocalizedString::SetTerm(std::string_view term) {
    // Only the first slash separates: "Shop/Items/Sword" gives the table "Shop" and the entry
    // "Items/Sword".
    std::size_t slash = term.find('/');
    if (slash != std::string_view::npos) SetTerm(std::string(term.substr(0, slash)), std::string(term.substr(slash + 1)));
}

void LocalizedString::SetTerm(std::string table, std::string entry) {
    _table = std::move(table);
    _entry = std::move(entry);
    Changed();
}

Engine::Signal<>& LocalizedString::StringChanged() {
    if (!_stringChanged) {
        _stringChanged = std::make_unique<Engine::Signal<>>();
        // After a language change, only notifies listeners if the string has a term, because an empty string returns the same text in all languages.
        Locale::Changed().AddListener({this, [this] {
                                           if (!IsEmpty()) Changed();
                                       }});
        // Variables that are added later are subscribed to in SetVariable and in the assignment
        // operator.
        for (const auto& [name, variable] : _variables) variable->ValueChanged().AddListener({this, &LocalizedString::Changed});
    }
    return *_stringChanged;
}

void LocalizedString::Changed() {
    if (_stringChanged) _stringChanged->Dispatch();
}

// Copies the text piece by piece and puts values in place of the placeholders. In "Cost: {PRICE}!"
// with PRICE set to "ten", open is 6 and close is 12: "Cost: " and "ten" are appended, copied
// becomes 13, and the final append adds "!".
std::string LocalizedString::GetLocalizedString(std::span<const Value> arguments, const RichTextModifiers& modifiers,
                                                const std::map<std::string, RichTextModifiers>& ownModifiers) const {
    const std::string* text = Locale::Find(_table, _entry);
    if (!text) return GetTerm();

    std::string result;
    std::size_t copied = 0;
    // Continues right after the brace, not after the closing one, so that a stray brace doesn't
    // hide a placeholder: in "{a {b}", the name "a {b" has no value, but "b" is still found.
    for (std::size_t open = text->find('{'); open != std::string::npos; open = text->find('{', open + 1)) {
        std::size_t close = text->find('}', open);
        if (close == std::string::npos) break;
        std::string name = text->substr(open + 1, close - open - 1);
        std::string value;
        std::size_t index = 0;
        // A variable takes precedence over an argument, even if its name is a number. An index
        // must fill the whole name, so "2x" isn't one; "{}" leaves index at 0 and shows the first
        // argument.
        if (auto variable = _variables.find(name); variable != _variables.end()) {
            value = variable->second->ToString();
        } else if (std::from_chars(name.data(), name.data() + name.size(), index).ptr == name.data() + name.size() && index < arguments.size()) {
            value = ToText(arguments[index]);
        } else {
            continue;  // placeholders without a value stay in the text
        }
        auto found = ownModifiers.find(name);
        // A parameter's own modifiers replace the general ones instead of adding to them. Each
        // modifier receives the result of the one before, so their order matters.
        for (const auto& modifier : found == ownModifiers.end() ? modifiers : found->second) {
            if (modifier) value = modifier->Apply(value);
        }
        result.append(*text, copied, open - copied);
        result += value;
        copied = close + 1;
    }
    return result.append(*text, copied);
}

// The variable is shared with the caller, who can change it later and thereby update the text. It
// must not be null, because building and copying the string dereference it.
void LocalizedString::SetVariable(const std::string& name, std::shared_ptr<LocalVariable> variable) {
    if (name.empty()) throw std::invalid_argument("A parameter of a localised string needs a name");
    if (_stringChanged) variable->ValueChanged().AddListener({this, &LocalizedString::Changed});
    _variables[name] = std::move(variable);
    Changed();
}

void LocalizedString::SetParameterValue(const std::string& name, Value value) {
    auto found = _variables.find(name);
    // index() tells the type. With the same type the object is kept, so other strings that share
    // the variable change too; with another type only this string gets a new variable.
    if (found != _variables.end() && found->second->Get().index() == value.index()) {
        found->second->Set(std::move(value));
    } else {
        SetVariable(name, std::make_shared<LocalVariable>(std::move(value)));
    }
}

void LocalizedString::AddStringVariable(const std::string& name, std::string value) {
    auto found = _variables.find(name);
    if (found != _variables.end() && !std::holds_alternative<std::string>(found->second->Get())) {
        // Must have the same order as the types in LocalVariable::Value, because index() selects
        // the name.
        static constexpr const char* kinds[] = {"string", "int", "float", "double"};
        Engine::Log::Warning(fmt::format("[LocalizedStringExtensions] Parameter '{}' exists but is of type '{}', cannot set it to string.", name,
                                         kinds[found->second->Get().index()]));
        return;
    }
    SetParameterValue(name, std::move(value));
}

std::string LocalizedString::WithLocalizedParameter(const std::string& name, std::string value) {
    return WithLocalizedParameters({{name, std::move(value)}});
}

std::string LocalizedString::WithLocalizedParameters(const std::map<std::string, std::string>& values) {
    if (IsEmpty()) return "";
    // The values stay set after the call. Listeners are notified for each changed value, so they
    // can see a state in which only some are set.
    for (const auto& [name, value] : values) SetParameterValue(name, value);
    return GetLocalizedString();
}

std::string LocalizedString::GetSafeLocalizedString(std::string_view fallback) const {
    if (!IsEmpty()) return GetLocalizedString();
#ifdef NDEBUG
    if (fallback == UNDEFINED_TERM) return "";  // only developers need to see where a text is missing
#endif
    return std::string(fallback);
}

// The fallback only replaces an empty term. A term that has no text is shown itself.
std::string EngineLocalizedString::ToString() const {
    return GetSafeLocalizedString(_fallbackValue ? std::string_view(*_fallbackValue) : UNDEFINED_TERM);
}

void ConditionalLocalizedString::Describe(Engine::TypeBuilder<ConditionalLocalizedString>& type) {
    using Self = ConditionalLocalizedString;
    type.Fields<&Self::_localize, &Self::_value, &Self::_localizedValue>();
    type.Saved("Loc", &Self::_localize);
    type.Saved("Value", &Self::_value);
    type.Saved("LocValue", &Self::_localizedValue);
}

// Leaves the braces to the callers, so that the coloured string can add its colours to the same
// object.
static void WriteMembers(Engine::JsonWriter& writer, const EngineLocalizedString& string) {
    writer.Key("Term");
    // ReadJson skips null like a missing key.
    if (string.IsEmpty()) writer.Null();
    else writer.Text(string.GetTerm());
    if (!string.Fallback()) return;
    writer.Key("Fallback");
    writer.Text(*string.Fallback());
}

void WriteJson(Engine::JsonWriter& writer, const EngineLocalizedString& string) {
    writer.BeginObject();
    WriteMembers(writer, string);
    writer.EndObject();
}

void ReadJson(const Engine::JsonReader& reader, EngineLocalizedString& string) {
    const Engine::Json& json = reader.Value();
    if (!json.is_object()) return string.SetTerm(reader.Text());
    bool hasTerm = false, hasFallback = false;
    // If several names are present, the last in this list wins, so "Term" overrides "mTerm".
    // Without any of them, the term is kept unless a fallback was read.
    for (const char* name : {"_LegacyTerm", "mTerm", "term", "_term", "_Term", "Term"}) {
        auto term = json.find(name);
        if (term == json.end() || term->is_null()) continue;
        string.SetTerm(reader.Member(name, *term).Text());
        hasTerm = true;
    }
    for (const char* name : {"fallback", "_fallbackValue", "Fallback"}) {
        auto text = json.find(name);
        if (text == json.end() || text->is_null()) continue;
        string.SetFallback(reader.Member(name, *text).Text());
        hasFallback = true;
    }
    if (hasFallback && !hasTerm) string.SetTerm("", "");  // otherwise the old term would hide the fallback
}

void WriteJson(Engine::JsonWriter& writer, const ColoredEngineLocalizedString& string) {
    writer.BeginObject();
    WriteMembers(writer, string);
    if (string._useColor) {
        writer.Key("Color");
        writer.Write(string._color);
    }
    if (string._useSecondaryColor) {
        writer.Key("SecondaryColor");
        writer.Write(string._secondaryColor);
    }
    writer.EndObject();
}

void ReadJson(const Engine::JsonReader& reader, ColoredEngineLocalizedString& string) {
    // The cast selects the overload for the base class; without it, this function would call
    // itself endlessly.
    ReadJson(reader, static_cast<EngineLocalizedString&>(string));
    const Engine::Json& json = reader.Value();
    auto readColor = [&](const char* name, bool& isSet, Engine::Color& color) {
        // A missing colour leaves the flag and the colour as they were. A term alone isn't an
        // object and has no colours.
        if (!json.is_object() || !json.contains(name)) return;
        isSet = true;
        reader.Member(name, json[name]).Read(color);
    };
    readColor("Color", string._useColor, string._color);
    readColor("SecondaryColor", string._useSecondaryColor, string._secondaryColor);
}

}  // namespace Orvo::Localization
