/*
 * Filters the modifiers for a level, gives each remaining one a line, and sets the toggles by how
 * many remain.
 */
#include "game/meta/equipment/ModifierTemplateListDisplay.h"

#include "engine/types/Type.h"
#include "framework/stats/modifiers/IModifierTemplate.h"

namespace Entities::Equipment {

void ModifierTemplateListDisplay::DisplayModifiers(const std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>& templates,
                                                   int level) {
    // Without a template for the lines, the toggles keep their state too.
    if (!_lines.Template()) return;
    std::vector<const Orvo::Modifiers::ILevelableModifierTemplate*> shownModifiers;
    for (const auto& modifier : templates) {
        // The limit counts only modifiers that are shown. With _maxLines = 2 and a hidden modifier
        // before A, B and C, the lines show A and B.
        bool isShown = modifier && _lines.Template()->CanShow(*modifier, level) && std::ssize(shownModifiers) < _maxLines;
        if (isShown) shownModifiers.push_back(modifier.get());
    }
    _lines.ShowAll(shownModifiers, [level](auto& line, const auto* modifier) { line.SetValue(*modifier, level); });
    Orvo::View::SetToggle(_toggleIsEmpty, shownModifiers.empty());
    Orvo::View::SetToggle(_toggleHasSeveral, shownModifiers.size() > 1);
}

void ModifierTemplateListDisplay::Describe(Engine::TypeBuilder<ModifierTemplateListDisplay>& type) {
    using Self = ModifierTemplateListDisplay;
    type.Fields<&Self::_lines, &Self::_maxLines, &Self::_toggleIsEmpty, &Self::_toggleHasSeveral>();
}

}  // namespace Entities::Equipment
