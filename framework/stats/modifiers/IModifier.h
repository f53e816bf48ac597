#pragma once

#include <typeindex>

#include "framework/core/Fwd.h"
#include "framework/core/numbers/ValueScalingType.h"
#include "framework/stats/modifiers/IModifierProvider.h"

namespace Orvo::Modifiers {

class AModifierApplyConstraint;
class IModifierReceiver;
using ConstraintPtr = std::shared_ptr<AModifierApplyConstraint>;

// Changes one stat of all objects that have this stat.
class IModifier {
public:
    virtual ~IModifier() = default;

    virtual const std::string& ID() const = 0;
    virtual const ConstraintPtr& Constraint() const = 0;
    virtual const Engine::Ref<IModifierProvider>& Provider() const = 0;
    // Returns whether the constraint supports this type of modifier. Returns true if there is no constraint.
    virtual bool HasApplicableConstraint() const = 0;

    virtual std::type_index VariableOwnerType() const = 0;
    virtual bool IsVariableOwner(IModifierReceiver& receiver) const = 0;
    virtual bool CanConstraintOwner(IModifierReceiver& receiver) const = 0;
    virtual void TryApplyTo(IModifierReceiver& receiver) const = 0;
    virtual void TryRemoveFrom(IModifierReceiver& receiver) const = 0;

    virtual std::shared_ptr<IModifier> GetCopy() const = 0;
    std::shared_ptr<IModifier> GetCopy(IModifierProvider* provider) const { return GetCopy(ID(), Constraint(), provider); }
    std::shared_ptr<IModifier> GetCopy(std::string id, ConstraintPtr constraint, IModifierProvider* provider) const;
    // Sets the ID, the constraint and the provider. If constraint is null, the current constraint is kept.
    virtual void Initialize(std::string id, ConstraintPtr constraint, IModifierProvider* provider) = 0;

    virtual std::string GetStringValue() const = 0;
    // Returns true if both modifiers have the same class, ID and constraint. Their values and providers may differ.
    bool IsSameAs(const IModifier& other) const;
};

// A modifier with a number that can be shown to the player.
class INumericModifier {
public:
    virtual ~INumericModifier() = default;
    virtual std::string GetStringValue(const Localization::ABaseNumberFormatterDefinition& formatter) const = 0;
};

}  // namespace Orvo::Modifiers
