#include "devtools/cheats/CheatsUIPreset.h"

#include "devtools/cheats/CheatDisplays.h"
#include "devtools/cheats/CheatsCategoryHierarchyView.h"
#include "devtools/cheats/CustomPanels.h"
#include "devtools/cheats/TextPreview.h"
#include "engine/types/Type.h"

namespace Orvo::Debugging::Cheats {

const CheatDisplayBase& CheatsUIPreset::DisplayFor(const CheatEntry& entry) const {
    if (std::holds_alternative<CheatPage>(entry.What)) return *_subCategoryDisplayPrefab;
    if (std::holds_alternative<CheatItem>(entry.What)) return *_selectItemDisplayPrefab;
    if (std::holds_alternative<CheatMethod>(entry.What) || std::holds_alternative<CheatReport>(entry.What)) return *_methodButtonPrefab;
    const CheatsValueDisplay* best = nullptr;
    for (const auto& display : _elementDisplayPrefabs) {
        if (display->CanShow(entry) && (!best || display->DisplayUsagePriority() > best->DisplayUsagePriority())) best = display.Get();
    }
    if (!best) throw std::runtime_error(fmt::format("{} has no display for {}", Name(), entry.Path));
    return *best;
}

void CheatsColorSet::Describe(Engine::TypeBuilder<CheatsColorSet>& type) {
    type.Field("elementBkgColor", &CheatsColorSet::ElementBkgColor);
    type.Field("categoryBkgColor", &CheatsColorSet::CategoryBkgColor);
    type.Field("buttonColors", &CheatsColorSet::ButtonColors);
}
void CheatsGUIColorPreset::Describe(Engine::TypeBuilder<CheatsGUIColorPreset>& type) {
    type.Field("default", &CheatsGUIColorPreset::Default);
    type.Field("correct", &CheatsGUIColorPreset::Correct);
    type.Field("incorrect", &CheatsGUIColorPreset::Incorrect);
    type.Field("bkgColorTintMultiplier", &CheatsGUIColorPreset::BkgColorTintMultiplier);
    type.Field("directColorTint", &CheatsGUIColorPreset::DirectColorTint);
    type.Field("defaultValueTextColor", &CheatsGUIColorPreset::DefaultValueTextColor);
    type.Field("defaultNameTextColor", &CheatsGUIColorPreset::DefaultNameTextColor);
}
void CheatsUIPreset::Describe(Engine::TypeBuilder<CheatsUIPreset>& type) {
    type.Field("panelPrefab", &CheatsUIPreset::_panelPrefab);
    type.Field("customPanelPrefab", &CheatsUIPreset::_customPanelPrefab);
    type.Field("textPreviewPrefab", &CheatsUIPreset::_textPreviewPrefab);
    type.Field("elementDisplayPrefabs", &CheatsUIPreset::_elementDisplayPrefabs);
    type.Field("subCategoryDisplayPrefab", &CheatsUIPreset::_subCategoryDisplayPrefab);
    type.Field("methodButtonPrefab", &CheatsUIPreset::_methodButtonPrefab);
    type.Field("selectItemDisplayPrefab", &CheatsUIPreset::_selectItemDisplayPrefab);
    type.Field("categoryGroupDisplayPrefab", &CheatsUIPreset::_categoryGroupDisplayPrefab);
    type.Field("GUIColorPreset", &CheatsUIPreset::_GUIColorPreset);
}
static const Engine::Described<CheatsUIPreset> described;

}  // namespace Orvo::Debugging::Cheats
