/*
 * Takes, returns, sells and refills the attempts at a challenge, kept either as a number in the
 * save or as the balance of a currency. TryConsumeAttempt marks the attempt it takes as pending, a
 * starting run clears that mark, and a return works only while the mark is set. Purchases and
 * grants share AddAttempts. Resets end in ApplyPeriodicReset, which collects the unused purchases
 * before it sets the counts of the new period. Listeners may end the run during an announcement,
 * so a Ref to the module is checked before its state change is dispatched.
 */
#include "liveops/challenges/ChallengeEntryCostModule.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/night/lifecycle/LevelManager.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Core::Announce;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Timer::Period;
namespace TimerUtils = Orvo::Timer::TimerUtils;

CurrencyAmount ChallengeEntryCostModule::PriceOf(int attempts) const { return CurrencyAmount(_currency.Get(), _perAttemptCost).Multiply(attempts); }

// In currency mode the number isn't stored but follows from the balance, rounded down: 25 at a
// cost of 10 gives 2 attempts. IsFree() must come first, because it also catches a cost of 0, by
// which the last line would divide.
int ChallengeEntryCostModule::RemainingAttempts() const {
    if (IsFree()) return Unlimited;
    if (!IsCurrencyMode()) {
        auto* data = TryGetSaveData<ChallengeEntryCostSaveData>();
        return data ? data->RemainingAttempts() : _freeAttemptsPerPeriod;
    }
    auto* pocket = ICurrencyManager::PocketOf(_currency.Get());
    return pocket ? static_cast<int>(pocket->Value()) / _perAttemptCost : 0;
}

int ChallengeEntryCostModule::TotalAttempts() const {
    if (IsFree()) return Unlimited;
    auto* data = TryGetSaveData<ChallengeEntryCostSaveData>();
    if (!IsCurrencyMode()) return _freeAttemptsPerPeriod + (data ? data->AllPurchases() : 0);
    // The maximum was fixed at the last reset, so spending doesn't lower this total: a maximum of
    // 50 at a cost of 10 stays 5 attempts while the balance falls.
    return data ? data->MaxCurrencyThisCycle() / _perAttemptCost : RemainingAttempts();
}

bool ChallengeEntryCostModule::TryConsumeAttempt() {
    if (IsFree()) return true;
    if (!HasAttempt()) return false;
    CurrencyAmount price = PerAttemptCurrencyCost();
    if (!IsCurrencyMode()) SaveData()->SetRemainingAttempts(RemainingAttempts() - 1);
    else if (!AGame::Service<ICurrencyManager>()->TrySpendCurrency(price)) return false;
    // Set before the announcement, so that a listener can already return the attempt.
    SetAttemptPending(true);
    Engine::Ref<ChallengeEntryCostModule> self(this);
    Announce("An attempt at a challenge was used", ChallengeAttemptConsumedEvent{{}, ParentSeason(), _storageMode, price});
    if (self) DispatchStateChanged();
    return true;
}

void ChallengeEntryCostModule::SetAttemptPending(bool isPending) {
    if (auto* data = IsFree() ? nullptr : SaveData()) data->SetAttemptPending(isPending);
}

void ChallengeEntryCostModule::ReturnAttempt() {
    auto* data = TryGetSaveData<ChallengeEntryCostSaveData>();
    if (data && ReturnAttempt(*data)) DispatchStateChanged();
}

// Clears the mark before the refund, so a second call finds nothing pending and can't pay twice.
// Currency is refunded at the configured cost, because the save doesn't hold the amount that was
// paid.
bool ChallengeEntryCostModule::ReturnAttempt(ChallengeEntryCostSaveData& data) const {
    if (IsFree() || !data.IsAttemptPending()) return false;
    data.SetAttemptPending(false);
    if (IsCurrencyMode()) AGame::Service<ICurrencyManager>()->AddCurrency(PriceOf(1));
    else data.SetRemainingAttempts(data.RemainingAttempts() + 1);
    return true;
}

// Gives the attempt back only if its battle never began, because OnRunStarting clears the mark.
Engine::Task<> ChallengeEntryCostModule::OnRunLevelClosed(std::shared_ptr<Level::RunInstance>) {
    ReturnAttempt();
    co_return;
}

int ChallengeEntryCostModule::PurchaseCount() const { return SavedData<ChallengeEntryCostSaveData>().PurchaseCount(); }

// The limit is checked before the prices, then the list is used up, then the price grows in a
// straight line. With 3 listed prices, a base of 200 and an increment of 50, the fourth purchase
// costs 200 and the fifth 250.
CurrencyAmount ChallengeEntryCostModule::NextPurchaseCost() const {
    if (!IsInProgress()) return {};
    int purchaseCount = PurchaseCount(), listed = static_cast<int>(_purchaseCostList.size());
    if (_maxPurchaseCount >= 0 && purchaseCount >= _maxPurchaseCount) return {};
    if (purchaseCount < listed) return _purchaseCostList[purchaseCount];
    if (!_escalatingBaseCost.IsDefined()) return {};
    return _escalatingBaseCost.CopyWithValue(_escalatingBaseCost.ExactValue() + static_cast<double>(_escalatingIncrement) * (purchaseCount - listed));
}

bool ChallengeEntryCostModule::TryPurchaseAttempt(const Orvo::Rewards::ClaimMetaData& metaData) {
    // Must be read before the purchase, because AddAttempts raises the purchase count, on which
    // the price depends.
    CurrencyAmount price = NextPurchaseCost();
    if (!SaveData() || !price.IsDefined()) return false;
    Engine::Ref<ChallengeEntryCostModule> self(this);
    if (!Orvo::Currencies::TryBuy({price}, [&] { return AddAttempts(1, metaData), true; })) return false;
    if (self) AnnouncePurchase(price, 1);
    return true;
}

int ChallengeEntryCostModule::GrantAttempts(int count, const Orvo::Rewards::ClaimMetaData& metaData) {
    // Cuts the count to what the limit still allows: with a limit of 5 and 4 purchases, a grant of
    // 3 adds 1. At the limit the result is 0 or less, and the next check stops the grant.
    if (_maxPurchaseCount >= 0) count = std::min(count, _maxPurchaseCount - PurchaseCount());
    if (!SaveData() || count < 1) return 0;
    Engine::Ref<ChallengeEntryCostModule> self(this);
    AddAttempts(count, metaData);
    if (self) AnnouncePurchase({}, count);
    return count;
}

void ChallengeEntryCostModule::AddAttempts(int count, const Orvo::Rewards::ClaimMetaData& metaData) {
    CurrencyAmount granted = CurrencyOf(count);
    // Grants move this count too, so they also make the next purchase use a later price.
    SaveData()->SetPurchaseCount(PurchaseCount() + count);
    if (!IsCurrencyMode()) SaveData()->SetRemainingAttempts(RemainingAttempts() + count);
    if (!granted.IsDefined()) return;
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    auto reward = std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(granted);
    bool isGiven = claimer && claimer->TryClaim(reward, metaData ? metaData : std::make_shared<Orvo::Rewards::FlyInClaimMetaData>());
    // Adds the currency directly if there is no claimer or it refuses the reward. Otherwise the
    // player would have paid for an attempt and received nothing.
    if (!isGiven) AGame::Service<ICurrencyManager>()->AddCurrency(granted);
}

// Must run after AddAttempts, because the event reports the purchase count that includes the new
// attempts.
void ChallengeEntryCostModule::AnnouncePurchase(const CurrencyAmount& price, int count) {
    Engine::Ref<ChallengeEntryCostModule> self(this);
    Announce("An attempt was bought", ChallengeAttemptPurchasedEvent{{}, ParentSeason(), _storageMode, price, CurrencyOf(count), PurchaseCount()});
    if (self) DispatchStateChanged();
}

void ChallengeEntryCostModule::OpenPurchaseWindow() const {
    if (_purchaseWindow && IsInProgress()) _purchaseWindow->OpenWindow(ParentSeason());
}

Orvo::TimeSpan ChallengeEntryCostModule::TimeUntilNextReset() const {
    Orvo::TimeSpan zero{}, interval = _resetInterval;
    const auto& lastReset = SavedData<ChallengeEntryCostSaveData>().LastReset();
    if (!lastReset || interval <= zero) return zero;
    // A period that is already over gives zero, not a negative time.
    return std::max(Period::Since(interval).EndFor(*lastReset) - TimerUtils::UtcNow(), zero);
}

bool ChallengeEntryCostModule::HasNextReset() const {
    bool hasPeriods = Orvo::TimeSpan(_resetInterval) > Orvo::TimeSpan::zero();
    // With 5 hours left in the period and 3 hours left in the season, this returns false.
    return hasPeriods && IsInProgress() && TimerUtils::UtcNow() + TimeUntilNextReset() < ParentSeason()->EndDate().ToUtc();
}

// Starts a new period if the current one is over. Refills the attempts only once, even if several periods have passed. The next period still starts
// at its regular time.
void ChallengeEntryCostModule::TryReset() {
    Orvo::TimeSpan interval = _resetInterval;
    auto* data = IsInProgress() && ParentSeason()->HasStarted() ? SaveData() : nullptr;
    if (!data || interval <= Orvo::TimeSpan::zero() || !Period::Since(interval).HasPassedSince(data->LastReset())) return;
    Orvo::DateTime now = TimerUtils::UtcNow();
    // With a period of one day, a last reset on Monday at 6:00 and a call on Thursday at 9:00, the
    // new period counts from Thursday at 6:00. Without an earlier reset it counts from now. The
    // time must be stored before ApplyPeriodicReset, which restarts the timer from it.
    data->SetLastReset(data->LastReset() ? TimerUtils::GetLastCycleExpiration(now, interval, data->LastReset()->ToUtc()) : now);
    ApplyPeriodicReset();
}

void ChallengeEntryCostModule::ForceReset() {
    if (auto* data = SaveData()) data->SetLastReset(Period::Count(data->LastReset()));
    ApplyPeriodicReset();
}

void ChallengeEntryCostModule::ApplyPeriodicReset() {
    auto* data = SaveData();
    if (!data) return;
    if (!data->LastReset()) data->SetLastReset(TimerUtils::UtcNow());
    Orvo::Currencies::DelayedCurrencyEvents delay;  // because a listener may end this run
    // Must come before BeginPeriod, which overwrites the purchase counts that are read here.
    int unusedPurchases = TakeUnusedPurchases();
    data->BeginPeriod(unusedPurchases);
    // The unused purchases raise the maximum, so that the refill doesn't swallow them. With a
    // grant of 30, a cost of 10 and 2 unused purchases it is 50. Refill() reads this value, so it
    // has to be set first.
    data->SetMaxCurrencyThisCycle(_periodicGrantAmount + PriceOf(unusedPurchases).Value());
    if (!IsCurrencyMode()) data->SetRemainingAttempts(_freeAttemptsPerPeriod + unusedPurchases);
    if (_timer) _timer->StartForNextMoment();
    Engine::Ref<ChallengeEntryCostModule> self(this);
    // The currency is refilled while the event is built, so the balance is already up to date when
    // listeners hear of the reset.
    ChallengeEntryCostResetEvent event{{}, ParentSeason(), _storageMode, IsCurrencyMode() ? 0 : _freeAttemptsPerPeriod, Refill()};
    if (self) Announce("New attempts at a challenge were added", event);
    if (self) DispatchStateChanged();
}

// Removes the bought but unused attempts from the data of this run and of earlier runs, and returns their number. Free attempts are used first.
// If the game was closed before a battle of an earlier run began, first gives back that attempt. One of this run may still begin.
int ChallengeEntryCostModule::TakeUnusedPurchases() const {
    int unused = 0;
    for (const auto& season : ParentSeason()->AllSeasons()) {
        auto* data = season ? season->TryGetModuleData<ChallengeEntryCostSaveData>(ID()->SaveID()) : nullptr;
        if (!data) continue;
        // Has to happen before the counting below, so that the returned attempt is included in
        // what remains.
        if (season.get() != ParentSeason()) ReturnAttempt(*data);
        if (data->AllPurchases() == 0) continue;
        // Because free attempts go first, what remains is bought only up to the number of
        // purchases: of 3 free and 2 bought attempts, 4 left means 2 unused purchases, and 1 left
        // means 1. In currency mode all runs share one balance, so attempts already counted are
        // subtracted. A balance for 3 attempts and two runs with 2 purchases each give 2 + 1.
        unused += std::min(IsCurrencyMode() ? RemainingAttempts() - unused : data->RemainingAttempts(), data->AllPurchases());
        // Clears the purchases of this run, so that the next reset doesn't count them again. The
        // caller stores the sum in the current run.
        data->BeginPeriod(0);
    }
    return unused;
}

// Refills the currency to this period's maximum and returns the added amount. A higher balance is kept.
CurrencyAmount ChallengeEntryCostModule::Refill() const {
    auto* pocket = IsCurrencyMode() ? ICurrencyManager::PocketOf(_currency.Get()) : nullptr;
    int maximum = SaveData()->MaxCurrencyThisCycle();
    if (!pocket || pocket->Value() >= maximum) return {};
    // A maximum of 50 and a balance of 20 add 30.
    CurrencyAmount missing(_currency.Get(), maximum - static_cast<double>(pocket->Value()));
    AGame::Service<ICurrencyManager>()->AddCurrency(missing);
    return missing;
}

// Sets the timer to the end of the period. Stops it if the season isn't in progress, because the next run of the season uses a timer with the same
// name.
void ChallengeEntryCostModule::UpdateResetTimer() {
    // Comes first, so that a new timer is measured from the current period and not from one that
    // is over.
    TryReset();
    if (!IsInProgress()) return _timer.reset();
    // A running timer is kept, because ApplyPeriodicReset moves it on to the next moment itself.
    if (_timer) return;
    auto next = [this]() -> std::optional<Orvo::DateTime> { return TimerUtils::Now() + TimeUntilNextReset(); };
    _timer.emplace(ResetTimerID(), next, Engine::Action<>(this, &ChallengeEntryCostModule::TryReset));
}

void ChallengeEntryCostModule::Initialize() {
    auto* levels = AGame::Service<Level::LevelManager>();
    // Must come before UpdateResetTimer. If a reset set the count to 3 free attempts first, the
    // late return would make it 4. While a level is running, the pending attempt is left alone.
    if (!levels || levels->CanStartLevel()) ReturnAttempt();  // if the game was closed during an attempt
    UpdateResetTimer();
    auto* pocket = IsCurrencyMode() ? ICurrencyManager::PocketOf(_currency.Get()) : nullptr;
    // The remaining attempts are derived from the balance, so a change from any source has to
    // refresh the state.
    if (pocket) _subscriptions.Listen(pocket->SignalOnCurrencyChange, {this, &ChallengeEntryCostModule::OnCurrencyChange});
}

void ChallengeEntryCostModule::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(ICurrencyManager)); }

void ChallengeEntryCostSaveData::Describe(Engine::TypeBuilder<ChallengeEntryCostSaveData>& type) {
    using Self = ChallengeEntryCostSaveData;
    type.SaveName("ChallengeEntryCostSaveData").Base<ASeasonModuleSaveData>();
    type.Saved("lastResetTs", &Self::_lastReset);
    // The counts must not be negative: TakeUnusedPurchases sums them, and one below zero would
    // cancel attempts of other runs.
    type.Saved<&Self::_remaining>().AtLeast(0);
    type.Saved<&Self::_purchases>().AtLeast(0);
    type.Saved<&Self::_earlierPurchases>().AtLeast(0);
    type.Saved("maxCurr", &Self::_maxCurrency).AtLeast(0);
    type.Saved("pending", &Self::_isAttemptPending);
}
void ChallengeEntryCostModule::Describe(Engine::TypeBuilder<ChallengeEntryCostModule>& type) {
    using Self = ChallengeEntryCostModule;
    type.SaveName("ChallengeEntryCostModule").Base<UniqueSeasonModule>();
    type.Fields<&Self::_storageMode, &Self::_resetInterval>();
    type.Field<&Self::_freeAttemptsPerPeriod>().AtLeast(0);
    type.Fields<&Self::_currency, &Self::_perAttemptCost>();
    type.Field<&Self::_periodicGrantAmount>().AtLeast(0);
    type.Fields<&Self::_maxPurchaseCount, &Self::_purchaseCostList, &Self::_escalatingBaseCost, &Self::_escalatingIncrement, &Self::_purchaseWindow,
                &Self::_offerPrefab>();
    type.Check([](const Self& module) -> std::string {
        int listedPriceCount = static_cast<int>(module._purchaseCostList.size()), maxCount = module._maxPurchaseCount;
        // Attempts count as sold if the limit isn't 0 and there is at least one price, either
        // listed or escalating.
        bool isForSale = maxCount != 0 && (listedPriceCount > 0 || module._escalatingBaseCost.IsDefined());
        if (isForSale && !module._purchaseWindow)
            return "Players can't buy the attempts. Set a purchaseWindow, such as data/windows/challengeAttempts, or \"maxPurchaseCount\": 0.";
        // A negative limit means no limit, and with 0 nothing is sold, so neither is reported.
        // With 5 prices and a limit of 3, the last 2 are out of reach, because NextPurchaseCost
        // stops at the limit first.
        if (maxCount < 1 || listedPriceCount <= maxCount) return "";
        return fmt::format("The purchaseCostList has {} prices, but maxPurchaseCount allows only {}: the others can never be paid.", listedPriceCount,
                           maxCount);
    });
}

}  // namespace Entities::Seasonality
