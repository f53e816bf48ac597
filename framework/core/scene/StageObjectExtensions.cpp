/*
 * Looks up objects by their path of names, walking down from the roots of a scene, and sets the
 * layer of an object or its whole subtree. The searches by scene path and in all scenes both end
 * in the overload that takes a scene pointer, which returns null for a scene that isn't loaded.
 */
#include "framework/core/scene/StageObjectExtensions.h"

namespace Orvo::Core {

using Engine::Scene;
using Engine::StageObject;

namespace {

constexpr std::string_view Splitters = "/\\";

// Matches one name per level: for "Canvas/Panel" it compares "Canvas" here and passes "Panel" to
// the children. If the rest isn't found below one child, the next is tried, so siblings with equal
// names don't hide a match.
StageObject* Find(StageObject& object, std::string_view path) {
    std::size_t nameEnd = path.find_first_of(Splitters);
    if (object.Name() != path.substr(0, nameEnd)) return nullptr;
    if (nameEnd == path.npos) return &object;
    for (const auto& child : object.Children()) {
        if (StageObject* found = Find(*child, path.substr(nameEnd + 1))) return found;
    }
    return nullptr;
}

}  // namespace

StageObject* StageObjectExtensions::FindIncludingInactiveInScene(std::string_view path, const Scene* scene) {
    if (path.empty() || !scene || !scene->IsLoaded()) return nullptr;
    // Accepts a path with a leading separator, such as "/Canvas/Panel".
    if (path.find_first_of(Splitters) == 0) path.remove_prefix(1);
    for (const auto& root : scene->Roots()) {
        if (StageObject* found = Find(*root, path)) return found;
    }
    return nullptr;
}

StageObject* StageObjectExtensions::FindIncludingInactiveInScene(std::string_view path, std::string_view scenePath) {
    for (const auto& scene : Scene::All()) {
        if (scene->Path() == scenePath) return FindIncludingInactiveInScene(path, scene.get());
    }
    return nullptr;
}

StageObject* StageObjectExtensions::FindIncludingInactiveInAnyOpenedScene(std::string_view path) {
    for (const auto& scene : Scene::All()) {
        if (StageObject* found = FindIncludingInactiveInScene(path, scene.get())) return found;
    }
    return nullptr;
}

void StageObjectExtensions::SetLayer(StageObject& object, int layer, bool includeChildren) {
    object.SetLayer(layer);
    if (!includeChildren) return;
    for (const auto& child : object.Children()) SetLayer(*child, layer, true);
}

}  // namespace Orvo::Core
