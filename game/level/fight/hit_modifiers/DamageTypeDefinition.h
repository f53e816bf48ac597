#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Entities::Level {

// A type of damage, such as fire. Enemies may be weak or resistant to it.
class DamageTypeDefinition : public Orvo::Saving::SavedDefinition {
public:
    static constexpr const char* DAMAGE_TYPE_NAME_ID = "DamageTypeString";
    static void Describe(Engine::TypeBuilder<DamageTypeDefinition>& type);

    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }
    // Returns the localized name. If there is none, makes one from the ID.
    std::string DisplayName() const;

private:
    Orvo::VisualPresets::VisualPresetBundle _visual;  // name, icon and color
};

class DamageTypeDefinitionsTranslator : public Orvo::Saving::DefinitionsTranslator<DamageTypeDefinition, DamageTypeDefinitionsTranslator> {};

}  // namespace Entities::Level
