#include "engine/audio/AudioMixerSnapshot.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"

namespace Engine {

void AudioMixerSnapshot::TransitionTo(float duration) const {
    if (!_mixer) return;
    Tweens::KillTarget(_mixer.Get());
    for (const auto& [name, value] : _parameters) {
        if (duration <= 0) {
            _mixer->SetFloat(name, value);
            continue;
        }
        auto get = [mixer = _mixer, name] { return mixer ? mixer->GetFloat(name).value_or(0) : 0; };
        auto set = [mixer = _mixer, name](const float& now) {
            if (mixer) mixer->SetFloat(name, now);
        };
        Animate<float>(get, set, value, duration).SetTarget(_mixer.Get()).SetUnscaled();
    }
}

void AudioMixerSnapshot::Describe(TypeBuilder<AudioMixerSnapshot>& type) {
    type.Fields<&AudioMixerSnapshot::_mixer, &AudioMixerSnapshot::_parameters>();
}

}  // namespace Engine
