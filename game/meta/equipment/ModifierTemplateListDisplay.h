#pragma once

#include "engine/objects/Ref.h"
#include "game/level/view/Fwd.h"

namespace Entities::Equipment {

// Shows the modifiers of a gem or an item, one in each display of the list. Modifiers with the value 0 aren't shown. If there are more modifiers than
// displays, the last ones aren't shown either. In data, an object of this class is written as a list of displays.
class ModifierTemplateListDisplay {
public:
    static void Describe(Engine::TypeBuilder<ModifierTemplateListDisplay>& type);
    void DisplayModifiers(const std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>& templates, int level) const;

private:
    std::vector<Engine::Ref<Level::LevelableModifierValueDisplay>> _displays;
};

}  // namespace Entities::Equipment
