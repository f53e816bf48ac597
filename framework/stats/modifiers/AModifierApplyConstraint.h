#pragma once

#include <memory>
#include <string>

namespace Orvo::Modifiers {

class IModifier;
class IModifierReceiver;

// Decides which receivers of the right kind a modifier may touch: only enemies, only towers with a certain tag…
class AModifierApplyConstraint {
public:
    virtual ~AModifierApplyConstraint() = default;
    virtual bool CanApplyTo(IModifierReceiver& receiver) const = 0;
    virtual bool CanConstraint(const IModifier& modifier) const = 0;
    // Names the constraint with its settings; the IDs of modifiers made from templates end with it.
    virtual std::string UniqueID() const = 0;
    // Of the same class, with equal fields.
    bool operator==(const AModifierApplyConstraint& other) const;
};

class NoneModifierApplyConstraint : public AModifierApplyConstraint {
public:
    bool CanApplyTo(IModifierReceiver&) const override { return true; }
    bool CanConstraint(const IModifier&) const override { return true; }
    std::string UniqueID() const override { return "None"; }
};

}  // namespace Orvo::Modifiers
