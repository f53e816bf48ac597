/*
 * Clones trees of objects and single data sheets. For a tree, Copier builds a detached copy and
 * fills in its fields, then Stand renames it, poses it if asked, and hands it to the parent or to
 * the active scene. Callers get a reference, because the parent or scene takes ownership.
 */
#include "engine/Instantiate.h"

#include "engine/Scene.h"
#include "engine/Type.h"

namespace Engine {

// Copies a whole tree: first all objects and components, then their fields, so that references among them can follow.
// Meanwhile each original knows its copy.
class Copier final : public CopyContext {
public:
    // The links to the copies are kept in the originals themselves. They are cleared here even if
    // copying throws, or a later copy would redirect its references to objects of this one.
    ~Copier() override {
        for (const Object* original : _originals) original->_copy = nullptr;
    }

    std::unique_ptr<StageObject> Copy(const StageObject& original) {
        std::unique_ptr<StageObject> copy = CopyTree(original);
        for (const Object* from : _originals) CopyFields(*from, *from->_copy);
        return copy;
    }

    // A reference to something inside the tree moves to its copy, and one to anything outside
    // stays. A field that points to a child of the copied object thus gets the copied child, while
    // a shared asset remains shared. The original must not be null.
    Object* Remap(Object* original) override { return original->_copy ? original->_copy : original; }

private:
    std::unique_ptr<StageObject> CopyTree(const StageObject& original) {
        auto copy = std::make_unique<StageObject>(original.Name());
        copy->_active = original._active;
        copy->_layer = original._layer;
        Remember(original, *copy);
        for (const auto& component : original._components) CopyComponent(*component, *copy);
        for (const auto& child : original._children) {
            std::unique_ptr<StageObject> childCopy = CopyTree(*child);
            childCopy->_parent = copy.get();
            copy->_children.push_back(std::move(childCopy));
        }
        return copy;
    }
    void CopyComponent(const Component& original, StageObject& owner) {
        // A new StageObject already has its transform, so a plain one only passes on its pose. The
        // exact type is compared, because a class derived from Transform has to be made and added
        // below.
        if (typeid(original) == typeid(Transform)) {
            owner._transform->SetLocalPose(*original._object->_transform);
            return Remember(original, *owner._transform);
        }
        if (!original._class->make) throw std::logic_error("This component can't be copied: " + Type::NameOf(original));
        Component& copy = owner.Add(original._class->make());
        // Set directly, because SetEnabled would refresh the component in the World while its tree
        // is still detached.
        copy._enabled = original._enabled;
        if (auto* transform = As<Transform>(&copy)) transform->SetLocalPose(*original._object->_transform);
        Remember(original, copy);
    }
    void Remember(const Object& original, Object& copy) {
        original._copy = &copy;
        _originals.push_back(&original);
    }
    void CopyFields(const Object& from, Object& to) {
        // A class without a registered type is skipped, so its copy keeps the values from its
        // construction.
        if (const Type* type = Type::Find(typeid(from))) type->CopyFields(from, to, *this);
    }

    std::vector<const Object*> _originals;
};

namespace {

StageObject& Stand(std::unique_ptr<StageObject> copy, StageObject* parent) {
    copy->SetName(copy->Name() + "(Clone)");
    return parent ? parent->AddChild(std::move(copy)) : Scene::Active().Add(std::move(copy));
}

// Position and rotation are in world space and are converted to the parent's space, since the
// transform stores local values. Under an unrotated, unscaled parent at (10, 0, 0), position (12,
// 0, 0) becomes local (2, 0, 0). This happens before the copy is attached, so that it enters the
// scene in its final pose.
StageObject& Stand(std::unique_ptr<StageObject> copy, const Vector3& position, const Quaternion& rotation, StageObject* parent) {
    const Transform* space = parent ? &parent->GetTransform() : nullptr;
    copy->GetTransform().SetLocalPosition(space ? space->InverseTransformPoint(position) : position);
    copy->GetTransform().SetLocalRotation(space ? glm::inverse(space->Rotation()) * rotation : rotation);
    return Stand(std::move(copy), parent);
}

// Copies have their components in the same order.
Component& Counterpart(const Component& original, const StageObject& copy) {
    const auto& components = original.GetObject().Components();
    auto place = std::find_if(components.begin(), components.end(), [&](const auto& one) { return one.get() == &original; });
    return *copy.Components().at(place - components.begin());
}

}  // namespace

std::unique_ptr<StageObject> Copy(const StageObject& original) { return Copier().Copy(original); }

StageObject& Instantiate(const StageObject& original, StageObject* parent) { return Stand(Copy(original), parent); }

StageObject& Instantiate(const StageObject& original, const Vector3& position, const Quaternion& rotation, StageObject* parent) {
    return Stand(Copy(original), position, rotation, parent);
}

Component& InstantiateObjectOf(const Component& original, StageObject* parent) {
    std::unique_ptr<StageObject> copy = Copy(original.GetObject());
    // Looked up before Stand, while the copy's components still match the original's by place. The
    // reference stays valid afterwards, because only the ownership of the object moves, not the
    // object.
    Component& counterpart = Counterpart(original, *copy);
    Stand(std::move(copy), parent);
    return counterpart;
}

Component& InstantiateObjectOf(const Component& original, const Vector3& position, const Quaternion& rotation, StageObject* parent) {
    std::unique_ptr<StageObject> copy = Copy(original.GetObject());
    Component& counterpart = Counterpart(original, *copy);
    Stand(std::move(copy), position, rotation, parent);
    return counterpart;
}

DataSheet& Instantiate(const DataSheet& original) {
    const Type& type = Type::Get(typeid(original));
    std::unique_ptr<DataSheet> copy = type.New<DataSheet>();
    // A plain context instead of a Copier: only the sheet itself is copied, so there are no other
    // copies to which its references could be redirected.
    CopyContext sameReferences;
    type.CopyFields(original, *copy, sameReferences);
    return DataSheet::Adopt(std::move(copy), original.Name() + "(Clone)");
}

}  // namespace Engine
