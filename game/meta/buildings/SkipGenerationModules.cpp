#include "game/meta/buildings/SkipGenerationModules.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Entities::Buildings {

using Orvo::TimeSpan;
using Orvo::Timer::TimerState;
namespace TimerUtils = Orvo::Timer::TimerUtils;

void ASkipGenerationModule::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    _data = &InitializeData(building);
    if (Generator()) _subscriptions.Listen(Generator()->StateChanged, {&StateChanged, &Orvo::Utils::SafeSignal<>::Dispatch});
    _refreshTimer.Enable(building.UniqueID() + "_" + UniqueID());
    _refreshTimer.SignalOnTimerStateChange.AddListener({this, &ASkipGenerationModule::OnRefreshTimer});
    if (!_refreshTimer.IsRunning()) RefreshSkips();
}

void ASkipGenerationModule::Terminate() {
    _refreshTimer.Dispose();
    _data = nullptr;
    ABuildingModule::Terminate();
}

void ASkipGenerationModule::OnRefreshTimer(TimerState state) {
    if (state == TimerState::Expired) RefreshSkips();
}

void ASkipGenerationModule::RefreshSkips() {
    _data->SetSkipsUsed(0);
    Orvo::DateTime now = TimerUtils::Now();
    if (TimeSpan(_refreshInterval) > TimeSpan::zero()) _refreshTimer.StartTimer(TimerUtils::GetNextCycleExpiration(now, _refreshInterval) - now);
    StateChanged.Dispatch();
}

bool ASkipGenerationModule::Skip(const CurrencyAmount& cost) {
    if (!Generator()->TryGenerateNow()) return false;
    _data->SetSkipsUsed(SkipsUsed() + 1);
    StateChanged.Dispatch();  // sent again, because the generator sent it before the skip was counted
    CurrencyGeneratorSkippedEvent event;
    event.Building = OwnerBuilding();
    event.Cost = cost;
    Orvo::Core::Announce("The wait for generated currency was skipped", event);
    return true;
}

void SkipGenerationWithAdModule::TrySkipNow() {
    if (Generator() && Generator()->IsGenerationInProgress()) Skip({});
}

CurrencyAmount SkipGenerationWithCurrencyModule::FinishNowForCurrencyAmount() const {
    bool isFree = !Generator() || !Generator()->IsGenerationInProgress() || TimeSpan(_timePerOneCurrency) <= TimeSpan::zero();
    if (isFree) return {_finishNowCurrencyDefinition.Get(), 0};
    auto remainingTime = static_cast<double>(Generator()->RemainingGenerationTime().count());
    double units = std::ceil(static_cast<float>(remainingTime / TimeSpan(_timePerOneCurrency).count()));
    // The player buys the part of the portion that is still missing, and never pays less than it is worth. So the price falls until the portion is
    // complete.
    CurrencyAmount portion = Generator()->CurrentReward();
    TimeSpan wholeTime = Generator()->GetUpgradeTime(Generator()->CurrentLevel());
    double remainingFraction = wholeTime > TimeSpan::zero() ? std::min(remainingTime / wholeTime.count(), 1.0) : 1;
    auto portionWorth = Orvo::Rewards::PriceList::WorthOf(portion.Definition(), portion.ExactValue() * remainingFraction);
    auto currencyWorth = Orvo::Rewards::PriceList::WorthOf(_finishNowCurrencyDefinition.Get(), 1);
    double minPrice = portionWorth && currencyWorth && *currencyWorth > 0 ? std::ceil(*portionWorth / *currencyWorth) : 0;
    return {_finishNowCurrencyDefinition.Get(), std::max(units, minPrice)};
}

Engine::Task<> SkipGenerationWithCurrencyModule::ProcessTrySkipNow() {
    if (!Generator() || !Generator()->IsGenerationInProgress()) co_return;
    CurrencyAmount price = FinishNowForCurrencyAmount();
    auto portion = Generator()->GenerationStart();
    if (!co_await ConfirmPrices({price})) co_return;
    // Does nothing if the portion was completed while the player was confirming the price, because the price isn't valid for the next portion.
    if (!IsSkipAvailable() || Generator()->GenerationStart() != portion) co_return;
    if (FinishNowForCurrencyAmount().CompareTo(price) < 0) price = FinishNowForCurrencyAmount();
    TryPay({price}, [&] { return Skip(price); });
}

void ASkipGenerationData::Describe(Engine::TypeBuilder<ASkipGenerationData>& type) {
    type.Base<ABuildingDataModule>();
    type.Saved<&ASkipGenerationData::_skipsUsed>().AtLeast(0);
}
void SkipGenerationWithAdData::Describe(Engine::TypeBuilder<SkipGenerationWithAdData>& type) {
    type.SaveName("SkipGenerationWithAd").Base<ASkipGenerationData>();
}
void SkipGenerationWithCurrency::Describe(Engine::TypeBuilder<SkipGenerationWithCurrency>& type) {
    type.SaveName("SkipGenerationWithCurrency").Base<ASkipGenerationData>();
}
void ASkipGenerationModule::Describe(Engine::TypeBuilder<ASkipGenerationModule>& type) {
    type.Base<ABuildingModule>();
    type.Field<&ASkipGenerationModule::_finishNowCount>().AtLeast(0);
    type.Saved("finishNowForCurrCount", &ASkipGenerationModule::_finishNowCount);
    type.Field<&ASkipGenerationModule::_refreshInterval>();
    type.Saved("finishNowForCurrRefreshInterval", &ASkipGenerationModule::_refreshInterval);
}
void SkipGenerationWithAdModule::Describe(Engine::TypeBuilder<SkipGenerationWithAdModule>& type) {
    type.SaveName("SkipGenerationWithAdModule").Base<ASkipGenerationModule>();
}
void SkipGenerationWithCurrencyModule::Describe(Engine::TypeBuilder<SkipGenerationWithCurrencyModule>& type) {
    type.SaveName("SkipCurrencyGenerationForCurrencyModule").Base<ASkipGenerationModule>();
    type.Field("currency", &SkipGenerationWithCurrencyModule::_finishNowCurrencyDefinition).FormerName("finishNowCurrencyDefinition").Needed();
    type.Saved("CurrDef", &SkipGenerationWithCurrencyModule::_finishNowCurrencyDefinition);
    type.BothCapitalized<&SkipGenerationWithCurrencyModule::_timePerOneCurrency>();
}

}  // namespace Entities::Buildings
