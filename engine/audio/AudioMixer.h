#pragma once

#include <map>

#include "engine/objects/DataSheet.h"

namespace Engine {

// Named values that control groups of sounds, such as the volume of the music.
class AudioMixer : public DataSheet {
public:
    static void Describe(TypeBuilder<AudioMixer>& type);

    // Read and change a value. If the mixer has no value with this name, GetFloat returns nullopt and SetFloat returns false.
    std::optional<float> GetFloat(std::string_view name) const;
    bool SetFloat(std::string_view name, float value);

private:
    std::map<std::string, float, std::less<>> _parameters;
};

// A group of sounds with a common volume and low-pass filter.
class AudioMixerGroup : public DataSheet {
public:
    static void Describe(TypeBuilder<AudioMixerGroup>& type);

    float Volume() const;      // from 0 to 1
    float Brightness() const;  // the share of the high frequencies that remains, from 0 to 1

private:
    Ref<AudioMixerGroup> _parent;  // the parent group, whose volume and filter also apply to this group
    Ref<AudioMixer> _mixer;
    std::string _volume;   // the name of the mixer value that sets the volume, in decibels
    std::string _lowPass;  // the name of the mixer value that sets the highest frequency, in hertz; sounds above it are dampened
};

}  // namespace Engine
