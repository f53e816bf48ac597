#pragma once

#include "framework/core/sound/EnhancedAudioSource.h"
#include "framework/core/sound/SoundEffectDefinition.h"

namespace Orvo::Audio {

// Identifies one sound while it is playing. Invalid after its end.
struct SoundHandle {
    std::uint32_t source = 0;
    std::uint32_t playNumber = 0;
    bool operator==(const SoundHandle&) const = default;
};

// Plays sound effects. Sounds that loop or fade in return a handle to control them. If many equal sounds start at the same time, they are
// replaced by one louder sound.
class SoundEffectPlayer : public Engine::Component {
public:
    using Handle = std::optional<SoundHandle>;
    using Options = std::optional<PlaybackOptions>;

    // Returns the player of the sound manager, or null until the manager is registered.
    static SoundEffectPlayer* Current();

    // Plays the sound effect with this name. Ignores the case of the name.
    Handle PlaySound(std::string_view soundName, float volumeModifier = 1, const Options& playbackOptions = {});
    Handle PlaySound(const SoundEffectDefinition* soundEffect, float volumeModifier = 1, const Options& playbackOptions = {});

    void StopSound(SoundHandle handle, const Options& playbackOptions = {});
    // Lets a looping sound play to its end. Cancelling the task stops the sound immediately.
    Engine::Task<> StopSoundAfterLoopEnds(SoundHandle handle, std::stop_token cancellation = {});
    void PauseSound(SoundHandle handle, const Options& playbackOptions = {});
    void ResumeSound(SoundHandle handle, const Options& playbackOptions = {});
    Handle CrossFade(SoundHandle fromHandle, std::string_view toSoundName, float volumeModifier, const ITransitionParameters& transitionParams);

    bool IsPlaying(SoundHandle handle) const { return Find(handle); }
    float GetSoundVolume(SoundHandle handle) const;
    // Changes the volume of a sound. If the sound is paused, it resumes with the new volume.
    void ChangeSoundVolume(SoundHandle handle, float volume, float transitionDuration = 0, Engine::Ease ease = Engine::Ease::Linear);

protected:
    void OnDestroy() override;

private:
    // An audio source with the sound that it is playing or has played last.
    struct Playback {
        Engine::Ref<EnhancedAudioSource> source;
        Engine::ObjectId effect;
        std::uint32_t playNumber = 0;  // incremented for each sound, so that old handles become invalid
        float volume = 0;
        bool IsFree() const { return !source || source->State() == PlaybackState::Stopped; }
    };

    bool CombinesWithOthers(const SoundEffectDefinition& effect, float volume);
    Playback& GetFreePlayback();
    EnhancedAudioSource* Find(SoundHandle handle) const;
    EnhancedAudioSource* EndFadeAndFind(SoundHandle handle) const;
    void EndAfterFadeIn(SoundHandle handle);

    std::vector<Playback> _playbacks;
};

}  // namespace Orvo::Audio
