/*
 * Clones objects with their descendants, and data sheets. Copy builds a detached tree with a
 * Copier, and AddToScene then renames it, poses it if asked and gives it to a parent or the active
 * scene. The variants for components also find the matching component in the clone. A data sheet
 * is a single object, so it is copied through its type description and adopted by the engine.
 */
#include "engine/objects/Instantiate.h"

#include "engine/objects/Scene.h"
#include "engine/types/Type.h"

namespace Engine {

// Copies an object with its descendants: first all objects and components, then their fields, so that references between them can be changed to the
// copies. During that time, _copy of each original refers to its copy.
class Copier final : public CopyContext {
public:
    Copier() { _originals.reserve(16); }
    // Also runs when a copy fails halfway with an exception. A _copy left behind would make a
    // later Remap return an object of an earlier copy.
    ~Copier() override {
        for (const StageObject* original : _originals) {
            original->_copy = nullptr;
            for (const auto& component : original->_components) component->_copy = nullptr;
        }
    }

    std::unique_ptr<StageObject> Copy(const StageObject& original) {
        std::unique_ptr<StageObject> copy = CopyTree(original);
        for (const StageObject* object : _originals) {
            for (const auto& component : object->_components) CopyFields(*component);
        }
        return copy;
    }

    // An object outside the copied tree has no _copy, so the clone refers to the same one as the
    // original.
    Object* Remap(Object* original) override { return original->_copy ? original->_copy : original; }

    // Holds references, so it must not outlive the position and rotation it was made from.
    struct Pose {
        const Vector3& position;
        const Quaternion& rotation;
    };
    // Adds a copy to the scene below parent, and moves it to pose if one is given.
    static StageObject& AddToScene(std::unique_ptr<StageObject> copy, StageObject* parent, std::optional<Pose> pose = {}) {
        copy->SetName(copy->Name() + "(Clone)");
        // Done before the copy joins the scene, so that hooks called on joining find it in place.
        // The parent is linked first, so that it is known when the pose is set.
        if (pose) {
            copy->SetParentPointers(parent);
            copy->_transform->SetPosition(pose->position);
            copy->_transform->SetRotation(pose->rotation);
        }
        return parent ? parent->AddChild(std::move(copy)) : Scene::Active().Add(std::move(copy));
    }

private:
    std::unique_ptr<StageObject> CopyTree(const StageObject& original) {
        // Recorded before _copy is set, so that the destructor resets this object even if a later
        // step throws.
        _originals.push_back(&original);
        auto copy = std::make_unique<StageObject>(original.Name(), Make(*original._transform));
        original._copy = copy.get();
        copy->_active = original._active;
        copy->_layer = original._layer;
        copy->_tag = original._tag;
        copy->_transform->SetLocalPose(*original._transform);
        for (const auto& component : original._components) {
            // The constructor has already received the copy of the transform.
            if (component.get() != original._transform) copy->Add(Make(*component));
        }
        copy->_children.reserve(original._children.size());
        for (const auto& child : original._children) {
            copy->_children.push_back(CopyTree(*child));
            // The child was put into the list directly, so its link to the parent must be set
            // here.
            copy->_children.back()->SetParentPointers(copy.get());
        }
        return copy;
    }
    static std::unique_ptr<Component> Make(const Component& original) {
        // make is null for a component whose class information was never filled in, as in Unknown.
        if (!original._class->make) throw std::logic_error("This component can't be copied: " + Type::NameOf(original));
        std::unique_ptr<Component> copy = original._class->make();
        // The flags for created, live and started are not taken over, so the copy gets its own
        // OnCreate, OnEnable and OnStart.
        copy->_enabled = original._enabled;
        original._copy = copy.get();
        return copy;
    }
    void CopyFields(const Component& original) {
        // A reference to the pointer in the shared class information, so the lookup's result
        // serves later copies of the same class too.
        const Type*& type = original._class->description;
        if (!type) type = Type::Find(typeid(original));
        // Without a description, the fields keep the values that make gave them.
        if (type) type->CopyFields(original, *original._copy, *this);
    }

    std::vector<const StageObject*> _originals;
};

// Returns the component of the copy that was created from `original`. Copies have their components in the same order.
static Component& Counterpart(const Component& original, const StageObject& copy) {
    const auto& components = original.GetObject().Components();
    auto found = std::find_if(components.begin(), components.end(), [&](const auto& component) { return component.get() == &original; });
    return *copy.Components().at(found - components.begin());
}

// The temporary Copier is destroyed on return. All _copy pointers are thus null again before the
// clone enters the scene, where a hook could start another copy.
std::unique_ptr<StageObject> Copy(const StageObject& original) { return Copier().Copy(original); }

StageObject& Instantiate(const StageObject& original, StageObject* parent) { return Copier::AddToScene(Copy(original), parent); }

StageObject& Instantiate(const StageObject& original, const Vector3& position, const Quaternion& rotation, StageObject* parent) {
    return Copier::AddToScene(Copy(original), parent, Copier::Pose{position, rotation});
}

Component& InstantiateObjectOf(const Component& original, StageObject* parent) {
    std::unique_ptr<StageObject> copy = Copy(original.GetObject());
    // Must come before AddToScene, which takes the copy away and may run hooks that change the
    // list of components.
    Component& counterpart = Counterpart(original, *copy);
    Copier::AddToScene(std::move(copy), parent);
    return counterpart;
}

Component& InstantiateObjectOf(const Component& original, const Vector3& position, const Quaternion& rotation, StageObject* parent) {
    std::unique_ptr<StageObject> copy = Copy(original.GetObject());
    Component& counterpart = Counterpart(original, *copy);
    Copier::AddToScene(std::move(copy), parent, Copier::Pose{position, rotation});
    return counterpart;
}

DataSheet& Instantiate(const DataSheet& original) {
    // Looks up the dynamic type, so that a derived sheet is copied as its own class.
    const Type& type = Type::Get(typeid(original));
    std::unique_ptr<DataSheet> copy = type.New<DataSheet>();
    CopyContext sameReferences;
    type.CopyFields(original, *copy, sameReferences);
    // Adopted last, because this calls OnCreate and OnEnable, which should find the copied fields.
    return DataSheet::Adopt(std::move(copy), original.Name() + "(Clone)");
}

}  // namespace Engine
