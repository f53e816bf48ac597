#include "framework/core/scene/SyncObjectPosition.h"

#include "engine/types/Type.h"

namespace Orvo::Utils {

void SyncObjectPosition::Describe(Engine::TypeBuilder<SyncObjectPosition>& type) {
    type.Field("target", &SyncObjectPosition::TargetTransform).Needed();
}

void SyncObjectPosition::SyncNow() {
    if (!TargetTransform) return;
    Engine::Vector3 position = TargetTransform->Position();
    if (GetTransform().Position() != position) GetTransform().SetPosition(position);
}

}  // namespace Orvo::Utils
