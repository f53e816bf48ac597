#pragma once

#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/view/ui/EnemyDetails.h"

// Displays of the damage types to which enemies are weak or resistant.
namespace Entities::Bestiary {

using Level::DamageTypeDefinition;
using Orvo::View::TextRef;
using Orvo::View::ToggleRef;
using Orvo::VisualPresets::VisualSwitcherBundle;

// Localized texts in which {ELEMENT} is replaced by the name of the damage type.
class ElementTexts {
public:
    static void Describe(Engine::TypeBuilder<ElementTexts>& type);
    void Show(const DamageTypeDefinition* damageType) const;

private:
    std::vector<Engine::Ref<Orvo::Localization::LocalizeStringEvent>> _texts;
};

struct AffinityInfoBubbleData {
    Engine::Ref<DamageTypeDefinition> DamageType;
    bool IsWeakness = false;
};

// Opens a bubble that explains the affinity.
class ElementAffinityInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<AffinityInfoBubbleData> {};

class AffinityInfoBubbleController
    : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<AffinityInfoBubbleData>> {
public:
    static void Describe(Engine::TypeBuilder<AffinityInfoBubbleController>& type);

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<AffinityInfoBubbleData>& definition) override;

private:
    VisualSwitcherBundle _damageTypeVisual;
    VisualSwitcherBundle _affinityVisual;
    Orvo::VisualPresets::VisualPresetBundle _weaknessVisual, _resistanceVisual;
    ToggleRef _isWeaknessToggle;
    ElementTexts _elementTexts;
};

// Shows one affinity, either of an enemy and with its value, or of most enemies in a stage.
class EnemyAffinityView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnemyAffinityView>& type);
    void DisplayAffinity(const Level::UnitAffinityRecord& affinity);
    void DisplayAffinity(const Level::AccumulatedAffinity& affinity) { Display({affinity.DamageType, affinity.IsWeakness()}); }

private:
    void Display(const AffinityInfoBubbleData& data);

    TextRef _value;
    VisualSwitcherBundle _damageTypeVisual;
    ToggleRef _isWeaknessToggle;
    Engine::Ref<ElementAffinityInfoBubbleButton> _bubbleButton;
    ElementTexts _elementTexts;
};

// Shows the affinities of an enemy in its current biome. Each of the three lists is optional.
class EnemyAffinitiesDisplay : public Orvo::CustomUI::AChildAtomicDisplay<Level::EnemyDetailContext> {
public:
    static void Describe(Engine::TypeBuilder<EnemyAffinitiesDisplay>& type);
    void Display(const Level::UnitAffinities& affinities);

protected:
    void DisplayTargetType(Target& context) override;

private:
    using Views = Orvo::CustomUI::DynamicStageObjectList<EnemyAffinityView>;

    ToggleRef _hasAffinitiesToggle;
    Views _affinities;
    Views _weaknesses;
    ToggleRef _weaknessesDisplayToggle;
    Views _resistances;
    ToggleRef _resistancesDisplayToggle;
};

}  // namespace Entities::Bestiary
