/*
 * Tracks how many whole days have passed since the player registered and reports each increase.
 * Loading and every return from a pause start UpdateRetentionCounter, which awaits the
 * registration date, compares the days with the stored number, and then stores and reports a
 * higher one. The number lives in the persistent variable if one is assigned, otherwise in the
 * preferences of the device; LastReportedRetention and SetLastReportedRetention hide the
 * difference. The requirement class near the end reads the same number and listens to
 * RetentionChanged.
 */
#include "services/analytics/RetentionManager.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "services/analytics/IAnalytics.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::Analytics::RetentionTracking {

using Core::AGame;
namespace Preferences = Engine::Preferences;
namespace TimerUtils = Timer::TimerUtils;

static constexpr const char* RETENTION_COUNTER_PLAYER_PREFS_KEY = "RetentionCounter";
static constexpr const char* REGISTRATION_DATE_PLAYER_PREFS_KEY = "RegistrationDate";
static constexpr int ReportedDays[] = {1, 3, 5, 7, 14, 30};

Engine::Task<> RetentionManager::LoadRoutine(Loader::ProgressCallback) {
    // The task isn't awaited, so loading doesn't wait for an answer from the backend.
    UpdateRetentionCounter();
    co_return;
}

void RetentionManager::OnApplicationPause(bool paused) {
    if (!paused) UpdateRetentionCounter();
}

int RetentionManager::LastReportedRetention() const {
    return _reportedRetention ? _reportedRetention->GetValue() : Preferences::GetInt(RETENTION_COUNTER_PLAYER_PREFS_KEY);
}

void RetentionManager::SetLastReportedRetention(int days) {
    if (_reportedRetention) return _reportedRetention->SetValue(days, Saving::DirtyFlag::OnEndOfFrame);
    Preferences::SetInt(RETENTION_COUNTER_PLAYER_PREFS_KEY, days);
    Preferences::Save();
}

static DateTime FirstDateOnDevice() {
    // strtoll returns 0 for missing or unreadable text, so both cases store the current time as
    // the start.
    std::int64_t began = std::strtoll(Preferences::GetString(REGISTRATION_DATE_PLAYER_PREFS_KEY).c_str(), nullptr, 10);
    if (began <= 0) {
        began = TimerUtils::GetTimeStampUTCForNow();
        Preferences::SetString(REGISTRATION_DATE_PLAYER_PREFS_KEY, std::to_string(began));
        Preferences::Save();
    }
    return TimerUtils::DateTimeFromTimestampInSeconds(began);
}

Engine::Task<DateTime> RetentionManager::GetRegistrationDateAsync() {
    auto* backend = AGame::Service<EngineGameServices::ABackend>();
    if (!backend || !backend->IsAuthorized()) co_return FirstDateOnDevice();
    try {
        EngineGameServices::PlayerInfo player = backend->LastPlayerInfo();
        // The last known info is reused only if it has a creation date and belongs to the current
        // player. After a change of account it is requested anew.
        if (!player.CreatedAt || player.Id != backend->PlayerId()) player = co_await backend->GetPlayerInfo();
        if (player.CreatedAt) co_return player.CreatedAt->ToUtc();
        Debug::LogError("[RetentionManager] Player info createdAt is null");
    } catch (const std::exception& error) {
        Debug::LogWarning(fmt::format("[RetentionManager] The registration date isn't available: {}", error.what()));
    }
    co_return FirstDateOnDevice();
}

Engine::Task<> RetentionManager::UpdateRetentionCounter() {
    DateTime began = co_await GetRegistrationDateAsync();
    // Counts periods of 24 hours, not calendar dates: 23 hours give 0 and 47 hours give 1.
    // Rounding down makes a start one hour in the future -1.
    auto days = static_cast<int>(std::chrono::floor<std::chrono::days>(TimerUtils::UtcNow() - began).count());
    // With 3 stored, 2 or 3 ends here. This also covers a clock that was set back.
    if (days <= LastReportedRetention()) co_return;
    // Stored before the signal, because listeners read the new number through
    // LastReportedRetention.
    SetLastReportedRetention(days);
    RetentionChanged.Dispatch();
    Core::Announce("The player is back on another day", EventRetentionCounterChanged{.CurrentRetention = days});
    auto* analytics = AGame::Service<IAnalytics>();
    // Only exact matches are logged: a player seen on day 4 and then on day 6 causes no event for
    // day 5.
    if (analytics && std::ranges::count(ReportedDays, days)) analytics->LogConversionEvent(fmt::format("user_retention_d{}", days));
}

class ReachedRetentionRequirement : public Unlockables::AIntRequirement {
public:
    static void Describe(Engine::TypeBuilder<ReachedRetentionRequirement>& type) {
        type.SaveName("ReachedRetentionRequirement").Base<Unlockables::AIntRequirement>();
    }
    void RegisterListeners() override {
        WhenService<RetentionManager>([this](RetentionManager& manager) { ListenTo(manager.RetentionChanged); });
    }

protected:
    // Without a manager there is no value, which differs from a count of 0 days.
    std::optional<int> TryGetValue() const override {
        auto* manager = AGame::Service<RetentionManager>();
        return manager ? std::optional(manager->LastReportedRetention()) : std::nullopt;
    }
};

void RetentionManager::Describe(Engine::TypeBuilder<RetentionManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&RetentionManager::_reportedRetention>().FormerName("reportedRetentionVariable");
}

}  // namespace Orvo::Analytics::RetentionTracking
