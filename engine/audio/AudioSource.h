#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/objects/Component.h"

namespace Engine {

class Voice;

// Plays one clip at a time. The playing time advances even if the sound can't be heard.
class AudioSource : public Component {
public:
    static void Describe(TypeBuilder<AudioSource>& type);
    ~AudioSource() override { FinishPlaying(); }

    AudioClip* Clip() const { return _clip.Get(); }
    void SetClip(AudioClip* clip);  // stops the current clip
    float Volume() const { return _volume; }
    void SetVolume(float volume) { _volume = volume; }
    float Pitch() const { return _pitch; }
    void SetPitch(float pitch) { _pitch = pitch; }
    bool Loop() const { return _loop; }
    void SetLoop(bool loop) { _loop = loop; }
    AudioMixerGroup* MixerGroup() const { return _mixerGroup.Get(); }
    void SetMixerGroup(AudioMixerGroup* group) { _mixerGroup = group; }
    // If true, the sound is also heard while Audio::IsPaused is true.
    void SetIgnoresPause(bool ignores) { _ignoresPause = ignores; }

    // Returns the playing position in seconds.
    float Time() const { return _time; }
    void SetTime(float seconds);

    void Play();  // from the beginning
    void Stop();
    void Pause() { _paused = true; }
    void Resume() { _paused = false; }
    // Returns true until the source is stopped or its clip has ended, also while it is paused.
    bool IsPlaying() const { return _playing; }

protected:
    void OnDisable() override { Stop(); }

private:
    friend class Audio;
    void Advance(float seconds);
    void FinishPlaying();

    Ref<AudioClip> _clip;
    Ref<AudioMixerGroup> _mixerGroup;
    float _volume = 1;
    float _pitch = 1;
    bool _loop = false;
    bool _ignoresPause = false;
    bool _playing = false;
    bool _paused = false;
    bool _isNew = false;  // true from a call of Play or SetTime until the end of the frame, when the sound starts
    float _time = 0;
    Voice* _voice = nullptr;  // null while the source can't be heard
};

}  // namespace Engine
