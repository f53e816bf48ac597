/*
 * Puts a rule's description on screen by applying the visual presets that the rule supplies and
 * then letting the rule fill its parameters into the labels.
 */
#include "game/level/draft/mod_behaviours/ModBehaviourDisplay.h"

#include "engine/types/Type.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"

namespace Entities::Level {

void ModBehaviourDisplay::SetModBehaviourTemplate(const IModBehaviourTemplate& rule) {
    // Without a preset display nothing is updated, not even the labels.
    if (!_visualPresetDisplay) return;
    _visualPresetDisplay->ApplyPresets(rule.GetVisuals());
    for (const auto& label : _paramLocalizeStrings) {
        if (label && !label->StringReference().IsEmpty()) rule.PopulateParams(label->StringReference(), 0);
    }
}

void ModBehaviourDisplay::Describe(Engine::TypeBuilder<ModBehaviourDisplay>& type) {
    type.Fields<&ModBehaviourDisplay::_visualPresetDisplay, &ModBehaviourDisplay::_paramLocalizeStrings>();
}

}  // namespace Entities::Level
