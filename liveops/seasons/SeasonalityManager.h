#pragma once

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::Seasonality {

// Removes runs from the save before they are started. ShouldRemove may only use the saved data of a run, because modules don't exist yet.
class ASeasonRemovalFilter {
public:
    virtual ~ASeasonRemovalFilter() = default;
    virtual bool ShouldRemove(const SeasonInstance& season) const = 0;
};

class SeasonIDRemovalFilter : public ASeasonRemovalFilter {
public:
    static void Describe(Engine::TypeBuilder<SeasonIDRemovalFilter>& type);
    bool ShouldRemove(const SeasonInstance& season) const override;

private:
    std::vector<SeasonIdentifierPtr> _ids;
    std::vector<SeasonState> _requiredStates{SeasonState::Upcoming};  // only removes runs in one of these states; empty means any state
};

// Manages all runs of all seasons. Features find their modules here:
//
//     if (auto* pass = seasons.TryGetActiveUniqueModule<BattlePassSeasonModule>(_passID.Get())) Show(*pass);
//
// If two runs have the same module, a run in progress is preferred, then the first in the list.
class SeasonalityManager : public Loader::ALoadableServiceManager<SeasonalityManager, Timer::ITimerManager>, public Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityManager>& type);

    // Sent after the modules of the run have been notified. Not sent while a run is being initialised; SeasonsRefreshed follows then.
    Utils::SafeSignal<SeasonInstance&, SeasonState> SeasonStateChanged;
    // Sent when runs may have been added, removed or restarted.
    Utils::SafeSignal<> SeasonsRefreshed;
    // Call this when there may be new runs, for example after a feature was unlocked. Running seasons continue unless terminateExisting is set. A
    // call while seasons are being started is delayed to the end of the frame.
    void RefreshSeasons(bool terminateExisting);

    const SeasonRuns::Runs& Seasons() const { return _saveDataContainer->GetValue()->Seasons(); }
    // Returns the first run in the list that passes the predicate, or null.
    template <class Predicate>
    SeasonInstance* TryGetSeason(Predicate&& predicate) const {
        for (const auto& season : Seasons()) {
            if (season && predicate(*season)) return season.get();
        }
        return nullptr;
    }

    template <class T, class ModulePredicate, class SeasonPredicate>
    T* TryGetModule(ModulePredicate&& modulePredicate, SeasonPredicate&& seasonPredicate) const {
        T* found = nullptr;
        FindSeason([&](SeasonInstance& season) {
            if (seasonPredicate(season)) found = season.TryGetModule<T>(modulePredicate);
            return found != nullptr;
        });
        return found;
    }
    template <class T>
    T* TryGetModule() const {
        return TryGetModule<T>(Any, Any);
    }
    // Returns the first active module of type T, or null. Only searches runs that are active and whose definition is enabled.
    template <class T>
    T* TryGetActiveModule() const {
        return TryGetModule<T>([](T& module) { return module.IsActive(); }, IsSeasonActive);
    }
    template <class T>
    T* TryGetUniqueModule(const SeasonModuleID* id) const {
        return TryGetModule<T>([id](T& module) { return module.ID() == id; }, Any);
    }
    template <class T>
    T* TryGetActiveUniqueModule(const SeasonModuleID* id) const {
        return TryGetModule<T>([id](T& module) { return module.ID() == id && module.IsActive(); }, IsSeasonActive);
    }
    // Does the same for callers that may run without a SeasonalityManager. Returns null then, and also if id is null.
    template <class T>
    static T* FindActive(const SeasonModuleID* id) {
        auto* seasons = Core::AGame::Service<SeasonalityManager>();
        return seasons && id ? seasons->TryGetActiveUniqueModule<T>(id) : nullptr;
    }

    void OnApplicationPause(bool paused) override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    static constexpr auto Any = [](const auto&) { return true; };
    static constexpr auto IsSeasonActive = [](const SeasonInstance& season) { return season.IsActive(); };

    void FindSeason(Engine::FunctionRef<bool(SeasonInstance&)> isWanted) const;
    void Start();
    void RemoveOldTimers() const;
    void RemoveOldSeasons();
    void UpdateRuns();
    void StartSeason(SeasonInstance& season);
    void TerminateSeasons();
    void OnSaveReplaced();
    void OnSeasonStateChanged(SeasonInstance& season, SeasonState state);
    void RefreshStates();
    void PlanSeasons() { RefreshSeasons(false); }

    bool _clearOldSeasons = false;
    DataStructures::UTimeSpan _clearMaxAge;
    Engine::Ref<SeasonalitySaveDataContainer> _saveDataContainer;
    std::vector<std::shared_ptr<ASeasonRemovalFilter>> _removalFilters;
    bool _isRefreshing = false;
    bool _endsSeasonsFirst = false;  // terminate all seasons in the next refresh
    SeasonRuns::Runs _started;       // the runs to terminate; some may no longer be in the save
};

}  // namespace Orvo::Seasonality
