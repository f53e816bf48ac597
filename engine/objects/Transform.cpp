/*
 * Stores an object's pose relative to its parent and derives the world pose on demand. Local
 * setters store a value and call Changed, which drops the cached poses from this object downwards.
 * The next reader of LocalToWorld fills them in again, ancestors first. World setters convert
 * their argument to the parent's space and then use the local setters.
 */
#include "engine/objects/Transform.h"

#include "engine/math/Angles.h"
#include "engine/objects/StageObject.h"

namespace Engine {

namespace {

// Shared by all transforms and raised by changes and by pose calculations alike.
std::uint64_t changeCounter = 0;

Vector4 TransformedBy(const Matrix4& from, const Vector3& position) {
    return from[0] * position.x + from[1] * position.y + from[2] * position.z + from[3];
}

}  // namespace

void Transform::Changed() {
    _changed = ++changeCounter;
    ForgetWorldPose();
}

void Transform::ForgetWorldPose() {
    if (!_world.isKnown) return;
    _world.isKnown = false;
    // A child sets this flag on its parent when it calculates its own pose. Moving an object whose
    // children weren't read since the last change therefore doesn't visit them.
    if (!std::exchange(_world.isKnownBelow, false)) return;
    for (const auto& child : GetObject().Children()) child->GetTransform().ForgetWorldPose();
}

void Transform::FindWorldPose() const {
    static const WorldPose origin{.isUpright = true, .rotation = Quaternion(1, 0, 0, 0), .matrix = Matrix4(1)};
    const Transform* parent = Parent();
    if (parent) {
        parent->LocalToWorld();
        // Without this, ForgetWorldPose of the parent would skip this child, which would keep an
        // outdated pose.
        parent->_world.isKnownBelow = true;
    }
    const WorldPose& parentPose = parent ? parent->_world : origin;
    const bool isUpright = _scale == Vector3(1) && _rotation == Quaternion(1, 0, 0, 0);
    if (isUpright) {
        // Shortcut for the most common case: the object has only a position of its own.
        _world.matrix = parentPose.matrix;
        // The axes are the parent's, so only the translation differs. Under a parent at (10, 0, 0)
        // with scale 2, a local position of (1, 0, 0) becomes 1 * 2 + 10 = 12 on x.
        _world.matrix[3] = TransformedBy(parentPose.matrix, LocalPosition());
        _world.rotation = parentPose.rotation;
    } else {
        _world.matrix = parent ? parentPose.matrix * LocalToParent() : LocalToParent();
        _world.rotation = parent ? parentPose.rotation * _rotation : _rotation;
    }
    _world.calculatedAt = ++changeCounter;
    _world.isUpright = isUpright && parentPose.isUpright;
    _world.isKnown = true;
}

// Calculates only the position. For objects that move all the time this is faster than storing the whole pose, and often nothing else is needed.
Vector3 Transform::FindPosition() const {
    const Transform* parent = Parent();
    if (!parent) return LocalPosition();
    const Matrix4& parentPose = parent->LocalToWorld();
    return parent->_world.isUpright ? LocalPosition() + Vector3(parentPose[3]) : Vector3(TransformedBy(parentPose, LocalPosition()));
}

void Transform::SetLocalPosition(const Vector3& position) {
    _position = position;
    Changed();
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
    _rotation = rotation;
    Changed();
}

Vector3 Transform::LocalAngles() const { return ToEuler(_rotation); }
void Transform::SetLocalAngles(const Vector3& degrees) { SetLocalRotation(FromEuler(degrees)); }

void Transform::SetLocalScale(const Vector3& scale) {
    _scale = scale;
    Changed();
}

Matrix4 Transform::LocalToParent() const {
    // Scaling the columns of the rotation matrix applies the scale before the rotation, along the
    // object's own axes.
    Matrix4 matrix = glm::mat4_cast(_rotation);
    matrix[0] *= _scale.x;
    matrix[1] *= _scale.y;
    matrix[2] *= _scale.z;
    matrix[3] = Vector4(LocalPosition(), 1);
    return matrix;
}

Vector3 Transform::LossyScale() const {
    // Undoing the world rotation leaves the scale on the diagonal.
    Matrix4 unturned = glm::mat4_cast(glm::inverse(Rotation())) * LocalToWorld();
    return {unturned[0][0], unturned[1][1], unturned[2][2]};
}

void Transform::SetPosition(const Vector3& position) {
    const Transform* parent = Parent();
    SetLocalPosition(parent ? parent->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
    const Transform* parent = Parent();
    // If the parent is turned by 90 degrees about an axis and 120 are wanted about the same axis,
    // 30 are stored.
    SetLocalRotation(parent ? glm::inverse(parent->Rotation()) * rotation : rotation);
}

void Transform::SetWorldPose(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    const Transform* parent = Parent();
    SetLocalScale(parent ? scale / parent->LossyScale() : scale);
    SetRotation(rotation);
    SetPosition(position);
}

void Transform::SetLocalPose(const Transform& other) {
    // Writes the fields directly, so that three new values cause a single invalidation.
    _position = other._position;
    _rotation = other._rotation;
    _scale = other._scale;
    Changed();
}

Vector3 Transform::TransformPoint(const Vector3& local) const { return Vector3(LocalToWorld() * Vector4(local, 1)); }

Vector3 Transform::InverseTransformPoint(const Vector3& world) const {
    const Matrix4& toWorld = LocalToWorld();
    if (_world.isUpright) return world - Vector3(toWorld[3]);
    // Needs a scale other than zero on each axis, because the matrix has no inverse otherwise.
    return glm::inverse(glm::mat3(toWorld)) * (world - Vector3(toWorld[3]));
}

}  // namespace Engine
