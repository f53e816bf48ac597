#pragma once

#include "framework/saving/containers/ReplaceableVariable.h"
#include "liveops/seasons/SeasonDefinition.h"

namespace Orvo::Seasonality {

class SeasonalitySaveData;

// A run of a season: its dates, its state by the UTC clock, its modules and their data. It is part of the save.
class SeasonInstance : public Saving::APersistentSaveNode, public std::enable_shared_from_this<SeasonInstance> {
public:
    // If the game notices the end of a run later than this after EndDate, it doesn't initialise the modules. They only send unclaimed rewards.
    static constexpr TimeSpan LATE_TIME_INITIALIZATION = std::chrono::days(30);

    static void Describe(Engine::TypeBuilder<SeasonInstance>& type);
    SeasonInstance() = default;
    SeasonInstance(const SeasonPrototype& prototype, SeasonDefinition* definition);
    ~SeasonInstance() override;

    SeasonIdentifier* ID() const { return _id.get(); }
    std::string IDText() const { return _id ? _id->ToString() : ""; }
    SeasonDefinition* Definition() const { return _definition.Get(); }
    SeasonState CurrentState() const { return _state; }
    bool IsActive() const { return SeasonStateExtensions::IsActiveState(_state); }
    bool HasStarted() const { return _hasStarted; }  // the modules have been notified of the start
    // True if the season was closed during this run, even if it has opened again. All reached rewards are then sent by letter at the end, because the
    // player had less time to claim them.
    bool WasClosed() const { return _wasClosed; }
    const DateTime& StartDate() const { return _startDate; }
    TimeSpan Duration() const { return _duration; }
    DateTime EndDate() const { return _startDate + _duration; }  // overtime begins here
    // Returns the time since the game noticed the end of the run. If the end wasn't noticed yet, or was noticed in the future because the clock was
    // set back since, returns the time since EndDate.
    TimeSpan TimeSinceEnd(const DateTime& now) const;
    DateTime AnnounceDate() const { return _startDate - _announceOffset.value_or(TimeSpan::zero()); }
    DateTime GetAnchorDate(TimeAnchor anchor) const;
    // The run's timer counts down to the start, then to the end, and then to the end of the overtime. Its ID consists of this prefix and the ID of
    // the run.
    static constexpr std::string_view TimerPrefix = "SeasonEvent_";
    std::string TimerID() const { return std::string(TimerPrefix) + IDText(); }
    Utils::SafeSignal<SeasonInstance&, SeasonState> StateChanged;
    // Sent before the modules are terminated. A new run with the same ID may exist after the next SeasonalityManager::SeasonsRefreshed.
    Utils::SafeSignal<> Terminated;

    // Returns the first module of type T (a class or an interface) that passes the filter, or null.
    template <class T, std::predicate<T&> Filter>
    T* TryGetModule(Filter&& filter) const {
        for (const auto& module : _modules) {
            if (auto* typed = Engine::As<T>(module.get()); typed && filter(*typed)) return typed;
        }
        return nullptr;
    }
    template <class T>
    T* TryGetModule() const {
        return TryGetModule<T>([](const T&) { return true; });
    }
    template <class T>
    T* TryGetModule(const SeasonModuleID* id) const {
        return TryGetModule<T>([id](T& module) {
            auto* unique = Engine::As<UniqueSeasonModule>(&module);
            return unique && unique->ID() == id;
        });
    }
    template <class T>
    std::vector<T*> GetModulesImplementing() const {
        std::vector<T*> fitting;
        for (const auto& module : _modules) {
            if (auto* typed = Engine::As<T>(module.get())) fitting.push_back(typed);
        }
        return fitting;
    }

    // Returns the ID of the letter that the module sends at the end of the run. The ID changes if the run continues after that, because the clock was
    // ahead. Otherwise, the second letter would replace the first one or count as claimed.
    std::string LetterID(const ASeasonModule& module) const;

    // Returns all runs, including this one. For modules that share something with other runs: the manager can't be found while seasons start.
    const SeasonRuns::Runs& AllSeasons() const;

    // Returns the saved data of a module. moduleID is its save ID. Data of another type are replaced.
    template <std::derived_from<ASeasonModuleSaveData> T>
    T& GetOrCreateModuleData(const std::string& moduleID) {
        if (auto* existing = TryGetModuleData<T>(moduleID)) return *existing;
        auto created = std::make_shared<T>();
        SetModuleData(moduleID, created);
        return *created;
    }
    template <std::derived_from<ASeasonModuleSaveData> T>
    T* TryGetModuleData(const std::string& moduleID) const {
        auto found = _moduleSaveData.find(moduleID);
        return found == _moduleSaveData.end() ? nullptr : Engine::As<T>(found->second.get());
    }

    // The following functions are for SeasonalityManager.
    bool Initialized() const { return _initialized; }
    bool IsValid() const { return IsComplete() && _definition->IsValid(); }  // false also if a newer version of the game has defined the season
    bool Validate();
    void Initialize();
    void EnsureSeasonStarted() { EnsureSeasonStarted(_state); }
    void Terminate();
    void HandleOfflineSeasonEnd();
    // Called instead of Initialize while the season is closed (SeasonDefinition::Enabled). The run rests in the save, and continues if the season
    // opens again before EndDate. Otherwise, it ends like a run whose end the player has missed.
    void Rest();
    // Sent when a timer has expired, so that the state may have to change.
    Utils::SafeSignal<> TimeIsUp;
    void RefreshCurrentState();
    bool IsTimeUp() const;  // true if the state must change, even if the timer hasn't expired yet

    // The following functions are for schedules. New dates change the state only at the next refresh, for example when a run's timer expires.
    bool IsFromPrototype(const SeasonPrototype& prototype) const { return _id && prototype.ID && *_id == *prototype.ID; }
    void TryRefreshFromPrototype(const SeasonPrototype& prototype);
    void TryUpdateDefinition(SeasonDefinition* definition);  // changes the definition only while the run is Upcoming

    void OnRegistered() override { RegisterNodes(_moduleSaveData); }
    void OnUnregistered() override { UnregisterNodes(_moduleSaveData); }

private:
    friend class SeasonalitySaveData;
    bool IsComplete() const { return _id && _id->IsValid() && _definition; }
    std::shared_ptr<Timer::TimerHandler> MakeTimer(const std::string& id);
    void StopTimers();
    void MakeModules();
    void EndMissedRun();
    void SetState(SeasonState state);
    void EnsureSeasonStarted(SeasonState state);
    std::pair<SeasonState, TimeSpan> StateAt(const DateTime& now) const;  // returns the state and its remaining time
    void OnTimerState(Timer::TimerState state);
    template <class Call>
    void ForEachModule(Call&& call);
    void SetModuleData(const std::string& moduleID, std::shared_ptr<ASeasonModuleSaveData> data);

    SeasonIdentifierPtr _id;
    Engine::Ref<SeasonDefinition> _definition;
    SeasonState _state = SeasonState::Undefined;
    DateTime _startDate;
    TimeSpan _duration{};
    std::optional<TimeSpan> _announceOffset;
    std::map<std::string, std::shared_ptr<ASeasonModuleSaveData>> _moduleSaveData;
    bool _hasStarted = false;
    bool _wasClosed = false;
    int _continuations = 0;  // how often the run has continued after its end, because the clock was ahead
    std::optional<DateTime> _endNoticed;

    Engine::Ref<SeasonalitySaveData> _save;
    bool _initialized = false;
    std::shared_ptr<Timer::TimerHandler> _timer, _announcement;
    SeasonDefinition::Modules _modules;
};

// Saves all runs: upcoming, current and past ones.
class SeasonalitySaveData : public Saving::APersistentSaveRoot {
public:
    using Runs = SeasonRuns::Runs;
    static void Describe(Engine::TypeBuilder<SeasonalitySaveData>& type);
    void Initialize() override;
    void WriteDefaults() override { _seasons.clear(); }

    const Runs& Seasons() const { return _seasons; }
    template <class Predicate>
    void RemoveSeasons(Predicate&& predicate) {
        Runs remaining;
        for (const auto& season : _seasons) {
            if (season && !predicate(*season)) remaining.push_back(season);
        }
        if (remaining.size() != _seasons.size()) RefreshSeasons(std::move(remaining));
    }
    void RefreshSeasons(Runs seasons);

private:
    Runs _seasons;
};

class SeasonalitySaveDataContainer : public Saving::NotifiesWhenReplaced<Saving::APersistentTreeVariable<SeasonalitySaveData>> {};

template <class T>
T* ASeasonModule::TryGetModule() const {
    return _parentSeason ? _parentSeason->TryGetModule<T>() : nullptr;
}
template <std::derived_from<ASeasonModuleSaveData> T>
T* UniqueSeasonModule::GetOrCreateSaveData() const {
    return HasPlaceForData() ? &ParentSeason()->GetOrCreateModuleData<T>(_ID->SaveID()) : nullptr;
}
template <std::derived_from<ASeasonModuleSaveData> T>
T* UniqueSeasonModule::TryGetSaveData() const {
    return ParentSeason() && _ID ? ParentSeason()->TryGetModuleData<T>(_ID->SaveID()) : nullptr;
}
template <std::derived_from<ASeasonModuleSaveData> T>
const T& UniqueSeasonModule::SavedData() const {
    static const T empty;
    auto* data = TryGetSaveData<T>();
    return data ? *data : empty;
}

}  // namespace Orvo::Seasonality
