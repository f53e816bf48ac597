#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"

namespace Engine {

// Lets an object move by itself, once per step and as it is told. Colliders on it and below it belong to it, and contacts
// are told only where there is one.
class Rigidbody : public Component {
public:
    static void Describe(TypeBuilder<Rigidbody>& type);

    Vector3 Velocity{0, 0, 0};         // units per second
    Vector3 AngularVelocity{0, 0, 0};  // radians per second, about its length
    float Mass = 1;
    bool IsKinematic = false;  // pushes don't reach it

    Vector3 Position() const;
    void SetPosition(const Vector3& position);
    // With the next step.
    void MovePosition(const Vector3& position) { _nextPosition = position; }
    void MoveRotation(const Quaternion& rotation) { _nextRotation = rotation; }
    // The heavier, the less it changes the velocity.
    void AddImpulse(const Vector3& impulse) {
        if (!IsKinematic) Velocity += impulse / Mass;
    }

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Contacts;
    void Move(float seconds);

    std::optional<Vector3> _nextPosition;
    std::optional<Quaternion> _nextRotation;
    int _place = -1;
};

}  // namespace Engine
