#pragma once

#include "framework/core/sound/EnhancedAudioSource.h"

namespace Orvo::Audio {

// A song with one or more versions.
class PlaylistItem {
public:
    static void Describe(Engine::TypeBuilder<PlaylistItem>& type);

    // Returns the ID that designers set, or the name of the first clip.
    const std::string& Id() const;
    float Volume() const { return _volume; }
    Engine::AudioMixerGroup* MixerGroup() const { return _mixerGroup.Get(); }
    bool LoopUntilSkipped() const { return _loopUntilSkipped; }
    bool HideFromAutoplay() const { return _hideFromAutoplay; }

    Engine::AudioClip* GetRandomClipForPlayback() const;
    std::optional<float> PickStartPoint() const;  // returns a random start point in seconds, or nullopt to start at the beginning

private:
    std::string _id;
    std::vector<Engine::Ref<Engine::AudioClip>> _audioClips;
    Engine::Ref<Engine::AudioClip> _audioClip;  // used if _audioClips is empty
    float _volume = 1;
    Engine::Ref<Engine::AudioMixerGroup> _mixerGroup;
    bool _loopUntilSkipped = false;
    bool _hideFromAutoplay = false;
    bool _randomizeStartPoints = false;
    std::vector<float> _randomStartPoints;
};

// Plays the game's music, one song at a time, with crossfades.
class PlaylistController : public Engine::Component {
public:
    using Options = std::optional<PlaybackOptions>;
    static void Describe(Engine::TypeBuilder<PlaylistController>& type);

    PlaybackState State() const { return _frontSource ? _frontSource->State() : PlaybackState::Stopped; }
    bool IsPlaying() const { return State() == PlaybackState::Playing; }
    const PlaylistItem* CurrentPlaylistItem() const;  // null if nothing is playing

    // Without options, a song starts at its beginning with the transition that designers set.
    void Play(const Options& options = {});
    void PlaySong(std::string_view songId, const Options& options = {});
    void PlayNext(const Options& options = {});
    void PlayPrevious(const Options& options = {});

    void Stop(const Options& options = {});
    void Pause(const Options& options = {});
    void Resume(const Options& options = {});
    void TryStopAutoplay() { _autoplayCancellation.request_stop(); }

    bool IsInitialized() const { return _isInitialized; }
    void Initialize();
    std::vector<std::string> SongIds() const;

protected:
    void OnCreate() override;
    void OnDestroy() override { TryStopAutoplay(); }

private:
    bool Contains(int index) const { return index >= 0 && index < Count(); }
    int Count() const { return static_cast<int>(_playlist.size()); }
    bool CheckInitialized(std::string_view action) const;
    bool CheckIndex(int index) const;
    void PlaySongAt(int index, const Options& options);
    void FadeOut(const Options& options, void (EnhancedAudioSource::*action)());
    void StartAutoplay(const PlaybackOptions& options);
    Engine::Task<> PlayNextAtEnd(EnhancedAudioSource& source, PlaybackOptions options, std::stop_token cancellation);
    void PlayNextAutoplaySong(const PlaybackOptions& options);

    std::vector<PlaylistItem> _playlist;
    bool _startOnAwake = false;
    std::unique_ptr<ITransitionParameters> _startTransitionParams;
    bool _autoplay = false;
    bool _wrapAround = false;

    bool _isInitialized = false;
    int _currentClipIndex = 0;
    Engine::Ref<EnhancedAudioSource> _frontSource, _backSource;  // the current song and the previous one
    std::stop_source _autoplayCancellation;
};

}  // namespace Orvo::Audio
