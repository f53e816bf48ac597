#pragma once

#include "engine/audio/AudioMixer.h"

namespace Engine {

// Some values of a mixer, such as those by which all sounds dull while the game stands still.
class AudioMixerSnapshot : public DataSheet {
public:
    static void Describe(TypeBuilder<AudioMixerSnapshot>& type);

    // In real time. A newer transition of the same mixer takes an older one's place.
    void TransitionTo(float duration) const;

private:
    Ref<AudioMixer> _mixer;
    std::map<std::string, float> _parameters;
};

}  // namespace Engine
