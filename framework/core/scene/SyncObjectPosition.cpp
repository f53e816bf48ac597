/*
 * Moves its object to the target's position in the late step of each frame, or when SyncNow is
 * called; without a target the object stays where it is.
 */
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"

namespace Orvo::Utils {

// Copies the position of another object in every frame.
class SyncObjectPosition : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SyncObjectPosition>& type) { type.Field("target", &SyncObjectPosition::TargetTransform).Needed(); }
    void SyncNow() {
        if (!TargetTransform) return;
        Engine::Vector3 position = TargetTransform->Position();
        // Skips the write if the position is already equal.
        if (GetTransform().Position() != position) GetTransform().SetPosition(position);
    }

    Engine::Ref<Engine::Transform> TargetTransform;

protected:
    void OnLateFrame() override { SyncNow(); }
};

}  // namespace Orvo::Utils
