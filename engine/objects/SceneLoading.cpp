/*
 * Loads scenes over several frames, and closes or keeps them. Load builds the objects outside any
 * scene, with waits between the steps, and hands them to Wake only once they are read and checked.
 * Because a scene can be closed during a wait, the coroutines hold it by Ref and test it again
 * afterwards.
 */
#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/content/AssetLoading.h"
#include "engine/content/Content.h"
#include "engine/content/ObjectReader.h"
#include "engine/objects/World.h"
#include "engine/tasks/FrameWaits.h"

namespace Engine {

namespace {

void CloseAllBut(const Scene& open) {
    // Refs are collected first, so that the loop below doesn't walk the list of scenes while Close
    // runs, and skips scenes that are already gone.
    std::vector<Ref<Scene>> otherScenes;
    for (const auto& scene : Scene::All()) {
        if (scene.get() != &open && !scene->OutlivesLoads()) otherScenes.emplace_back(scene.get());
    }
    for (const Ref<Scene>& scene : otherScenes) {
        if (scene) World::Current().Close(*scene);
    }
}

// Closes the scene if an error or a cancellation ends its loading, so that no empty scene stays open.
struct UnfinishedScene {
    Ref<Scene> scene;
    ~UnfinishedScene() {
        if (scene) World::Current().Close(*scene);
    }
};

}  // namespace

Task<Ref<Scene>> Scene::Load(std::string name, bool replaceOthers) {
    // The flag is set before the first wait, so a second Load that starts meanwhile isn't taken
    // for the first.
    bool isFirst = !std::exchange(World::Current().hasOpenedScene, true);
    if (isFirst) Application::BeforeFirstScene().Dispatch();
    co_await NextFrame();
    co_await LoadingTime::WaitIfSpent();

    std::string id = "scenes/" + name;
    Json file = Content::Read(id);
    if (!file.contains("objects")) throw std::runtime_error(fmt::format("{}.json lists no objects", id));
    // For "caves/Deep" the name is "Deep" and the path "scenes/caves/Deep".
    Ref<Scene> scene = &Create(std::filesystem::path(name).filename());
    scene->_path = id;
    // Makes IsLoaded false, so Active doesn't choose the scene yet.
    scene->_progress = 0;
    UnfinishedScene unfinished{scene};

    ObjectReader reader(id);
    std::vector<std::unique_ptr<StageObject>> roots;
    for (const Json& object : file["objects"]) {
        co_await LoadTemplatesOf(object);
        co_await LoadingTime::WaitIfSpent();
        roots.push_back(reader.Create(object));
        co_await LoadingTime::WaitIfSpent();
    }
    while (reader.ReadNext()) {
        if (scene) scene->_progress = reader.Progress();
        co_await LoadingTime::WaitIfSpent();
    }
    for (const auto& root : roots) {
        CheckNeededFields(*root, id);
        co_await LoadingTime::WaitIfSpent();
    }
    co_await LoadingTime::WaitIfSpent(0.25);
    // The other scenes are closed only now, so a file that fails to load leaves them open.
    if (scene && replaceOthers) CloseAllBut(*scene);
    if (!scene) throw std::runtime_error(fmt::format("The scene {} was closed while it was loading", name));

    // Comes before Wake, so that objects created by hooks without a parent land in the new scene.
    if (replaceOthers) SetActive(*scene);
    unfinished.scene = nullptr;
    scene->Wake(std::move(roots));
    if (isFirst) Application::AfterFirstScene().Dispatch();
    co_return scene;
}

void Scene::Wake(std::vector<std::unique_ptr<StageObject>> roots) {
    // All roots are in the scene before the first is refreshed. The Refs skip a root that an
    // earlier one destroyed.
    std::vector<Ref<StageObject>> newRoots;
    for (auto& root : roots) {
        root->_scene = this;
        newRoots.emplace_back(root.get());
        _roots.push_back(std::move(root));
    }
    _progress = 1;
    _openedAt = Time::RealSinceStart();
    for (const Ref<StageObject>& root : newRoots) {
        if (root) World::Refresh(*root);
    }
}

Task<> Scene::Unload(Ref<Scene> scene) {
    if (!scene) throw std::runtime_error("The scene to unload isn't open");
    co_await Next(FramePhase::EndOfFrame);
    // The scene may have been closed during the wait.
    if (scene) World::Current().Close(*scene);
}

void Scene::KeepAcrossLoads(StageObject& object) {
    Ref<Scene>& keptScene = World::Current().kept;
    if (!object.GetScene()) throw std::logic_error("A template can't be kept across loads: " + object.Name());
    if (keptScene == object.GetScene()) return;
    if (!keptScene) {
        std::vector<std::unique_ptr<Scene>>& scenes = World::Current().scenes;
        scenes.insert(scenes.begin(), std::unique_ptr<Scene>(new Scene("Kept", "")));
        keptScene = scenes.front().get();
    }
    // Move accepts only root objects.
    object.SetParent(nullptr);
    Move(object, *keptScene);
}

bool Scene::OutlivesLoads() const { return World::Current().kept == this; }

}  // namespace Engine
