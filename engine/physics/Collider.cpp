#include "engine/physics/Collider.h"

#include "engine/objects/StageObject.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/Rigidbody.h"
#include "engine/types/Type.h"

namespace Engine {

Shape Collider::GetShape() const {
    const Matrix4& toWorld = GetTransform().LocalToWorld();
    Vector3 scale(glm::length(Vector3(toWorld[0])), glm::length(Vector3(toWorld[1])), glm::length(Vector3(toWorld[2])));
    Shape shape = LocalShape();
    shape.centre = Vector3(toWorld * Vector4(shape.centre, 1));
    shape.rotation = GetTransform().Rotation();
    shape.half *= scale;
    shape.radius *= std::max({scale.x, scale.y, scale.z});
    return shape;
}

void Collider::OnEnable() {
    _isMet = false;
    Contacts::Current().Add(*this);
}

void Collider::OnDisable() { Contacts::Current().Remove(*this); }

void Collider::Meet() {
    _isMet = true;
    _body = GetObject().GetComponentInParent<Rigidbody>(true);
    _listeners.clear();
    for (IContactListener* listener : GetObject().GetComponents<IContactListener>()) _listeners.emplace_back(listener);
    if (_body && &_body->GetObject() != &GetObject()) {
        for (IContactListener* listener : _body->GetObject().GetComponents<IContactListener>()) _listeners.emplace_back(listener);
    }
    _listens = !_listeners.empty();
}

void Collider::Describe(TypeBuilder<Collider>& type) { type.Field("isTrigger", &Collider::_isTrigger); }

void SphereCollider::Describe(TypeBuilder<SphereCollider>& type) {
    type.Base<Collider>();
    type.Field("radius", &SphereCollider::Radius);
    type.Field("center", &SphereCollider::Center);
}
void CapsuleCollider::Describe(TypeBuilder<CapsuleCollider>& type) {
    type.Base<Collider>();
    type.Field("radius", &CapsuleCollider::Radius);
    type.Field("height", &CapsuleCollider::Height);
    type.Field("center", &CapsuleCollider::Center);
}
void BoxCollider::Describe(TypeBuilder<BoxCollider>& type) {
    type.Base<Collider>();
    type.Field("size", &BoxCollider::Size);
    type.Field("center", &BoxCollider::Center);
}
static const Described<SphereCollider> sphere;
static const Described<CapsuleCollider> capsule;
static const Described<BoxCollider> box;

}  // namespace Engine
