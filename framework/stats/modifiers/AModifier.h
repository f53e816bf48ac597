#pragma once

#include "engine/objects/Cast.h"
#include "framework/stats/modifiers/IModifier.h"
#include "framework/stats/modifiers/IModifierReceiver.h"
#include "framework/stats/modifiers/ModifiableVariable.h"

namespace Orvo::Modifiers {

// The common part of all modifiers: ID, constraint and provider.
class AModifier : public IModifier {
public:
    static void Describe(Engine::TypeBuilder<AModifier>& type);

    const std::string& ID() const override { return _id; }
    const ConstraintPtr& Constraint() const override { return _constraint; }
    const Engine::Ref<IModifierProvider>& Provider() const override { return _provider; }
    bool HasApplicableConstraint() const override;
    void Initialize(std::string id, ConstraintPtr constraint, IModifierProvider* provider) override;
    // Sets the parameters of a description that are specific to this modifier.
    virtual void PopulateLocalizeParams(Localization::EngineLocalizedString&) const {}

protected:
    AModifier();
    bool ConstraintAllows(IModifierReceiver& receiver) const;
    virtual void Changed() {}

private:
    std::string _id;
    ConstraintPtr _constraint;
    Engine::Ref<IModifierProvider> _provider;
};

// A modifier with a single value. It creates one record and shares it among all variables that it modifies.
template <class TVariable>
class AValueModifier : public AModifier {
public:
    using T = typename TVariable::Value;
    using Record = typename TVariable::Record;

    static void Describe(Engine::TypeBuilder<AValueModifier>& type) {
        type.template Base<AModifier>();
        type.template Field<&AValueModifier::_value>();
    }

    T Value() const { return _value; }
    void SetValue(T value) {
        _value = value;
        Changed();
    }
    using AModifier::Initialize;
    void Initialize(std::string id, T value, ConstraintPtr constraint, IModifierProvider* provider) {
        Initialize(std::move(id), std::move(constraint), provider);
        SetValue(value);
    }
    const std::shared_ptr<const Record>& GetRecord() const {
        if (!_record) _record = MakeRecord();
        return _record;
    }

protected:
    virtual std::shared_ptr<const Record> MakeRecord() const = 0;
    void Changed() override { _record = nullptr; }

private:
    T _value{};
    mutable std::shared_ptr<const Record> _record;
};

class AFloatValueModifier : public AValueModifier<FloatModifiableVariable>, public INumericModifier {
public:
    static void Describe(Engine::TypeBuilder<AFloatValueModifier>& type);

    ValueScalingType Type() const { return _type; }
    void SetType(ValueScalingType type) {
        _type = type;
        Changed();
    }
    std::string GetStringValue() const override;
    std::string GetStringValue(const Localization::ABaseNumberFormatterDefinition& formatter) const override;

protected:
    std::shared_ptr<const FloatModifierRecord> MakeRecord() const override;

private:
    ValueScalingType _type = ValueScalingType::Flat;
};

class AIntValueModifier : public AValueModifier<IntModifiableVariable>, public INumericModifier {
public:
    std::string GetStringValue() const override;
    std::string GetStringValue(const Localization::ABaseNumberFormatterDefinition& formatter) const override;

protected:
    std::shared_ptr<const ModifierRecord<int>> MakeRecord() const override;
};

class ABoolValueModifier : public AValueModifier<BoolModifiableVariable> {
public:
    std::string GetStringValue() const override { return Value() ? "True" : "False"; }

protected:
    std::shared_ptr<const ModifierRecord<bool>> MakeRecord() const override;
};

// Applies a value modifier to all objects that own its variable. A concrete modifier defines the interface of the owners and returns the variable:
//
//     class DamageModifier : public AFloatModifier<IDamageVariableOwner, DamageModifier> {
//         FloatModifiableVariable& GetVariable(IDamageVariableOwner& owner) const override { return owner.Damage(); }
//     };
//
// Register it in its .cpp file with DescribedModifier, so that content can use the modifier and its templates.
template <class Base, class TVariable, class TVariableOwner, class TSelf>
class AOwnedModifier : public Base {
public:
    static void Describe(Engine::TypeBuilder<TSelf>& type) { type.template Base<Base>(); }

    std::type_index VariableOwnerType() const final { return typeid(TVariableOwner); }
    bool IsVariableOwner(IModifierReceiver& receiver) const final { return Engine::Is<TVariableOwner>(&receiver); }

    bool CanConstraintOwner(IModifierReceiver& receiver) const final { return Owner(receiver); }
    void TryApplyTo(IModifierReceiver& receiver) const final {
        if (TVariableOwner* owner = Owner(receiver)) GetVariable(*owner).SetModifier(this->GetRecord());
    }
    void TryRemoveFrom(IModifierReceiver& receiver) const final {
        if (TVariableOwner* owner = Owner(receiver)) GetVariable(*owner).RemoveModifier(this->ID());
    }
    using Base::GetCopy;
    std::shared_ptr<IModifier> GetCopy() const final { return std::make_shared<TSelf>(static_cast<const TSelf&>(*this)); }

protected:
    virtual TVariable& GetVariable(TVariableOwner& owner) const = 0;

private:
    // Returns the receiver as an owner of the variable. Returns null if the receiver doesn't own such a variable, or if the constraint rejects the
    // receiver.
    TVariableOwner* Owner(IModifierReceiver& receiver) const {
        auto* owner = Engine::As<TVariableOwner>(&receiver);
        return owner && this->ConstraintAllows(receiver) ? owner : nullptr;
    }
};

template <class TVariableOwner, class TSelf>
using AFloatModifier = AOwnedModifier<AFloatValueModifier, FloatModifiableVariable, TVariableOwner, TSelf>;
template <class TVariableOwner, class TSelf>
using AIntModifier = AOwnedModifier<AIntValueModifier, IntModifiableVariable, TVariableOwner, TSelf>;
template <class TVariableOwner, class TSelf>
using ABoolModifier = AOwnedModifier<ABoolValueModifier, BoolModifiableVariable, TVariableOwner, TSelf>;

}  // namespace Orvo::Modifiers
