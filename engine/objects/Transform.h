#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"

namespace Engine {

// The position, rotation and scale of an object, relative to its parent. Each object has exactly one.
class Transform : public Component {
public:
    virtual Vector3 LocalPosition() const { return _position; }
    const Quaternion& LocalRotation() const { return _rotation; }
    const Vector3& LocalScale() const { return _scale; }
    virtual void SetLocalPosition(const Vector3& position);
    void SetLocalRotation(const Quaternion& rotation);
    Vector3 LocalAngles() const;  // the rotation in degrees, as FromEuler expects it
    void SetLocalAngles(const Vector3& degrees);
    void SetLocalScale(const Vector3& scale);

    Matrix4 LocalToParent() const;
    // Returns the matrix that transforms positions from the object's space to the world. It is cached until the object or one of its ancestors moves.
    const Matrix4& LocalToWorld() const {
        if (!_world.isKnown) FindWorldPose();
        return _world.matrix;
    }
    Vector3 Position() const { return _world.isKnown ? Vector3(_world.matrix[3]) : FindPosition(); }
    const Quaternion& Rotation() const {
        LocalToWorld();
        return _world.rotation;
    }
    Vector3 LossyScale() const;  // the scale in the world; only exact if the parents don't skew the object
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);
    void SetWorldPose(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
    void SetLocalPose(const Transform& other);

    Vector3 TransformPoint(const Vector3& local) const;
    Vector3 InverseTransformPoint(const Vector3& world) const;
    Vector3 TransformDirection(const Vector3& local) const { return Rotation() * local; }
    Vector3 Right() const { return TransformDirection({1, 0, 0}); }
    Vector3 Up() const { return TransformDirection({0, 1, 0}); }
    Vector3 Forward() const { return TransformDirection({0, 0, 1}); }

    Transform* Parent() const { return _parent; }

    // Returns a number that changes whenever the world pose may have changed.
    std::uint64_t ChangeCount() const {
        LocalToWorld();
        return _world.calculatedAt;
    }
    std::uint64_t OwnChangeCount() const { return _changed; }  // changes only if the object itself is moved, and not if one of its ancestors is moved

protected:
    void Changed();
    virtual void OnOrderChanged() {}  // called when its position among its siblings has changed

private:
    friend class World;
    friend class StageObject;
    void FindWorldPose() const;
    Vector3 FindPosition() const;
    // Invalidates the cached world pose of this transform and all transforms below it. If a pose is invalid, those below it are invalid too.
    void ForgetWorldPose();

    struct WorldPose {
        bool isKnown = false;
        bool isKnownBelow = false;       // if false, no descendant has a valid pose either
        bool isUpright = false;          // true if neither the object nor any ancestor is rotated or scaled, which allows faster calculations
        std::uint64_t calculatedAt = 0;  // the value of a global counter when the pose was calculated
        Quaternion rotation;
        Matrix4 matrix;
    };

    Transform* _parent = nullptr;
    Vector3 _position{0, 0, 0};
    Quaternion _rotation{1, 0, 0, 0};
    Vector3 _scale{1, 1, 1};
    std::uint64_t _changed = 0;  // the value of a global counter at the last change
    mutable WorldPose _world;
};

}  // namespace Engine
