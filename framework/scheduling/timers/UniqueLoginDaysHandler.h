#pragma once

#include "engine/objects/Component.h"
#include "framework/core/events/IEvent.h"
#include "framework/scheduling/timers/MidnightTimer.h"

namespace Orvo::Timer {

struct EventUniqueLoginDaysCounterChanged : Core::IEvent {
    int CurrentUniqueLoginDaysCount = 0;
};

// Counts the days on which the game was played. The timers' file brings them to the player's other devices. It stands beside the timer service.
class UniqueLoginDaysHandler : public Engine::Component {
public:
    static constexpr const char* LOGIN_DAYS_COUNTER = "LoginDaysCounter";
    static constexpr const char* LAST_LOGIN_DATE = "LastLoginDate";

    static int LoginDaysCounter();
    static std::int64_t LastLoginDate();  // its midnight, in seconds since 1970 by the local clock
    // Counts today, unless it was counted already.
    static void CheckForLogin();
    // What the player's save knows holds over what this device does.
    static void GoOnFrom(int days, std::int64_t lastLoginDate);

protected:
    void OnCreate() override;

private:
    void Initialize();

    std::optional<MidnightTimer> _midnight;
};

}  // namespace Orvo::Timer
