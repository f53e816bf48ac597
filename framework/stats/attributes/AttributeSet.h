#pragma once

#include "framework/stats/attributes/AttributeDefinition.h"

namespace Orvo::Attributes {

// The value of one attribute of an object, either constant or by level.
class IAttributeField {
public:
    virtual ~IAttributeField() = default;
    virtual AttributeDefinition* Definition() const = 0;
    virtual AttributeValue GetValue(int level) const = 0;
    // Returns true if both objects have the same class and equal fields.
    bool operator==(const IAttributeField& other) const;
};

class IAttributeSet {
public:
    virtual ~IAttributeSet() = default;
    virtual std::vector<AttributeDefinition*> GetAttributes() const = 0;
    // Returns whether the value of the attribute depends on the level.
    virtual bool IsAttributeScalable(const AttributeDefinition& definition) const = 0;
};

// The attributes of an object, as defined by designers. If an attribute has several fields, the first one is used.
class AttributeSet : public IAttributeSet {
public:
    using Fields = std::vector<std::shared_ptr<IAttributeField>>;

    static void Describe(Engine::TypeBuilder<AttributeSet>& type);
    explicit AttributeSet(Fields attributes = {}) : _attributes(std::move(attributes)) {}

    const Fields& Attributes() const { return _attributes; }
    std::vector<AttributeDefinition*> GetAttributes() const override;
    bool IsAttributeScalable(const AttributeDefinition& definition) const override;
    std::optional<AttributeValue> TryGetAttributeValue(const AttributeDefinition& definition, int level = 1) const;

private:
    const IAttributeField* Find(const AttributeDefinition& definition) const;

    Fields _attributes;
};

// An object with attributes, such as a tower, a hero, an enemy or a piece of equipment.
class IAttributeSetHolder {
public:
    virtual ~IAttributeSetHolder() = default;
    virtual const IAttributeSet& GetAttributeSet() const = 0;
    // Returns the value of the attribute at `level`. If no level is given, uses the current level of the holder. Returns nullopt if the holder
    // doesn't have the attribute, or if the level is above the maximum.
    virtual std::optional<AttributeValue> TryGetAttributeValue(const AttributeDefinition& definition, std::optional<int> level = {}) const = 0;
    // Returns the value of the attribute as a T, which is int or float. Throws if the attribute has the other type.
    template <class T>
    std::optional<T> TryGetAttributeValue(const AttributeDefinition& definition, std::optional<int> level = {}) const {
        std::optional<AttributeValue> value = TryGetAttributeValue(definition, level);
        return value ? std::optional(std::get<T>(*value)) : std::nullopt;
    }
};

// Multiplies the base value of an attribute.
class AttributeMultiplier {
public:
    static void Describe(Engine::TypeBuilder<AttributeMultiplier>& type);
    AttributeMultiplier() = default;
    AttributeMultiplier(AttributeDefinition* attribute, float multiplier) : _attribute(attribute), _multiplier(multiplier) {}

    AttributeDefinition* Attribute() const { return _attribute.Get(); }
    float Multiplier() const { return _multiplier; }

private:
    Engine::Ref<AttributeDefinition> _attribute;
    float _multiplier = 1;
};

}  // namespace Orvo::Attributes
