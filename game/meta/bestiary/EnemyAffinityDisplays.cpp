#include "game/meta/bestiary/EnemyAffinityDisplays.h"

#include "engine/math/Truncate.h"
#include "engine/types/Type.h"
#include "framework/core/text/FormatHelper.h"

namespace Entities::Bestiary {

using Level::UnitAffinityRecord;
using Orvo::ValueScalingType;

void ElementTexts::Show(const DamageTypeDefinition* damageType) const {
    for (const auto& text : _texts) {
        if (text) text->SetParameterValue("ELEMENT", damageType ? damageType->NiceName() : "");
    }
}

void AffinityInfoBubbleController::SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<AffinityInfoBubbleData>& definition) {
    const auto& [damageType, isWeakness] = definition.Data();
    if (damageType) _damageTypeVisual.ApplyPresets(&damageType->Visual());
    _affinityVisual.ApplyPresets(isWeakness ? &_weaknessVisual : &_resistanceVisual);
    Orvo::View::SetToggle(_isWeaknessToggle, isWeakness, true);
    _elementTexts.Show(damageType.Get());
}

// Returns the value as an integer with its sign and unit.
static std::string ValueText(const UnitAffinityRecord& affinity) {
    float value = std::round(affinity.ModifierType == ValueScalingType::AdditiveFraction ? affinity.Value * 100 : affinity.Value);
    auto whole = Engine::Truncate<long>(value);
    std::string sign = whole < 0 ? "" : "+", number = sign + Orvo::Utils::FormatHelper::FormatNumber(whole);
    switch (affinity.ModifierType) {
        case ValueScalingType::Flat: return number;
        case ValueScalingType::Multiplier: return number + "x";
        case ValueScalingType::AdditivePercentage:
        case ValueScalingType::AdditiveFraction: return sign + Orvo::Utils::FormatHelper::FormatPercent(whole);
    }
    throw std::out_of_range("Unknown ValueScalingType");
}

void EnemyAffinityView::DisplayAffinity(const UnitAffinityRecord& affinity) {
    Orvo::View::SetText(_value, ValueText(affinity));
    Display({affinity.DamageType, affinity.IsWeakness()});
}

void EnemyAffinityView::Display(const AffinityInfoBubbleData& data) {
    if (_bubbleButton) _bubbleButton->Data = data;
    if (data.DamageType) _damageTypeVisual.ApplyPresets(&data.DamageType->Visual());
    Orvo::View::SetToggle(_isWeaknessToggle, data.IsWeakness, true);
    _elementTexts.Show(data.DamageType.Get());
}

void EnemyAffinitiesDisplay::DisplayTargetType(Target& context) {
    if (context.ShowAffinities && context.Enemy) Display(context.Enemy->GetAffinities(context.Biome.Get()));
    else Display({});
}

void EnemyAffinitiesDisplay::Display(const Level::UnitAffinities& affinities) {
    auto show = [&](Views& views, auto belongs) {
        if (!views.Parent()) return;
        views.TryFindAndIncludeExistingObjects();
        int count = 0;
        for (const UnitAffinityRecord& affinity : affinities) {
            if (belongs(affinity)) views[count++].DisplayAffinity(affinity);
        }
        views.UpdateActiveStates(count);
    };
    show(_affinities, [](const UnitAffinityRecord&) { return true; });
    show(_weaknesses, std::mem_fn(&UnitAffinityRecord::IsWeakness));
    show(_resistances, std::mem_fn(&UnitAffinityRecord::IsResistance));
    Orvo::View::SetToggle(_hasAffinitiesToggle, !affinities.empty());
    Orvo::View::SetToggle(_weaknessesDisplayToggle, std::ranges::any_of(affinities, &UnitAffinityRecord::IsWeakness));
    Orvo::View::SetToggle(_resistancesDisplayToggle, std::ranges::any_of(affinities, &UnitAffinityRecord::IsResistance));
}

void ElementTexts::Describe(Engine::TypeBuilder<ElementTexts>& type) { type.OnlyField(&ElementTexts::_texts); }
void AffinityInfoBubbleController::Describe(Engine::TypeBuilder<AffinityInfoBubbleController>& type) {
    using Self = AffinityInfoBubbleController;
    type.Base<ABaseInfoBubbleController>();
    type.Fields<&Self::_damageTypeVisual, &Self::_affinityVisual, &Self::_weaknessVisual, &Self::_resistanceVisual, &Self::_isWeaknessToggle,
                &Self::_elementTexts>();
}
void EnemyAffinityView::Describe(Engine::TypeBuilder<EnemyAffinityView>& type) {
    using Self = EnemyAffinityView;
    type.Fields<&Self::_value, &Self::_damageTypeVisual, &Self::_isWeaknessToggle, &Self::_bubbleButton, &Self::_elementTexts>();
}
void EnemyAffinitiesDisplay::Describe(Engine::TypeBuilder<EnemyAffinitiesDisplay>& type) {
    using Self = EnemyAffinitiesDisplay;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_hasAffinitiesToggle, &Self::_affinities, &Self::_weaknesses, &Self::_weaknessesDisplayToggle, &Self::_resistances,
                &Self::_resistancesDisplayToggle>();
}
static const Engine::Described<ElementAffinityInfoBubbleButton> bubbleButton;
static const Engine::Described<AffinityInfoBubbleController> bubble;
static const Engine::Described<EnemyAffinityView> view;
static const Engine::Described<EnemyAffinitiesDisplay> display;

}  // namespace Entities::Bestiary
