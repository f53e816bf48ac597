#pragma once

#include <stop_token>

#include "engine/tasks/Task.h"
#include "framework/core/game/AService.h"

namespace Engine {
class AudioMixerSnapshot;
}

namespace Entities::Level {

class TimeScaleConfig;

// The only one who sets the speed of time in a level: what the player chose, times the stop of a skill choice, times
// a moment of slow motion, times nothing while anyone holds a pause.
class TimeScaleManager : public Orvo::Core::AService<TimeScaleManager> {
public:
    static void Describe(Engine::TypeBuilder<TimeScaleManager>& type);

    // Time stands still as long as one of these lives. It may outlast the level.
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
    bool IsPaused() const { return _pauses > 0; }
    bool IsTimeRunning() const { return _pauses < 1 && _byTimestop > 0; }

    // In real time. A newer request ends an older one that is under way. The usual length for a negative duration.
    Engine::Task<> StopTimeGradually(std::stop_token token = {}, float duration = -1);
    Engine::Task<> ResumeTimeGradually(std::stop_token token = {});
    void ResumeTimeImmediately();

    // Has players see what happens now. Time gains its speed again within so many real seconds.
    void SlowDown(float scale, float duration);

    float CurrentTimeScaleBySpeedup() const { return _bySpeedup; }
    void SetCurrentTimeScaleBySpeedup(float scale);
    float CurrentTimeScaleByTimestop() const { return _byTimestop; }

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
    float _byTimestop = 1;
    float _bySpeedup = 1;
    float _bySlowMotion = 1;
    int _pauses = 0;
    bool _isStopped = false;  // or about to stand still
    std::uint32_t _request = 0;  // the newest stop or resume
};

}  // namespace Entities::Level
