/*
 * Shows affinities in lists, in single views and in an info bubble. EnemyAffinitiesDisplay gets a
 * context, asks its enemy for the affinities in the biome and fills up to three lists with
 * EnemyAffinityView items. Each view reduces its record to AffinityInfoBubbleData, draws itself
 * from that and stores it in its bubble button. AffinityInfoBubbleController draws the bubble from
 * the same kind of data, so both agree on the damage type and on weakness or resistance. The value
 * appears only in the views.
 */
#include "engine/math/Truncate.h"
#include "engine/types/Type.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/view/ui/EnemyDetails.h"

// Displays of affinities: the damage types to which enemies are weak or resistant.
namespace Entities::Bestiary {

using Level::DamageTypeDefinition;
using Level::UnitAffinityRecord;
using Orvo::ValueScalingType;
using Orvo::View::TextRef;
using Orvo::View::ToggleRef;
using Orvo::VisualPresets::VisualSwitcherBundle;

// Localized texts in which {ELEMENT} is replaced by the name of the damage type.
class ElementTexts {
public:
    static void Describe(Engine::TypeBuilder<ElementTexts>& type) { type.OnlyField(&ElementTexts::_texts).Placeholders({"ELEMENT"}); }
    void Show(const DamageTypeDefinition* damageType) const {
        for (const auto& text : _texts) {
            // Without a damage type the name is set to an empty text, so that the name of the
            // previous one doesn't stay. The parameter must have the same name as the placeholder
            // in Describe.
            if (text) text->SetParameterValue("ELEMENT", damageType ? damageType->DisplayName() : "");
        }
    }

private:
    std::vector<Engine::Ref<Orvo::Localization::LocalizeStringEvent>> _texts;
};

// What a view and its bubble have in common. There is no third state: the bubble presents whatever
// isn't a weakness as a resistance.
struct AffinityInfoBubbleData {
    Engine::Ref<DamageTypeDefinition> DamageType;
    bool IsWeakness = false;
};

// Opens a bubble that explains the affinity.
class ElementAffinityInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<AffinityInfoBubbleData> {};

class AffinityInfoBubbleController
    : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<AffinityInfoBubbleData>> {
public:
    static void Describe(Engine::TypeBuilder<AffinityInfoBubbleController>& type) {
        using Self = AffinityInfoBubbleController;
        type.Base<ABaseInfoBubbleController>();
        type.Fields<&Self::_damageTypeVisual, &Self::_affinityVisual, &Self::_weaknessVisual, &Self::_resistanceVisual, &Self::_isWeaknessToggle,
                    &Self::_elementTexts>();
    }

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<AffinityInfoBubbleData>& definition) override {
        const auto& [damageType, isWeakness] = definition.Data();
        if (damageType) _damageTypeVisual.ApplyPresets(&damageType->Visual());
        // The same switcher serves both cases, so one of the two presets is applied each time and
        // replaces the one of the previous affinity.
        _affinityVisual.ApplyPresets(isWeakness ? &_weaknessVisual : &_resistanceVisual);
        Orvo::View::SetToggle(_isWeaknessToggle, isWeakness, true);
        _elementTexts.Show(damageType.Get());
    }

private:
    VisualSwitcherBundle _damageTypeVisual;
    VisualSwitcherBundle _affinityVisual;
    Orvo::VisualPresets::VisualPresetBundle _weaknessVisual, _resistanceVisual;
    ToggleRef _isWeaknessToggle;
    ElementTexts _elementTexts;
};

// Returns by how much the damage changes, as an integer with its sign. Multipliers are converted to percent: 1.4 is +40%.
static std::string ValueText(const UnitAffinityRecord& affinity) {
    // Only these two types are scaled by 100. A flat value is printed as a plain number, and a
    // value of any other type is printed as a percentage without scaling.
    bool isFraction = affinity.ModifierType == ValueScalingType::Multiplier || affinity.ModifierType == ValueScalingType::AdditiveFraction;
    // Rounds before the conversion, because 1.4f - 1 is slightly less than 0.4 and cutting off the
    // decimals could give 39 instead of 40. A multiplier of 0.75 gives -25.
    auto rounded = Engine::Truncate<long>(std::round((affinity.Value - affinity.Neutral()) * (isFraction ? 100.0f : 1.0f)));
    // Negative numbers bring their own minus. The sign is chosen after rounding, so a change of
    // -0.3 percent becomes 0 and gets a plus.
    std::string sign = rounded < 0 ? "" : "+";
    return sign + (affinity.ModifierType == ValueScalingType::Flat ? Orvo::Utils::FormatHelper::FormatNumber(rounded)
                                                                   : Orvo::Utils::FormatHelper::FormatPercent(rounded));
}

// Shows one affinity: a damage type, and whether it is a weakness or a resistance. Also shows the value if the affinity belongs to a single enemy.
// The affinities of a whole stage have no value.
class EnemyAffinityView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnemyAffinityView>& type) {
        using Self = EnemyAffinityView;
        type.Fields<&Self::_value, &Self::_damageTypeVisual, &Self::_isWeaknessToggle, &Self::_bubbleButton, &Self::_elementTexts>();
    }
    void DisplayAffinity(const UnitAffinityRecord& affinity) {
        Orvo::View::SetText(_value, ValueText(affinity));
        Display({affinity.DamageType, affinity.IsWeakness()});
    }
    // Doesn't touch _value, so a text set by the other overload would stay. Use a view with only
    // one of the two.
    void DisplayAffinity(const Level::AccumulatedAffinity& affinity) { Display({affinity.DamageType, affinity.IsWeakness()}); }

private:
    void Display(const AffinityInfoBubbleData& data) {
        // The button gets the same data as the view, so its bubble explains the affinity that is
        // shown now, also after the view is used for another one.
        if (_bubbleButton) _bubbleButton->Data = data;
        if (data.DamageType) _damageTypeVisual.ApplyPresets(&data.DamageType->Visual());
        Orvo::View::SetToggle(_isWeaknessToggle, data.IsWeakness, true);
        _elementTexts.Show(data.DamageType.Get());
    }

    TextRef _value;
    VisualSwitcherBundle _damageTypeVisual;
    ToggleRef _isWeaknessToggle;
    Engine::Ref<ElementAffinityInfoBubbleButton> _bubbleButton;
    ElementTexts _elementTexts;
};

// Shows the affinities of an enemy in its current biome. Designers can use a list of all affinities, a list of weaknesses and a list of resistances.
class EnemyAffinitiesDisplay : public Orvo::CustomUI::AChildAtomicDisplay<Level::EnemyDetailContext> {
public:
    static void Describe(Engine::TypeBuilder<EnemyAffinitiesDisplay>& type) {
        using Self = EnemyAffinitiesDisplay;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_hasAffinitiesToggle, &Self::_affinities, &Self::_weaknesses, &Self::_weaknessesDisplayToggle, &Self::_resistances,
                    &Self::_resistancesDisplayToggle>();
    }
    void Display(const Level::UnitAffinities& affinities) {
        // Fills one list with the affinities that belong to it. count only grows for a match, so
        // the views are filled without gaps. For a weakness, a resistance and another weakness,
        // _weaknesses uses views 0 and 1, _resistances uses view 0 and _affinities uses all three.
        auto show = [&](Views& views, auto belongs) {
            // A layout may leave out any of the lists; one without a parent is skipped.
            if (!views.Parent()) return;
            int count = 0;
            for (const UnitAffinityRecord& affinity : affinities) {
                if (belongs(affinity)) views[count++].DisplayAffinity(affinity);
            }
            // Also needed when nothing matched: a count of 0 removes the views of the previous
            // enemy.
            views.UpdateActiveStates(count);
        };
        show(_affinities, [](const UnitAffinityRecord&) { return true; });
        // mem_fn is needed because show calls belongs(affinity) directly, which a plain member
        // pointer doesn't allow. any_of below accepts the pointer itself.
        show(_weaknesses, std::mem_fn(&UnitAffinityRecord::IsWeakness));
        show(_resistances, std::mem_fn(&UnitAffinityRecord::IsResistance));
        Orvo::View::SetToggle(_hasAffinitiesToggle, !affinities.empty());
        // The toggles are computed from the affinities and not from the lists, so they are also
        // right in a layout without these lists.
        Orvo::View::SetToggle(_weaknessesDisplayToggle, std::ranges::any_of(affinities, &UnitAffinityRecord::IsWeakness));
        Orvo::View::SetToggle(_resistancesDisplayToggle, std::ranges::any_of(affinities, &UnitAffinityRecord::IsResistance));
    }

protected:
    void DisplayTargetType(Target& context) override {
        // An empty set is displayed instead of returning early, because the lists and toggles
        // would otherwise still show the previous context.
        if (context.ShowAffinities && context.Enemy) Display(context.Enemy->GetAffinities(context.Biome.Get()));
        else Display({});
    }

private:
    using Views = Orvo::CustomUI::DynamicStageObjectList<EnemyAffinityView>;

    ToggleRef _hasAffinitiesToggle;
    Views _affinities;
    Views _weaknesses;
    ToggleRef _weaknessesDisplayToggle;
    Views _resistances;
    ToggleRef _resistancesDisplayToggle;
};

static const Engine::Described<ElementAffinityInfoBubbleButton> described;

}  // namespace Entities::Bestiary
