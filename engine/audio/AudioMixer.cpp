#include "engine/audio/AudioMixer.h"

#include <cmath>

#include "engine/types/Type.h"

namespace Engine {

void AudioMixer::Describe(TypeBuilder<AudioMixer>& type) { type.Field<&AudioMixer::_parameters>(); }

std::optional<float> AudioMixer::GetFloat(std::string_view name) const {
    auto found = _parameters.find(name);
    return found != _parameters.end() ? std::optional(found->second) : std::nullopt;
}

bool AudioMixer::SetFloat(std::string_view name, float value) {
    auto found = _parameters.find(name);
    if (found == _parameters.end()) return false;
    found->second = value;
    return true;
}

void AudioMixerGroup::Describe(TypeBuilder<AudioMixerGroup>& type) {
    type.Fields<&AudioMixerGroup::_parent, &AudioMixerGroup::_mixer, &AudioMixerGroup::_volume, &AudioMixerGroup::_lowPass>();
    type.Check([](const AudioMixerGroup& group) -> std::string {
        for (const std::string& name : {group._volume, group._lowPass}) {
            if (group._mixer && !name.empty() && !group._mixer->GetFloat(name)) return fmt::format("The mixer has no parameter '{}'.", name);
        }
        return "";
    });
}

// Limits the depth of nested groups, so that a circle of groups in the data doesn't loop forever.
static constexpr int Deepest = 8;

float AudioMixerGroup::Volume() const {
    float volume = 1;
    const AudioMixerGroup* group = this;
    for (int depth = 0; group && depth < Deepest; ++depth, group = group->_parent.Get()) {
        std::optional<float> decibels = group->_mixer ? group->_mixer->GetFloat(group->_volume) : std::nullopt;
        if (decibels) volume *= std::min(std::pow(10.0f, *decibels / 20), 1.0f);
    }
    return volume;
}

float AudioMixerGroup::Brightness() const {
    constexpr float Highest = 20000;  // the highest frequency that people can hear, in hertz
    constexpr float HighTone = 5000;
    float brightness = 1;
    const AudioMixerGroup* group = this;
    for (int depth = 0; group && depth < Deepest; ++depth, group = group->_parent.Get()) {
        std::optional<float> limit = group->_mixer ? group->_mixer->GetFloat(group->_lowPass) : std::nullopt;
        if (limit && *limit < Highest) brightness /= std::hypot(1.0f, HighTone / std::max(*limit, 10.0f));
    }
    return brightness;
}

}  // namespace Engine
