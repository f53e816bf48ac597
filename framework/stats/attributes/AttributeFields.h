#pragma once

#include "framework/stats/ValueScalingDefinition.h"
#include "framework/stats/attributes/AttributeSet.h"

namespace Orvo::Attributes {

enum class AttributeScaling { Constant = 0, Scalable = 1 };
enum class AttributeGrowthType { Linear = 0, Exponential = 1 };

// A field whose value depends on the level.
class IScalableAttributeField : public virtual IAttributeField {
public:
    using Formatter = AttributeDefinition::Formatter;

    const Formatter* DefaultFormatter() const { return Definition()->DefaultFormatter(); }
    // Return the value at `level`, or its difference to the next level, as text. If formatter is null, the default formatter of the attribute is
    // used.
    virtual std::string GetFormatedValue(int level, const Formatter* formatter = nullptr) const = 0;
    virtual std::string GetFormatedIncrementValue(int level, const Formatter* formatter = nullptr) const = 0;
};

// Stores which attribute the field defines. T is the type of the value: int or float.
template <class T>
class AAttributeField : public virtual IAttributeField {
public:
    static void Describe(Engine::TypeBuilder<AAttributeField>& type) {
        type.template Field<&AAttributeField::_definition>();
        type.Saved("Definition", &AAttributeField::_definition);
    }
    explicit AAttributeField(AttributeDefinition* definition = nullptr) : _definition(definition) {}

    AttributeDefinition* Definition() const override { return _definition.Get(); }
    AttributeType ValueType() const { return std::is_same_v<T, int> ? AttributeType::Int : AttributeType::Float; }
    virtual AttributeScaling ScalingType() const = 0;
    AttributeValue GetValue(int level) const override { return GetTypedValue(level); }
    virtual T GetTypedValue(int level) const = 0;

private:
    Engine::Ref<AttributeDefinition> _definition;  // the attribute
};

// A value that is the same for every level.
template <class T>
class ConstantAttributeField : public AAttributeField<T> {
public:
    static void Describe(Engine::TypeBuilder<ConstantAttributeField>& type);
    explicit ConstantAttributeField(AttributeDefinition* definition = nullptr, T value = 0) : AAttributeField<T>(definition), _value(value) {}

    AttributeScaling ScalingType() const override { return AttributeScaling::Constant; }
    T GetTypedValue(int) const override { return _value; }

private:
    T _value;  // the value of the attribute
};

// The base of all fields whose value grows with the level.
template <class T>
class AGrowingAttributeField : public AAttributeField<T>, public IScalableAttributeField {
public:
    using typename IScalableAttributeField::Formatter;
    using AAttributeField<T>::AAttributeField;

    AttributeScaling ScalingType() const override { return AttributeScaling::Scalable; }
    // Returns how much the value changes from `level` to the next level.
    virtual T GetLevelIncrementValue(int level) const = 0;
    std::string GetFormatedValue(int level, const Formatter* formatter = nullptr) const override;
    std::string GetFormatedIncrementValue(int level, const Formatter* formatter = nullptr) const override;
};

// A field whose growth is defined by a data asset, so that several fields can share it.
template <class T>
class AScalableAttributeField : public AGrowingAttributeField<T> {
public:
    class LevelScaling {
    public:
        static void Describe(Engine::TypeBuilder<LevelScaling>& type);
        LevelScaling() = default;
        LevelScaling(T baseValue, Utils::ValueScalingDefinition* scalingDefinition) : _baseValue(baseValue), _scalingDefinition(scalingDefinition) {}

        T BaseValue() const { return _baseValue; }
        Utils::ValueScalingDefinition* ScalingDefinition() const { return _scalingDefinition.Get(); }

    private:
        T _baseValue = 0;
        Engine::Ref<Utils::ValueScalingDefinition> _scalingDefinition;
    };

    static void Describe(Engine::TypeBuilder<AScalableAttributeField>& type);
    explicit AScalableAttributeField(AttributeDefinition* definition = nullptr, LevelScaling scaling = {})
        : AGrowingAttributeField<T>(definition), _scaling(scaling) {}

    T GetTypedValue(int level) const override;
    T GetLevelIncrementValue(int level) const override;

private:
    LevelScaling _scaling;
};

class IntConstantAttributeField : public ConstantAttributeField<int> {
public:
    static void Describe(Engine::TypeBuilder<IntConstantAttributeField>& type);
    using ConstantAttributeField::ConstantAttributeField;
};
class FloatConstantAttributeField : public ConstantAttributeField<float> {
public:
    static void Describe(Engine::TypeBuilder<FloatConstantAttributeField>& type);
    using ConstantAttributeField::ConstantAttributeField;
};
class IntScalableAttributeField : public AScalableAttributeField<int> {
public:
    static void Describe(Engine::TypeBuilder<IntScalableAttributeField>& type);
    using AScalableAttributeField::AScalableAttributeField;
};
class FloatScalableAttributeField : public AScalableAttributeField<float> {
public:
    static void Describe(Engine::TypeBuilder<FloatScalableAttributeField>& type);
    using AScalableAttributeField::AScalableAttributeField;
};

}  // namespace Orvo::Attributes
