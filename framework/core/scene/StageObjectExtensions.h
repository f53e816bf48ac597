#pragma once

#include "engine/objects/Scene.h"

namespace Orvo::Core {

// Finds and changes objects in scenes. A path contains the names from the root to the object, separated by / or \: "Canvas/Panel". Inactive
// objects are also found.
class StageObjectExtensions {
public:
    static Engine::StageObject* FindIncludingInactiveInAnyOpenedScene(std::string_view path);
    static Engine::StageObject* FindIncludingInactiveInScene(std::string_view path, const Engine::Scene* scene);
    static Engine::StageObject* FindIncludingInactiveInScene(std::string_view path, std::string_view scenePath);

    static void SetLayer(Engine::StageObject& object, int layer, bool includeChildren = false);

    // Returns the nearest component of type T on the object's parents, but not on the object itself. Returns null if there is none.
    template <class T>
    static T* GetComponentInParentExclusive(const Engine::StageObject& object, bool includeInactive = false) {
        const Engine::StageObject* parent = object.Parent();
        return parent ? parent->GetComponentInParent<T>(includeInactive) : nullptr;
    }
    // Returns the first component of type T on the object or its descendants whose object has the tag. Returns null if there is none.
    template <class T>
    static T* GetComponentInChildrenWithTag(const Engine::StageObject& object, std::string_view tag, bool includeInactive = false) {
        if (!includeInactive && !object.IsActive()) return nullptr;
        if (T* component = object.Tag() == tag ? object.GetComponent<T>() : nullptr) return component;
        for (const auto& child : object.Children()) {
            if (T* component = GetComponentInChildrenWithTag<T>(*child, tag, includeInactive)) return component;
        }
        return nullptr;
    }
    // Returns the topmost components of type T. Doesn't search below an object that has one.
    template <class T>
    static std::vector<T*> GetTopComponentsInChildren(const Engine::StageObject& object) {
        std::vector<T*> components;
        AddTopComponents(object, components);
        return components;
    }
    // Returns all components of type T on the object and its direct children.
    template <class T>
    static std::vector<T*> GetComponentsUpToFirstChildren(const Engine::StageObject& object) {
        std::vector<T*> components = object.GetComponents<T>();
        for (const auto& child : object.Children()) {
            for (T* component : child->GetComponents<T>()) components.push_back(component);
        }
        return components;
    }

private:
    template <class T>
    static void AddTopComponents(const Engine::StageObject& object, std::vector<T*>& components) {
        if (T* component = object.GetComponent<T>()) {
            components.push_back(component);
            return;
        }
        for (const auto& child : object.Children()) AddTopComponents(*child, components);
    }
};

namespace SceneExtensionMethods {

// Returns the first component of type T on a root object of the scene, or null. Doesn't search the children of root objects.
template <class T>
T* TryGetComponentOnRootGO(const Engine::Scene& scene) {
    for (const auto& root : scene.Roots()) {
        if (T* component = root->GetComponent<T>()) return component;
    }
    return nullptr;
}

}  // namespace SceneExtensionMethods

}  // namespace Orvo::Core
