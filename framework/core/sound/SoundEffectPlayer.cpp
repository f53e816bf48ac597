/*
 * Plays sound effects on audio sources that are kept in _playbacks and reused once they have
 * stopped. PlaySound resolves the effect, picks a variation and works out the volume;
 * CombinesWithOthers may then swallow a sound that needs no handle, otherwise GetFreePlayback
 * supplies a source. A handle holds the index of a playback and the number of its play, and the
 * control methods look it up with Find, so the handle of an ended sound has no effect. Killing a
 * fade-out stops or pauses its source, so a fade is ended before a sound is stopped, paused or
 * resumed.
 */
#include "framework/core/sound/SoundEffectPlayer.h"

#include "engine/objects/StageObject.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::Audio {

using Engine::Ease;
using Engine::StageObject;

static const Engine::Described<SoundEffectPlayer> described;

namespace {

constexpr std::string_view LogHeader = "[SoundEffectPlayer] - ";

// The maximum number of simultaneous sounds. More would only be noise.
constexpr int MostAtOnce = 24;
// The maximum number of equal sounds that start within SameMoment seconds.
constexpr int MostEqual = 3;
constexpr float SameMoment = 0.05f;

// Skips null and invalid effects and returns the first match, so of two IDs that differ only in
// case the earlier one wins. Without a sound manager the result is null as well.
const SoundEffectDefinition* FindByName(std::string_view name) {
    auto* sounds = Core::AGame::Service<ISoundManager>();
    if (!sounds) return nullptr;
    for (const auto& effect : sounds->SoundEffects()) {
        if (effect && effect->IsValid() && Core::StringExtensions::EqualsIgnoreCase(effect->UniqueID(), name)) return effect.Get();
    }
    return nullptr;
}

// Sets these values for every sound, because a reused source still has those of its previous one.
// The volume is left to PlaySound, where it depends on the fade.
void Load(Engine::AudioSource& source, const SoundEffectDefinition& effect, const AudioClipVariation& variation) {
    source.SetClip(variation.clip.Get());
    source.SetPitch(effect.PickPitch());
    source.SetMixerGroup(effect.MixerGroup());
    source.SetLoop(variation.loop);
}

}  // namespace

SoundEffectPlayer* SoundEffectPlayer::Current() {
    auto* sounds = Core::AGame::Service<ISoundManager>();
    return sounds ? sounds->GetSoundEffectPlayer() : nullptr;
}

SoundEffectPlayer::Handle SoundEffectPlayer::PlaySound(std::string_view soundName, float volumeModifier, const Options& playbackOptions) {
    if (const SoundEffectDefinition* effect = FindByName(soundName)) return PlaySound(effect, volumeModifier, playbackOptions);
    Debug::LogWarning(fmt::format("{}Valid sound effect with name '{}' not found!", LogHeader, soundName), this);
    return std::nullopt;
}

SoundEffectPlayer::Handle SoundEffectPlayer::PlaySound(const SoundEffectDefinition* soundEffect, float volumeModifier,
                                                       const Options& playbackOptions) {
    if (!soundEffect || !soundEffect->IsValid()) {
        Debug::LogWarning(fmt::format("{}Invalid sound effect!", LogHeader), this);
        return std::nullopt;
    }
    const AudioClipVariation* variation = soundEffect->PickVariation();
    if (!variation) {
        Debug::LogWarning(fmt::format("{}Sound effect '{}' has no valid variations!", LogHeader, soundEffect->UniqueID()), this);
        return std::nullopt;
    }

    float volume = variation->volume * soundEffect->Volume() * volumeModifier;
    const TransitionParameters* fade = playbackOptions && playbackOptions->TransitionParams ? &*playbackOptions->TransitionParams : nullptr;
    // A loop or a fade must stay controllable through its own handle, so such a sound is never
    // merged into others. For the remaining sounds nullopt is the normal result, not a sign of
    // failure.
    bool needsHandle = variation->loop || fade;
    if (!needsHandle && CombinesWithOthers(*soundEffect, volume)) return std::nullopt;

    Playback& playback = GetFreePlayback();
    playback.effect = soundEffect->Id();
    playback.volume = volume;
    // An index stays right when the vector grows, unlike a pointer. The number rises with each
    // play, so handles to earlier sounds of this source stop matching.
    SoundHandle handle{static_cast<std::uint32_t>(&playback - _playbacks.data()), ++playback.playNumber};

    bool unscaled = playbackOptions && playbackOptions->IgnoreTimescale;
    EnhancedAudioSource& source = *playback.source;
    Load(source.Source(), *soundEffect, *variation);
    source.Source().SetIgnoresPause(unscaled);
    source.Source().SetVolume(fade ? 0 : volume);
    source.Play();
    if (fade) {
        Engine::Tween& tween = source.Fade(volume, fade->Duration(), fade->InEase(), unscaled);
        // A sound that fades in but doesn't loop ends after the fade, through EndAfterFadeIn. The
        // callback keeps the handle instead of the source, because the source might be playing
        // another sound by then.
        if (!variation->loop) tween.OnComplete({this, [this, handle] { EndAfterFadeIn(handle); }});
    }
    return needsHandle ? Handle(handle) : std::nullopt;
}

// Returns true if the sound isn't played separately because it couldn't be distinguished from others.
bool SoundEffectPlayer::CombinesWithOthers(const SoundEffectDefinition& effect, float volume) {
    // Paused sounds count as playing too, since only stopped ones are free. If three sounds of
    // this effect are within their first 0.05 seconds, a fourth only makes the loudest of them
    // louder.
    int playing = 0, equal = 0;
    bool isPlayingEffect = false;
    EnhancedAudioSource* loudest = nullptr;
    for (const Playback& playback : _playbacks) {
        if (playback.IsFree()) continue;
        ++playing;
        if (playback.effect != effect.Id()) continue;
        isPlayingEffect = true;
        if (playback.source->Source().Time() > SameMoment) continue;
        ++equal;
        if (!loudest || playback.source->Source().Volume() > loudest->Source().Volume()) loudest = playback.source.Get();
    }
    // If MostAtOnce sounds are playing, drops the sound only if the same effect is already playing. So an effect that isn't playing yet, such as the
    // one for a victory, is always heard.
    if (equal < MostEqual) return playing >= MostAtOnce && isPlayingEffect;

    // Each merged sound adds 5% of its volume, up to 1.5 times that volume: if all have 0.8, the
    // source goes from 0.8 to 0.84 and reaches 1.2 at most. The outer max keeps a source that is
    // already above the limit from getting quieter. The loudest source can't be null here, because
    // at least MostEqual sounds were counted.
    constexpr float Share = 0.05f, Loudest = 1.5f;
    Engine::AudioSource& source = loudest->Source();
    source.SetVolume(std::max(source.Volume(), std::min(source.Volume() + volume * Share, volume * Loudest)));
    return true;
}

// Playbacks are reused but never removed, so that the indices in handles stay valid. The returned
// reference holds only until the next call, which may grow the vector and move its elements.
SoundEffectPlayer::Playback& SoundEffectPlayer::GetFreePlayback() {
    auto free = std::ranges::find_if(_playbacks, &Playback::IsFree);
    Playback& playback = free != _playbacks.end() ? *free : _playbacks.emplace_back();
    if (!playback.source) playback.source = &StageObject::Create("SoundEffectSource", &GetObject()).AddComponent<EnhancedAudioSource>();
    return playback;
}

// The number rejects a handle whose source has been reused since, and IsFree one whose sound has
// ended without a successor. Callers must expect null at any time, as sounds end by themselves.
EnhancedAudioSource* SoundEffectPlayer::Find(SoundHandle handle) const {
    if (handle.source >= _playbacks.size()) return nullptr;
    const Playback& playback = _playbacks[handle.source];
    return playback.playNumber == handle.playNumber && !playback.IsFree() ? playback.source.Get() : nullptr;
}

// Ends the current fade and returns the source, or null if the sound has ended with the fade.
EnhancedAudioSource* SoundEffectPlayer::EndFadeAndFind(SoundHandle handle) const {
    if (EnhancedAudioSource* source = Find(handle)) source->KillFades();
    return Find(handle);
}

void SoundEffectPlayer::EndAfterFadeIn(SoundHandle handle) {
    constexpr float FadeOut = 0.1f;
    if (EnhancedAudioSource* source = Find(handle)) source->Fade(0, FadeOut, Ease::Linear).OnKill({source, &EnhancedAudioSource::Stop});
}

// Calls `end`, which stops or pauses the source. If the options contain a transition, fades the sound out first.
static void FadeOut(EnhancedAudioSource& source, const SoundEffectPlayer::Options& options, void (EnhancedAudioSource::*end)()) {
    if (!options || !options->TransitionParams) return (source.*end)();
    const TransitionParameters& fade = *options->TransitionParams;
    source.SetPausingState();
    // Uses OnKill so that the sound is also stopped or paused if another call cuts the fade short.
    source.Fade(0, fade.Duration(), fade.OutEase(), options->IgnoreTimescale).OnKill({&source, end});
}

void SoundEffectPlayer::StopSound(SoundHandle handle, const Options& playbackOptions) {
    if (EnhancedAudioSource* source = EndFadeAndFind(handle)) FadeOut(*source, playbackOptions, &EnhancedAudioSource::Stop);
}

Engine::Task<> SoundEffectPlayer::StopSoundAfterLoopEnds(SoundHandle handle, std::stop_token cancellation) {
    EnhancedAudioSource* source = Find(handle);
    if (!source) co_return;
    source->Source().SetLoop(false);

    // The destructor stops the sound when the wait is over, and also when the coroutine is
    // destroyed while it waits. The player may be gone by then, so it is checked first.
    struct Stopping {
        Engine::Ref<SoundEffectPlayer> player;
        SoundHandle handle;
        ~Stopping() {
            if (player) player->StopSound(handle);
        }
    } stopping{this, handle};
    constexpr float EndOffset = 0.01f;
    co_await Engine::Until([this, handle] { return !Find(handle) || Find(handle)->HasEnded(EndOffset); }, Engine::FramePhase::LateUpdate);
}

void SoundEffectPlayer::PauseSound(SoundHandle handle, const Options& playbackOptions) {
    EnhancedAudioSource* source = Find(handle);
    if (source && source->State() == PlaybackState::Playing && EndFadeAndFind(handle)) FadeOut(*source, playbackOptions, &EnhancedAudioSource::Pause);
}

void SoundEffectPlayer::ResumeSound(SoundHandle handle, const Options& playbackOptions) {
    EnhancedAudioSource* source = Find(handle);
    if (!source || source->State() == PlaybackState::Playing || !EndFadeAndFind(handle)) return;

    float volume = _playbacks[handle.source].volume;
    if (playbackOptions && playbackOptions->TransitionParams) {
        const TransitionParameters& fade = *playbackOptions->TransitionParams;
        source->Fade(volume, fade.Duration(), fade.InEase(), playbackOptions->IgnoreTimescale);
    } else {
        source->Source().SetVolume(volume);
    }
    source->Resume();
}

SoundEffectPlayer::Handle SoundEffectPlayer::CrossFade(SoundHandle fromHandle, std::string_view toSoundName, float volumeModifier,
                                                       const ITransitionParameters& transitionParams) {
    // The old sound fades out even if the new one can't be played. Because of the transition the
    // new sound gets a handle even if it doesn't loop, but then it ends after its fade-in.
    PlaybackOptions options{.TransitionParams = transitionParams};
    Handle next = PlaySound(toSoundName, volumeModifier, options);
    StopSound(fromHandle, options);
    return next;
}

float SoundEffectPlayer::GetSoundVolume(SoundHandle handle) const {
    EnhancedAudioSource* source = Find(handle);
    return source ? source->Source().Volume() : 0;
}

void SoundEffectPlayer::ChangeSoundVolume(SoundHandle handle, float volume, float transitionDuration, Ease ease) {
    EnhancedAudioSource* source = transitionDuration > 0 ? EndFadeAndFind(handle) : Find(handle);
    if (!source) return;
    if (transitionDuration > 0) source->Fade(volume, transitionDuration, ease);
    else source->Source().SetVolume(volume);
    // Stores the target rather than the current volume, because ResumeSound returns to this value.
    // The source itself is at 0 after a pause with a fade.
    _playbacks[handle.source].volume = volume;
}

void SoundEffectPlayer::OnDestroy() {
    // The callback of a fade-in refers to this player, so no fade may outlive it.
    for (const Playback& playback : _playbacks) {
        if (playback.source) playback.source->KillFades();
    }
}

}  // namespace Orvo::Audio
