#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "framework/stats/attributes/AttributeSet.h"

namespace Entities::Level {

using Orvo::Attributes::AttributeDefinition;
using Orvo::Attributes::AttributeValue;
using Orvo::Attributes::IAttributeField;
using AttributeFields = std::vector<std::shared_ptr<IAttributeField>>;
using AttributeMultipliers = std::vector<Orvo::Attributes::AttributeMultiplier>;

// Takes the values of attributes into variables of its own: a weapon's configuration, a hit modifier, an effect. Which
// attribute is meant is told by identity, through GlobalAttributes; those it doesn't know leave it as it is.
class IAttributeApplier {
public:
    virtual ~IAttributeApplier() = default;
    virtual void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) = 0;
};

// Stores a value in a variable of exactly its kind. A whole number never reaches a fraction, nor the other way round.
template <class T>
bool Take(const AttributeValue& value, T& into) {
    const T* fitting = std::get_if<T>(&value);
    if (fitting) into = *fitting;
    return fitting;
}

// Every field in turn, at this level; none among them is passed over. The last one for an attribute counts.
void ApplyAttributes(IAttributeApplier& applier, const AttributeFields& fields, int level);

// A named group of a tower's attributes, for those hit modifiers and areas alone that name the group.
class AttributeScope {
public:
    static void Describe(Engine::TypeBuilder<AttributeScope>& type);

    const std::string& ID() const { return _ID; }
    const AttributeFields& Attributes() const { return _attributes; }

private:
    std::string _ID;
    AttributeFields _attributes;
};
using AttributeScopes = std::vector<AttributeScope>;

// Takes values from the groups of this name only, unless the name is empty.
class IAttributeScopeOwner {
public:
    virtual ~IAttributeScopeOwner() = default;
    virtual const std::string& AttributeScopeID() const = 0;
};

// Calls apply(attribute, value) for all fields of all groups of this name, in their order. None for an empty name.
void ForEachScopedAttribute(const AttributeScopes& scopes, std::string_view id, int level,
                            Engine::FunctionRef<void(const AttributeDefinition&, AttributeValue)> apply);

}  // namespace Entities::Level
