/*
 * Provides arithmetic on attribute values whose type is only known at run time, and the checks
 * around attribute definitions. The AttributeType chooses which alternative of the variant is
 * used, and int and float are never converted into each other here. An unknown type is logged and
 * gives no value, except in GetUnderlyingType, which throws because a reference can't be empty.
 */
#include "framework/stats/attributes/AttributeDefinition.h"

#include "engine/content/AssetReview.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Attributes {

static std::nullopt_t Unexpected(AttributeType type) {
    Debug::LogError("Unexpected AttributeType: " + Engine::EnumText(type));
    return std::nullopt;
}

std::optional<AttributeValue> Zero(AttributeType type) {
    switch (type) {
        // The type of the literal selects the alternative: 0 is stored as an int, 0.0f as a float.
        case AttributeType::Int: return 0;
        case AttributeType::Float: return 0.0f;
    }
    return Unexpected(type);
}

std::optional<AttributeValue> Add(AttributeType type, const std::optional<AttributeValue>& a, const std::optional<AttributeValue>& b) {
    switch (type) {
        // value() throws for a missing operand and std::get for one of the other type. With an
        // unknown type neither operand is read.
        case AttributeType::Int: return std::get<int>(a.value()) + std::get<int>(b.value());
        case AttributeType::Float: return std::get<float>(a.value()) + std::get<float>(b.value());
    }
    return Unexpected(type);
}

const std::type_info& GetUnderlyingType(AttributeType type) {
    switch (type) {
        case AttributeType::Int: return typeid(int);
        case AttributeType::Float: return typeid(float);
    }
    throw std::out_of_range("There is no attribute type " + Engine::EnumText(type));
}

void AttributeDefinition::Describe(Engine::TypeBuilder<AttributeDefinition>& type) {
    using Self = AttributeDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_sortIndex, &Self::_visual, &Self::_defaultFormatter, &Self::_diffFormatter, &Self::_type>();
}
static const Engine::Reviewed<AttributeDefinition> reviewed([](const AttributeDefinition& attribute, Engine::AssetReview& review) {
    // An attribute without presets needs no format. A missing diff formatter isn't reported,
    // because DiffFormatter() falls back to the default one.
    bool canBeShown = !attribute.Visual().EnumeratePresets().empty();
    if (review.IsIntact() && canBeShown && !attribute.DefaultFormatter())
        review.Report("The format of the value is missing. Set one, such as data/formatters/number.", "defaultFormatter");
});
static const Engine::Described<AttributeDefinitionsTranslator> described;

std::string IAttributeValuesProvider::NameOfType(const AttributeValue& value) const { return std::holds_alternative<int>(value) ? "int" : "float"; }

// Only the type of `expected` matters; TryGetAttributeValue passes a zero of the requested type.
// Reading an int attribute as a float logs "not of type float, but of type int".
void IAttributeValuesProvider::ReportMismatch(const AttributeDefinition& definition, const AttributeValue& expected,
                                              const AttributeValue& actual) const {
    Debug::LogError(
        fmt::format("Attribute instance for {} is not of type {}, but of type {}.", definition.UniqueID(), NameOfType(expected), NameOfType(actual)));
}

}  // namespace Orvo::Attributes
