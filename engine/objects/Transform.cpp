#include "engine/objects/Transform.h"

#include "engine/objects/StageObject.h"

namespace Engine {

void Transform::Changed() {
    static std::uint64_t changes = 0;
    _changed = ++changes;
}

void Transform::SetLocalPosition(const Vector3& position) {
    _position = position;
    Changed();
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
    _rotation = rotation;
    Changed();
}

void Transform::SetLocalScale(const Vector3& scale) {
    _scale = scale;
    Changed();
}

Transform* Transform::Parent() const {
    StageObject* parent = GetObject().Parent();
    return parent ? &parent->GetTransform() : nullptr;
}

Matrix4 Transform::LocalToParent() const {
    Matrix4 matrix = glm::mat4_cast(_rotation);
    matrix[0] *= _scale.x;
    matrix[1] *= _scale.y;
    matrix[2] *= _scale.z;
    matrix[3] = Vector4(LocalPosition(), 1);
    return matrix;
}

Matrix4 Transform::LocalToWorld() const {
    Matrix4 matrix = LocalToParent();
    for (const Transform* above = Parent(); above; above = above->Parent()) matrix = above->LocalToParent() * matrix;
    return matrix;
}

Vector3 Transform::Position() const { return Vector3(LocalToWorld()[3]); }

Quaternion Transform::Rotation() const {
    Quaternion rotation = _rotation;
    for (const Transform* above = Parent(); above; above = above->Parent()) rotation = above->_rotation * rotation;
    return rotation;
}

Vector3 Transform::LossyScale() const {
    Matrix4 unturned = glm::mat4_cast(glm::inverse(Rotation())) * LocalToWorld();
    return {unturned[0][0], unturned[1][1], unturned[2][2]};
}

void Transform::SetPosition(const Vector3& position) {
    const Transform* parent = Parent();
    SetLocalPosition(parent ? parent->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
    const Transform* parent = Parent();
    SetLocalRotation(parent ? glm::inverse(parent->Rotation()) * rotation : rotation);
}

void Transform::SetWorldPose(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    const Transform* parent = Parent();
    SetLocalScale(parent ? scale / parent->LossyScale() : scale);
    SetRotation(rotation);
    SetPosition(position);
}

void Transform::SetLocalPose(const Transform& other) {
    _position = other._position;
    _rotation = other._rotation;
    _scale = other._scale;
    Changed();
}

Vector3 Transform::TransformPoint(const Vector3& local) const { return Vector3(LocalToWorld() * Vector4(local, 1)); }

Vector3 Transform::InverseTransformPoint(const Vector3& world) const {
    return Vector3(glm::inverse(LocalToWorld()) * Vector4(world, 1));
}

std::uint64_t Transform::ChangeCount() const {
    std::uint64_t latest = _changed;
    for (const Transform* above = Parent(); above; above = above->Parent()) latest = std::max(latest, above->_changed);
    return latest;
}

}  // namespace Engine
