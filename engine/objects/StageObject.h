#pragma once

#include <vector>

#include "engine/objects/Transform.h"

namespace Engine {

// An object of a scene. It has a name, a place in the tree, and components that define its behaviour. If it isn't in any scene, as a loaded template,
// none of its hooks run.
class StageObject final : public Object {
public:
    static void Describe(TypeBuilder<StageObject>& type);
    explicit StageObject(std::string name = "", std::unique_ptr<Component> transform = NewComponent<Transform>());
    ~StageObject() override;

    // Creates an object under parent, or at the root of the active scene.
    static StageObject& Create(std::string name, StageObject* parent = nullptr);

    bool IsActive() const { return _active; }
    bool IsActiveInHierarchy() const;
    void SetActive(bool active);

    StageObject* Parent() const { return _parent; }
    Scene* GetScene() const;
    const std::vector<std::unique_ptr<StageObject>>& Children() const { return _children; }
    StageObject* FindChild(std::string_view name) const;
    std::string Path() const;  // "/Root/Child/This"
    StageObject& AddChild(std::unique_ptr<StageObject> child);
    // Places the object under parent. If parent is null, the object becomes a root of its scene. Has no effect if parent is the object itself or one
    // of its descendants.
    void SetParent(StageObject* parent, bool keepWorldPose = true);
    bool IsUnder(const StageObject& ancestor) const;  // also true for the object itself
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling();

    int Layer() const { return _layer; }
    void SetLayer(int layer);
    const std::string& Tag() const { return _tag; }
    void SetTag(std::string tag) { _tag = std::move(tag); }

    // Returns a number that changes whenever components or children are added, removed, reordered, activated or deactivated.
    std::uint32_t TreeChangeCount() const { return _treeChanges; }
    void TreeChanged();

    Transform& GetTransform() const { return *_transform; }
    const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }

    template <class T>
    T& AddComponent() {
        return static_cast<T&>(Add(NewComponent<T>()));
    }
    Component& Add(std::unique_ptr<Component> component);

    // Search the object for a class or an interface: InParent also searches its ancestors, and InChildren its descendants. Both skip inactive objects
    // unless includeInactive is true.
    template <class T>
    T* GetComponent() const;
    template <class T>
    T& GetOrAddComponent();
    template <class T>
    T* GetComponentInParent(bool includeInactive = false) const;
    template <class T>
    T* GetComponentInChildren(bool includeInactive = false) const;
    template <class T>
    std::vector<T*> GetComponents() const;
    template <class T>
    std::vector<T*> GetComponentsInParent(bool includeInactive = false) const;
    template <class T>
    std::vector<T*> GetComponentsInChildren(bool includeInactive = false) const;
    // Calls visit(T&) for each component T of the object and its descendants, depth first.
    template <class T, class Visit>
    void ForEachInChildren(bool includeInactive, Visit&& visit) const;

    template <class T>
    static std::unique_ptr<Component> NewComponent() {
        static constexpr ComponentClass type{FrameHooks::Of<T>(), &NewComponent<T>};
        Component* component = new T();
        component->_class = &type;
        return std::unique_ptr<Component>(component);
    }

private:
    friend class World;
    friend class Scene;
    friend class Copier;
    bool IsAwake() const { return _active && _life == Life::Alive; }
    std::vector<std::unique_ptr<StageObject>>* Siblings() const;
    std::unique_ptr<StageObject> Detach();
    void SetParentPointers(StageObject* parent);  // sets the pointers to the parent, which is null for a root object, and does nothing else

    StageObject* _parent = nullptr;
    Scene* _scene = nullptr;  // the scene of a root object; null for all other objects
    bool _active = true;
    int _layer = 0;
    std::string _tag;  // marks objects that code searches for; empty for most objects
    std::uint32_t _treeChanges = 0;
    Transform* _transform = nullptr;
    std::vector<std::unique_ptr<Component>> _components;
    std::vector<std::unique_ptr<StageObject>> _children;
};

template <class T>
T* StageObject::GetComponent() const {
    for (const auto& component : _components) {
        if (T* found = As<T>(component.get())) return found;
    }
    return nullptr;
}

template <class T>
T& StageObject::GetOrAddComponent() {
    T* found = GetComponent<T>();
    return found ? *found : AddComponent<T>();
}

template <class T>
T* StageObject::GetComponentInParent(bool includeInactive) const {
    for (const StageObject* object = this; object; object = object->_parent) {
        if (!includeInactive && !object->IsActiveInHierarchy()) continue;
        if (T* found = object->GetComponent<T>()) return found;
    }
    return nullptr;
}

template <class T>
T* StageObject::GetComponentInChildren(bool includeInactive) const {
    if (!includeInactive && !_active) return nullptr;
    if (T* found = GetComponent<T>()) return found;
    for (const auto& child : _children) {
        if (T* found = child->GetComponentInChildren<T>(includeInactive)) return found;
    }
    return nullptr;
}

template <class T, class Visit>
void StageObject::ForEachInChildren(bool includeInactive, Visit&& visit) const {
    if (!includeInactive && !_active) return;
    for (const auto& component : _components) {
        if (T* found = As<T>(component.get())) visit(*found);
    }
    for (const auto& child : _children) child->ForEachInChildren<T>(includeInactive, visit);
}

template <class T>
std::vector<T*> StageObject::GetComponents() const {
    std::vector<T*> components;
    for (const auto& component : _components) {
        if (T* fitting = As<T>(component.get())) components.push_back(fitting);
    }
    return components;
}

template <class T>
std::vector<T*> StageObject::GetComponentsInParent(bool includeInactive) const {
    std::vector<T*> result;
    for (const StageObject* object = this; object; object = object->_parent) {
        if (!includeInactive && !object->IsActiveInHierarchy()) continue;
        for (T* component : object->GetComponents<T>()) result.push_back(component);
    }
    return result;
}

template <class T>
std::vector<T*> StageObject::GetComponentsInChildren(bool includeInactive) const {
    std::vector<T*> components;
    ForEachInChildren<T>(includeInactive, [&](T& component) { components.push_back(&component); });
    return components;
}

template <class T>
T* Component::GetComponent() const {
    return _object->GetComponent<T>();
}

}  // namespace Engine
