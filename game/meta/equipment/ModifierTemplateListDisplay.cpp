#include "game/meta/equipment/ModifierTemplateListDisplay.h"

#include "engine/types/Type.h"
#include "game/level/view/skills/SkillDisplay.h"

namespace Entities::Equipment {

void ModifierTemplateListDisplay::DisplayModifiers(const std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>& templates,
                                                   int level) const {
    for (std::size_t i = 0; i < _displays.size(); ++i) {
        if (!_displays[i]) continue;
        bool isShown = i < templates.size() && templates[i];
        _displays[i]->GetObject().SetActive(isShown);
        if (isShown) _displays[i]->SetValue(*templates[i], level);
    }
}

void ModifierTemplateListDisplay::Describe(Engine::TypeBuilder<ModifierTemplateListDisplay>& type) {
    type.OnlyField(&ModifierTemplateListDisplay::_displays);
}

}  // namespace Entities::Equipment
