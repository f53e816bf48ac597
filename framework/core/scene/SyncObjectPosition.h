#pragma once

#include "engine/objects/StageObject.h"

namespace Orvo::Utils {

// Copies the position of another object in every frame.
class SyncObjectPosition : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SyncObjectPosition>& type);
    void SyncNow();

    Engine::Ref<Engine::Transform> TargetTransform;

protected:
    void OnLateFrame() override { SyncNow(); }
};

}  // namespace Orvo::Utils
