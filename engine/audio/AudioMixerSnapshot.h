#pragma once

#include "engine/audio/AudioMixer.h"

namespace Engine {

// Sets several values of a mixer together, for example to dampen all sounds while the game is paused.
class AudioMixerSnapshot : public DataSheet {
public:
    static void Describe(TypeBuilder<AudioMixerSnapshot>& type);

    // Changes the values over `duration` seconds of real time. Replaces a running transition of the same mixer.
    void TransitionTo(float duration) const;

private:
    Ref<AudioMixer> _mixer;
    std::map<std::string, float> _parameters;
};

}  // namespace Engine
