#pragma once

#include "engine/objects/Ref.h"
#include "game/level/view/Fwd.h"

namespace Entities::Equipment {

// Shows the modifiers of a gem or an item, up to the number of displays. In data, it is stored as a list of displays.
class ModifierTemplateListDisplay {
public:
    static void Describe(Engine::TypeBuilder<ModifierTemplateListDisplay>& type);
    void DisplayModifiers(const std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>& templates, int level) const;

private:
    std::vector<Engine::Ref<Level::LevelableModifierValueDisplay>> _displays;
};

}  // namespace Entities::Equipment
