#pragma once

#include "engine/math/AnimationCurve.h"
#include "framework/core/sound/SoundEffectPlayer.h"

namespace Orvo::Audio {

enum class TriggerEvents { OnAwake = 0, OnStart = 1, OnEnable = 2, OnDisable = 3, OnDestroy = 4, Manual = 5, OnButtonClick = 6 };

struct SoundEffectTriggerEvent {
    static void Describe(Engine::TypeBuilder<SoundEffectTriggerEvent>& type);

    TriggerEvents triggerEvent = TriggerEvents::OnAwake;
    Engine::Ref<SoundEffectDefinition> soundEffect;
};

// Plays sounds when its object is created, enabled, disabled, destroyed or clicked. Looping sounds stop when it is disabled. Their volume
// can depend on the distance to the listener.
class SoundEffectTrigger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SoundEffectTrigger>& type);

    // Plays the sound with this index, regardless of its event. If it loops, it isn't stopped automatically.
    void PlaySoundManual(int index);
    void SetAttenuationListener(Engine::Transform* listener) { _attenuationListener = listener; }

protected:
    void OnCreate() override;
    void OnStart() override { PlayFor(TriggerEvents::OnStart); }
    void OnEnable() override { PlayFor(TriggerEvents::OnEnable); }
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    struct LoopingSound {
        SoundHandle id;
        float initialVolume;
    };

    void PlayFor(TriggerEvents event);
    void OnClicked() { PlayFor(TriggerEvents::OnButtonClick); }
    void StopLoopingSounds();
    std::optional<float> DistanceToListener() const;

    std::vector<SoundEffectTriggerEvent> _soundEffects;
    bool _useAttenuation = false;
    Engine::Ref<Engine::Transform> _attenuationSource;    // the position of the sound; if null, this object is used
    Engine::Ref<Engine::Transform> _attenuationListener;  // the position of the listener; if null, the camera is used
    float _maxDistance = 10;
    float _minDistance = 1;
    Engine::AnimationCurve _attenuationCurve = Engine::AnimationCurve::Linear(0, 1, 1, 0);

    std::vector<LoopingSound> _loopingSounds;
};

}  // namespace Orvo::Audio
