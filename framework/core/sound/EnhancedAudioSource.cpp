/*
 * Wraps an engine audio source and keeps a playback state beside it. Play, Stop, Pause and Resume
 * set the state and pass the command on, while OnLateFrame sets it to Stopped once HasEnded
 * reports the end of the clip. Fades are tweens on the volume of the wrapped source, and a new one
 * replaces the old one.
 */
#include "framework/core/sound/EnhancedAudioSource.h"

#include "engine/objects/StageObject.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"

namespace Orvo::Audio {

using Engine::AudioSource;

// A preset may use another preset in turn, so these getters follow the chain to its end; it must
// not form a circle.
float TransitionParameters::Duration() const { return _preset ? _preset->Duration() : _duration; }
Engine::Ease TransitionParameters::InEase() const { return _preset ? _preset->InEase() : _inEase; }
Engine::Ease TransitionParameters::OutEase() const { return _preset ? _preset->OutEase() : _outEase; }

void TransitionParameters::Describe(Engine::TypeBuilder<TransitionParameters>& type) {
    type.Fields<&TransitionParameters::_preset, &TransitionParameters::_duration, &TransitionParameters::_inEase, &TransitionParameters::_outEase>();
}
void TransitionParametersPreset::Describe(Engine::TypeBuilder<TransitionParametersPreset>& type) {
    type.Field<&TransitionParametersPreset::_parameters>();
}
void EnhancedAudioSource::Describe(Engine::TypeBuilder<EnhancedAudioSource>& type) { type.Field<&EnhancedAudioSource::_source>(); }

AudioSource& EnhancedAudioSource::Source() {
    if (!_source) _source = &GetObject().AddComponent<AudioSource>();
    return *_source;
}

void EnhancedAudioSource::Play() {
    // Ends fades before setting the state, because their OnKill callbacks may call Stop or Pause,
    // which set it too. Stop and OnLateFrame keep the same order.
    KillFades();
    _state = PlaybackState::Playing;
    Source().Play();
}

void EnhancedAudioSource::Stop() {
    KillFades();
    _state = PlaybackState::Stopped;
    Source().Stop();
}

void EnhancedAudioSource::Pause() {
    _state = PlaybackState::Paused;
    Source().Pause();
}

void EnhancedAudioSource::Resume() {
    _state = PlaybackState::Playing;
    Source().Resume();
}

Engine::Tween& EnhancedAudioSource::Fade(float volume, float duration, Engine::Ease ease, bool unscaled) {
    KillFades();
    return Engine::Animate(Source(), &AudioSource::Volume, &AudioSource::SetVolume, volume, duration).SetEase(ease).SetUnscaled(unscaled);
}

void EnhancedAudioSource::KillFades() {
    // Reads _source directly, since Source() would create a component just to find no fades on it.
    if (_source) Engine::Tweens::KillTarget(_source.Get());
}

float EnhancedAudioSource::Progress() {
    const Engine::AudioClip* clip = Source().Clip();
    // A missing or empty clip counts as 0, which also avoids a division by zero.
    return clip && clip->Length() > 0 ? Source().Time() / clip->Length() : 0;
}

void EnhancedAudioSource::Seek(float progress) {
    if (const Engine::AudioClip* clip = Source().Clip()) SeekTime(std::clamp(progress, 0.0f, 1.0f) * clip->Length());
}

void EnhancedAudioSource::SeekTime(float seconds) { Source().SetTime(seconds); }

bool EnhancedAudioSource::HasEnded(float endOffset) {
    if (!_source || !_source->Clip() || !_source->IsPlaying() || _state == PlaybackState::Stopped) return true;
    if (_state == PlaybackState::Paused || _source->Loop()) return false;
    // A clip of 3 seconds with an offset of 0.01 has ended from 2.99 on.
    return _source->Time() >= _source->Clip()->Length() - endOffset;
}

Engine::Task<> EnhancedAudioSource::WaitForEndOfClip(float endOffset, std::stop_token cancellation) {
    co_await Engine::Until([&] { return HasEnded(endOffset); }, Engine::FramePhase::LateUpdate);
}

void EnhancedAudioSource::OnLateFrame() {
    constexpr float EndOffset = 0.01f;
    if (_state == PlaybackState::Stopped || !HasEnded(EndOffset)) return;
    KillFades();
    _state = PlaybackState::Stopped;
}

}  // namespace Orvo::Audio
