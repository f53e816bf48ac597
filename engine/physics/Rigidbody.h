#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"

namespace Engine {

// Moves its object in each fixed step. All colliders on the object and below it belong to the body. A contact is only reported if at least one of its
// colliders belongs to a body.
class Rigidbody : public Component {
public:
    static void Describe(TypeBuilder<Rigidbody>& type);

    Vector3 Velocity{0, 0, 0};         // units per second
    Vector3 AngularVelocity{0, 0, 0};  // the axis of the rotation; its length is the speed in radians per second
    float Mass = 1;
    bool IsKinematic = false;  // if true, AddImpulse has no effect

    Vector3 Position() const;
    void SetPosition(const Vector3& position);
    // Moves the object to a position in the next fixed step.
    void MovePosition(const Vector3& position) { _nextPosition = position; }
    // Changes the velocity by impulse / Mass.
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
    int _place = -1;
};

}  // namespace Engine
