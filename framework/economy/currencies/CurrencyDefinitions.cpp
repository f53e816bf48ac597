/*
 * Looks up the visuals of a currency and manages the maximum of regenerating ones. The configured
 * maximum stays in _regenMax, while _maxInUse holds the one in effect. Loading copies the first to
 * the second, SetRegenMax changes only the second, and ResetBaseValues restores it.
 */
#include "framework/economy/currencies/CurrencyDefinitions.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/visuals/VisualPresets.h"

namespace Orvo::Currencies {

namespace {

// Returns null if the ID is null, if the bundle has no preset of this type, or if the preset has
// no entry for the ID.
template <class TPreset, class TVisualID>
const typename TPreset::Value* Find(const VisualPresets::VisualPresetBundle& visuals, const TVisualID* id) {
    const auto* preset = id ? visuals.TryGetPreset<TPreset>() : nullptr;
    return preset ? preset->Find(id) : nullptr;
}

}  // namespace

Engine::Color ABaseCurrencyDefinition::GetColor(const VisualPresets::ColorVisualID* id) const {
    const Engine::Color* color = Find<VisualPresets::ColorVisualPreset>(_visuals, id);
    return color ? *color : Engine::Color(0, 0, 0, 0);
}

const std::string* ABaseCurrencyDefinition::GetSpriteName(const VisualPresets::SpriteNameVisualID* id) const {
    return Find<SpriteNameVisualPreset>(_visuals, id);
}

void ABaseCurrencyDefinition::Describe(Engine::TypeBuilder<ABaseCurrencyDefinition>& type) {
    using Self = ABaseCurrencyDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_currencyTitle, &Self::_titleOfOne, &Self::_icon, &Self::_color, &Self::_visuals, &Self::_initialAmount, &Self::_isSaved>();
    type.Field<&Self::_increaseSound>().Names("sound");
    type.Field<&Self::_decreasedSound>().Names("sound");
    type.Field<&Self::_chunkSpawnedSound>().Names("sound");
}

void CurrencyDefinitionRegenInt::SetRegenMax(int max) {
    // The value is set before the signal is sent, so that listeners already read the new maximum.
    _maxInUse = max;
    _regenValuesChanged.Dispatch();
}

void CurrencyDefinitionRegenInt::ResetBaseValues() {
    TakeBaseValues();
    _regenValuesChanged.Dispatch();
}

void CurrencyDefinitionRegenInt::TakeBaseValues() {
    _maxInUse = _regenMax;
    // An initial amount set in content has no effect here, because this overwrites it after
    // loading.
    _initialAmount = _regenMax;
}

TimeSpan CurrencyDefinitionRegenInt::RegenInterval() const {
    // Zero or negative settings mean no regeneration, and the check also prevents a division by
    // zero. With 48 per day in steps of 2, the result below is 1 day * 2 / 48, which is 1 hour.
    if (_regenPerDay <= 0 || _regenIncrement <= 0) return {};
    return TimeSpan(std::chrono::days(1)) * _regenIncrement / _regenPerDay;
}

void CurrencyDefinitionRegenInt::Describe(Engine::TypeBuilder<CurrencyDefinitionRegenInt>& type) {
    type.Base<CurrencyDefinitionInt>();
    type.Fields<&CurrencyDefinitionRegenInt::_regenMax, &CurrencyDefinitionRegenInt::_regenPerDay, &CurrencyDefinitionRegenInt::_regenIncrement>();
    type.AfterLoad(&CurrencyDefinitionRegenInt::TakeBaseValues);
}

void CurrencyGlobalData::Describe(Engine::TypeBuilder<CurrencyGlobalData>& type) {
    using Self = CurrencyGlobalData;
    type.Fields<&Self::SoftCurrency, &Self::Gems, &Self::Energy, &Self::RunCoins, &Self::RunXP, &Self::ProfileXP, &Self::Reroll, &Self::SkipIts>();
}
static const Engine::Described<CurrencyDefinitionInt, CurrencyDefinitionDouble, CurrencyDefinitionsTranslator, SpriteNameVisualPreset> described;

}  // namespace Orvo::Currencies
