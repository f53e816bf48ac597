/*
 * Implements what concrete modifiers share: copying, comparing, initialising and building the
 * record that a modifier hands to variables. GetRecord in the header calls MakeRecord only while
 * its cache is empty, and Changed empties that cache. A record is a snapshot, so variables that
 * already hold one keep the old value until the modifier is applied to them again.
 */
#include "framework/stats/modifiers/AModifier.h"

#include "framework/core/definitions/ReflectionHelper.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/stats/modifiers/AModifierApplyConstraint.h"

namespace Orvo::Modifiers {

// The virtual GetCopy() clones the whole object, including its cached record. Initialize must
// follow, because it drops that record; otherwise the copy would hand out the original's ID and
// provider.
std::shared_ptr<IModifier> IModifier::GetCopy(std::string id, ConstraintPtr constraint, IModifierProvider* provider) const {
    std::shared_ptr<IModifier> copy = GetCopy();
    copy->Initialize(std::move(id), std::move(constraint), provider ? provider : &IModifierProvider::Undefined());
    return copy;
}

bool IModifier::IsSameAs(const IModifier& other) const {
    if (typeid(*this) != typeid(other) || ID() != other.ID()) return false;
    // If either constraint is null, the pointers are compared, which gives true only if both are
    // null.
    return Constraint() && other.Constraint() ? *Constraint() == *other.Constraint() : Constraint() == other.Constraint();
}

AModifier::AModifier() : _provider(&IModifierProvider::Undefined()) {}

bool AModifier::HasApplicableConstraint() const { return !_constraint || _constraint->CanConstraint(*this); }

bool AModifier::ConstraintAllows(IModifierReceiver& receiver) const { return !_constraint || _constraint->CanApplyTo(receiver); }

void AModifier::Initialize(std::string id, ConstraintPtr constraint, IModifierProvider* provider) {
    _id = std::move(id);
    _provider = provider;
    if (constraint) _constraint = std::move(constraint);
    // A record made earlier still holds the old ID and provider, so it has to be dropped.
    Changed();
}

// Only the constraint is described; the ID and the provider come from Initialize.
void AModifier::Describe(Engine::TypeBuilder<AModifier>& type) { type.Field<&AModifier::_constraint>(); }

void AFloatValueModifier::Describe(Engine::TypeBuilder<AFloatValueModifier>& type) {
    type.Base<AValueModifier>();
    type.Field<&AFloatValueModifier::_type>();
}

bool AModifierApplyConstraint::operator==(const AModifierApplyConstraint& other) const { return Core::ReflectionHelper::AreEqual(*this, other); }
static const Engine::Described<NoneModifierApplyConstraint> none;

std::shared_ptr<const FloatModifierRecord> AFloatValueModifier::MakeRecord() const {
    return std::make_shared<const FloatModifierRecord>(ID(), Value(), _type, Provider());
}

std::shared_ptr<const ModifierRecord<int>> AIntValueModifier::MakeRecord() const {
    return std::make_shared<const ModifierRecord<int>>(ID(), Value(), Provider());
}

std::shared_ptr<const ModifierRecord<bool>> ABoolValueModifier::MakeRecord() const {
    return std::make_shared<const ModifierRecord<bool>>(ID(), Value(), Provider());
}

// The shortest text that identifies the float is used, so 0.1f gives "0.1" and not "0.100000001".
std::string AFloatValueModifier::GetStringValue() const { return fmt::format("{}", Value()); }
std::string AIntValueModifier::GetStringValue() const { return fmt::format("{}", Value()); }

std::string AFloatValueModifier::GetStringValue(const Localization::ABaseNumberFormatterDefinition& formatter) const {
    return formatter.FormatValue(Value());
}

std::string AIntValueModifier::GetStringValue(const Localization::ABaseNumberFormatterDefinition& formatter) const {
    return formatter.FormatValue(Value());
}

}  // namespace Orvo::Modifiers
