#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "engine/objects/Component.h"
#include "framework/scheduling/timers/TimerInfo.h"

namespace Orvo::Timer {

enum class TimerRefreshEvent;

// Calls OnConsume for each timer that has expired and isn't consumed, both at the start and later. At the next start it is called again.
// Remove the timer to prevent that.
class AConsumeTimersListener : public Engine::Component {
protected:
    void OnStart() override;
    virtual void OnConsume(ITimerInfo& timer) = 0;

private:
    void OnRefresh(TimerRefreshEvent event, ITimerInfo* timer);
};

// Same for a single timer, while the component is enabled. If the timer expires while it is disabled, OnConsume is called at the next start.
class AConsumeSpecificTimerListener : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AConsumeSpecificTimerListener>& type);

    const std::string& TimerID() const { return _timerID; }
    void SetTimerID(std::string timerID);

protected:
    void OnStart() override { SetTimerID(_timerID); }
    void OnEnable() override { Attach(); }
    void OnDisable() override { _heard.End(); }
    virtual void OnConsume(ITimerInfo& timer) = 0;

private:
    void Attach();
    void OnRefresh(TimerRefreshEvent event, ITimerInfo* timer);

    std::string _timerID;
    Engine::Subscriptions _heard;
};

}  // namespace Orvo::Timer
