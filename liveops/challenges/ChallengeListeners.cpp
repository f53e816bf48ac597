/*
 * Turns challenge events into economy records for analytics and into battle pass points. The
 * analytics module registers one handler for each event type; a handler builds an earn or spend
 * record that carries the season's ID, and leaves out currency amounts that are undefined or not
 * above zero. The two points listeners subscribe in Initialize and answer a matching event by
 * dispatching PointsEarned with a configured number of points. The handlers only read the event,
 * so nothing here changes the state of a challenge.
 */
#include "engine/types/Type.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "liveops/challenges/ChallengeEntryCostModule.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/seasons/battlepass/BattlePassSeasonTemplate.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/AnalyticsEvents.h"

// Listeners to challenge events: analytics, and points for battle passes.
namespace Entities::Seasonality {
namespace {

using namespace Orvo::Analytics;

class ChallengeAnalyticsModule : public AAnalyticsModule {
protected:
    static std::string IDOf(const Engine::Ref<SeasonInstance>& season) { return season ? season->IDText() : ""; }
    static bool IsWorthReporting(const CurrencyAmount& amount) { return amount.IsDefined() && amount.ExactValue() > 0; }
    // The handlers chain their own parameters onto the returned record. Since all records share
    // the category "challenge", detail is what tells the kinds of event apart.
    auto Earn(const char* detail, const Engine::Ref<SeasonInstance>& season, ClaimMethod method) {
        return LogEconomyEarn(Analytics(), "challenge", method).SourceId(IDOf(season)).SourceDetail(detail);
    }
    auto Spend(const char* detail, const Engine::Ref<SeasonInstance>& season) {
        return LogEconomySpend(Analytics(), "challenge").SinkId(IDOf(season)).SinkDetail(detail);
    }
    void RegisterListeners() override {
        On<ChallengeEntryCostResetEvent>([this](const ChallengeEntryCostResetEvent& event) {
            bool hasMoney = IsWorthReporting(event.GrantedCurrency);
            // A reset can grant currency, attempts, both or neither, and only the last case goes
            // unreported. With 2 attempts and no currency, the record gets granted_attempts but no
            // amounts.
            if (!hasMoney && event.GrantedAttempts < 1) return;
            auto earned = Earn("periodic_reset", event.Season, ClaimMethod::Free).Param("storage_mode", Engine::EnumText(event.StorageMode));
            if (event.GrantedAttempts > 0) earned.Param("granted_attempts", event.GrantedAttempts);
            if (hasMoney) earned.ParamAmounts(event.GrantedCurrency);
        });
        On<ChallengeCheckpointRewardClaimedEvent>([this](const ChallengeCheckpointRewardClaimedEvent& event) {
            Earn("checkpoint", event.Season, ClaimMethod::Free)
                .Param("checkpoint_index", event.CheckpointIndex)
                .Param("stage_index", event.StageIndex)
                .ParamReward(event.Reward);
        });
        On<ChallengeAttemptPurchasedEvent>([this](const ChallengeAttemptPurchasedEvent& event) {
            // The parameter is generic so that the same code can complete both a spend record and
            // an earn record.
            auto notify = [&](auto money, const CurrencyAmount& amount) {
                money.Param("purchase_count", event.PurchaseCountAfter)
                    .Param("storage_mode", Engine::EnumText(event.StorageMode))
                    .ParamAmounts(amount);
            };
            // One purchase can give two records: a spend for the price and an earn for the
            // currency that it granted. For a price of 50 and a grant of 100, both are logged with
            // the same purchase count.
            if (IsWorthReporting(event.LadderCost)) notify(Spend("attempt_purchase", event.Season), event.LadderCost);
            // This depends on whether a cost is defined, not on its size: a defined cost of zero
            // gives no spend record, but the earn still has the method Currency.
            auto method = event.LadderCost.IsDefined() ? ClaimMethod::Currency : ClaimMethod::Free;
            if (IsWorthReporting(event.GrantedCurrency)) notify(Earn("attempt_purchase", event.Season, method), event.GrantedCurrency);
        });
        On<ChallengeAttemptConsumedEvent>([this](const ChallengeAttemptConsumedEvent& event) {
            if (!IsWorthReporting(event.CurrencyCost)) return;
            Spend("attempt_entry", event.Season).Param("storage_mode", Engine::EnumText(event.StorageMode)).ParamAmounts(event.CurrencyCost);
        });
    }
};

// Gives points for each completed floor, or only for floors above the highest one that the player had reached before the attempt.
class ChallengeRunCompletedPointsListener : public Orvo::Seasonality::ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<ChallengeRunCompletedPointsListener>& type) {
        type.Both<&ChallengeRunCompletedPointsListener::_pointsPerRun, &ChallengeRunCompletedPointsListener::_onlyForMaxReached>();
    }
    void Initialize(Orvo::Seasonality::BattlePassSeasonModule&) override {
        _subscriptions.ListenToEvent<FloorCompleted>({this, &ChallengeRunCompletedPointsListener::OnFloorCompleted});
    }

private:
    using FloorCompleted = Level::GameplayEvents::ChallengeFloorCompletedEvent;
    void OnFloorCompleted(const FloorCompleted& floor) {
        // Example for _onlyForMaxReached: if the index at the start was 7 and the player completes
        // the floors 6, 7, 8 and 9, only 8 and 9 give points.
        if (!_onlyForMaxReached || floor.StageIndex > floor.MaxReachedStageOnChallengeStartIndex) PointsEarned.Dispatch(_pointsPerRun);
    }
    int _pointsPerRun = 1;
    bool _onlyForMaxReached = false;
};

class ChallengeRunStartedPointsListener : public Orvo::Seasonality::ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<ChallengeRunStartedPointsListener>& type) {
        type.Both<&ChallengeRunStartedPointsListener::_pointsPerRun>();
    }
    void Initialize(Orvo::Seasonality::BattlePassSeasonModule&) override {
        _subscriptions.ListenToEvent<ChallengeRunStartedEvent>({this, &ChallengeRunStartedPointsListener::OnRunStarted});
    }

private:
    // The points are given as soon as the run starts, whatever its result will be.
    void OnRunStarted(const ChallengeRunStartedEvent&) { PointsEarned.Dispatch(_pointsPerRun); }
    int _pointsPerRun = 1;
};

// The class is in an unnamed namespace, so other source files can't refer to it by name. This
// object is what uses it.
const Engine::Described<ChallengeAnalyticsModule> analytics;

}  // namespace
}  // namespace Entities::Seasonality
