#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/tween/Tween.h"
#include "framework/core/sound/PlaybackOptions.h"

namespace Orvo::Audio {

enum class PlaybackState { Stopped = 0, Paused = 1, Pausing = 2, Playing = 3 };

// An audio source that can fade and detects the end of its clip. Fades end with the clip.
class EnhancedAudioSource : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnhancedAudioSource>& type);

    Engine::AudioSource& Source();
    PlaybackState State() const { return _state; }

    void Play();
    void Stop();
    void Pause();
    void Resume();
    // Marks the source as pausing while it fades out. The caller stops or pauses it after the fade.
    void SetPausingState() { _state = PlaybackState::Pausing; }

    // Changes the volume gradually and stops any earlier fade. Use OnKill for actions after the fade, since it is also called if the fade is
    // interrupted.
    Engine::Tween& Fade(float volume, float duration, Engine::Ease ease, bool unscaled = false);
    void KillFades();

    float Progress();  // from 0 to 1
    void Seek(float progress);
    void SeekTime(float seconds);

    // Returns true if the clip is over or was stopped. Returns false while it is paused or loops.
    bool HasEnded(float endOffset);
    Engine::Task<> WaitForEndOfClip(float endOffset, std::stop_token cancellation = {});

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::AudioSource> _source;
    PlaybackState _state = PlaybackState::Stopped;
};

}  // namespace Orvo::Audio
