#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "engine/objects/Component.h"
#include "framework/scheduling/timers/TimerInfo.h"

namespace Orvo::Timer {

enum class TimerRefreshEvent;

// Calls OnConsume for each timer that expires, and when the component starts, for all timers that have expired before. Remove the timer in OnConsume,
// because otherwise OnConsume is called again when the component is next created.
class AConsumeTimersListener : public Engine::Component {
protected:
    void OnStart() override;
    virtual void OnConsume(ITimerInfo& timer) = 0;

private:
    void OnRefresh(TimerRefreshEvent event, ITimerInfo* timer);
};

// Calls OnConsume when the timer with the ID _timerID expires. If this happens while the component is disabled, OnConsume is called when the
// component is next created.
class AConsumeSpecificTimerListener : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AConsumeSpecificTimerListener>& type);

    const std::string& TimerID() const { return _timerID; }
    void SetTimerID(std::string timerID);

protected:
    void OnStart() override { SetTimerID(_timerID); }
    void OnEnable() override { Attach(); }
    void OnDisable() override { _subscriptions.End(); }
    virtual void OnConsume(ITimerInfo& timer) = 0;

private:
    void Attach();
    void OnRefresh(TimerRefreshEvent event, ITimerInfo* timer);

    std::string _timerID;
    Engine::Subscriptions _subscriptions;
};

}  // namespace Orvo::Timer
