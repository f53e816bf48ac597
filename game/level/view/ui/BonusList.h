#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/stats/Fwd.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/level/view/ui/OptionalWidgets.h"
#include "game/level/view/ui/TowerOfBonus.h"

namespace Entities::Level {

// Returns whether any of the bundles contains visual presets: the name, icon and description of a bonus or a rule. Without them, the bonus or rule
// can't be shown.
bool HasVisual(const std::vector<const Orvo::VisualPresets::VisualPresetBundle*>& visuals);

// The sum of several bonuses with the same stat and the same constraint. Shown with the name and icon of the first one.
struct BonusEntry {
    std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate> Bonus;
    float Value = 0;
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> Visuals;
};
class BonusEntries {
public:
    using Bonuses = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;
    using Visuals = std::vector<const Orvo::VisualPresets::VisualPresetBundle*>;
    // Adds the values of the bonuses at the level. A bonus without a name or icon of its own gets those of its source, such as a gem. Skips bonuses with
    // the value 0, and those that have no presets at all.
    void Add(const Bonuses& bonuses, int level, const Visuals& source = {});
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
