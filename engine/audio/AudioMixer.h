#pragma once

#include <map>

#include "engine/objects/DataSheet.h"

namespace Engine {

// Values by name that whole groups of sounds follow, such as the volume of the music.
class AudioMixer : public DataSheet {
public:
    static void Describe(TypeBuilder<AudioMixer>& type);

    // Return nullopt or false if the mixer has no parameter with this name.
    std::optional<float> GetFloat(std::string_view name) const;
    bool SetFloat(std::string_view name, float value);

private:
    std::map<std::string, float, std::less<>> _parameters;
};

// Sounds that are made louder and duller together.
class AudioMixerGroup : public DataSheet {
public:
    static void Describe(TypeBuilder<AudioMixerGroup>& type);

    float Volume() const;      // from 0 to 1
    float Brightness() const;  // how much of the high tones is left, from 0 to 1

private:
    Ref<AudioMixerGroup> _parent;  // what holds for its sounds holds for these as well
    Ref<AudioMixer> _mixer;
    std::string _volume;   // the name of a value in decibels
    std::string _lowPass;  // and of one in hertz, above which tones fade
};

}  // namespace Engine
