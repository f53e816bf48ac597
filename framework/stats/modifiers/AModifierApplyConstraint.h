#pragma once

#include <memory>
#include <string>

namespace Orvo::Modifiers {

class IModifier;
class IModifierReceiver;

// Restricts a modifier to certain receivers, such as only enemies, or only towers with a certain tag.
class AModifierApplyConstraint {
public:
    virtual ~AModifierApplyConstraint() = default;
    virtual bool CanApplyTo(IModifierReceiver& receiver) const = 0;
    virtual bool CanConstraint(const IModifier& modifier) const = 0;
    // Identifies the constraint and its settings. It is the last part of the IDs of modifiers that are created from templates.
    virtual std::string UniqueID() const = 0;
    // Returns true if both constraints have the same class and equal fields.
    bool operator==(const AModifierApplyConstraint& other) const;
};

class NoneModifierApplyConstraint : public AModifierApplyConstraint {
public:
    bool CanApplyTo(IModifierReceiver&) const override { return true; }
    bool CanConstraint(const IModifier&) const override { return true; }
    std::string UniqueID() const override { return "None"; }
};

}  // namespace Orvo::Modifiers
