#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/math/Vector.h"
#include "framework/core/definitions/SavedDefinition.h"

namespace Orvo::Audio {

// One way in which an effect may sound.
struct AudioClipVariation {
    static void Describe(Engine::TypeBuilder<AudioClipVariation>& type);
    bool IsValid() const { return clip != nullptr; }

    Engine::Ref<Engine::AudioClip> clip;
    float volume = 1;
    bool loop = false;
};

// A sound of the game, a little different each time that it is played.
class SoundEffectDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<SoundEffectDefinition>& type);

    float Volume() const { return _volume; }
    const Engine::Vector2& Pitch() const { return _pitch; }
    Engine::AudioMixerGroup* MixerGroup() const { return _mixerGroup.Get(); }
    const std::vector<AudioClipVariation>& AudioClipVariations() const { return _audioClipVariations; }

    // Any of those that have a clip; none without one.
    const AudioClipVariation* PickVariation() const;
    float PickPitch() const;

private:
    Engine::Ref<Engine::AudioMixerGroup> _mixerGroup;
    float _volume = 1;
    Engine::Vector2 _pitch{1, 1};  // the lowest and the highest
    std::vector<AudioClipVariation> _audioClipVariations;
};

}  // namespace Orvo::Audio
