#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Entities::Level {

// One kind of damage, such as fire. Towers deal it, enemies are weak to it or resist it. Two are the same only when they
// are the same asset.
class DamageTypeDefinition : public Orvo::Saving::SavedDefinition {
public:
    static constexpr const char* DAMAGE_TYPE_NAME_ID = "DamageTypeString";
    static void Describe(Engine::TypeBuilder<DamageTypeDefinition>& type);

    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }
    // For the player's eyes, in his language; made readable from the ID where designers gave no name.
    std::string NiceName() const;

private:
    Orvo::VisualPresets::VisualPresetBundle _visual;
};

class DamageTypeDefinitionsTranslator
    : public Orvo::Saving::DefinitionsTranslator<DamageTypeDefinition, DamageTypeDefinitionsTranslator> {};

}  // namespace Entities::Level
