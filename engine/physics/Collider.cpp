/*
 * Turns a collider's local shape into a world shape, and tells Contacts when the collider appears,
 * disappears or changes. Derived classes supply LocalShape, to which GetShape applies the pose of
 * the object. The body and the listeners are cached by FindBodyAndListeners, which replaces both
 * together.
 */
#include "engine/physics/Collider.h"

#include "engine/objects/StageObject.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/Rigidbody.h"
#include "engine/types/Type.h"

namespace Engine {

ColliderShape Collider::GetShape() const {
    const Matrix4& toWorld = GetTransform().LocalToWorld();
    // The lengths of the matrix columns are the scale on each axis, without a sign.
    Vector3 scale(glm::length(Vector3(toWorld[0])), glm::length(Vector3(toWorld[1])), glm::length(Vector3(toWorld[2])));
    ColliderShape shape = LocalShape();
    shape.centre = Vector3(toWorld * Vector4(shape.centre, 1));
    shape.rotation = GetTransform().Rotation();
    shape.half *= scale;
    // A round shape can't be stretched, so the largest scale counts: a radius of 0.5 with scale
    // (1, 2, 3) becomes 1.5.
    shape.radius *= std::max({scale.x, scale.y, scale.z});
    return shape;
}

void Collider::OnEnable() { Contacts::Current().Add(*this); }
void Collider::OnDisable() { Contacts::Current().Remove(*this); }
void Collider::Changed() const { Contacts::Current().Changed(*this); }

// Searches the parents while no body is cached.
Rigidbody* Collider::AttachedBody() const { return _body ? _body.Get() : GetObject().GetComponentInParent<Rigidbody>(true); }

void Collider::FindBodyAndListeners() {
    _body = GetObject().GetComponentInParent<Rigidbody>(true);
    _listeners.clear();
    GatherListeners(GetObject());
    // If the body is on the same object, its listeners are already in the list and would be
    // notified twice.
    if (_body && &_body->GetObject() != &GetObject()) GatherListeners(_body->GetObject());
}

void Collider::GatherListeners(const StageObject& object) {
    for (const auto& component : object.Components()) {
        if (auto* listener = As<IContactListener>(component.get())) _listeners.emplace_back(listener);
    }
}

void Collider::Describe(TypeBuilder<Collider>& type) { type.Field<&Collider::_isTrigger>(); }

void SphereCollider::Describe(TypeBuilder<SphereCollider>& type) {
    type.Base<Collider>();
    type.Fields<&SphereCollider::_radius, &SphereCollider::_center>();
}
void CapsuleCollider::Describe(TypeBuilder<CapsuleCollider>& type) {
    type.Base<Collider>();
    type.Fields<&CapsuleCollider::_radius, &CapsuleCollider::_height, &CapsuleCollider::_center>();
}
void BoxCollider::Describe(TypeBuilder<BoxCollider>& type) {
    type.Base<Collider>();
    type.Fields<&BoxCollider::_size, &BoxCollider::_center>();
}

}  // namespace Engine
