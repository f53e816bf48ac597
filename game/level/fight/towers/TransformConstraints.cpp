/*
 * Overwrites chosen axes of an object's position and rotation with stored values in each late
 * frame, and leaves the other axes as they are. By default no axis is frozen.
 */
#include "engine/Fwd.h"
#include "engine/math/Angles.h"
#include "engine/math/Vector.h"
#include "engine/objects/Component.h"
#include "engine/objects/Transform.h"
#include "engine/types/Type.h"

namespace Entities::Level {

// Keeps some axes of the position and rotation fixed.
class TransformConstraints : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TransformConstraints>& type);

protected:
    void OnLateFrame() override;

private:
    Engine::Vector3 _frozenPosition{0, 0, 0};  // position relative to the parent
    bool _freezePosX = false, _freezePosY = false, _freezePosZ = false;
    Engine::Vector3 _frozenRotation{0, 0, 0};  // degrees, in world space
    bool _freezeRotX = false, _freezeRotY = false, _freezeRotZ = false;
};

void TransformConstraints::OnLateFrame() {
    Engine::Transform& transform = GetTransform();
    // Skips the write if no axis is frozen. With only Y frozen at 2, a local position of (5, 7, 1)
    // becomes (5, 2, 1).
    if (_freezePosX || _freezePosY || _freezePosZ) {
        Engine::Vector3 position = transform.LocalPosition();
        transform.SetLocalPosition({_freezePosX ? _frozenPosition.x : position.x, _freezePosY ? _frozenPosition.y : position.y,
                                    _freezePosZ ? _frozenPosition.z : position.z});
    }
    if (_freezeRotX || _freezeRotY || _freezeRotZ) {
        // Single axes can only be replaced in Euler angles, so the rotation is converted and back.
        // Unlike the position, this is the world rotation, so a turning parent doesn't turn a
        // fully frozen object.
        Engine::Vector3 angles = Engine::ToEuler(transform.Rotation());
        transform.SetRotation(Engine::FromEuler(
            {_freezeRotX ? _frozenRotation.x : angles.x, _freezeRotY ? _frozenRotation.y : angles.y, _freezeRotZ ? _frozenRotation.z : angles.z}));
    }
}

void TransformConstraints::Describe(Engine::TypeBuilder<TransformConstraints>& type) {
    using Self = TransformConstraints;
    type.Fields<&Self::_frozenPosition, &Self::_freezePosX, &Self::_freezePosY, &Self::_freezePosZ, &Self::_frozenRotation, &Self::_freezeRotX,
                &Self::_freezeRotY, &Self::_freezeRotZ>();
}

}  // namespace Entities::Level
