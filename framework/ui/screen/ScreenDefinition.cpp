#include "framework/ui/screen/ScreenDefinition.h"

#include "engine/types/Type.h"

namespace Orvo::View {

void LegacyScreenDefinition::FindScene() {
    _sceneAsset = Engine::AssetReference<Engine::Scene>(_scenePath.empty() ? "" : "scenes/" + _scenePath);
}

void ScreenDefinition::Describe(Engine::TypeBuilder<ScreenDefinition>& type) {
    type.Field("ID", &ScreenDefinition::_ID);
    type.Field("preloadType", &ScreenDefinition::_preloadType);
    type.Field("suspendPreloadedViews", &ScreenDefinition::_suspendPreloadedViews);
    type.Field("preloadedAssets", &ScreenDefinition::_preloadedAssets);
}
void FetchableScreenDefinition::Describe(Engine::TypeBuilder<FetchableScreenDefinition>& type) {
    type.Base<ScreenDefinition>();
    type.Field("sceneAsset", &FetchableScreenDefinition::_sceneAsset);
}
void LegacyScreenDefinition::Describe(Engine::TypeBuilder<LegacyScreenDefinition>& type) {
    type.Base<ScreenDefinition>();
    type.Field("scenePath", &LegacyScreenDefinition::_scenePath);
    type.AfterLoad(&LegacyScreenDefinition::FindScene);
}
static const Engine::Described<FetchableScreenDefinition> describedFetchable;
static const Engine::Described<LegacyScreenDefinition> describedLegacy;

}  // namespace Orvo::View
