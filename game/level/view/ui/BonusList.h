#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/level/view/ui/OptionalWidgets.h"
#include "game/level/view/ui/TowerOfBonus.h"

namespace Orvo::Modifiers {
class ILevelableModifierTemplate;
}

namespace Entities::Level {

// Without one, nobody could tell what a number or a rule stands for.
bool HasLook(const std::vector<const Orvo::VisualPresets::VisualPresetBundle*>& visuals);

// What several bonuses for the same stat of the same ones are worth together. It is called as the first of them is.
struct BonusEntry {
    std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate> Bonus;
    float Value = 0;
};
class BonusEntries {
public:
    using Bonuses = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;
    // What they are worth at the level. One that is worth nothing or has no look is left out.
    void Add(const Bonuses& bonuses, int level);
    const std::vector<BonusEntry>& All() const { return _entries; }

private:
    std::vector<BonusEntry> _entries;
};

class BonusTotalValueDisplay : public Engine::Component, public TowerOfBonus {
public:
    static void Describe(Engine::TypeBuilder<BonusTotalValueDisplay>& type);
    void Show(const BonusEntry& entry);

private:
    TextRef _value;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
};

class AggregatedBonusListDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AggregatedBonusListDisplay>& type);
    void SetBonusEntries(const BonusEntries& entries);

private:
    Orvo::CustomUI::DynamicStageObjectList<BonusTotalValueDisplay> _displays;
    ToggleRef _noModifiersToggle;
};

}  // namespace Entities::Level
