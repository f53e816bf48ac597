#include "game/meta/equipment/ModifierTemplateListDisplay.h"

#include "engine/types/Type.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "game/level/view/skills/SkillDisplay.h"

namespace Entities::Equipment {

void ModifierTemplateListDisplay::DisplayModifiers(const std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>& templates,
                                                   int level) const {
    auto hasEffect = [level](const auto& bonus) { return bonus && bonus->template GetLevelValue<float>(level) != 0; };
    auto next = std::ranges::find_if(templates, hasEffect);
    for (const auto& display : _displays) {
        if (!display) continue;
        bool isShown = next != templates.end();
        display->GetObject().SetActive(isShown);
        if (!isShown) continue;
        display->SetValue(**next, level);
        next = std::find_if(next + 1, templates.end(), hasEffect);
    }
}

void ModifierTemplateListDisplay::Describe(Engine::TypeBuilder<ModifierTemplateListDisplay>& type) {
    type.OnlyField(&ModifierTemplateListDisplay::_displays);
}

}  // namespace Entities::Equipment
