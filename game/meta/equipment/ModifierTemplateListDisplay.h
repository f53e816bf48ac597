#pragma once

#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/level/view/skills/SkillDisplay.h"

namespace Entities::Equipment {

// Shows the modifiers of a gem or an item, each in a line of its own. Modifiers with the value 0 aren't shown.
class ModifierTemplateListDisplay {
public:
    static void Describe(Engine::TypeBuilder<ModifierTemplateListDisplay>& type);
    void DisplayModifiers(const std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>& templates, int level);

private:
    Orvo::CustomUI::DynamicStageObjectList<Level::LevelableModifierValueDisplay> _lines;
    int _maxLines = 100;                   // if there are more modifiers, the last ones aren't shown
    Orvo::View::ToggleRef _toggleIsEmpty;  // on if no modifier is shown
    Orvo::View::ToggleRef _toggleHasSeveral;
};

}  // namespace Entities::Equipment
