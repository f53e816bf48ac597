#include "engine/physics/Rigidbody.h"

#include "engine/objects/StageObject.h"
#include "engine/physics/Contacts.h"
#include "engine/types/Type.h"

namespace Engine {

Vector3 Rigidbody::Position() const { return GetTransform().Position(); }
void Rigidbody::SetPosition(const Vector3& position) { GetTransform().SetPosition(position); }

void Rigidbody::OnEnable() { Contacts::Current().Add(*this); }
void Rigidbody::OnDisable() { Contacts::Current().Remove(*this); }

// Assigns the existing colliders below its object to this body.
void Rigidbody::OnCreate() {
    GetObject().ForEachInChildren<Collider>(true, [](const Collider& collider) { Contacts::Current().Changed(collider); });
}

// Transforms a direction to the space of the parent. Most parents are neither rotated nor scaled, which allows a shortcut.
static Vector3 ToParentSpace(const Transform* parent, const Vector3& offset) {
    if (!parent) return offset;
    glm::mat3 axes(parent->LocalToWorld());
    return axes == glm::mat3(1) ? offset : glm::inverse(axes) * offset;
}

void Rigidbody::Move(float seconds) {
    Transform& transform = GetTransform();
    if (_nextPosition) transform.SetPosition(*std::exchange(_nextPosition, std::nullopt));
    else if (Velocity != Vector3(0)) transform.SetLocalPosition(transform.LocalPosition() + ToParentSpace(transform.Parent(), Velocity * seconds));

    if (AngularVelocity == Vector3(0)) return;
    float speed = glm::length(AngularVelocity);
    transform.SetRotation(glm::angleAxis(speed * seconds, AngularVelocity / speed) * transform.Rotation());
}

void Rigidbody::Describe(TypeBuilder<Rigidbody>& type) { type.Fields<&Rigidbody::Mass, &Rigidbody::IsKinematic>(); }

}  // namespace Engine
