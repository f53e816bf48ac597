#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/saving/SavingManager.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimeManagerSO.h"

namespace Orvo::Timer {

struct EventUniqueLoginDaysCounterChanged;

// Measures time by the device's clock and saves the timers in a separate file. Running timers are sorted by their expiration time. So if no timer has
// to expire in a frame, only one timer is checked.
class LocalTimerManager : public Core::AServiceManager<ITimerManager>,
                          public ITimerManager,
                          public Core::IUpdateHandler,
                          public Core::IApplicationPauseHandler,
                          public Loader::ILoadable {
public:
    static void Describe(Engine::TypeBuilder<LocalTimerManager>& type);
    const std::string& SaveID() const { return _uniqueSaveID; }  // the name of the file with the timers
    // Reads the file if that failed in OnCreate. If it fails again, the boot fails.
    Engine::Task<> Load(Loader::ProgressCallback) override;

    void AddTimerListener(std::string_view timerID, RefreshListener listener) override;
    void RemoveTimerListener(std::string_view timerID, const RefreshListener& listener) override;
    void AddExpiredTimerListener(std::string_view timerID, ExpiredListener listener) override;
    void RemoveExpiredTimerListener(std::string_view timerID, const ExpiredListener& listener) override;

    bool CreateTimer(std::string_view timerID, TimerDuration duration, std::string param) override;
    bool PauseRunningTimer(std::string_view timerID) override;
    bool UnpauseTimer(std::string_view timerID) override;
    bool IncreaseActiveTimer(std::string_view timerID, TimerDuration increaseBy) override;
    bool ChangeActiveTimerDuration(std::string_view timerID, TimerDuration duration) override;
    bool ChangeActiveTimerParam(std::string_view timerID, std::string param) override;
    bool ExpireRunningTimer(std::string_view timerID, bool expireImmediately) override;
    bool ExpirePausedTimer(std::string_view timerID, bool unpause, bool expireImmediately) override;
    void SetAllExpired() override;

    bool RemoveTimer(std::string_view timerID) override;
    bool RemoveActiveTimer(std::string_view timerID) override;
    bool RemoveExpiredTimer(std::string_view timerID) override;
    void ClearAllActiveTimers() override;
    void ClearAllExpiredTimers() override;

    ITimerInfo* GetTimerInfo(std::string_view timerID) override;
    ITimerInfo* GetActiveTimerInfo(std::string_view timerID) override;
    ITimerInfo* GetExpiredTimerInfo(std::string_view timerID) const override;
    std::optional<TimeSpan> GetRemainingTimeSpan(std::string_view timerID) const override;
    bool IsTimerActive(std::string_view timerID) override;
    bool IsTimerRunning(std::string_view timerID) override;
    bool IsTimerPaused(std::string_view timerID) override;
    bool IsTimerExpired(std::string_view timerID) override;
    bool IsTimerDefined(std::string_view timerID) const override;

    Timers GetUnconsumedExpiredTimers() const override;
    Timers GetRunningTimersWithPrefix(std::string_view prefix) const override;
    Timers GetExpiredTimersWithPrefix(std::string_view prefix) const override;
    std::vector<std::string> GetAllActiveTimerIDs() const override;
    std::vector<std::string> GetAllExpiredTimerIDs() const override;

    bool RefreshTimerInfo(ITimerInfo& timer) override;
    void RefreshAll() override;
    void Save() override;
    void OnUpdate() override;
    void OnApplicationPause(bool paused) override;

protected:
    void OnCreate() override { Open(); }

private:
    void Open();
    using TimerPtr = TimeManagerSO::TimerPtr;
    using TimerLists = std::initializer_list<TimeManagerSO::Timers*>;

    void Notify(TimerRefreshEvent event, const TimerPtr& timer);
    bool SaveAndNotify(TimerRefreshEvent event, const TimerPtr& timer);
    bool SaveAndNotifyUpdated(const TimerPtr& timer);
    bool ExpireIfDue(const TimerPtr& timer);
    bool Remove(TimerLists lists, std::string_view timerID);
    void RestoreLoginDays() const;
    void OnLoginDay(const EventUniqueLoginDaysCounterChanged& event);
    void OnTimersReplaced();
    void AdjustToTimeZone();
    void NotifyReplaced();
    void NotifyRefreshed();

    std::string _uniqueSaveID = "casy";
    int _updateInterval = 10;  // frames between two checks for expired timers; if negative, timers only expire when they are accessed
    int _framesSinceRefresh = 0;
    TimeSpan _lastUpdate{};  // time of the last check by the device's clock
    std::unique_ptr<Saving::JsonDocDataStorageDirty<TimeManagerSO>> _storage;
    TimeManagerSO* _timers = nullptr;  // owned by _storage
    std::unordered_map<std::string, Engine::Listeners<RefreshListener>> _listeners;
    std::unordered_map<std::string, Engine::Listeners<ExpiredListener>> _expiredListeners;
};

}  // namespace Orvo::Timer
