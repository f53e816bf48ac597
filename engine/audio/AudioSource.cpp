#include "engine/audio/AudioSource.h"

#include <cmath>

#include "engine/audio/Audio.h"
#include "engine/audio/Voice.h"
#include "engine/types/Type.h"

namespace Engine {

static std::vector<AudioSource*> playing;

void AudioSource::Describe(TypeBuilder<AudioSource>& type) {
    using Self = AudioSource;
    type.Fields<&Self::_clip, &Self::_mixerGroup, &Self::_volume, &Self::_pitch, &Self::_loop, &Self::_ignoresPause>();
}

void AudioSource::SetClip(AudioClip* clip) {
    if (_clip == clip) return;
    Stop();
    _clip = clip;
}

void AudioSource::SetTime(float seconds) {
    _time = std::clamp(seconds, 0.0f, _clip ? _clip->Length() : 0);
    if (!_playing) return;
    if (_voice) _voice->Stop();
    _voice = nullptr;
    _isNew = true;
}

void AudioSource::Play() {
    Stop();
    if (!_clip || !IsActiveAndEnabled()) return;
    _playing = _isNew = true;
    playing.push_back(this);
}

void AudioSource::Stop() {
    if (_voice) _voice->Stop();
    FinishPlaying();
}

void AudioSource::FinishPlaying() {
    if (!std::exchange(_playing, false)) return;
    if (_voice) _voice->Release();
    _voice = nullptr;
    _paused = false;
    _time = 0;
    std::erase(playing, this);
}

void Audio::ReleaseVoices() {
    for (AudioSource* source : playing) source->_voice = nullptr;
}

void Audio::Update(float seconds) {
    RestoreOutput(seconds);
    for (std::size_t i = 0; i < playing.size();) {
        AudioSource& source = *playing[i];
        source.Advance(seconds);
        if (source.IsPlaying()) ++i;
    }
    Voice::FinishStops();
    Voice::Record(seconds);
}

void AudioSource::Advance(float seconds) {
    if (!_clip) return Stop();
    bool isPaused = _paused || Audio::IsMuted || (Audio::IsPaused && !_ignoresPause);
    if (!isPaused && !_isNew) _time += seconds * _pitch;
    if (_time >= _clip->Length()) {
        if (!_loop) return _clip->IsLong() ? Stop() : FinishPlaying();
        _time = _clip->Length() > 0 ? std::fmod(_time, _clip->Length()) : 0;
    }

    bool isWorthLateStart = _loop || _clip->IsLong();
    float volume = std::clamp(_mixerGroup ? _volume * _mixerGroup->Volume() : _volume, 0.0f, 1.0f);
    Voice::Settings settings{volume, std::max(_pitch, 0.01f), _mixerGroup ? _mixerGroup->Brightness() : 1, _loop, isPaused};
    if (_voice) _voice->Update(settings);
    else if (_isNew || isWorthLateStart) _voice = Voice::TryPlay(*_clip, _time, settings);
    _isNew = false;
}

}  // namespace Engine
