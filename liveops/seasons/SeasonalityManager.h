#pragma once

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::Seasonality {

// Drops runs from the save before anything of them comes to life. Only what is saved of a run can be asked for.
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
    std::vector<SeasonState> _requiredStates{SeasonState::Upcoming};  // none means any
};

// Every run of every season. Features find their modules here:
//
//     if (auto* pass = seasons.TryGetActiveUniqueModule<BattlePassSeasonModule>(_passID.Get())) Show(*pass);
//
// Of two runs that have the same module, the one that is in progress comes first, and then the older one.
class SeasonalityManager : public Loader::ALoadableServiceManager<SeasonalityManager>, public Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityManager>& type);

    // Of any run, as soon as its modules have heard of it.
    Utils::SafeSignal<SeasonInstance&, SeasonState> SeasonStateChanged;
    // There may be other runs than before, or the same ones with new modules.
    Utils::SafeSignal<> SeasonsRefreshed;
    // To be called when there may be other runs than before, such as when a feature was unlocked. Those that run go on. Who asks while
    // seasons start gets it at the end of the frame.
    void RefreshSeasons(bool terminateExisting);

    const SeasonRuns::Runs& Seasons() const { return _saveDataContainer->GetValue()->Seasons(); }
    // The first in the order of the list.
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
    // Of a run that can be seen, and not one that rests.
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
    void FollowClock();
    void PlanSeasons() { RefreshSeasons(false); }

    bool _clearOldSeasons = false;
    DataStructures::UTimeSpan _clearMaxAge;
    Engine::Ref<SeasonalitySaveDataContainer> _saveDataContainer;
    std::vector<std::shared_ptr<ASeasonRemovalFilter>> _removalFilters;
    bool _isRefreshing = false;
    bool _endsSeasonsFirst = false;  // the next refresh
    SeasonRuns::Runs _started;  // whom it has to terminate, also when the save no longer has them
};

}  // namespace Orvo::Seasonality
