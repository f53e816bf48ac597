/*
 * Defines modifications that can give either the changed number or just the difference they make.
 * With ApplyToValue, each works on the result of the one before. With ApplyToBaseValue, the base
 * class adds a difference to the running value, and each subclass decides whether that difference
 * depends on the running value, the base value or neither.
 */
#pragma once

#include <memory>

#include "engine/Fwd.h"
#include "framework/core/numbers/MathHelper.h"

namespace Orvo::EffectSystem {

// Changes a number: adds to it, multiplies it or replaces it. ApplyToBaseValue calculates the difference from the base value, so that several
// modifications of one value don't affect each other.
template <class T>
class AModification {
public:
    virtual ~AModification() = default;
    virtual T ApplyToValue(T value) const = 0;
    // With a base of 100 and two multiplications by 1.5, each adds 50: 100 becomes 150, then 200.
    // Chained calls of ApplyToValue would give 225.
    T ApplyToBaseValue(T value, T baseValue) const { return value + GetValueDiffWithBaseValue(value, baseValue); }
    virtual T GetValueDiff(T value) const = 0;
    virtual T GetValueDiffWithBaseValue(T value, T baseValue) const = 0;
    virtual std::unique_ptr<AModification> GetCopy() const = 0;
};
using AIntModification = AModification<int>;
using AFloatModification = AModification<float>;

template <class T>
class ModificationAdd : public AModification<T> {
public:
    static void Describe(Engine::TypeBuilder<ModificationAdd>& type);
    explicit ModificationAdd(T value = 0) : Value(value) {}
    T ApplyToValue(T value) const override { return value + Value; }
    T GetValueDiff(T) const override { return Value; }
    // The amount depends on neither value, so additions give the same sum in any order, apart from
    // float rounding.
    T GetValueDiffWithBaseValue(T, T) const override { return Value; }
    std::unique_ptr<AModification<T>> GetCopy() const override { return std::make_unique<ModificationAdd>(*this); }

    T Value;
};
using IntModificationAdd = ModificationAdd<int>;
using FloatModificationAdd = ModificationAdd<float>;

template <class T>
class ModificationOverride : public AModification<T> {
public:
    static void Describe(Engine::TypeBuilder<ModificationOverride>& type);
    explicit ModificationOverride(T value = 0) : Value(value) {}
    T ApplyToValue(T) const override { return Value; }
    T GetValueDiff(T value) const override { return Value - value; }
    // Measured from the running value, since the result must be exactly Value. With a running
    // value of 150, a base of 100 and a Value of 80, the difference is -70 and leads to 80;
    // measured from the base it would be -20 and lead to 130.
    T GetValueDiffWithBaseValue(T value, T) const override { return Value - value; }
    std::unique_ptr<AModification<T>> GetCopy() const override { return std::make_unique<ModificationOverride>(*this); }

    T Value;
};
using IntModificationOverride = ModificationOverride<int>;
using FloatModificationOverride = ModificationOverride<float>;

class FloatModificationMultiply : public AFloatModification {
public:
    static void Describe(Engine::TypeBuilder<FloatModificationMultiply>& type);
    // The value is a factor: 1 changes nothing, and the default of 0 turns a number into 0.
    explicit FloatModificationMultiply(float value = 0) : Value(value) {}
    float ApplyToValue(float value) const override { return Value * value; }
    float GetValueDiff(float value) const override { return Value * value - value; }
    // Ignores the running value, which keeps multiplications from compounding.
    float GetValueDiffWithBaseValue(float, float baseValue) const override { return GetValueDiff(baseValue); }
    std::unique_ptr<AFloatModification> GetCopy() const override { return std::make_unique<FloatModificationMultiply>(*this); }

    float Value;
};

class IntModificationMultiply : public AIntModification {
public:
    using Rounding = Utils::MathHelper::RoundingMode;
    static void Describe(Engine::TypeBuilder<IntModificationMultiply>& type);
    explicit IntModificationMultiply(float value = 0, Rounding rounding = Rounding::Floor) : Value(value), RoundingMode(rounding) {}
    int ApplyToValue(int value) const override { return Round(Value * value); }
    // Rounds the difference, not the product. With Floor both ways agree: 5 times 0.5 is 2.5 and
    // becomes 2, while the difference of -2.5 becomes -3, and 5 - 3 is 2 too. A mode that rounds
    // towards zero would give 2 and 3.
    int GetValueDiff(int value) const override { return Round(Value * value - value); }
    int GetValueDiffWithBaseValue(int, int baseValue) const override { return GetValueDiff(baseValue); }
    std::unique_ptr<AIntModification> GetCopy() const override { return std::make_unique<IntModificationMultiply>(*this); }

    float Value;
    Rounding RoundingMode;

private:
    // Works on floats, which hold whole numbers exactly only up to 16777216.
    int Round(float value) const { return Utils::MathHelper::RoundToInt(value, RoundingMode); }
};

}  // namespace Orvo::EffectSystem
