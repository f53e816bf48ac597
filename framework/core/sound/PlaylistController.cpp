/*
 * Plays songs on two sources that swap roles, so that one song can fade out while the next fades
 * in. The public methods find an index and pass it to PlaySongAt, which swaps the sources, starts
 * the fades and begins the wait for autoplay. Stop and Pause share FadeOut, which leaves the final
 * action to the callback of the fade. Initialize has to run before any of this, since it provides
 * both sources.
 */
#include "framework/core/sound/PlaylistController.h"

#include "engine/content/KnownNames.h"
#include "engine/math/Random.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::Audio {

using Engine::AudioClip;

void PlaylistItem::Describe(Engine::TypeBuilder<PlaylistItem>& type) {
    using Self = PlaylistItem;
    type.Fields<&Self::_id, &Self::_audioClips, &Self::_audioClip, &Self::_mixerGroup, &Self::_loopUntilSkipped, &Self::_hideFromAutoplay,
                &Self::_randomizeStartPoints, &Self::_randomStartPoints>();
    type.Field<&Self::_volume>().Between(0, 1);
}

void PlaylistController::Describe(Engine::TypeBuilder<PlaylistController>& type) {
    using Self = PlaylistController;
    type.Fields<&Self::_playlist, &Self::_startOnAwake, &Self::_startTransitionParams, &Self::_autoplay, &Self::_wrapAround>();
}

const std::string& PlaylistItem::Id() const {
    if (!Core::StringExtensions::IsNullEmptyOrWhitespace(_id)) return _id;
    for (const auto& clip : _audioClips) {
        if (clip) return clip->Name();
    }
    // The result is a reference, so the empty string must outlive the call.
    static const std::string none;
    return _audioClip ? _audioClip->Name() : none;
}

AudioClip* PlaylistItem::GetRandomClipForPlayback() const {
    std::vector<AudioClip*> clips;
    for (const auto& clip : _audioClips) {
        if (clip) clips.push_back(clip.Get());
    }
    // The single clip also serves if the list holds nothing but empty entries. The result is null
    // if that clip isn't set either.
    return clips.empty() ? _audioClip.Get() : Utils::RandomHelper::RandomItem(clips);
}

std::optional<float> PlaylistItem::PickStartPoint() const {
    if (!_randomizeStartPoints || _randomStartPoints.empty()) return std::nullopt;
    return Engine::Random::Separately(
        [this] { return Utils::RandomHelper::RandomItem(_randomStartPoints); });  // doesn't change the course of a battle
}

void PlaylistController::OnCreate() {
    // Must come before Play, which logs an error and plays nothing without the two sources.
    Initialize();
    if (_startOnAwake) Play();
}

void PlaylistController::Initialize() {
    std::vector<EnhancedAudioSource*> sources = GetObject().GetComponents<EnhancedAudioSource>();
    while (sources.size() < 2) sources.push_back(&GetObject().AddComponent<EnhancedAudioSource>());
    _frontSource = sources[0];
    _backSource = sources[1];
    // Both start silent because PlaySongAt and Resume raise the volume with a fade.
    _frontSource->Source().SetVolume(0);
    _backSource->Source().SetVolume(0);
    _isInitialized = true;
}

bool PlaylistController::CheckInitialized(std::string_view action) const {
    if (_isInitialized && _frontSource && _backSource) return true;
    DebugLite::LogError(fmt::format("[PlaylistController] Attempted to {} a song on an uninitialized PlaylistController", action), this);
    return false;
}

bool PlaylistController::CheckIndex(int index) const {
    if (Contains(index)) return true;
    DebugLite::LogError(fmt::format("[PlaylistController] Attempted to play song at index {} which is out of range", index), this);
    return false;
}

const PlaylistItem* PlaylistController::CurrentPlaylistItem() const {
    // A song that is paused or fading out to a stop isn't in the Playing state, so the result is
    // null for it too.
    return IsPlaying() && Contains(_currentClipIndex) ? &_playlist[_currentClipIndex] : nullptr;
}

void PlaylistController::Play(const Options& options) {
    if (!_playlist.empty()) PlaySongAt(0, options);
}

void PlaylistController::PlaySong(std::string_view songId, const Options& options) {
    // An empty ID skips the loop and ends in the error below. If two songs share an ID, the first
    // one is played.
    for (int i = 0; i < Count() && !songId.empty(); ++i) {
        if (Core::StringExtensions::EqualsIgnoreCase(_playlist[i].Id(), songId)) return PlaySongAt(i, options);
    }
    DebugLite::LogError(fmt::format("[PlaylistController] Song with id '{}' not found in the playlist", songId), this);
}

std::vector<std::string> PlaylistController::SongIds() const {
    std::vector<std::string> ids;
    for (const PlaylistItem& song : _playlist) ids.push_back(song.Id());
    return ids;
}

void PlaylistController::PlayNext(const Options& options) {
    int next = _currentClipIndex + 1;
    // With three songs, the step from index 2 leads to 0 if the list wraps around. Otherwise it
    // stays at 2, and the check below keeps the last song from restarting.
    if (next >= Count()) next = _wrapAround && Count() > 0 ? 0 : Count() - 1;
    if (next != _currentClipIndex) PlaySongAt(next, options);
}

void PlaylistController::PlayPrevious(const Options& options) {
    int previous = _currentClipIndex - 1;
    if (previous < 0) previous = _wrapAround ? Count() - 1 : 0;
    if (previous != _currentClipIndex) PlaySongAt(previous, options);
}

void PlaylistController::PlaySongAt(int index, const Options& options) {
    if (!CheckInitialized("play") || !CheckIndex(index)) return;
    PlaybackOptions usedOptions = options.value_or(PlaybackOptions{.ForcePlayFromBeginning = true});
    // Copies the duration and both eases out of the interface. Autoplay later passes usedOptions
    // on, so the following songs keep this transition.
    if (!options && _startTransitionParams) usedOptions.TransitionParams = *_startTransitionParams;
    TransitionParameters fade = usedOptions.TransitionParams.value_or(TransitionParameters());

    TryStopAutoplay();
    _currentClipIndex = index;
    // From here on, _backSource holds the outgoing song and _frontSource is free for the new one.
    std::swap(_frontSource, _backSource);
    _frontSource->Stop();  // an earlier song may still be fading out on this source
    if (_backSource->State() != PlaybackState::Stopped) {
        _backSource->Fade(0, fade.Duration(), fade.OutEase(), usedOptions.IgnoreTimescale).OnKill({_backSource.Get(), &EnhancedAudioSource::Stop});
    }

    const PlaylistItem& item = _playlist[index];
    Engine::AudioSource& source = _frontSource->Source();
    source.SetClip(item.GetRandomClipForPlayback());
    source.SetMixerGroup(item.MixerGroup());
    source.SetLoop(item.LoopUntilSkipped());
    source.SetIgnoresPause(usedOptions.IgnoreTimescale);
    source.SetVolume(0);
    // Play ends all fades on its source, so the fade-in has to start after it.
    _frontSource->Play();
    _frontSource->Fade(item.Volume(), fade.Duration(), fade.InEase(), usedOptions.IgnoreTimescale);
    if (std::optional<float> start = item.PickStartPoint(); start && !usedOptions.ForcePlayFromBeginning) _frontSource->SeekTime(*start);
    StartAutoplay(usedOptions);
}

void PlaylistController::Stop(const Options& options) {
    if (CheckInitialized("stop") && State() != PlaybackState::Stopped) FadeOut(options, &EnhancedAudioSource::Stop);
}

void PlaylistController::Pause(const Options& options) {
    if (CheckInitialized("pause") && IsPlaying()) FadeOut(options, &EnhancedAudioSource::Pause);
}

void PlaylistController::FadeOut(const Options& options, void (EnhancedAudioSource::*action)()) {
    PlaybackOptions usedOptions = options.value_or(PlaybackOptions());
    TransitionParameters fade = usedOptions.TransitionParams.value_or(TransitionParameters());
    TryStopAutoplay();
    // Ending a fade runs its callback, which may stop or pause the source, so the state is read
    // only afterwards.
    _frontSource->KillFades();
    if (State() == PlaybackState::Stopped) return;  // the song was already fading out to a stop, which KillFades has completed
    // IsPlaying is false from now on, so a second Pause during the fade does nothing.
    _frontSource->SetPausingState();
    _frontSource->Fade(0, fade.Duration(), fade.OutEase(), usedOptions.IgnoreTimescale).OnKill({_frontSource.Get(), action});
}

void PlaylistController::Resume(const Options& options) {
    if (!CheckInitialized("resume") || !CheckIndex(_currentClipIndex)) return;
    if (State() == PlaybackState::Stopped || IsPlaying()) return;
    PlaybackOptions usedOptions = options.value_or(PlaybackOptions());
    TransitionParameters fade = usedOptions.TransitionParams.value_or(TransitionParameters());
    // If a fade towards a pause is under way, this completes the pause first, and Resume below
    // then continues from it.
    _frontSource->KillFades();
    if (State() == PlaybackState::Stopped) return;  // the song was fading out to a stop, which KillFades has completed
    _frontSource->Fade(_playlist[_currentClipIndex].Volume(), fade.Duration(), fade.InEase(), usedOptions.IgnoreTimescale);
    _frontSource->Resume();
    StartAutoplay(usedOptions);
}

void PlaylistController::StartAutoplay(const PlaybackOptions& options) {
    if (!_autoplay) return;
    // A stop request can't be withdrawn, so the next wait needs a new stop_source.
    _autoplayCancellation = {};
    PlayNextAtEnd(*_frontSource, options, _autoplayCancellation.get_token());
}

// Takes options by value, because the coroutine outlives the caller's local variable.
Engine::Task<> PlaylistController::PlayNextAtEnd(EnhancedAudioSource& source, PlaybackOptions options, std::stop_token cancellation) {
    constexpr float EndOffset = 0.02f;
    co_await source.WaitForEndOfClip(EndOffset, cancellation);
    PlayNextAutoplaySong(options);
}

void PlaylistController::PlayNextAutoplaySong(const PlaybackOptions& options) {
    // Bounds the search so that the current song isn't chosen again. With four songs and index 2,
    // it tries 3, 0 and 1 if the list wraps around, otherwise just 3.
    int last = _wrapAround ? Count() : Count() - _currentClipIndex;
    for (int i = 1; i < last; ++i) {
        int index = (_currentClipIndex + i) % Count();
        if (!_playlist[index].HideFromAutoplay()) return PlaySongAt(index, options);
    }
}

// MusicChange marks its _songId with the same word, "song", so the two must stay equal.
static const Engine::KnownNames songs("song", [](const Engine::AssetReview::Names& assets) {
    std::vector<std::string> ids;
    for (const auto& [asset, id] : assets) {
        auto* object = Engine::As<Engine::StageObject>(asset);
        if (object) object->ForEachInChildren<const PlaylistController>(true, [&](const PlaylistController& list) { ids = list.SongIds(); });
    }
    return ids;
});

}  // namespace Orvo::Audio
