#pragma once

#include "framework/core/sound/EnhancedAudioSource.h"
#include "framework/core/sound/SoundEffectDefinition.h"

namespace Orvo::Audio {

// Names one sound that is being played. It means nothing any more once that is over.
struct SoundHandle {
    std::uint32_t source = 0;
    std::uint32_t play = 0;
    bool operator==(const SoundHandle&) const = default;
};

// Plays sound effects. Most are forgotten at once; what loops or fades in can be steered by its handle. Many equal sounds at
// the same moment become a single stronger one.
class SoundEffectPlayer : public Engine::Component {
public:
    using Handle = std::optional<SoundHandle>;
    using Options = std::optional<PlaybackOptions>;

    // The game's; none until the sound manager is there.
    static SoundEffectPlayer* Current();

    // By name, whatever the case of its letters.
    Handle PlaySound(std::string_view soundName, float volumeModifier = 1, const Options& playbackOptions = {});
    Handle PlaySound(const SoundEffectDefinition* soundEffect, float volumeModifier = 1, const Options& playbackOptions = {});

    void StopSound(SoundHandle handle, const Options& playbackOptions = {});
    // Lets a looping one come to its end. Cancelled, it stops at once.
    Engine::Task<> StopSoundAfterLoopEnds(SoundHandle handle, std::stop_token cancellation = {});
    void PauseSound(SoundHandle handle, const Options& playbackOptions = {});
    void ResumeSound(SoundHandle handle, const Options& playbackOptions = {});
    Handle CrossFade(SoundHandle fromHandle, std::string_view toSoundName, float volumeModifier, const ITransitionParameters& transitionParams);

    bool IsPlaying(SoundHandle handle) const { return Find(handle); }
    float GetSoundVolume(SoundHandle handle) const;
    // Also what it comes back to after a pause.
    void ChangeSoundVolume(SoundHandle handle, float volume, float transitionDuration = 0, Engine::Ease ease = Engine::Ease::Linear);

protected:
    void OnDestroy() override;

private:
    // A source, and what it plays now or played last.
    struct Playback {
        Engine::Ref<EnhancedAudioSource> source;
        Engine::ObjectId effect;
        std::uint32_t play = 0;  // counts, so that an old handle doesn't reach the next sound
        float volume = 0;
        bool IsFree() const { return !source || source->State() == PlaybackState::Stopped; }
    };

    bool JoinsOthers(const SoundEffectDefinition& effect, float volume);
    Playback& TakeFree();
    EnhancedAudioSource* Find(SoundHandle handle) const;
    EnhancedAudioSource* FindAtRest(SoundHandle handle) const;
    void EndAfterFadeIn(SoundHandle handle);

    std::vector<Playback> _playbacks;
};

}  // namespace Orvo::Audio
