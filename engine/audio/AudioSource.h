#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/objects/Component.h"

namespace Engine {

class Voice;

// Plays one clip at a time. Its time goes on with the frames, whether anybody hears it or not.
class AudioSource : public Component {
public:
    static void Describe(TypeBuilder<AudioSource>& type);
    ~AudioSource() override { Leave(); }

    AudioClip* Clip() const { return _clip.Get(); }
    void SetClip(AudioClip* clip);  // stops the one before
    float Volume() const { return _volume; }
    void SetVolume(float volume) { _volume = volume; }
    float Pitch() const { return _pitch; }
    void SetPitch(float pitch) { _pitch = pitch; }
    bool Loop() const { return _loop; }
    void SetLoop(bool loop) { _loop = loop; }
    AudioMixerGroup* MixerGroup() const { return _mixerGroup.Get(); }
    void SetMixerGroup(AudioMixerGroup* group) { _mixerGroup = group; }
    // Also heard while Audio::IsPaused.
    void SetIgnoresPause(bool ignores) { _ignoresPause = ignores; }

    // Seconds into the clip.
    float Time() const { return _time; }
    void SetTime(float seconds);

    void Play();  // from the beginning
    void Stop();
    void Pause() { _paused = true; }
    void Resume() { _paused = false; }
    // Until it is stopped or its clip has ended; a paused one plays as well.
    bool IsPlaying() const { return _playing; }

protected:
    void OnDisable() override { Stop(); }

private:
    friend class Audio;
    void Advance(float seconds);
    void Leave();

    Ref<AudioClip> _clip;
    Ref<AudioMixerGroup> _mixerGroup;
    float _volume = 1;
    float _pitch = 1;
    bool _loop = false;
    bool _ignoresPause = false;
    bool _playing = false;
    bool _paused = false;
    bool _isNew = false;  // heard from the end of this frame on
    float _time = 0;
    Voice* _voice = nullptr;  // none while it can't be heard
};

}  // namespace Engine
