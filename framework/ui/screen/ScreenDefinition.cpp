/*
 * Describes the fields of screen definitions to the engine's type system and supplies the known
 * names of screens and scenes. Both kinds of definition end up with the same scene reference: one
 * reads it directly, the other builds it from a path once its fields are loaded.
 */
#include "framework/ui/screen/ScreenDefinition.h"

#include "engine/content/Content.h"
#include "engine/content/ContentFiles.h"
#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"

namespace Orvo::View {

// Turns "Home" into "scenes/Home". An empty path gives an empty reference instead of one to the
// bare folder.
void LegacyScreenDefinition::FindScene() { _sceneAsset = Engine::AssetReference<Engine::Scene>(_scenePath.empty() ? "" : "scenes/" + _scenePath); }

void ScreenDefinition::Describe(Engine::TypeBuilder<ScreenDefinition>& type) {
    type.Field("ID", &ScreenDefinition::_ID).Needed();
    type.Fields<&ScreenDefinition::_preloadType, &ScreenDefinition::_loadPriority, &ScreenDefinition::_suspendPreloadedViews,
                &ScreenDefinition::_preloadedAssets>();
}
void FetchableScreenDefinition::Describe(Engine::TypeBuilder<FetchableScreenDefinition>& type) {
    type.Base<ScreenDefinition>();
    type.Field<&FetchableScreenDefinition::_sceneAsset>().Needed();
}
void LegacyScreenDefinition::Describe(Engine::TypeBuilder<LegacyScreenDefinition>& type) {
    type.Base<ScreenDefinition>();
    type.Field<&LegacyScreenDefinition::_scenePath>().Needed().Names("scene");
    type.AfterLoad(&LegacyScreenDefinition::FindScene);
}

static const Engine::NamesOf<ScreenDefinition> screens("screen", &ScreenDefinition::ID);
static const Engine::KnownNames scenes("scene", [](const Engine::AssetReview::Names&) {
    std::vector<std::string> names;
    const std::filesystem::path folder = Engine::Content::Root() / "scenes";
    // Names are relative to the folder, without extension and with forward slashes on each
    // platform, so a file Home in the subfolder menu becomes "menu/Home".
    for (const auto& file : Engine::ContentFiles::In(folder)) names.push_back(file.lexically_relative(folder).replace_extension().generic_string());
    return names;
});

}  // namespace Orvo::View
