/*
 * Finds the name to show for a damage type and describes the type's data to the engine.
 */
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/core/text/StringExtensions.h"

namespace Entities::Level {

std::string DamageTypeDefinition::DisplayName() const {
    using namespace Orvo::VisualPresets;
    // Both lookups use the same ID and differ only in the type of the preset, so a localized text
    // wins over a plain string. The unique ID is the last resort, so a type without a name preset
    // still gets a label.
    if (const auto* text = _visual.TryGetValueByUniqueID<LocalizedStringVisualPreset>(DAMAGE_TYPE_NAME_ID)) return text->ToString();
    if (const auto* text = _visual.TryGetValueByUniqueID<StringVisualPreset>(DAMAGE_TYPE_NAME_ID)) return *text;
    return Orvo::Core::StringExtensions::Nicify(UniqueID());
}

void DamageTypeDefinition::Describe(Engine::TypeBuilder<DamageTypeDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field<&DamageTypeDefinition::_visual>();
}
static const Engine::Described<DamageTypeDefinitionsTranslator> described;

}  // namespace Entities::Level
