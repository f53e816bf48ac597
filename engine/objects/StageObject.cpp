/*
 * Keeps the tree of objects: an object owns its children and components, and a scene owns its
 * roots. To change place, an object leaves its old owner through Detach, which hands out the
 * ownership, and SetParentPointers keeps the tree of transforms in step with the tree of objects.
 * TreeChanged counts the changes. World::Refresh and World::ParentChanged are called only after
 * the pointers are consistent again.
 */
#include "engine/objects/StageObject.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/objects/World.h"

namespace Engine {

static auto Find(std::vector<std::unique_ptr<StageObject>>& siblings, const StageObject* object) {
    return std::find_if(siblings.begin(), siblings.end(), [&](const auto& sibling) { return sibling.get() == object; });
}

void StageObject::Describe(TypeBuilder<StageObject>& type) { type.Action<&StageObject::SetActive>(); }

StageObject::StageObject(std::string name, std::unique_ptr<Component> transform) {
    SetName(std::move(name));
    _components.reserve(4);
    // The transform becomes the first component, where Add later replaces it. The object needs it
    // from the start, because SetParentPointers uses _transform.
    Add(std::move(transform));
}

StageObject::~StageObject() = default;

StageObject& StageObject::Create(std::string name, StageObject* parent) {
    auto object = std::make_unique<StageObject>(std::move(name));
    StageObject& created = *object;
    parent ? parent->AddChild(std::move(object)) : Scene::Active().Add(std::move(object));
    return created;
}

bool StageObject::IsActiveInHierarchy() const {
    // Stops at the first object that isn't awake, or at the root. Only a root has a _scene, so an
    // object in a template is never active.
    const StageObject* object = this;
    while (object->IsAwake() && object->_parent) object = object->_parent;
    return object->IsAwake() && object->_scene && !object->_scene->_isClosing;
}

void StageObject::TreeChanged() {
    ++_treeChanges;
    // Only the direct parent counts the change too; objects further up keep their count.
    if (_parent) ++_parent->_treeChanges;
}

void StageObject::SetLayer(int layer) {
    _layer = layer;
    TreeChanged();
}

void StageObject::SetActive(bool active) {
    if (_active == active) return;
    _active = active;
    TreeChanged();
    World::Refresh(*this);
}

Scene* StageObject::GetScene() const {
    const StageObject* object = this;
    while (object->_parent) object = object->_parent;
    return object->_scene;
}

StageObject* StageObject::FindChild(std::string_view name) const {
    for (const auto& child : _children) {
        if (child->Name() == name) return child.get();
    }
    return nullptr;
}

std::string StageObject::Path() const { return (_parent ? _parent->Path() : "") + "/" + Name(); }

bool StageObject::IsUnder(const StageObject& ancestor) const {
    const StageObject* object = this;
    while (object && object != &ancestor) object = object->_parent;
    return object;
}

void StageObject::SetParent(StageObject* parent, bool keepWorldPose) {
    if (parent == _parent || _life != Life::Alive) return;
    if (parent && parent->IsUnder(*this)) {
        Log::Error("An object can't become its own descendant: " + Name(), this);
        return;
    }
    if (!Siblings()) throw std::logic_error("A template has no parent to change: " + Name());
    // The pose and the scene are read before Detach clears the parent and the scene they come
    // from.
    Vector3 position = _transform->Position();
    Quaternion rotation = _transform->Rotation();
    Vector3 scale = _transform->LossyScale();

    Scene* scene = GetScene();
    std::unique_ptr<StageObject> self = Detach();
    // Without a new parent, the object stays in the scene it was in. A child in a template has
    // none, so it goes to the active scene.
    std::vector<std::unique_ptr<StageObject>>& siblings = parent ? parent->_children : (scene ? scene : &Scene::Active())->_roots;
    SetParentPointers(parent);
    if (!parent) _scene = scene ? scene : &Scene::Active();
    siblings.push_back(std::move(self));
    // Detach has counted the change for the old parent; this counts it for the new one.
    TreeChanged();
    if (keepWorldPose) _transform->SetWorldPose(position, rotation, scale);
    World::ParentChanged(*this);
}

std::unique_ptr<StageObject> StageObject::Detach() {
    // Must run while _parent still points to the old parent.
    TreeChanged();
    std::vector<std::unique_ptr<StageObject>>& siblings = *Siblings();
    auto place = Find(siblings, this);
    std::unique_ptr<StageObject> self = std::move(*place);
    siblings.erase(place);
    SetParentPointers(nullptr);
    _scene = nullptr;
    return self;
}

void StageObject::SetParentPointers(StageObject* parent) {
    _parent = parent;
    _transform->_parent = parent ? parent->_transform : nullptr;
}

StageObject& StageObject::AddChild(std::unique_ptr<StageObject> child) {
    StageObject& added = *child;
    added.SetParentPointers(this);
    // A cached world pose doesn't take the new parent into account.
    added._transform->ForgetWorldPose();
    _children.push_back(std::move(child));
    TreeChanged();
    World::Refresh(added);
    return added;
}

// Null for the root of a template, which has neither a parent nor a scene.
std::vector<std::unique_ptr<StageObject>>* StageObject::Siblings() const {
    return _parent ? &_parent->_children : _scene ? &_scene->_roots : nullptr;
}

int StageObject::SiblingIndex() const {
    auto* siblings = Siblings();
    return siblings ? static_cast<int>(Find(*siblings, this) - siblings->begin()) : 0;
}

void StageObject::SetSiblingIndex(int index) {
    auto* siblings = Siblings();
    if (!siblings) return;
    auto from = Find(*siblings, this);
    auto to = siblings->begin() + std::clamp<int>(index, 0, static_cast<int>(siblings->size()) - 1);
    // The index is the final place: in A B C D, moving A to 2 gives B C A D, and moving D to 1
    // gives A D B C. The objects in between shift by one.
    if (from < to) {
        std::rotate(from, from + 1, to + 1);
    } else {
        std::rotate(to, from, from + 1);
    }
    TreeChanged();
    _transform->OnOrderChanged();
}

void StageObject::SetAsLastSibling() { SetSiblingIndex(std::numeric_limits<int>::max()); }

Component& StageObject::Add(std::unique_ptr<Component> component) {
    Component& added = *component;
    added._object = this;
    added._transform = _transform;
    if (auto* transform = As<Transform>(&added)) {
        // An object has exactly one transform. A derived class, such as RectTransform, replaces the existing one.
        if (_transform) {
            _transform->ForgetWorldPose();  // also invalidates the cached poses of all descendants, which the new transform couldn't do
            transform->SetLocalPose(*_transform);
            // After the swap, component holds the old transform, which goes to World, and the new
            // one is first in the list.
            std::swap(_components.front(), component);
            World::Current().Discard(std::move(component));
        } else {
            _components.push_back(std::move(component));
        }
        _transform = transform;
        // Components and children still point to the old transform.
        for (const auto& component : _components) component->_transform = transform;
        for (const auto& child : _children) child->_transform->_parent = transform;
        // Connects the new transform to the parent's, so _transform must already be set.
        SetParentPointers(_parent);
    } else {
        _components.push_back(std::move(component));
    }
    TreeChanged();
    World::Refresh(added);
    return added;
}

}  // namespace Engine
