/*
 * Stores the number of played days and the date of the last counted day in the preferences. Once
 * the game has loaded, CheckForLogin compares that date with today, and a midnight timer held by
 * the component repeats the check. Each newly counted day is saved and then announced with the new
 * count.
 */
#include "framework/scheduling/timers/UniqueLoginDaysHandler.h"

#include <charconv>

#include "engine/Log.h"
#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

using Core::AGame;
namespace Preferences = Engine::Preferences;

// A negative saved number is read as 0, so the next counted day becomes day 1.
int UniqueLoginDaysHandler::LoginDaysCounter() { return std::max(Preferences::GetInt(LOGIN_DAYS_COUNTER), 0); }

std::int64_t UniqueLoginDaysHandler::LastLoginDate() {
    std::string text = Preferences::GetString(LAST_LOGIN_DATE);
    std::int64_t seconds = 0;
    // Empty or non-numeric text leaves 0, the start of 1970, so a device without a saved date
    // counts today.
    std::from_chars(text.data(), text.data() + text.size(), seconds);
    return seconds;
}

void UniqueLoginDaysHandler::CheckForLogin() {
    std::int64_t today = Utils::DateTimeHelper::ToEpochTimeInSeconds(TimerUtils::Today());
    // Zero means that today is already counted. The limit bounds the sum with Today() below,
    // however large the saved number is.
    std::chrono::seconds timeUntilLastLogin(std::min<std::int64_t>(LastLoginDate() - today, 1'000'000'000));
    // A date slightly ahead also counts as done, for example after the clock was set back. A date
    // too far ahead is replaced by today, because otherwise no day would be counted until then.
    if (timeUntilLastLogin >= timeUntilLastLogin.zero() && !Period::IsTooFarAhead(TimerUtils::Today() + timeUntilLastLogin)) return;
    Preferences::SetInt(LOGIN_DAYS_COUNTER, LoginDaysCounter() + 1);
    Preferences::SetString(LAST_LOGIN_DATE, std::to_string(today));
    Engine::Guarded("Saving the login day", Preferences::Save);  // so that the day isn't lost if the game is killed
    Core::Announce("A new login day has begun", EventUniqueLoginDaysCounterChanged{.CurrentUniqueLoginDaysCount = LoginDaysCounter()});
}

void UniqueLoginDaysHandler::ContinueFrom(int days, std::int64_t lastLoginDate) {
    // A save without counted days leaves the device's own count in place.
    if (days <= 0) return;
    Preferences::SetInt(LOGIN_DAYS_COUNTER, days);
    Preferences::SetString(LAST_LOGIN_DATE, std::to_string(lastLoginDate));
}

void UniqueLoginDaysHandler::Forget() {
    for (const char* key : {LOGIN_DAYS_COUNTER, LAST_LOGIN_DATE}) Preferences::Delete(key);
}

void UniqueLoginDaysHandler::OnCreate() { AGame::WhenLoadedPromise().Then({this, &UniqueLoginDaysHandler::Initialize}); }

void UniqueLoginDaysHandler::Initialize() {
    CheckForLogin();
    _midnight.emplace(DateTimeKind::Local, CheckForLogin);
}

static const Engine::Described<UniqueLoginDaysHandler> described;

}  // namespace Orvo::Timer
