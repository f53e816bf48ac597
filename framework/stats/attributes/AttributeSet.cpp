/*
 * Answers questions about the attributes that designers set on an object. Find does a linear
 * search through the fields, and both the scalable check and the value lookup build on it, so they
 * agree on which field counts.
 */
#include "framework/stats/attributes/AttributeSet.h"

#include "framework/core/definitions/ReflectionHelper.h"
#include "framework/stats/attributes/AttributeFields.h"

namespace Orvo::Attributes {

bool IAttributeField::operator==(const IAttributeField& other) const { return Core::ReflectionHelper::AreEqual(*this, other); }

// Null fields are left out. Duplicate definitions stay in the result, in field order.
std::vector<AttributeDefinition*> AttributeSet::GetAttributes() const {
    std::vector<AttributeDefinition*> attributes;
    for (const auto& field : _attributes) {
        if (field) attributes.push_back(field->Definition());
    }
    return attributes;
}

// Definitions are matched by address, not by content. The result is a plain pointer to a field
// that the set keeps alive.
const IAttributeField* AttributeSet::Find(const AttributeDefinition& definition) const {
    auto found = std::ranges::find_if(_attributes, [&](const auto& field) { return field && field->Definition() == &definition; });
    return found == _attributes.end() ? nullptr : found->get();
}

bool AttributeSet::IsAttributeScalable(const AttributeDefinition& definition) const { return Engine::Is<IScalableAttributeField>(Find(definition)); }

std::optional<AttributeValue> AttributeSet::TryGetAttributeValue(const AttributeDefinition& definition, int level) const {
    const IAttributeField* field = Find(definition);
    // A missing attribute gives nullopt, which stays distinct from a value of zero.
    return field ? std::optional(field->GetValue(level)) : std::nullopt;
}

void AttributeSet::Describe(Engine::TypeBuilder<AttributeSet>& type) { type.BothCapitalized<&AttributeSet::_attributes>().saved.Replace(); }

void AttributeMultiplier::Describe(Engine::TypeBuilder<AttributeMultiplier>& type) {
    type.Both<&AttributeMultiplier::_attribute, &AttributeMultiplier::_multiplier>();
}

}  // namespace Orvo::Attributes
