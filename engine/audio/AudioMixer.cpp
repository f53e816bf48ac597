#include "engine/audio/AudioMixer.h"

#include <cmath>

#include "engine/types/Type.h"

namespace Engine {

static const Described<AudioMixer> describedMixer;
static const Described<AudioMixerGroup> describedGroup;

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
}

float AudioMixerGroup::Volume() const {
    std::optional<float> decibels = _mixer ? _mixer->GetFloat(_volume) : std::nullopt;
    float own = decibels ? std::min(std::pow(10.0f, *decibels / 20), 1.0f) : 1;
    return _parent ? own * _parent->Volume() : own;
}

float AudioMixerGroup::Brightness() const {
    std::optional<float> limit = _mixer ? _mixer->GetFloat(_lowPass) : std::nullopt;
    constexpr float Highest = 20000;  // that anybody hears
    constexpr float HighTone = 5000;
    float own = !limit || *limit >= Highest ? 1 : 1 / std::hypot(1.0f, HighTone / std::max(*limit, 10.0f));
    return _parent ? own * _parent->Brightness() : own;
}

}  // namespace Engine
