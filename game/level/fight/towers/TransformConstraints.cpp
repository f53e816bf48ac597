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
    using Self = TransformConstraints;
    type.Fields<&Self::_frozenPosition, &Self::_freezePosX, &Self::_freezePosY, &Self::_freezePosZ, &Self::_frozenRotation, &Self::_freezeRotX,
                &Self::_freezeRotY, &Self::_freezeRotZ>();
}
static const Engine::Described<TransformConstraints> described;

}  // namespace Entities::Level
