#pragma once

#include "engine/objects/Scene.h"

namespace Orvo::Core {

// Finds and changes objects of the scene in ways that the objects themselves don't offer. A path is the names from a
// root down to the object, with / or \ between them: "Canvas/Panel". It finds inactive objects too.
class StageObjectExtensions {
public:
    static Engine::StageObject* FindIncludingInactiveInAnyOpenedScene(std::string_view path);
    static Engine::StageObject* FindIncludingInactiveInScene(std::string_view path, const Engine::Scene* scene);
    static Engine::StageObject* FindIncludingInactiveInScene(std::string_view path, std::string_view scenePath);

    static void SetLayer(Engine::StageObject& object, int layer, bool includeChildren = false);

    // The search of GetComponentInParent, begun one object higher.
    template <class T>
    static T* GetComponentInParentExclusive(const Engine::StageObject& object, bool includeInactive = false) {
        const Engine::StageObject* parent = object.Parent();
        return parent ? parent->GetComponentInParent<T>(includeInactive) : nullptr;
    }
    // The first of every branch, and nothing that lies below another one.
    template <class T>
    static std::vector<T*> GetTopComponentsInChildren(const Engine::StageObject& object) {
        std::vector<T*> found;
        AddTopComponents(object, found);
        return found;
    }
    // Every one on the object and on its direct children.
    template <class T>
    static std::vector<T*> GetComponentsUpToFirstChildren(const Engine::StageObject& object) {
        std::vector<T*> found = object.GetComponents<T>();
        for (const auto& child : object.Children()) {
            for (T* component : child->GetComponents<T>()) found.push_back(component);
        }
        return found;
    }

private:
    template <class T>
    static void AddTopComponents(const Engine::StageObject& object, std::vector<T*>& found) {
        if (T* component = object.GetComponent<T>()) {
            found.push_back(component);
            return;
        }
        for (const auto& child : object.Children()) AddTopComponents(*child, found);
    }
};

class SceneExtensionMethods {
public:
    // On the roots themselves, not below them.
    template <class T>
    static T* TryGetComponentOnRootGO(const Engine::Scene& scene) {
        for (const auto& root : scene.Roots()) {
            if (T* component = root->GetComponent<T>()) return component;
        }
        return nullptr;
    }
};

}  // namespace Orvo::Core
