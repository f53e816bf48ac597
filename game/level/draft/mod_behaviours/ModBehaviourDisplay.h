/*
 * Lets a component show any rule through the rule's own interface, without knowing its concrete
 * type.
 */
#pragma once

#include "engine/objects/Component.h"
#include "framework/core/Fwd.h"
#include "game/level/fight/run/IModBehaviour.h"

namespace Entities::Level {

// Shows the description of a rule with its numbers.
class ModBehaviourDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ModBehaviourDisplay>& type);
    void SetModBehaviourTemplate(const IModBehaviourTemplate& rule);

private:
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _visualPresetDisplay;
    // Entries may be null or have an empty string reference; both kinds are skipped when the
    // parameters are filled in.
    std::vector<Engine::Ref<Orvo::Localization::LocalizeStringEvent>> _paramLocalizeStrings;
};

}  // namespace Entities::Level
