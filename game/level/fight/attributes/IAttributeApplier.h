#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "framework/stats/attributes/AttributeSet.h"

namespace Entities::Level {

using Orvo::Attributes::AttributeDefinition;
using Orvo::Attributes::AttributeValue;
using Orvo::Attributes::IAttributeField;
using AttributeFields = std::vector<std::shared_ptr<IAttributeField>>;
using AttributeMultipliers = std::vector<Orvo::Attributes::AttributeMultiplier>;

// Copies the values of attributes into its own variables, for example in the settings of a weapon or an effect. Compares the attribute with
// those of GlobalAttributes, and ignores unknown ones.
class IAttributeApplier {
public:
    virtual ~IAttributeApplier() = default;
    virtual void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) = 0;
};

// Stores the value if its type is exactly T. int and float are not converted into each other.
template <class T>
bool Take(const AttributeValue& value, T& into) {
    const T* fitting = std::get_if<T>(&value);
    if (fitting) into = *fitting;
    return fitting;
}

// Sets all attributes in fields, in order, to their values at this level. Skips null entries. If several entries have the same attribute, the last
// one counts.
void ApplyAttributes(IAttributeApplier& applier, const AttributeFields& fields, int level);

// A named group of a tower's attributes. It only applies to the hit modifiers and areas of this tower that refer to its ID.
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

// An object that only uses attributes of the group with this ID. If the ID is empty, it uses the attributes of the tower.
class IAttributeScopeOwner {
public:
    virtual ~IAttributeScopeOwner() = default;
    virtual const std::string& AttributeScopeID() const = 0;
};

// Calls apply(attribute, value) in order for all fields of the groups with this ID. Does nothing if id is empty.
void ForEachScopedAttribute(const AttributeScopes& scopes, std::string_view id, int level,
                            Engine::FunctionRef<void(const AttributeDefinition&, AttributeValue)> apply);

}  // namespace Entities::Level
