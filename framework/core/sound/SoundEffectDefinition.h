#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/math/Vector.h"
#include "framework/core/definitions/SavedDefinition.h"

namespace Orvo::Audio {

// A version of a sound effect.
struct AudioClipVariation {
    static void Describe(Engine::TypeBuilder<AudioClipVariation>& type);
    bool IsValid() const { return clip != nullptr; }

    Engine::Ref<Engine::AudioClip> clip;
    float volume = 1;
    bool loop = false;
};

// A sound effect. Each time it is played, a random variation and pitch are chosen.
class SoundEffectDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<SoundEffectDefinition>& type);

    float Volume() const { return _volume; }
    const Engine::Vector2& Pitch() const { return _pitch; }
    Engine::AudioMixerGroup* MixerGroup() const { return _mixerGroup.Get(); }
    const std::vector<AudioClipVariation>& AudioClipVariations() const { return _audioClipVariations; }

    // Returns a random variation that has a clip, or null if there is none.
    const AudioClipVariation* PickVariation() const;
    float PickPitch() const;

private:
    Engine::Ref<Engine::AudioMixerGroup> _mixerGroup;
    float _volume = 1;
    Engine::Vector2 _pitch{1, 1};  // minimum and maximum of the random pitch; 1 is the pitch of the clip
    std::vector<AudioClipVariation> _audioClipVariations;
};

}  // namespace Orvo::Audio
