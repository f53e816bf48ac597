/*
 * Chooses the prefab that displays an entry, and registers the fields of the preset and its colour
 * types. Pages, items, methods and long texts each lead straight to a fixed prefab, while other
 * entries are offered to the list of value displays. The result is a template, which the caller
 * must instantiate.
 */
#include "devtools/cheats/CheatsUIPreset.h"

#include "devtools/cheats/CheatDisplays.h"
#include "devtools/cheats/CheatsCategoryHierarchyView.h"
#include "devtools/cheats/CustomPanels.h"
#include "devtools/cheats/TextPreview.h"
#include "engine/types/Type.h"

namespace Orvo::Debugging::Cheats {

const CheatDisplayBase& CheatsUIPreset::DisplayFor(const CheatEntry& entry) const {
    // These kinds return before the search, so a value display can't replace their prefabs,
    // whatever its priority.
    if (std::holds_alternative<CheatPage>(entry.Content)) return *_subCategoryDisplayPrefab;
    if (std::holds_alternative<CheatItem>(entry.Content)) return *_selectItemDisplayPrefab;
    if (std::holds_alternative<CheatMethod>(entry.Content) || std::holds_alternative<CheatLongText>(entry.Content)) return *_methodButtonPrefab;
    const CheatsValueDisplay* best = nullptr;
    for (const auto& display : _elementDisplayPrefabs) {
        // The comparison is strict, so the earlier display wins a tie. If three displays can show
        // the entry and have the priorities 1, 5 and 5, the second is chosen.
        if (display->CanShow(entry) && (!best || display->DisplayUsagePriority() > best->DisplayUsagePriority())) best = display.Get();
    }
    // The result is a reference and can't express "none", so an entry without a display is an
    // error.
    if (!best) throw std::runtime_error(fmt::format("{} has no display for {}", Name(), entry.Path));
    return *best;
}

void CheatsColorSet::Describe(Engine::TypeBuilder<CheatsColorSet>& type) {
    type.Fields<&CheatsColorSet::ElementBkgColor, &CheatsColorSet::CategoryBkgColor, &CheatsColorSet::ButtonColors>();
}
void CheatsGUIColorPreset::Describe(Engine::TypeBuilder<CheatsGUIColorPreset>& type) {
    using Self = CheatsGUIColorPreset;
    type.Fields<&Self::Default, &Self::Correct, &Self::Incorrect, &Self::BkgColorTintMultiplier, &Self::DirectColorTint, &Self::DefaultValueTextColor,
                &Self::DefaultNameTextColor>();
}
void CheatsUIPreset::Describe(Engine::TypeBuilder<CheatsUIPreset>& type) {
    using Self = CheatsUIPreset;
    type.Field<&Self::_panelPrefab>().Needed();
    type.Field<&Self::_customPanelPrefab>().Needed();
    type.Field<&Self::_textPreviewPrefab>().Needed();
    type.Field<&Self::_elementDisplayPrefabs>().Needed();
    type.Field<&Self::_subCategoryDisplayPrefab>().Needed();
    type.Field<&Self::_methodButtonPrefab>().Needed();
    type.Field<&Self::_selectItemDisplayPrefab>().Needed();
    type.Field<&Self::_categoryGroupDisplayPrefab>().Needed();
    // Not marked as Needed, unlike the prefabs, because the colour preset is held by value and
    // exists without any data.
    type.Field("GUIColorPreset", &Self::_GUIColorPreset);
}

}  // namespace Orvo::Debugging::Cheats
