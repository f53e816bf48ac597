#include "game/meta/equipment/ModifierTemplateListDisplay.h"

#include "engine/types/Type.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "game/level/view/skills/SkillDisplay.h"

namespace Entities::Equipment {

void ModifierTemplateListDisplay::DisplayModifiers(const std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>& templates,
                                                   int level) const {
    auto next = templates.begin();
    for (const auto& display : _displays) {
        if (!display) continue;
        next = std::find_if(next, templates.end(), [&](const auto& bonus) { return bonus && display->CanShow(*bonus, level); });
        display->GetObject().SetActive(next != templates.end());
        if (next != templates.end()) display->SetValue(**next++, level);
    }
}

void ModifierTemplateListDisplay::Describe(Engine::TypeBuilder<ModifierTemplateListDisplay>& type) {
    type.OnlyField(&ModifierTemplateListDisplay::_displays);
}

}  // namespace Entities::Equipment
