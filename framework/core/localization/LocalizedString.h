#pragma once

#include <map>
#include <memory>
#include <span>
#include <variant>

#include "engine/callbacks/Signal.h"
#include "engine/math/Color.h"
#include "framework/core/localization/RichTextModifiers.h"

namespace Orvo::Localization {

// A named value in a localized string. Texts that show it are updated when it changes.
class LocalVariable : public Engine::Tracked {
public:
    using Value = std::variant<std::string, int, float, double>;

    explicit LocalVariable(Value value) : _value(std::move(value)) {}
    const Value& Get() const { return _value; }
    void Set(Value value);
    std::string ToString() const;
    Engine::Signal<>& ValueChanged() { return _changed; }

private:
    Value _value;
    Engine::Signal<> _changed;
};

// A reference to a localized text by table and entry, with values for its placeholders: {name} is replaced by a variable, {0} by an argument.
class LocalizedString : public Engine::Tracked {
public:
    using Value = LocalVariable::Value;
    static constexpr std::string_view UNDEFINED_TERM = "Undefined Term";

    LocalizedString() = default;
    LocalizedString(std::string table, std::string entry) : _table(std::move(table)), _entry(std::move(entry)) {}
    // Copies the variables, so that the copy has its own.
    LocalizedString(const LocalizedString& other);
    LocalizedString& operator=(const LocalizedString& other);

    bool IsEmpty() const { return _table.empty() || _entry.empty(); }
    std::string GetTerm() const { return IsEmpty() ? "" : _table + "/" + _entry; }
    // Sets the table and the entry from a term such as "Shop/Title". Does nothing if the term contains no slash.
    void SetTerm(std::string_view term);
    void SetTerm(std::string table, std::string entry);

    // Returns the text in the selected language, or else in English. If there is neither, returns the term itself. modifiers format all inserted
    // values, except for those in ownModifiers.
    std::string GetLocalizedString(std::span<const Value> arguments = {}, const RichTextModifiers& modifiers = {},
                                   const std::map<std::string, RichTextModifiers>& ownModifiers = {}) const;
    // Returns the localized text, or fallback if the string is empty.
    std::string GetSafeLocalizedString(std::string_view fallback = UNDEFINED_TERM) const;
    // Dispatched when the text may have changed.
    Engine::Signal<>& StringChanged();

    const std::map<std::string, std::shared_ptr<LocalVariable>>& Variables() const { return _variables; }
    void SetVariable(const std::string& name, std::shared_ptr<LocalVariable> variable);
    // Updates the variable if its type is the same; otherwise replaces it by a new one.
    void SetParameterValue(const std::string& name, Value value);
    // Sets the value of a string variable and adds the variable if it doesn't exist. If it exists with another type, logs a warning and changes
    // nothing.
    void AddStringVariable(const std::string& name, std::string value);

    // Set the parameters and return the text. Return "" for an empty string.
    std::string WithLocalizedParameter(const std::string& name, std::string value);
    std::string WithLocalizedParameters(const std::map<std::string, std::string>& values);

private:
    void Changed();

    std::string _table;
    std::string _entry;
    std::map<std::string, std::shared_ptr<LocalVariable>> _variables;
    std::unique_ptr<Engine::Signal<>> _stringChanged;
};

// A localized string with a fallback that is shown if the term is empty.
class EngineLocalizedString : public LocalizedString {
public:
    static const EngineLocalizedString UNDEFINED;
    static const EngineLocalizedString EMPTY;

    EngineLocalizedString() = default;
    explicit EngineLocalizedString(std::string_view term) { SetTerm(term); }
    EngineLocalizedString(std::string table, std::string entry) : LocalizedString(std::move(table), std::move(entry)) {}

    const std::optional<std::string>& Fallback() const { return _fallbackValue; }
    void SetFallback(std::optional<std::string> text) { _fallbackValue = std::move(text); }
    std::string ToString() const;
    operator std::string() const { return ToString(); }

    bool operator==(const EngineLocalizedString& other) const { return GetTerm() == other.GetTerm() && _fallbackValue == other._fallbackValue; }
    // Writes an object with the term and the optional fallback. ReadJson also accepts the term alone: "Shop/Title".
    friend void WriteJson(Engine::JsonWriter& writer, const EngineLocalizedString& string);
    friend void ReadJson(const Engine::JsonReader& reader, EngineLocalizedString& string);

private:
    std::optional<std::string> _fallbackValue;
};

// A localized string with optional colours for the window that shows it.
class ColoredEngineLocalizedString : public EngineLocalizedString {
public:
    ColoredEngineLocalizedString() = default;
    ColoredEngineLocalizedString(bool useColor, Engine::Color color, bool useSecondaryColor, Engine::Color secondaryColor)
        : _useColor(useColor), _color(color), _useSecondaryColor(useSecondaryColor), _secondaryColor(secondaryColor) {}

    bool UseColor() const { return _useColor; }
    const Engine::Color& Color() const { return _color; }
    bool UseSecondaryColor() const { return _useSecondaryColor; }
    const Engine::Color& SecondaryColor() const { return _secondaryColor; }

    bool operator==(const ColoredEngineLocalizedString&) const = default;
    // In JSON, colours that aren't used are left out.
    friend void WriteJson(Engine::JsonWriter& writer, const ColoredEngineLocalizedString& string);
    friend void ReadJson(const Engine::JsonReader& reader, ColoredEngineLocalizedString& string);

private:
    bool _useColor = false;
    Engine::Color _color;
    bool _useSecondaryColor = false;
    Engine::Color _secondaryColor;
};

// Either a plain or a localized text.
class ConditionalLocalizedString {
public:
    ConditionalLocalizedString() = default;
    explicit ConditionalLocalizedString(EngineLocalizedString text) : _localize(true), _localizedValue(std::move(text)) {}
    explicit ConditionalLocalizedString(std::string text) : _value(std::move(text)) {}

    std::string Value() const { return _localize ? _localizedValue.ToString() : _value; }
    std::string GetValue(std::span<const LocalizedString::Value> arguments) const {
        return _localize ? _localizedValue.GetLocalizedString(arguments) : _value;
    }
    operator std::string() const { return Value(); }
    const EngineLocalizedString* LocalizedValue() const { return _localize ? &_localizedValue : nullptr; }  // null for a plain text

    static void Describe(Engine::TypeBuilder<ConditionalLocalizedString>& type);

private:
    bool _localize = false;
    std::string _value;
    EngineLocalizedString _localizedValue;
};

}  // namespace Orvo::Localization
