/*
 * Limits how often an advert placement can be used and tells listeners when that changes. The uses
 * are saved in MonetizationSO under the placement's ID, while AdPlacementDefinition holds the
 * rules and a timer. Initialize has to come before RegisterUse, which saves the use, starts the
 * timer and dispatches StateChangedSignal. GetRemainingUses works from the saved data, so the
 * result doesn't depend on the timer running.
 */
#include "services/ads/placements/AdPlacementDefinition.h"

#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/stats/conditions/AComparingCondition.h"

namespace Entities::Monetization {

using Orvo::Timer::Period;

// An unknown placement gives the default, with no last use and a count of 0. The result is a copy,
// so changes have to go back through Set.
AdPlacementsUseData MonetizationSO::Find(const std::string& placementID) const {
    auto found = _placementsData.find(placementID);
    return found == _placementsData.end() ? AdPlacementsUseData() : found->second;
}

void MonetizationSO::Set(const std::string& placementID, const AdPlacementsUseData& data) {
    _placementsData[placementID] = data;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void AdPlacementDefinition::Initialize(MonetizationDataVariable* data) {
    _data = data;
    if (_requirement) {
        _requirement->AddFollower({this, &AdPlacementDefinition::OnRequirementChange});
    }
    // The requirement is followed for every placement, but only limited ones need a timer.
    if (!IsLimited()) return;
    _usagePeriod.SignalOnTimerStateChange.AddListener({this, &AdPlacementDefinition::OnTimer});
    _usagePeriod.Enable(GetUsagePeriodTimerID());
    // Resumes a period that began in an earlier session, since the time of the last use is saved.
    StartPeriodTimer();
}

Period AdPlacementDefinition::UsagePeriod() const {
    // A cycle ends at a fixed time, a cooldown counts from the use. After a use at 23:00, a daily
    // cycle that starts at midnight ends an hour later, but a cooldown of four hours ends at
    // 03:00.
    return _hasUseLimit ? Period::Cycle(_useLimit.PeriodDuration, _useLimit.PeriodStart) : Period::Since(_cooldownAfterUse);
}

AdPlacementsUseData AdPlacementDefinition::Uses() const { return _data ? _data->GetValue()->Find(UniqueID()) : AdPlacementsUseData(); }

int AdPlacementDefinition::GetRemainingUses() const {
    if (!IsLimited()) return std::numeric_limits<int>::max();
    AdPlacementsUseData uses = Uses();
    // The saved count can exceed the limit if MaxUses was lowered. With 5 saved uses and a limit
    // of 3, the difference is -2, which becomes 0.
    return UsagePeriod().HasPassedSince(uses.LastUseTime) ? MaxUses() : std::max(MaxUses() - uses.CurrentPeriodUses, 0);
}

void AdPlacementDefinition::RegisterUse(const Orvo::DateTime& startTime) {
    if (!_data) return Debug::LogError("AdPlacementDefinition not initialized with usage data.", this);
    // Doesn't apply to a cooldown, because a video that lasts longer than the cooldown would then
    // never count.
    if (_hasUseLimit && UsagePeriod().HasPassedSince(startTime)) return;
    AdPlacementsUseData uses = Uses();
    // Needs the time of the previous use, so it comes before LastUseTime is changed. A count of 2
    // becomes 3 in the same period and 1 in a new one.
    uses.CurrentPeriodUses = IsLimited() && UsagePeriod().HasPassedSince(uses.LastUseTime) ? 1 : uses.CurrentPeriodUses + 1;
    uses.LastUseTime = UsagePeriod().CountCycle(uses.LastUseTime);
    _data->GetValue()->Set(UniqueID(), uses);
    // Reads the saved data, so it has to follow Set. Listeners are notified last and see the new
    // count.
    StartPeriodTimer();
    StateChangedSignal.Dispatch();
}

// Starts a timer that notifies listeners at the end of the period. Whether the period is over depends only on the saved time of the last use.
void AdPlacementDefinition::StartPeriodTimer() {
    auto last = Uses().LastUseTime;
    if (!IsLimited() || !last || UsagePeriod().HasPassedSince(last)) return;
    // After a use at 10:00 with a cooldown of four hours, a start at 11:30 sets the timer to two
    // and a half hours.
    _usagePeriod.StartTimer(UsagePeriod().EndFor(*last) - Orvo::Timer::TimerUtils::UtcNow());
}

void AdPlacementDefinition::OnTimer(Orvo::Timer::TimerState state) {
    if (state != Orvo::Timer::TimerState::Expired) return;
    StartPeriodTimer();  // starts the timer again if the clock was set back, because the period isn't over then
    StateChangedSignal.Dispatch();
}

// Compares how often a placement can still be used in the current period.
class AdPlacementUsesLeftCondition : public Orvo::Conditions::AIntCondition {
public:
    static void Describe(Engine::TypeBuilder<AdPlacementUsesLeftCondition>& type) {
        type.Base<Orvo::Conditions::AIntCondition>();
        type.Field<&AdPlacementUsesLeftCondition::_placement>().Needed();
    }

private:
    // Without a placement there is no value to compare, which differs from 0 remaining uses.
    std::optional<int> TryGetValue() const override { return _placement ? std::optional(_placement->GetRemainingUses()) : std::nullopt; }
    Engine::Ref<AdPlacementDefinition> _placement;
};

void AdPlacementsUseData::Describe(Engine::TypeBuilder<AdPlacementsUseData>& type) {
    type.Saved<&AdPlacementsUseData::LastUseTime>();
    // The name in saved games is independent of the field's name. Changing the text would lose the
    // counts of existing players.
    type.Saved("currUsesCount", &AdPlacementsUseData::CurrentPeriodUses).Between(0, 1'000'000);
}
void MonetizationSO::Describe(Engine::TypeBuilder<MonetizationSO>& type) { type.Saved("placementData", &MonetizationSO::_placementsData); }
void PeriodUsageLimitConfig::Describe(Engine::TypeBuilder<PeriodUsageLimitConfig>& type) {
    type.Both<&PeriodUsageLimitConfig::MaxUses>().AtLeast(0);
    type.Both<&PeriodUsageLimitConfig::PeriodDuration, &PeriodUsageLimitConfig::PeriodStart>();
}
void AdPlacementDefinition::Describe(Engine::TypeBuilder<AdPlacementDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Both<&AdPlacementDefinition::_requirement, &AdPlacementDefinition::_hasUseLimit>();
    type.Both("useLimitConfig", &AdPlacementDefinition::_useLimit);
    type.Both("cdAfterUse", &AdPlacementDefinition::_cooldownAfterUse);
    // An empty text means that the definition is valid. Only a use limit needs a positive period;
    // a cooldown of zero just means that there is none.
    type.Check([](const AdPlacementDefinition& placement) {
        bool hasNoPeriod = placement._hasUseLimit && Orvo::TimeSpan(placement._useLimit.PeriodDuration) <= Orvo::TimeSpan::zero();
        return hasNoPeriod ? "[AdPlacementDefinition] AdPlacementDefinition has invalid PeriodDuration in PeriodUsageLimitConfig." : "";
    });
}
static const Engine::Described<MonetizationDataVariable, AdPlacementDefinitionTranslator> described;
static const Engine::NamesOf<AdPlacementDefinition> placements("ad placement", &AdPlacementDefinition::UniqueID);

}  // namespace Entities::Monetization
