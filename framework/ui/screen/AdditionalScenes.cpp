/*
 * Assembles one scene out of several by loading each, moving its root objects into the destination
 * and unloading the emptied source. LoadAdditionalScenes starts the named scenes together and
 * merges them in list order, then handles the scene definitions one by one. LoadingScenes guards
 * the named loads, so that leaving the function early doesn't leave stray scenes open.
 * AdditionalSceneRootComponentGetter searches the resulting scene once and then removes itself.
 */
#include "framework/ui/screen/AdditionalScenes.h"

#include "engine/Application.h"
#include "engine/types/Type.h"
#include "framework/ui/screen/ScreenLoading.h"

namespace Orvo::View {

using Engine::Ref;
using Engine::Scene;
using Engine::Task;

namespace {

// Takes the task by value, because the coroutine continues after the LoadingScenes that started it
// is gone.
Task<> CloseOnArrival(Task<Ref<Scene>> load) {
    Ref<Scene> scene = co_await load;
    if (scene) co_await Scene::Unload(scene);
}

// Scenes that are being loaded into another scene. Scenes that aren't merged when loading ends, for example because of an error, are closed.
class LoadingScenes {
public:
    ~LoadingScenes() {
        if (!Engine::Application::IsPlaying()) return;
        for (const auto& load : _loads) CloseOnArrival(load);
    }
    void Add(Task<Ref<Scene>> load) { _loads.push_back(std::move(load)); }
    // Returns a copy, so the list keeps its own task for the destructor.
    Task<Ref<Scene>> operator[](size_t index) const { return _loads[index]; }
    size_t Count() const { return _loads.size(); }

private:
    std::vector<Task<Ref<Scene>>> _loads;
};

}  // namespace

// Each move takes the first root out of the source, so the loop ends when none is left.
static Task<> Merge(Ref<Scene> source, Ref<Scene> destination) {
    while (!source->Roots().empty()) Scene::Move(*source->Roots().front(), *destination);
    co_await Scene::Unload(source);
}

// Loads the additional scenes of an additional scene directly into the same destination.
static Task<> LoadNested(Ref<Scene> source, Ref<Scene> destination) {
    // The loaders are collected first, because each may destroy itself or its object when it
    // finishes, which could change the list of roots during the loop.
    std::vector<Ref<IAdditionalSceneLoader>> nested;
    for (const auto& root : source->Roots()) {
        if (auto* loader = root->GetComponent<IAdditionalSceneLoader>()) nested.emplace_back(loader);
    }
    for (const auto& loader : nested) co_await loader->LoadAdditionalScenes(destination, {});
}

Task<> AdditionalScenesLoader::LoadAdditionalScenes(Ref<Scene> destinationScene, Core::Params paramList) {
    LoadingScenes loadingScenes;
    for (const std::string& name : _additionalScenes) loadingScenes.Add(Scene::Load(name));
    for (size_t i = 0; i < loadingScenes.Count(); ++i) {
        Ref<Scene> scene = co_await loadingScenes[i];
        // Must come before Merge, which leaves the source without roots and therefore without
        // loaders to find.
        co_await LoadNested(scene, destinationScene);
        co_await Merge(scene, destinationScene);
    }
    for (const auto& definition : _additionalSceneDefinitions) {
        if (definition) co_await Merge(co_await ScreenLoading::LoadScene(definition), destinationScene);
    }
    // The hook runs before the destruction, so overrides can still use the component and its
    // object.
    OnSceneLoadingComplete(paramList);
    _destroyStageObjectWhenDone ? Engine::Destroy(&GetObject()) : Engine::Destroy(this);
}

void AdditionalSceneRootComponentGetter::Find() {
    // Comes first so that the getter is removed even if a callback throws. Only the component
    // goes; the object that Create added stays. The next line still uses the component, so Destroy
    // must not free it immediately.
    Engine::Destroy(this);
    _find(*GetObject().GetScene());
}

void AdditionalScenesLoader::Describe(Engine::TypeBuilder<AdditionalScenesLoader>& type) {
    type.Fields<&AdditionalScenesLoader::_destroyStageObjectWhenDone, &AdditionalScenesLoader::_additionalSceneDefinitions>();
    type.Field<&AdditionalScenesLoader::_additionalScenes>().Names("scene");
}

}  // namespace Orvo::View
