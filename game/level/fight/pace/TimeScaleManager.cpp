/*
 * Multiplies the factors that influence the speed of time and sets the product in the engine. Each
 * change of a factor or of the pause count is followed by Apply, so the factors don't overwrite
 * each other. Stopping and resuming share one coroutine, in which a request number lets the newest
 * call win, and the audio mix follows both the stop and the pauses.
 */
#include "game/level/fight/pace/TimeScaleManager.h"

#include "engine/Time.h"
#include "engine/audio/AudioMixerSnapshot.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/Debug.h"

namespace Entities::Level {

// The seconds in which the time slows down to a stop before a skill choice, and in which it speeds up again afterwards.
class TimeScaleConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<TimeScaleConfig>& type);
    float TimeStopTweenDuration = 1;
    float TimeResumeTweenDuration = 0.3f;
};

void TimeScaleManager::OnStart() {
    Apply();
    ShowInSound(0);
}

void TimeScaleManager::OnDestroy() {
    // The scale belongs to the engine, so it would stay slow or stopped after this service has
    // ended.
    Engine::Time::SetScale(1);
    if (_defaultAudioMixerSnapshot) _defaultAudioMixerSnapshot->TransitionTo(0);
    AService::OnDestroy();
}

// A speed of 2 with slow motion at 0.5 gives 1, and a single pause gives 0 whatever the factors
// are.
void TimeScaleManager::Apply() const { Engine::Time::SetScale(_pauseCount > 0 ? 0 : _timestopFactor * _speedupFactor * _slowMotionFactor); }

// Uses another audio mix while the time is stopped.
void TimeScaleManager::ShowInSound(float duration) const {
    const auto& mix = _isStopped || _pauseCount > 0 ? _timeStoppedAudioMixerSnapshot : _defaultAudioMixerSnapshot;
    if (mix) mix->TransitionTo(duration);
}

void TimeScaleManager::TogglePause(bool paused) {
    // Pauses are counted, so overlapping ones each need their own release. A count below 0 would
    // make the next pause ineffective.
    if (!paused && _pauseCount < 1)
        return Debug::LogError("[TimeScaleManager] TogglePause(false) called before TogglePause(true)! Please fix.", this);
    _pauseCount += paused ? 1 : -1;
    Apply();
    ShowInSound(0);
}

void TimeScaleManager::SetCurrentTimeScaleBySpeedup(float scale) {
    _speedupFactor = scale;
    Apply();
}

void TimeScaleManager::SlowDown(float scale, float duration) {
    // Ends an earlier slow motion first, because both would write the same factor in every frame.
    Engine::Tweens::KillTarget(this);
    auto setFactor = [this](float value) {
        _slowMotionFactor = value;
        Apply();
    };
    setFactor(scale);
    // Runs in real time, so the slowed scale doesn't stretch it. From 0.2 the factor is 0.2 + 0.8
    // * 0.25 = 0.4 after half of the duration.
    Engine::Animate(scale, 1, duration, setFactor).SetEase(Engine::Ease::InQuad).SetUnscaled().SetTarget(this);
}

Engine::Task<> TimeScaleManager::StopTimeGradually(std::stop_token token, float duration) {
    if (duration < 0) duration = _config ? _config->TimeStopTweenDuration : 1;
    return TweenTimeScale(0, duration, _timeStopSound, token);
}

Engine::Task<> TimeScaleManager::ResumeTimeGradually(std::stop_token token) {
    return TweenTimeScale(1, _config ? _config->TimeResumeTweenDuration : 0.3f, _timeResumeSound, token);
}

// Changes the time scale smoothly to target. The duration is in real time, and is divided by the game speed that the player chose.
Engine::Task<> TimeScaleManager::TweenTimeScale(float target, float duration, std::string sound, std::stop_token token) {
    if (token.stop_requested()) co_return;
    // Raised before the early return below, so that even a call with nothing to change ends an
    // older tween.
    std::uint32_t request = ++_request;
    bool wasStopped = std::exchange(_isStopped, target == 0);
    if (wasStopped != _isStopped) ShowInSound(duration);
    if (_timestopFactor == target) co_return;
    Orvo::Audio::ISoundManager::Play(sound);
    float start = _timestopFactor;
    // Uses unscaled time, because scaled time would stand still near the stop. At speed 2, a frame
    // of 0.02 seconds and a duration of 1 advance the fraction by 0.04. With a duration of 0, the
    // step of 2 ends the loop after one frame.
    for (float fraction = 0; fraction <= 1;
         fraction += duration > 0 ? _speedupFactor * static_cast<float>(Engine::Time::UnscaledDelta()) / duration : 2) {
        // Starts and ends gently: a fraction of 0.25 becomes about 0.16, and 0.5 stays 0.5.
        float easedFraction = fraction * fraction * (3 - 2 * fraction);
        _timestopFactor = start + (target - start) * easedFraction;
        Apply();
        co_await Engine::NextFrame();
        if (request != _request) co_return;
    }
    // The last step usually misses a fraction of exactly 1, but IsTimeRunning and the comparison
    // with target above need the exact value.
    _timestopFactor = target;
    Apply();
}

void TimeScaleManager::ResumeTimeImmediately() {
    // Makes a running tween leave after its current wait, before it can overwrite the factor set
    // here.
    ++_request;
    _timestopFactor = 1;
    _isStopped = false;
    Apply();
    ShowInSound(0);
}

void TimeScaleManager::Describe(Engine::TypeBuilder<TimeScaleManager>& type) {
    using Self = TimeScaleManager;
    type.Fields<&Self::_config, &Self::_defaultAudioMixerSnapshot, &Self::_timeStoppedAudioMixerSnapshot>();
    type.Field<&Self::_timeResumeSound>().Names("sound");
    type.Field<&Self::_timeStopSound>().Names("sound");
}

void TimeScaleConfig::Describe(Engine::TypeBuilder<TimeScaleConfig>& type) {
    type.Field("timeStopDuration", &TimeScaleConfig::TimeStopTweenDuration).AtLeast(0);
    type.Field("timeResumeDuration", &TimeScaleConfig::TimeResumeTweenDuration).AtLeast(0);
    type.Saved("TimeStopDuration", &TimeScaleConfig::TimeStopTweenDuration);
    type.Saved("TimeResumeDuration", &TimeScaleConfig::TimeResumeTweenDuration);
}

}  // namespace Entities::Level
