/*
 * Supplies the templates and colours from which the cheat views are built. Views fetch a prefab
 * here and instantiate it themselves; for a single entry, DisplayFor makes the choice. The colour
 * types combine a set of base colours with a common tint.
 */
#pragma once

#include "devtools/cheats/CheatList.h"
#include "engine/objects/DataSheet.h"
#include "engine/ui/Selectable.h"

namespace Orvo::Debugging::Cheats {

// Declarations are enough here, because the preset only passes these classes on by pointer,
// reference or Ref. Code that uses a prefab's members must include the header of its class.
class CheatDisplayBase;
class CheatsCategoryGroupDisplay;
class CheatsCategoryHierarchyView;
class CheatsCustomPanelView;
class CheatsValueDisplay;
class TextPreviewPopupController;

// The colours of one state: normal, after a success, or after a failure.
struct CheatsColorSet {
    static void Describe(Engine::TypeBuilder<CheatsColorSet>& type);
    Engine::Color ElementBkgColor = Engine::Color::Clear;
    Engine::Color CategoryBkgColor = Engine::Color::Clear;
    Engine::StateColors ButtonColors;
};

class CheatsGUIColorPreset {
public:
    static void Describe(Engine::TypeBuilder<CheatsGUIColorPreset>& type);
    // Returns a colour that is multiplied with the colours of all elements.
    Engine::Color GetColorTint() const { return BkgColorTintMultiplier == 1 ? DirectColorTint : DirectColorTint * BkgColorTintMultiplier; }
    // With the default values the multiplier is 1, so the tint is DirectColorTint alone, and the
    // red part of Default becomes 66 * 0.26 = 17.16. Another multiplier scales the tint first.
    Engine::Color DirectElementBkgColor(const CheatsColorSet& set) const { return set.ElementBkgColor * GetColorTint(); }

    // The three sets define only the background of elements. Their category background stays clear
    // until it is set.
    CheatsColorSet Default{.ElementBkgColor{66, 66, 66, 1}};
    CheatsColorSet Correct{.ElementBkgColor{56, 79, 46, 1}};
    CheatsColorSet Incorrect{.ElementBkgColor{84, 56, 50, 1}};
    float BkgColorTintMultiplier = 1;
    Engine::Color DirectColorTint{0.26f, 0.26f, 0.26f, 1};
    Engine::Color DefaultValueTextColor;
    Engine::Color DefaultNameTextColor;
};

// The templates and colours of the panels. If several displays can show an entry, the one with the highest priority is used.
class CheatsUIPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<CheatsUIPreset>& type);

    const CheatsCategoryHierarchyView* PanelPrefab() const { return _panelPrefab.Get(); }
    const CheatsCustomPanelView* CustomPanelPrefab() const { return _customPanelPrefab.Get(); }
    const TextPreviewPopupController* TextPreviewPrefab() const { return _textPreviewPrefab.Get(); }
    // Returns a template, not a new object. Throws std::runtime_error if the entry has a value
    // that none of the value displays can show.
    const CheatDisplayBase& DisplayFor(const CheatEntry& entry) const;
    const CheatsCategoryGroupDisplay* CategoryGroupDisplayPrefab() const { return _categoryGroupDisplayPrefab.Get(); }
    const CheatsGUIColorPreset& GUIColorPreset() const { return _GUIColorPreset; }

private:
    // There are no setters: the private fields are filled through their registration in Describe.
    Engine::Ref<CheatsCategoryHierarchyView> _panelPrefab;
    Engine::Ref<CheatsCustomPanelView> _customPanelPrefab;
    Engine::Ref<TextPreviewPopupController> _textPreviewPrefab;
    // The candidates for entries that aren't pages, items, methods or long texts. Their order
    // matters only between displays of equal priority.
    std::vector<Engine::Ref<CheatsValueDisplay>> _elementDisplayPrefabs;
    Engine::Ref<CheatDisplayBase> _subCategoryDisplayPrefab;
    // Used for long texts as well as for methods.
    Engine::Ref<CheatDisplayBase> _methodButtonPrefab;
    Engine::Ref<CheatDisplayBase> _selectItemDisplayPrefab;
    Engine::Ref<CheatsCategoryGroupDisplay> _categoryGroupDisplayPrefab;
    CheatsGUIColorPreset _GUIColorPreset;
};

}  // namespace Orvo::Debugging::Cheats
