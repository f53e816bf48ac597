/*
 * Turns the number behind a modifier into the text of one parameter of a description. A record
 * asks its localizer for the string, or the template itself if it has no localizer, and stores the
 * result in the text under its parameter name. The localizers hold no numbers of their own: they
 * differ in which value they request from the template, and pass their formatter along with the
 * request. Records for simple modifiers can be converted to levelable ones, so that both kinds of
 * template can fill the same description.
 */
#include "framework/stats/modifiers/ModifierLocalizers.h"

#include "engine/types/Type.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/stats/modifiers/IModifierTemplate.h"

namespace Orvo::Modifiers {

std::string SimpleModifierLocalizer::GetLocalizedValue(const ISimpleModifierTemplate& modifier) const {
    return modifier.GetFormatedValue(_formatter.Get());
}

// A simple modifier has a single value, and the total is its counterpart in a levelable one. The
// formatter is handed over as it is; if it is null, the new localizer also falls back to the
// default of the template.
std::shared_ptr<ILevelableModifierLocalizer> SimpleModifierLocalizer::ToLevelable() const {
    return std::make_shared<TotalLevelableModifierLocalizer>(_formatter);
}

std::string TotalLevelableModifierLocalizer::GetLocalizedValue(const ILevelableModifierTemplate& modifier, int level) const {
    return modifier.GetFormatedValue(level, _formatter.Get());
}

// If level 1 adds 5 and level 2 adds 3, this shows 3 at level 2, where the total would be 8.
std::string IncrementLevelableModifierLocalizer::GetLocalizedValue(const ILevelableModifierTemplate& modifier, int level) const {
    return modifier.GetFormatedIncrementValue(level, _formatter.Get());
}

// The level of the caller is ignored on purpose, so the text stays the same while the modifier
// levels up.
std::string ExplicitLevelLevelableModifierLocalizer::GetLocalizedValue(const ILevelableModifierTemplate& modifier, int) const {
    return modifier.GetFormatedValue(_level, _formatter.Get());
}

void LevelableModifierLocalizerRecord::PopulateParams(Localization::LocalizedString& text, int level,
                                                      const ILevelableModifierTemplate& modifier) const {
    text.SetParameterValue(_paramName, _localizer ? _localizer->GetLocalizedValue(modifier, level) : modifier.GetFormatedValue(level));
}

void SimpleModifierLocalizerRecord::PopulateParams(Localization::LocalizedString& text, const ISimpleModifierTemplate& modifier) const {
    text.SetParameterValue(_paramName, _localizer ? _localizer->GetLocalizedValue(modifier) : modifier.GetFormatedValue());
}

// The localizers take over this field through Base, so it is described once for them.
void AFormattingLocalizer::Describe(Engine::TypeBuilder<AFormattingLocalizer>& type) { type.Field<&AFormattingLocalizer::_formatter>(); }

// The name has a Localization part that the C++ namespace lacks, so it is spelled out here and
// can't be derived from the class.
void SimpleModifierLocalizer::Describe(Engine::TypeBuilder<SimpleModifierLocalizer>& type) {
    type.Name("Orvo.Modifiers.Localization.SimpleModifierLocalizer").Base<AFormattingLocalizer>();
}

void TotalLevelableModifierLocalizer::Describe(Engine::TypeBuilder<TotalLevelableModifierLocalizer>& type) {
    type.Name("Orvo.Modifiers.Localization.TotalLevelableModifierLocalizer").Base<AFormattingLocalizer>();
}

void IncrementLevelableModifierLocalizer::Describe(Engine::TypeBuilder<IncrementLevelableModifierLocalizer>& type) {
    type.Name("Orvo.Modifiers.Localization.IncrementLevelableModifierLocalizer").Base<AFormattingLocalizer>();
}

void ExplicitLevelLevelableModifierLocalizer::Describe(Engine::TypeBuilder<ExplicitLevelLevelableModifierLocalizer>& type) {
    type.Name("Orvo.Modifiers.Localization.ExplicitLevelLevelableModifierLocalizer").Base<AFormattingLocalizer>();
    type.Field<&ExplicitLevelLevelableModifierLocalizer::_level>();
}
static const Engine::Described<ExplicitLevelLevelableModifierLocalizer> described;

void LevelableModifierLocalizerRecord::Describe(Engine::TypeBuilder<LevelableModifierLocalizerRecord>& type) {
    type.Fields<&LevelableModifierLocalizerRecord::_localizer>();
    // Data refers to this field as "placeholder", which differs from the C++ name, so renaming the
    // member doesn't affect the data.
    type.Field<&LevelableModifierLocalizerRecord::_paramName>().Names("placeholder");
}

void SimpleModifierLocalizerRecord::Describe(Engine::TypeBuilder<SimpleModifierLocalizerRecord>& type) {
    type.Fields<&SimpleModifierLocalizerRecord::_localizer>();
    type.Field<&SimpleModifierLocalizerRecord::_paramName>().Names("placeholder");
}

}  // namespace Orvo::Modifiers
