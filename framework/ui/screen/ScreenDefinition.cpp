#include "framework/ui/screen/ScreenDefinition.h"

#include "engine/types/Type.h"

namespace Orvo::View {

void LegacyScreenDefinition::FindScene() { _sceneAsset = Engine::AssetReference<Engine::Scene>(_scenePath.empty() ? "" : "scenes/" + _scenePath); }

void ScreenDefinition::Describe(Engine::TypeBuilder<ScreenDefinition>& type) {
    type.Field("ID", &ScreenDefinition::_ID).Needed();
    type.Fields<&ScreenDefinition::_preloadType, &ScreenDefinition::_suspendPreloadedViews, &ScreenDefinition::_preloadedAssets>();
}
void FetchableScreenDefinition::Describe(Engine::TypeBuilder<FetchableScreenDefinition>& type) {
    type.Base<ScreenDefinition>();
    type.Field<&FetchableScreenDefinition::_sceneAsset>().Needed();
}
void LegacyScreenDefinition::Describe(Engine::TypeBuilder<LegacyScreenDefinition>& type) {
    type.Base<ScreenDefinition>();
    type.Field<&LegacyScreenDefinition::_scenePath>().Needed();
    type.AfterLoad(&LegacyScreenDefinition::FindScene);
}

}  // namespace Orvo::View
