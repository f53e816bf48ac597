/*
 * Adds up bonuses that improve the same stat and shows each sum as one row. BonusEntries::Add
 * collects the sums, and can be called once for each source. AggregatedBonusListDisplay then gives
 * every entry to a display of its own, in the order in which the stats were first added.
 */
#include "game/level/view/ui/BonusList.h"

#include "engine/types/Type.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/stats/modifiers/AModifierApplyConstraint.h"
#include "framework/stats/modifiers/IModifierTemplate.h"

namespace Entities::Level {

using Orvo::Modifiers::ILevelableModifierTemplate;

// Constraints are compared by value if both exist; otherwise they match only if both are null.
// Formatters are compared by pointer.
static bool ImproveSameStat(const ILevelableModifierTemplate& first, const ILevelableModifierTemplate& second) {
    const auto &constraint = first.Constraint(), &other = second.Constraint();
    return first.ModifierType() == second.ModifierType() && first.DefaultFormatter() == second.DefaultFormatter() &&
           (constraint && other ? *constraint == *other : constraint == other);
}

bool HasVisual(const std::vector<const Orvo::VisualPresets::VisualPresetBundle*>& visuals) {
    return std::ranges::any_of(visuals, [](const auto* bundle) { return bundle && !bundle->EnumeratePresets().empty(); });
}

void BonusEntries::Add(const Bonuses& bonuses, int level, const Visuals& source) {
    for (const auto& bonus : bonuses) {
        // A null bonus counts as 0 and is skipped, so the dereferences below are valid.
        float value = bonus ? bonus->GetLevelValue<float>(level) : 0;
        if (value == 0) continue;
        Visuals visuals = source;
        std::ranges::copy(bonus->GetVisuals(), std::back_inserter(visuals));
        if (!HasVisual(visuals)) continue;
        auto found = std::ranges::find_if(_entries, [&](const BonusEntry& entry) { return ImproveSameStat(*entry.Bonus, *bonus); });
        // Bonuses of 5 and 3 become one entry of 8 that keeps the visuals of the first. The zero
        // check is for single bonuses, so 5 and -5 leave an entry of 0.
        if (found == _entries.end()) _entries.push_back({bonus, value, std::move(visuals)});
        else found->Value += value;
    }
}

void BonusTotalValueDisplay::Show(const BonusEntry& entry) {
    auto* formatter = entry.Bonus->DefaultFormatter();
    SetText(_value, formatter ? formatter->FormatValue(entry.Value) : Orvo::Utils::FormatHelper::FormatNumber(entry.Value));
    _visual.ApplyPresets(entry.Visuals);
    ShowTowerOf(*entry.Bonus);
}

void AggregatedBonusListDisplay::SetBonusEntries(const BonusEntries& entries) {
    int count = static_cast<int>(entries.All().size());
    // Provides one active display for each entry before the loop accesses them by index.
    _displays.UpdateActiveStates(count);
    for (int i = 0; i < count; ++i) _displays[i].Show(entries.All()[i]);
    SetToggle(_noModifiersToggle, count == 0);
}

void BonusTotalValueDisplay::Describe(Engine::TypeBuilder<BonusTotalValueDisplay>& type) {
    type.Fields<&BonusTotalValueDisplay::_value, &BonusTotalValueDisplay::_visual>();
    DescribeTower(type);
}
void AggregatedBonusListDisplay::Describe(Engine::TypeBuilder<AggregatedBonusListDisplay>& type) {
    type.Fields<&AggregatedBonusListDisplay::_displays, &AggregatedBonusListDisplay::_noModifiersToggle>();
}

}  // namespace Entities::Level
