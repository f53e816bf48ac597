#pragma once

#include <stop_token>

#include "engine/tasks/Task.h"
#include "framework/core/game/AService.h"

namespace Entities::Level {

class TimeScaleConfig;

// Controls the time scale in a level. It is the product of the speed that the player chose, the stop during skill choices and slow motion,
// and 0 while there is a pause. No other code may set the time scale.
class TimeScaleManager : public Orvo::Core::AService<TimeScaleManager> {
public:
    static void Describe(Engine::TypeBuilder<TimeScaleManager>& type);

    // Stops the time while an instance exists. It may exist longer than the level.
    class Pause {
    public:
        Pause() = default;
        explicit Pause(TimeScaleManager& time) : _time(&time) { time.TogglePause(true); }
        Pause(Pause&& other) noexcept : _time(std::exchange(other._time, nullptr)) {}
        Pause& operator=(Pause&& other) noexcept {
            std::swap(_time, other._time);
            return *this;
        }
        ~Pause() {
            if (TimeScaleManager* time = _time.Get()) time->TogglePause(false);
        }

    private:
        Engine::Ref<TimeScaleManager> _time;
    };
    void TogglePause(bool paused);
    bool IsPaused() const { return _pauseCount > 0; }
    bool IsTimeRunning() const { return _pauseCount < 1 && _timestopFactor > 0; }

    // Smoothly stop the time, or return it to normal speed. A newer call replaces a running one. duration is in seconds of real time; a negative
    // number means the duration in the settings.
    Engine::Task<> StopTimeGradually(std::stop_token token = {}, float duration = -1);
    Engine::Task<> ResumeTimeGradually(std::stop_token token = {});
    void ResumeTimeImmediately();

    // Starts slow motion, which returns to normal speed within duration seconds of real time.
    void SlowDown(float scale, float duration);

    float CurrentTimeScaleBySpeedup() const { return _speedupFactor; }
    void SetCurrentTimeScaleBySpeedup(float scale);
    float CurrentTimeScaleByTimestop() const { return _timestopFactor; }

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    Engine::Task<> TweenTimeScale(float target, float duration, std::string sound, std::stop_token token);
    void Apply() const;
    void ShowInSound(float duration) const;

    Engine::Ref<TimeScaleConfig> _config;
    std::string _timeStopSound = "SFX_TimeStop";
    std::string _timeResumeSound = "SFX_TimeResume";
    Engine::Ref<Engine::AudioMixerSnapshot> _defaultAudioMixerSnapshot;
    Engine::Ref<Engine::AudioMixerSnapshot> _timeStoppedAudioMixerSnapshot;
    float _timestopFactor = 1;
    float _speedupFactor = 1;
    float _slowMotionFactor = 1;
    int _pauseCount = 0;
    bool _isStopped = false;     // the time is stopped or about to stop
    std::uint32_t _request = 0;  // number of the newest stop or resume
};

}  // namespace Entities::Level
