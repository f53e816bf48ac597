#pragma once

#include "engine/objects/Cast.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "liveops/seasons/SeasonIdentifier.h"

namespace Orvo::Seasonality {

class SeasonInstance;

// What a module remembers of one run. It is in the save of that run, and goes with it.
class ASeasonModuleSaveData : public Saving::APersistentSaveNode {
protected:
    template <class T>
    void Change(T& value, std::type_identity_t<T> newValue) {
        if (value == newValue) return;
        value = std::move(newValue);
        SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    }
};

// One thing that a season offers: a pass, a draw, a currency that ends with it. Designers set it up in the season's definition, and
// every run gets a copy of its own.
//
// A run calls its modules in the order of their InitPriority:
//
//     OnSeasonStateChanged    whenever its state changes, also while it is being initialised
//     OnSeasonStarting        once in its life, before the change to InProgress
//     Initialize              unless it has ended
//     Terminate               and then, if it ended while the game was closed, OnOfflineSeasonEnd
class ASeasonModule : public Engine::Tracked {
public:
    // Its key among the modules of a definition.
    virtual std::string UniqueID() const = 0;
    // Lower comes first.
    virtual int InitPriority() const { return 0; }
    virtual bool IsActive() const { return true; }

    virtual void Initialize() {}
    virtual void Terminate() {}
    virtual void OnSeasonStarting() {}
    virtual void OnOfflineSeasonEnd() {}
    virtual void OnSeasonStateChanged(SeasonState newState) {}
    // What the player has earned here and not taken comes by letter, also where the end is noticed so late that nothing else hears of it.
    virtual void SendLeftovers() {}
    // Services that have to be there before any season starts.
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}

    SeasonInstance* ParentSeason() const { return _parentSeason; }
    bool IsInProgress() const;  // from the season's start to its end
    void SetParentSeason(SeasonInstance* season) { _parentSeason = season; }
    // Something that views show of it has changed.
    Utils::SafeSignal<SeasonInstance*, ASeasonModule&> StateChanged;

    // Its neighbours, in SeasonInstance.h.
    template <class T>
    T* TryGetModule() const;

protected:
    void DispatchStateChanged() { StateChanged.Dispatch(_parentSeason, *this); }

private:
    SeasonInstance* _parentSeason = nullptr;  // which owns it
};

// Tells modules apart across all seasons: in saves, in lookups and in links.
class SeasonModuleID : public Saving::SavedDefinition {};
class SeasonModuleIDTranslator : public Saving::DefinitionsTranslator<SeasonModuleID, SeasonModuleIDTranslator> {};

class UniqueSeasonModule : public ASeasonModule {
public:
    static void Describe(Engine::TypeBuilder<UniqueSeasonModule>& type);
    std::string UniqueID() const override { return _ID ? _ID->UniqueID() : "UNDEFINED"; }
    SeasonModuleID* ID() const { return _ID.Get(); }

protected:
    // None, with a word in the log, before it has a run.
    template <std::derived_from<ASeasonModuleSaveData> T>
    T* GetOrCreateSaveData() const;
    template <std::derived_from<ASeasonModuleSaveData> T>
    T* TryGetSaveData() const;

private:
    bool HasPlaceForData() const;

    Engine::Ref<SeasonModuleID> _ID;
};

class ITimedSeasonModule {
public:
    virtual ~ITimedSeasonModule() = default;
    // A run isn't over before each of these is.
    virtual void ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const = 0;
};

// Active for a part of the season, or beyond its end.
class TimedSeasonModule : public UniqueSeasonModule, public ITimedSeasonModule {
public:
    struct AnchoredTimeSpan {
        static void Describe(Engine::TypeBuilder<AnchoredTimeSpan>& type);
        DateTime MomentIn(const SeasonInstance& season) const;

        TimeAnchor Anchor = TimeAnchor::Start;
        DataStructures::UTimeSpan Distance;  // may be negative
    };

    static void Describe(Engine::TypeBuilder<TimedSeasonModule>& type);
    void ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const override;
    bool IsActive() const override { return _isActive; }
    // As designers left it: nobody ever sees it.
    bool IsOverAtOnce() const { return _start.Anchor == _end.Anchor && _end.Distance <= _start.Distance; }

    // Overrides call these first.
    void Initialize() override;
    void Terminate() override;
    void OnSeasonStateChanged(SeasonState) override { RefreshState(); }

protected:
    virtual void OnStateChanged(bool isActive) { DispatchStateChanged(); }

private:
    bool IsActiveInAnotherRun() const;
    void RefreshState();
    void AwaitNextTurn(const DateTime& now, const DateTime& turn);
    void OnNextTurn(Timer::TimerState state);

    AnchoredTimeSpan _start;
    AnchoredTimeSpan _end;
    bool _isActive = false;
    std::shared_ptr<Timer::TimerHandler> _nextTurn;  // while it is initialised; wakes it when it begins or ends in the middle of its run
};

}  // namespace Orvo::Seasonality
