#pragma once

#include "engine/math/Vector.h"
#include "engine/objects/Component.h"
#include "engine/types/TypeFwd.h"

namespace Entities::Level {

// Keeps some axes of the position and rotation fixed.
class TransformConstraints : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TransformConstraints>& type);

protected:
    void OnLateFrame() override;

private:
    Engine::Vector3 _frozenPosition{0, 0, 0};  // relative to its parent
    bool _freezePosX = false, _freezePosY = false, _freezePosZ = false;
    Engine::Vector3 _frozenRotation{0, 0, 0};  // degrees, in world space
    bool _freezeRotX = false, _freezeRotY = false, _freezeRotZ = false;
};

}  // namespace Entities::Level
