#pragma once

#include "engine/objects/Cast.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "liveops/seasons/SeasonIdentifier.h"

namespace Orvo::Seasonality {

class SeasonInstance;

// Base class for the data that a module saves in its run. The data are deleted with the run.
class ASeasonModuleSaveData : public Saving::APersistentSaveNode {
protected:
    template <class T>
    void Change(T& value, std::type_identity_t<T> newValue) {
        if (value == newValue) return;
        value = std::move(newValue);
        SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    }
};

// A feature of a season, such as a battle pass, a lucky draw or a currency that expires with the season. Designers define modules in the
// SeasonDefinition. Each run gets its own copies.
//
// A run calls its modules in the order of their InitPriority:
//
//     OnSeasonStateChanged    on each change of state, also during initialisation
//     OnSeasonStarting        once per run, when it is in progress; before OnSeasonStateChanged, or after it if the run is just being initialised
//     Initialize              if the run has not ended
//     Terminate               followed by OnOfflineSeasonEnd if the run ended while the game was closed
class ASeasonModule : public Engine::Tracked {
public:
    // Identifies the module within its definition.
    virtual std::string UniqueID() const = 0;
    // Modules with lower values are called first.
    virtual int InitPriority() const { return 0; }
    virtual bool IsActive() const { return true; }

    virtual void Initialize() {}
    virtual void Terminate() {}
    virtual void OnSeasonStarting() {}
    virtual void OnOfflineSeasonEnd() {}
    virtual void OnSeasonStateChanged(SeasonState newState) {}
    // Sends earned but unclaimed rewards by letter. If the end is noticed very late or while the season is closed, this is the only function that is
    // called.
    virtual void SendLeftovers() {}
    // Adds the services that must be loaded before any season starts.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}

    SeasonInstance* ParentSeason() const { return _parentSeason; }
    bool IsInProgress() const;  // true from the season's start to its end
    void SetParentSeason(SeasonInstance* season) { _parentSeason = season; }
    // Removes all listeners in _subscriptions, and terminates the module.
    void End() {
        _subscriptions.End();
        Terminate();
    }
    // Sent when something that views show has changed.
    Utils::SafeSignal<SeasonInstance*, ASeasonModule&> StateChanged;

    // Returns another module of the same run, or null. Defined in SeasonInstance.h.
    template <class T>
    T* TryGetModule() const;

protected:
    void DispatchStateChanged() { StateChanged.Dispatch(_parentSeason, *this); }

    Core::Subscriptions _subscriptions;  // the listeners that are removed when the run ends

private:
    SeasonInstance* _parentSeason = nullptr;  // the run that owns this module
};

// Identifies a module across all seasons, in saves, lookups and links.
class SeasonModuleID : public Saving::SavedDefinition {};
class SeasonModuleIDTranslator : public Saving::DefinitionsTranslator<SeasonModuleID, SeasonModuleIDTranslator> {};

class UniqueSeasonModule : public ASeasonModule {
public:
    static void Describe(Engine::TypeBuilder<UniqueSeasonModule>& type);
    std::string UniqueID() const override { return _ID ? _ID->UniqueID() : "UNDEFINED"; }
    SeasonModuleID* ID() const { return _ID.Get(); }

protected:
    // Returns the data that the module saves in its run, and creates them if necessary. Returns null if the module has no run yet or no ID. A missing
    // run is logged as an error.
    template <std::derived_from<ASeasonModuleSaveData> T>
    T* GetOrCreateSaveData() const;
    template <std::derived_from<ASeasonModuleSaveData> T>
    T* TryGetSaveData() const;
    // Returns the saved data, or those of a new run if nothing is saved.
    template <std::derived_from<ASeasonModuleSaveData> T>
    const T& SavedData() const;

private:
    bool HasPlaceForData() const;

    Engine::Ref<SeasonModuleID> _ID;  // identifies the module in saves, and lets windows find it
};

class ITimedSeasonModule {
public:
    virtual ~ITimedSeasonModule() = default;
    // Returns the time frame of the module. The run stays in Overtime until the time frames of all its modules have ended.
    virtual void ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const = 0;
};

// A module that is active for a part of the season, or longer than the season.
class TimedSeasonModule : public UniqueSeasonModule, public ITimedSeasonModule {
public:
    struct AnchoredTimeSpan {
        static void Describe(Engine::TypeBuilder<AnchoredTimeSpan>& type);
        DateTime MomentIn(const SeasonInstance& season) const;

        TimeAnchor Anchor = TimeAnchor::Start;
        DataStructures::UTimeSpan Distance;  // the time from the anchor; negative means before the anchor
    };

    static void Describe(Engine::TypeBuilder<TimedSeasonModule>& type);
    void ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const override;
    bool IsActive() const override { return _isActive; }
    // Returns true if both times have the same anchor and the end isn't after the start, so that the module is never active.
    bool IsNeverActive() const { return _start.Anchor == _end.Anchor && _end.Distance <= _start.Distance; }

    // Overrides must call the base function first.
    void Initialize() override;
    void Terminate() override;
    void OnSeasonStateChanged(SeasonState) override { RefreshState(); }

protected:
    virtual void OnStateChanged(bool isActive) { DispatchStateChanged(); }

private:
    bool IsActiveInAnotherRun() const;
    void RefreshState();
    void StartTimerFor(const DateTime& now, const DateTime& boundary);
    void OnTimer(Timer::TimerState state);

    AnchoredTimeSpan _start;  // the beginning of the module's time, relative to the season
    AnchoredTimeSpan _end;    // the end of the module's time, relative to the season
    bool _isActive = false;
    // A timer that exists while the module is initialised. Refreshes the state when the module's time starts or ends at another time than the run.
    std::shared_ptr<Timer::TimerHandler> _nextChange;
};

}  // namespace Orvo::Seasonality
