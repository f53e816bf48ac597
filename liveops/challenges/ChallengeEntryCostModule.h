#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "game/level/fight/run/ALevelContext.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Entities::Seasonality {

using Orvo::Currencies::CurrencyAmount;
using Orvo::Seasonality::SeasonInstance;
using Orvo::Seasonality::SeasonState;

class ChallengeEntryCostSaveData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<ChallengeEntryCostSaveData>& type);
    int RemainingAttempts() const { return _remaining; }
    void SetRemainingAttempts(int count) { Change(_remaining, count); }
    int PurchaseCount() const { return _purchases; }
    void SetPurchaseCount(int count) { Change(_purchases, count); }
    int AllPurchases() const { return _purchases + _earlierPurchases; }
    void BeginPeriod(int unusedPurchases) {
        Change(_purchases, 0);
        Change(_earlierPurchases, unusedPurchases);
    }
    int MaxCurrencyThisCycle() const { return _maxCurrency; }
    void SetMaxCurrencyThisCycle(int amount) { Change(_maxCurrency, amount); }
    const std::optional<Orvo::DateTime>& LastReset() const { return _lastReset; }
    void SetLastReset(const Orvo::DateTime& time) { Change(_lastReset, time); }
    // True from the time when an attempt is taken until its battle begins.
    bool IsAttemptPending() const { return _isAttemptPending; }
    void SetAttemptPending(bool isPending) { Change(_isAttemptPending, isPending); }

private:
    std::optional<Orvo::DateTime> _lastReset;
    int _remaining = 0;
    int _purchases = 0;
    int _earlierPurchases = 0;  // unused purchases from earlier periods
    int _maxCurrency = 0;
    bool _isAttemptPending = false;
};

// Limits the attempts in each period and sells more. Attempts are either counted in the save or paid with a currency. Bought attempts are kept until
// they are used, also in the next run of the season.
class ChallengeEntryCostModule : public Orvo::Seasonality::UniqueSeasonModule, public Level::IRunStartingHook, public Level::IRunLevelClosedHook {
public:
    enum class AttemptStorageMode { SaveData = 0, Currency = 1 };
    static constexpr int Unlimited = std::numeric_limits<int>::max();
    static void Describe(Engine::TypeBuilder<ChallengeEntryCostModule>& type);

    AttemptStorageMode StorageMode() const { return _storageMode; }
    bool IsCurrencyMode() const { return _storageMode == AttemptStorageMode::Currency; }
    Engine::StageObject* OfferPrefab() const { return _offerPrefab.Get(); }
    // Returns the price of one attempt. The result has no currency if attempts aren't paid with a currency.
    CurrencyAmount PerAttemptCurrencyCost() const { return IsCurrencyMode() ? PriceOf(1) : CurrencyAmount(); }

    bool HasAttempt() const { return RemainingAttempts() > 0; }
    int RemainingAttempts() const;
    int TotalAttempts() const;  // free and bought attempts of this period, including the used ones
    Orvo::TimeSpan TimeUntilNextReset() const;
    bool HasNextReset() const;  // returns false if the season ends before the next period, or if there are no periods
    // ID of the timer that counts down to the next period.
    std::string ResetTimerID() const { return UniqueID() + "_EntryCostReset"; }

    // Takes an attempt. Returns false if none is left. If the player leaves or the game ends before the battle begins, the attempt is returned.
    bool TryConsumeAttempt();
    void ReturnAttempt();  // does nothing if no attempt is pending
    void OnRunStarting(Level::RunInstance&) override { SetAttemptPending(false); }
    Engine::Task<> OnRunLevelClosed(std::shared_ptr<Level::RunInstance> run) override;

    int PurchaseCount() const;
    bool CanPurchaseMoreAttempts() const { return NextPurchaseCost().IsDefined(); }
    // Returns the price of the next additional attempt. The result has no currency if no more attempts are sold in this period, or if the season
    // isn't in progress.
    CurrencyAmount NextPurchaseCost() const;
    // Takes the price and adds the attempt in one step. Returns false if the player can't pay or no attempt is sold.
    bool TryPurchaseAttempt(const Orvo::Rewards::ClaimMetaData& metaData = nullptr);
    // Adds up to `count` attempts without a price, and returns their number. They count as bought, so the limit of purchases per period also applies.
    int GrantAttempts(int count, const Orvo::Rewards::ClaimMetaData& metaData = nullptr);
    void OpenPurchaseWindow() const;

    // Starts a new period now.
    void ForceReset();

    int InitPriority() const override { return -1; }  // before the modules that need attempts
    void Initialize() override;
    void Terminate() override { _timer.reset(); }
    void OnSeasonStarting() override { ApplyPeriodicReset(); }
    void OnSeasonStateChanged(SeasonState) override { UpdateResetTimer(); }
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    // Gives back the attempt that is pending in `data`, which may belong to an earlier run. Returns false if none is pending.
    bool ReturnAttempt(ChallengeEntryCostSaveData& data) const;
    ChallengeEntryCostSaveData* SaveData() const { return GetOrCreateSaveData<ChallengeEntryCostSaveData>(); }
    void SetAttemptPending(bool isPending);
    bool IsFree() const { return IsCurrencyMode() && (!_currency || _perAttemptCost < 1); }
    CurrencyAmount PriceOf(int attempts) const;
    void AddAttempts(int count, const Orvo::Rewards::ClaimMetaData& metaData);
    void AnnouncePurchase(const CurrencyAmount& price, int count);
    // Returns the currency that `count` attempts cost. The result has no currency if attempts aren't paid with one.
    CurrencyAmount CurrencyOf(int count) const { return IsCurrencyMode() && !IsFree() ? PriceOf(count) : CurrencyAmount(); }
    void UpdateResetTimer();
    void TryReset();
    void ApplyPeriodicReset();
    int TakeUnusedPurchases() const;
    CurrencyAmount Refill() const;
    void OnCurrencyChange(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { DispatchStateChanged(); }

    AttemptStorageMode _storageMode = AttemptStorageMode::SaveData;        // whether attempts are counted by the module or are a currency
    Orvo::DataStructures::UTimeSpan _resetInterval{std::chrono::days(1)};  // length of a period
    // The number of free attempts per period if storageMode is SaveData; has no effect if attempts are a currency.
    int _freeAttemptsPerPeriod = 0;
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> _currency;  // the currency that pays for attempts
    int _perAttemptCost = 1;                                           // the amount of the currency for one attempt
    int _periodicGrantAmount = 1;                                      // the amount of the currency up to which it is refilled in each period
    int _maxPurchaseCount = -1;                     // how many attempts the player can buy in each period; a negative number means no limit
    std::vector<CurrencyAmount> _purchaseCostList;  // the prices of the first additional attempts of a period
    CurrencyAmount _escalatingBaseCost;             // the price of the first purchase after the end of _purchaseCostList
    int _escalatingIncrement = 0;                   // added to the price with each further purchase
    Engine::Ref<Orvo::View::WindowDefinition> _purchaseWindow;  // the window that sells attempts
    Engine::Ref<Engine::StageObject> _offerPrefab;              // shows another offer in _purchaseWindow; optional

    std::optional<Orvo::Timer::MomentTimer> _timer;
};

struct ChallengeAttemptConsumedEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    ChallengeEntryCostModule::AttemptStorageMode StorageMode{};
    CurrencyAmount CurrencyCost;
};
struct ChallengeAttemptPurchasedEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    ChallengeEntryCostModule::AttemptStorageMode StorageMode{};
    CurrencyAmount LadderCost;  // has no currency if the attempts were granted without a price
    CurrencyAmount GrantedCurrency;
    int PurchaseCountAfter = 0;
};
struct ChallengeEntryCostResetEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    ChallengeEntryCostModule::AttemptStorageMode StorageMode{};
    int GrantedAttempts = 0;
    CurrencyAmount GrantedCurrency;
};

}  // namespace Entities::Seasonality
