#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "framework/stats/Fwd.h"

namespace Entities::Level {

// Shows the value of a bonus from data.
class ModifierTemplateValueDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ModifierTemplateValueDisplay>& type);
    void SetValue(const Orvo::Modifiers::ISimpleModifierTemplate& bonus);

private:
    Engine::Ref<Engine::Text> _value;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _visualPresetDisplay;
};

// Shows the value of an active bonus. If a formatter is set, shows nothing for bonuses without a number.
class ModifierValueDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ModifierValueDisplay>& type);
    void SetValue(const Orvo::Modifiers::IModifier& bonus);

private:
    Engine::Ref<Engine::Text> _modifierValue;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _formatter;
};

}  // namespace Entities::Level
