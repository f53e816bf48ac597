// Shakes the camera at a given time of an animation:
//
//     {"$type": "CameraShakeSegment", "shakePreset": {"shakeAmount": [0, 0.3], "numberOfShakes": 2}}
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/tweens/TweenSequence.h"
#include "framework/core/scene/CameraService.h"

namespace Orvo::Tweening {

// Sends the shake as a global event, so the animation needs no reference to a camera.
class CameraShakeSegment : public ACallbackTweenSegment {
public:
    static void Describe(Engine::TypeBuilder<CameraShakeSegment>& type) {
        type.Base<ATweenSegment>();
        type.Field<&CameraShakeSegment::_shakePreset>();
    }

private:
    // The action points to this segment, which therefore has to live as long as a sequence can
    // call it. The preset is read when the callback fires, not when the sequence is built.
    Engine::Action<> GetCallbackAction() const override { return {this, &CameraShakeSegment::Shake}; }
    void Shake() const { Core::AGame::GlobalEventAggregator().Trigger(Entities::Utils::CameraShakePresetEvent{.ShakePreset = _shakePreset}); }

    Entities::Utils::CameraShakePreset _shakePreset;
};

}  // namespace Orvo::Tweening
