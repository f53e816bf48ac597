/*
 * Manages the list of open scenes in the current World and the root objects that each scene owns.
 * Add takes in a root and refreshes it, while Move only changes the owner of a root. Active picks
 * or creates a scene when none is set.
 */
#include "engine/objects/Scene.h"

#include <algorithm>

#include "engine/Time.h"
#include "engine/objects/World.h"

namespace Engine {

Scene::Scene(std::string name, std::string path) : _name(std::move(name)), _path(std::move(path)), _openedAt(Time::RealSinceStart()) {}

StageObject& Scene::Add(std::unique_ptr<StageObject> root) {
    StageObject& added = *root;
    added._scene = this;
    _roots.push_back(std::move(root));
    // Comes last, because a root counts as active only once its _scene is set.
    World::Refresh(added);
    return added;
}

Scene& Scene::Create(std::string name) {
    std::vector<std::unique_ptr<Scene>>& scenes = World::Current().scenes;
    scenes.push_back(std::unique_ptr<Scene>(new Scene(std::move(name), "")));
    return *scenes.back();
}

Scene& Scene::Active() {
    World& world = World::Current();
    if (world.active) return *world.active;
    // Scenes that are still loading and the kept scene are passed over.
    auto open =
        std::find_if(world.scenes.begin(), world.scenes.end(), [](const auto& scene) { return scene->IsLoaded() && !scene->OutlivesLoads(); });
    world.active = open != world.scenes.end() ? open->get() : &Create("Untitled");
    return *world.active;
}

void Scene::SetActive(Scene& scene) { World::Current().active = &scene; }

const std::vector<std::unique_ptr<Scene>>& Scene::All() { return World::Current().scenes; }

Scene* Scene::Find(std::string_view name) {
    for (const auto& scene : All()) {
        if (scene->Name() == name) return scene.get();
    }
    return nullptr;
}

void Scene::Move(StageObject& root, Scene& scene) {
    if (root.Parent()) throw std::logic_error("Only a root object moves to another scene: " + root.Name());
    if (root._scene == &scene) return;
    // Detach clears _scene and takes the object from the old scene, so the new scene is set after
    // it.
    std::unique_ptr<StageObject> self = root.Detach();
    root._scene = &scene;  // the object stays active, so no hook is called
    scene._roots.push_back(std::move(self));
}

}  // namespace Engine
