/*
 * Counts sessions in the preferences of the device and logs conversion events for the second to
 * the fifth. CheckForNewSession runs at registration and on each later return: it either continues
 * the last session or starts a wait, after which StartNewSession counts a new one. The time stored
 * on pausing and quitting lets the next check measure the absence.
 */
#include "services/analytics/SessionsCounterHandler.h"

#include "engine/content/Preferences.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Analytics {

using namespace std::chrono_literals;
namespace Preferences = Engine::Preferences;
namespace TimerUtils = Timer::TimerUtils;

static constexpr const char* CounterKey = "SessionsCounter";
static constexpr const char* LastActiveKey = "SessionToken";
static constexpr double MIN_SESSION_DURATION = 10;
static constexpr std::int64_t MIN_SESSION_INTERVAL = 30 * 60;

int SessionsCounterHandler::SessionsCounter() { return Preferences::GetInt(CounterKey); }

static void RecordSessionActiveTime() {
    Preferences::SetString(LastActiveKey, std::to_string(TimerUtils::GetTimeStampUTCForNow()));
    Preferences::Save();
}

// Returns whether the last session ended less than half an hour ago. If the clock was set back, the end of the session may seem to be in the future.
// Up to half an hour is accepted in this case, too.
static bool IsLastSessionStillActive() {
    std::int64_t last = std::strtoll(Preferences::GetString(LastActiveKey, "0").c_str(), nullptr, 10);
    std::int64_t now = TimerUtils::GetTimeStampUTCForNow();
    // If now is 10000, times from 8200 to 11800 are accepted. A missing time reads as 0 and leads
    // to a new session.
    return last >= now - MIN_SESSION_INTERVAL && last <= now + MIN_SESSION_INTERVAL;
}

void SessionsCounterHandler::OnPause(bool paused) {
    // Counts pauses and returns alike, so a running wait can tell that it was interrupted.
    ++_pauseEventCount;
    if (!_isListening) return;
    if (!paused) CheckForNewSession();
    else if (_isSessionActive) RecordSessionActiveTime();
}

void SessionsCounterHandler::OnQuit() {
    if (_isSessionActive) RecordSessionActiveTime();
}

void SessionsCounterHandler::CheckForNewSession() {
    _isListening = true;
    // Stays false during the wait, so leaving early stores no time and a short visit can't prolong
    // the previous session.
    _isSessionActive = IsLastSessionStillActive();
    if (_isSessionActive) RecordSessionActiveTime();
    else StartSessionAfterMinDuration();
}

Engine::Task<> SessionsCounterHandler::StartSessionAfterMinDuration() {
    int pauseEventCount = _pauseEventCount;
    co_await Engine::UnscaledSeconds(MIN_SESSION_DURATION);
    // After an interruption this wait gives up, because the return starts a check of its own. The
    // second condition prevents double counting if a session was recorded in the meantime.
    if (pauseEventCount == _pauseEventCount && !IsLastSessionStillActive()) StartNewSession();
}

void SessionsCounterHandler::StartNewSession() {
    int count = SessionsCounter() + 1;
    Preferences::SetInt(CounterKey, count);
    _isSessionActive = true;
    RecordSessionActiveTime();
    if (count >= 2 && count <= 5) Analytics().LogConversionEvent(fmt::format("user_session_{}", count));
    Core::AGame::GlobalEventAggregator().Trigger(EventSessionCounterChanged{.CurrentSessionNumber = count});
}

static const Engine::Described<SessionsCounterHandler> described;

}  // namespace Orvo::Analytics
