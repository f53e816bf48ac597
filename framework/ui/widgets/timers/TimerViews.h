/*
 * Formats time spans into a text and builds timer displays on top of that, with a preset for each
 * timer state except Undefined. The shared base class owns the refresh loop, while a concrete view
 * supplies the remaining time and passes state changes to ShowState. One view follows a controller
 * that is set from outside, the other holds its own handler and enables it only while shown.
 */
#pragma once

#include "engine/types/EngineEvent.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/presentation/StatePreset.h"
#include "framework/scheduling/timers/BaseTimerController.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::Timer {

// Shows a duration as text, with a formatter or one of the standard formats. The components below use it.
class TimeText {
public:
    void ShowTime(TimeSpan timeSpan) const;
    void ShowText(std::string text) const;
    Engine::Text* GetText() const { return _timeText.Get(); }

protected:
    // A template because each component passes the builder for its own type. Every Describe of a
    // derived component has to call it, or these fields are missing there.
    static void DescribeTimeText(auto& type) {
        type.template Fields<&TimeText::_timeText, &TimeText::_displayFormat, &TimeText::_optionalDivider, &TimeText::_displayFormatter>();
    }

private:
    Engine::Ref<Engine::Text> _timeText;
    Utils::TimeDisplayFormat _displayFormat = Utils::TimeDisplayFormat::HighestTwo;
    std::string _optionalDivider;
    Engine::Ref<Localization::ATimeFormatter> _displayFormatter;
};

// Has no timer of its own: other code pushes a time or a text into it, and the last call wins.
class TimeSpanDisplay : public Engine::Component, public TimeText {
public:
    static void Describe(Engine::TypeBuilder<TimeSpanDisplay>& type);
    void UpdateTime(TimeSpan timeSpan) { ShowTime(timeSpan); }
    void OverrideText(std::string text) { ShowText(std::move(text)); }
};

// Shows the remaining time of a timer. The text is updated several times per second while the timer is running.
class ATimerView : public View::AViewBehaviour, public TimeText {
protected:
    static void DescribeTimerView(auto& type) {
        DescribeTimeText(type);
        type.template Fields<&ATimerView::_updateFrequency, &ATimerView::_idleStatePreset, &ATimerView::_runningStatePreset,
                             &ATimerView::_pausedStatePreset, &ATimerView::_expiredStatePreset>();
    }

    void ShowState(TimerState state);
    void ApplyPreset(TimerState state);
    // Empties the field before cancelling, so it no longer holds the loop while Cancel runs.
    // ShowState calls this even if no loop was started.
    void StopRefreshing() { std::exchange(_refresh, {}).Cancel(); }
    virtual TimeSpan RemainingTime() const = 0;
    // Called by ShowState for a running or paused timer, and then by the refresh loop. An override
    // has to call this version to get the text written.
    virtual void DoTimeUpdate() { ShowTime(RemainingTime()); }

private:
    Engine::Task<> Refresh();

    // This is an interval, so a higher value means fewer updates. The default gives four per
    // second.
    float _updateFrequency = 0.25f;  // seconds between two updates of the text
    StateControls::StatePresetField _idleStatePreset, _runningStatePreset, _pausedStatePreset, _expiredStatePreset;
    Engine::Task<> _refresh;
};

// Shows the timer of a timer controller.
class TimerView : public ATimerView {
public:
    static void Describe(Engine::TypeBuilder<TimerView>& type);

    Timer::BaseTimerController* BaseTimerController() const { return _baseTimerController.Get(); }
    void SetBaseTimerController(Timer::BaseTimerController* controller);

    // Sent just before the text is written, and only while there is a controller.
    Engine::EngineEvent<Timer::BaseTimerController&> TimeUpdateEvent;

protected:
    void OnShow() override;
    // Ends the refresh loop and sets the text to zero, but applies no preset.
    void OnHide() override { ShowState(TimerState::Undefined); }
    TimeSpan RemainingTime() const override;
    void DoTimeUpdate() override;

private:
    Engine::Ref<Timer::BaseTimerController> _baseTimerController;
};

// Shows the timer with a given ID.
class SimpleTimerView : public ATimerView {
public:
    static void Describe(Engine::TypeBuilder<SimpleTimerView>& type);

    const std::string& TimerID() const { return _timer.TimerID(); }
    void SetTimerID(std::string timerID);

protected:
    void OnShow() override;
    void OnHide() override;
    TimeSpan RemainingTime() const override { return _timer.GetRemainingTimeSpan(); }

private:
    void OnTimerState(TimerState state);
    void ShowCurrentState();

    TimerHandler _timer;
};

}  // namespace Orvo::Timer
