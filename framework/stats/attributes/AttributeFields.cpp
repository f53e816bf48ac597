/*
 * Implements the fields that give an object its attribute values, either constant or growing with
 * the level. A scalable field keeps only its base value and takes the growth from a
 * ValueScalingDefinition, and both the increment and the formatted texts are derived from
 * GetTypedValue. The templates hold the logic for int and float, while the four concrete classes
 * at the end add the names under which they are described. A review of each attribute holder finds
 * fields whose value type doesn't match their attribute.
 */
#include "framework/stats/attributes/AttributeFields.h"

#include "engine/content/AssetReview.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/numbers/Operator.h"

namespace Orvo::Attributes {

template <class T>
std::string AGrowingAttributeField<T>::GetFormatedValue(int level, const Formatter* formatter) const {
    // Without a formatter argument the field needs a definition, because DefaultFormatter() reads
    // it from there.
    return Localization::FormatNumber(this->GetTypedValue(level), formatter ? formatter : this->DefaultFormatter());
}

template <class T>
std::string AGrowingAttributeField<T>::GetFormatedIncrementValue(int level, const Formatter* formatter) const {
    // Falls back to the default formatter, not to the attribute's DiffFormatter(). Callers that
    // want the difference format have to pass it.
    return Localization::FormatNumber(GetLevelIncrementValue(level), formatter ? formatter : this->DefaultFormatter());
}

template <class T>
T AScalableAttributeField<T>::GetTypedValue(int level) const {
    const Utils::ValueScalingDefinition* scaling = _scaling.ScalingDefinition();
    const AttributeDefinition* attribute = this->Definition();
    // The definition can be missing as well, so it is checked before its ID is put into the
    // message.
    if (!scaling) throw std::logic_error(fmt::format("The scalable attribute {} has no scalingDefinition", attribute ? attribute->UniqueID() : ""));
    // Level 0 and below return the base value unchanged.
    return scaling->ScaleValue(_scaling.BaseValue(), level);
}

template <class T>
T AScalableAttributeField<T>::GetLevelIncrementValue(int level) const {
    // Subtracts the values as doubles, since the difference of two ints can exceed the int range.
    // Int values are rounded before the subtraction, so the steps can be uneven: a base of 10 with
    // 5% per level from level 1 gives 10, 10, 11, 12, 12 for levels 0 to 4, and so increments of
    // 0, 1, 1, 0.
    return Utils::Operator::FromDouble<T>(double(GetTypedValue(level + 1)) - double(GetTypedValue(level)));
}

template <class T>
void ConstantAttributeField<T>::Describe(Engine::TypeBuilder<ConstantAttributeField>& type) {
    // The keyword template is needed because the type of the builder depends on T.
    type.template Base<AAttributeField<T>>();
    type.template Field<&ConstantAttributeField::_value>();
    type.Saved("Value", &ConstantAttributeField::_value);
}

template <class T>
void AScalableAttributeField<T>::LevelScaling::Describe(Engine::TypeBuilder<LevelScaling>& type) {
    type.template Fields<&LevelScaling::_baseValue, &LevelScaling::_scalingDefinition>();
    type.Saved("Base", &LevelScaling::_baseValue);
    type.Saved("Def", &LevelScaling::_scalingDefinition);
}

template <class T>
void AScalableAttributeField<T>::Describe(Engine::TypeBuilder<AScalableAttributeField>& type) {
    type.template Base<AAttributeField<T>>();
    type.template Field<&AScalableAttributeField::_scaling>();
    type.Saved("LevelScaling", &AScalableAttributeField::_scaling);
}

// The member templates are defined in this file, so each class must be instantiated here for the
// types that other files use.
template class ConstantAttributeField<int>;
template class ConstantAttributeField<float>;
template class AGrowingAttributeField<int>;
template class AGrowingAttributeField<float>;
template class AScalableAttributeField<int>;
template class AScalableAttributeField<float>;

void IntConstantAttributeField::Describe(Engine::TypeBuilder<IntConstantAttributeField>& type) {
    type.SaveName("IntConstAttrFld").FormerName("Entities.Level.Attributes.IntConstantAttributeField");
    // The fields come from the base classes: the value from ConstantAttributeField and the
    // attribute from AAttributeField.
    type.Base<ConstantAttributeField>();
}

void FloatConstantAttributeField::Describe(Engine::TypeBuilder<FloatConstantAttributeField>& type) {
    type.SaveName("FloatConstAttrFld").FormerName("Entities.Level.Attributes.FloatConstantAttributeField");
    type.Base<ConstantAttributeField>();
}

void IntScalableAttributeField::Describe(Engine::TypeBuilder<IntScalableAttributeField>& type) {
    type.SaveName("IntScAttrFld").FormerName("Entities.Level.Attributes.IntScalableAttributeField");
    type.Base<AScalableAttributeField>();
}

void FloatScalableAttributeField::Describe(Engine::TypeBuilder<FloatScalableAttributeField>& type) {
    type.SaveName("FloatScAttrFld").FormerName("Entities.Level.Attributes.FloatScalableAttributeField");
    type.Base<AScalableAttributeField>();
}

// Objects only read whole numbers from attributes of the type Int, and only decimals from the others.
static const Engine::Reviewed<IAttributeSetHolder> reviewedHolder([](const IAttributeSetHolder& holder, Engine::AssetReview& review) {
    // Holders with another kind of set aren't checked.
    auto* set = Engine::As<const AttributeSet>(&holder.GetAttributeSet());
    if (!set) return;
    for (const auto& field : set->Attributes()) {
        // Empty entries and fields without an attribute have no type to compare with.
        if (!field || !field->Definition()) continue;
        // The class of the field fixes the type of its value, so any level would do. A float field
        // for an Int attribute is reported because TryGetAttributeValue<int> would return nothing
        // for it.
        bool isInt = std::holds_alternative<int>(field->GetValue(1)), shouldBeInt = field->Definition()->Type() == AttributeType::Int;
        if (isInt != shouldBeInt)
            review.Report(
                fmt::format("'{}' is ignored. Choose a type that begins with {}.", review.NameOf(field->Definition()), shouldBeInt ? "Int" : "Float"),
                "attributeSet.attributes");
    }
});

}  // namespace Orvo::Attributes
