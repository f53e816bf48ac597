#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Entities::Monetization {

struct AdPlacementsUseData {
    static void Describe(Engine::TypeBuilder<AdPlacementsUseData>& type);
    std::optional<Orvo::DateTime> LastUseTime;
    int CurrentPeriodUses = 0;  // number of uses in the period that contains LastUseTime
};

// Stores how often each placement was used.
class MonetizationSO : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<MonetizationSO>& type);
    AdPlacementsUseData Find(const std::string& placementID) const;
    void Set(const std::string& placementID, const AdPlacementsUseData& data);

private:
    std::map<std::string, AdPlacementsUseData> _placementsData;
};
class MonetizationDataVariable : public Orvo::Saving::APersistentTreeVariable<MonetizationSO> {};

struct PeriodUsageLimitConfig {
    static void Describe(Engine::TypeBuilder<PeriodUsageLimitConfig>& type);
    int MaxUses = 3;
    Orvo::DataStructures::UTimeSpan PeriodDuration{std::chrono::days(1)};
    // Start of any period; the default date is a Monday, so that periods of a week begin on Mondays.
    Orvo::DataStructures::UDateTime PeriodStart{Orvo::DateTime()};
};

// A place in the game that rewards the player for a video, with its usage limit.
class AdPlacementDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AdPlacementDefinition>& type);

    bool IsRequirementMet() const { return Orvo::Conditions::ConditionExtensions::TryEvaluate(_requirement); }
    bool IsAvailable() const { return IsRequirementMet() && GetRemainingUses() > 0; }
    bool HasUseLimit() const { return _hasUseLimit; }
    int MaxUses() const { return _hasUseLimit ? _useLimit.MaxUses : 1; }
    int GetRemainingUses() const;
    // Returns the ID of the timer that ends when the placement's uses are reset.
    std::string GetUsagePeriodTimerID() const { return UniqueID() + "_UsagePeriod"; }
    Orvo::Utils::SafeSignal<> StateChangedSignal;

    void Initialize(MonetizationDataVariable* data);
    // Counts a use. Videos that started in an earlier period aren't counted.
    void RegisterUse(const Orvo::DateTime& startTime = Orvo::DateTime::UtcNow());

private:
    bool IsLimited() const { return _hasUseLimit || _cooldownAfterUse > Orvo::TimeSpan::zero(); }
    Orvo::Timer::Period UsagePeriod() const;
    AdPlacementsUseData Uses() const;
    void StartPeriodTimer();
    void OnTimer(Orvo::Timer::TimerState state);
    void OnRequirementChange() { StateChangedSignal.Dispatch(); }

    std::unique_ptr<Orvo::Unlockables::IRequirement> _requirement;
    bool _hasUseLimit = false;
    PeriodUsageLimitConfig _useLimit;
    Orvo::DataStructures::UTimeSpan _cooldownAfterUse;  // time between two uses; only applies if the number of uses isn't limited

    Engine::Ref<MonetizationDataVariable> _data;
    Orvo::Timer::TimerHandler _usagePeriod;
};

class AdPlacementDefinitionTranslator : public Orvo::Saving::DefinitionsTranslator<AdPlacementDefinition, AdPlacementDefinitionTranslator> {};

}  // namespace Entities::Monetization
