#include "game/level/fight/towers/TransformConstraints.h"

#include "engine/math/Angles.h"
#include "engine/objects/Transform.h"
#include "engine/types/Type.h"

namespace Entities::Level {

void TransformConstraints::OnLateFrame() {
    Engine::Transform& own = GetTransform();
    if (_freezePosX || _freezePosY || _freezePosZ) {
        Engine::Vector3 place = own.LocalPosition();
        own.SetLocalPosition({_freezePosX ? _frozenPosition.x : place.x, _freezePosY ? _frozenPosition.y : place.y,
                              _freezePosZ ? _frozenPosition.z : place.z});
    }
    if (_freezeRotX || _freezeRotY || _freezeRotZ) {
        Engine::Vector3 turn = Engine::ToEuler(own.Rotation());
        own.SetRotation(Engine::FromEuler({_freezeRotX ? _frozenRotation.x : turn.x, _freezeRotY ? _frozenRotation.y : turn.y,
                                           _freezeRotZ ? _frozenRotation.z : turn.z}));
    }
}

void TransformConstraints::Describe(Engine::TypeBuilder<TransformConstraints>& type) {
    type.Field("frozenPosition", &TransformConstraints::_frozenPosition);
    type.Field("freezePosX", &TransformConstraints::_freezePosX);
    type.Field("freezePosY", &TransformConstraints::_freezePosY);
    type.Field("freezePosZ", &TransformConstraints::_freezePosZ);
    type.Field("frozenRotation", &TransformConstraints::_frozenRotation);
    type.Field("freezeRotX", &TransformConstraints::_freezeRotX);
    type.Field("freezeRotY", &TransformConstraints::_freezeRotY);
    type.Field("freezeRotZ", &TransformConstraints::_freezeRotZ);
}
static const Engine::Described<TransformConstraints> described;

}  // namespace Entities::Level
