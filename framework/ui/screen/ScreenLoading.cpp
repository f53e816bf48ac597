/*
 * Turns a screen definition into a loaded scene and reports how far that load is. Both start from
 * the catalogue ID of the definition's scene key, so they agree on which scene is meant.
 */
#include "framework/ui/screen/ScreenLoading.h"

#include "engine/content/AssetCatalogue.h"
#include "engine/objects/Scene.h"

namespace Orvo::View {

using Engine::Scene;

static std::string IdOf(const IScreenDefinition& screen) { return Engine::AssetCatalogue::Current().IdOf(screen.SceneAsset().Key()); }

Engine::Task<Engine::Ref<Scene>> ScreenLoading::LoadScene(Engine::Ref<IScreenDefinition> screen) {
    constexpr std::string_view folder = "scenes/";
    std::string id = IdOf(*screen);
    std::string described = Describe(*screen);
    std::string reason = "it isn't in " + std::string(folder);
    try {
        // The ID "scenes/Home" is loaded as "Home". An ID outside the folder skips the load and
        // reaches the throw below with the default reason.
        if (id.starts_with(folder)) co_return co_await Scene::Load(id.substr(folder.size()));
    } catch (const std::exception& error) {
        reason = error.what();
    }
    throw ScreenLoadingException(fmt::format("{} can't be opened: {}", described, reason));
}

float ScreenLoading::Progress(const IScreenDefinition& screen) {
    std::string id = IdOf(screen);
    for (const auto& scene : Scene::All()) {
        if (!scene->IsLoaded() && scene->Path() == id) return scene->LoadProgress();
    }
    // Also reached when the scene has finished loading, so 0 doesn't prove that the load is still
    // to come.
    return 0;
}

std::string ScreenLoading::Describe(const IScreenDefinition& screen) {
    return fmt::format("Scene '{}' (ID:{})", screen.SceneAsset().Key(), screen.ID());
}

}  // namespace Orvo::View
