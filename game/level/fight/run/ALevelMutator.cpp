/*
 * Fills the numbers of a level rule into its texts whenever its visuals are requested, and
 * registers the bundle that holds them.
 */
#include "game/level/fight/run/ALevelMutator.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/visuals/VisualPresets.h"

namespace Entities::Level {

// A missing preset is null and is skipped. The returned pointer refers to a member, so it is only
// valid while the mutator exists.
std::vector<const Orvo::VisualPresets::VisualPresetBundle*> ALevelMutator::GetVisuals() const {
    auto populate = [this](auto* texts) {
        for (int i = 0; texts && i < std::ssize(texts->Elements); ++i) PopulateParams(texts->Elements[i].PresetValue);
    };
    populate(_visualBundle.TryGetPreset<Orvo::VisualPresets::LocalizedStringVisualPreset>());
    populate(_visualBundle.TryGetPreset<Orvo::VisualPresets::LocalizedParamLocStringVisualPreset>());
    return {&_visualBundle};
}

void ALevelMutator::Describe(Engine::TypeBuilder<ALevelMutator>& type) {
    type.Base<SavedDefinition>();
    type.Field("visual", &ALevelMutator::_visualBundle).FormerName("visualBundle");
}

}  // namespace Entities::Level
