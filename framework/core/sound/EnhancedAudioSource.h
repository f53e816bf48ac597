#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/tween/Tween.h"
#include "framework/core/sound/PlaybackOptions.h"

namespace Orvo::Audio {

enum class PlaybackState { Stopped = 0, Paused = 1, Pausing = 2, Playing = 3 };

// A source that fades, and knows when its clip is over. Its fades end with what it plays.
class EnhancedAudioSource : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EnhancedAudioSource>& type);

    Engine::AudioSource& Source();
    PlaybackState State() const { return _state; }

    void Play();
    void Stop();
    void Pause();
    void Resume();
    // It fades out, and whoever lets it do so stops or pauses it then.
    void SetPausingState() { _state = PlaybackState::Pausing; }

    // In place of any other fade. What is to follow goes to OnKill, which is also called when the fade is cut short.
    Engine::Tween& Fade(float volume, float duration, Engine::Ease ease, bool unscaled = false);
    void KillFades();

    float Progress();  // from 0 to 1
    void Seek(float progress);
    void SeekTime(float seconds);

    // Also when it was stopped; never while it is paused or loops.
    bool HasEnded(float endOffset);
    Engine::Task<> WaitForEndOfClip(float endOffset, std::stop_token cancellation = {});

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::AudioSource> _source;
    PlaybackState _state = PlaybackState::Stopped;
};

}  // namespace Orvo::Audio
