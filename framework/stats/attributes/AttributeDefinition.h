#pragma once

#include <variant>

#include "framework/core/Fwd.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Attributes {

class IAttributeValuesProvider;

enum class AttributeType { Int = 0, Float = 1 };
using AttributeValue = std::variant<int, float>;

// Returns 0 as a value of this type. Returns nullopt if the type is unknown.
std::optional<AttributeValue> Zero(AttributeType type);
// Returns the sum of two values. Throws if a value is missing or has a different type.
std::optional<AttributeValue> Add(AttributeType type, const std::optional<AttributeValue>& a, const std::optional<AttributeValue>& b);
const std::type_info& GetUnderlyingType(AttributeType type);

// A stat that is shown to players, such as damage, range or health. Defines how its values are displayed; the values are stored in the AttributeSet
// of each object.
class AttributeDefinition : public Saving::SavedDefinition {
public:
    using Formatter = Localization::ABaseNumberFormatterDefinition;
    static void Describe(Engine::TypeBuilder<AttributeDefinition>& type);

    int SortIndex() const { return _sortIndex; }
    const VisualPresets::VisualPresetBundle& Visual() const { return _visual; }
    AttributeType Type() const { return _type; }
    const Formatter* DefaultFormatter() const { return _defaultFormatter.Get(); }
    // Returns the formatter for the difference between two values, such as "+5".
    const Formatter* DiffFormatter() const { return _diffFormatter ? _diffFormatter.Get() : DefaultFormatter(); }

    // Returns the provider's value of this attribute. Returns fallback if the provider is null or has no value of type T.
    template <class T>
    T GetValue(const IAttributeValuesProvider* provider, T fallback) const;

private:
    int _sortIndex = 0;
    VisualPresets::VisualPresetBundle _visual;
    Engine::Ref<Formatter> _defaultFormatter;
    Engine::Ref<Formatter> _diffFormatter;
    AttributeType _type = AttributeType::Int;
};

class AttributeDefinitionsTranslator : public Saving::DefinitionsTranslator<AttributeDefinition, AttributeDefinitionsTranslator> {};

// Provides the current values of attributes.
class IAttributeValuesProvider {
public:
    virtual ~IAttributeValuesProvider() = default;

    // Returns the value of the attribute. Returns nullopt if the attribute is missing. T is int or float. If the attribute has the other type, logs
    // an error and returns nullopt.
    template <class T>
    std::optional<T> TryGetAttributeValue(const AttributeDefinition& definition) const {
        std::optional<AttributeValue> value = Find(definition);
        if (!value) return std::nullopt;
        if (const T* fitting = std::get_if<T>(&*value)) return *fitting;
        ReportMismatch(definition, AttributeValue(T()), *value);
        return std::nullopt;
    }
    template <class T>
    T GetAttributeValue(const AttributeDefinition& definition) const {
        return TryGetAttributeValue<T>(definition).value_or(T());
    }

protected:
    virtual std::optional<AttributeValue> Find(const AttributeDefinition& definition) const = 0;
    virtual std::string NameOfType(const AttributeValue& value) const;

private:
    void ReportMismatch(const AttributeDefinition& definition, const AttributeValue& expected, const AttributeValue& actual) const;
};

template <class T>
T AttributeDefinition::GetValue(const IAttributeValuesProvider* provider, T fallback) const {
    return provider ? provider->TryGetAttributeValue<T>(*this).value_or(fallback) : fallback;
}

}  // namespace Orvo::Attributes
