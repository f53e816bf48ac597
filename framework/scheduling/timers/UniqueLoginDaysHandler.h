#pragma once

#include "engine/objects/Component.h"
#include "framework/core/events/IEvent.h"
#include "framework/scheduling/timers/MidnightTimer.h"

namespace Orvo::Timer {

struct EventUniqueLoginDaysCounterChanged : Core::IEvent {
    int CurrentUniqueLoginDaysCount = 0;
};

// Counts the days on which the game was played. The count is also saved with the timers, so that it continues on the player's other
// devices. Created by the timer service on its own object.
class UniqueLoginDaysHandler : public Engine::Component {
public:
    static constexpr const char* LOGIN_DAYS_COUNTER = "LoginDaysCounter";
    static constexpr const char* LAST_LOGIN_DATE = "LastLoginDate";

    static int LoginDaysCounter();
    static std::int64_t LastLoginDate();  // midnight of the last counted day, in seconds since the start of 1970
    // Counts today if it wasn't counted yet.
    static void CheckForLogin();
    // Replaces the device's count by the one from the player's save.
    static void ContinueFrom(int days, std::int64_t lastLoginDate);
    // Deletes the device's count.
    static void Forget();

protected:
    void OnCreate() override;

private:
    void Initialize();

    std::optional<MidnightTimer> _midnight;
};

}  // namespace Orvo::Timer
