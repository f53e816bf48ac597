/*
 * Resets a season's currencies when it ends, pays for the leftovers, and can top up a currency
 * when a season starts. State changes lead to TryClearCurrencies, which asks IsOpen whether the
 * pockets still belong to this run. Clear then reads the amounts, lets the subclass pay for them
 * in ProcessCompensation, and resets the pockets last, so that a failed payment costs the player
 * nothing. Several runs can share the same pockets, so ownership is worked out from their start
 * dates and the reset marks in their save data. Amounts that arrive after the reset go through
 * ClearLateAmounts instead.
 */
#include "liveops/seasons/modules/SeasonCurrencyModules.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "services/cloud/BaseCloudSaveManager.h"

namespace Orvo::Seasonality {

using Core::AGame;
using Currencies::CurrencyAmount;
using Currencies::ICurrencyManager;
namespace CurrencyRewardsExtensionMethods = Rewards::CurrencyRewardsExtensionMethods;
using Rewards::IGlobalRewardClaimer;
using Rewards::Reward;
using Rewards::RewardUtils;
using Saving::DirtyFlag;

// A null reward counts as empty too, so that ProcessCompensation treats both as nothing to pay.
static bool IsEmpty(const Reward& reward) { return !reward || Engine::Is<Rewards::IEmptyRewardInstance>(reward.get()); }

// Records without a pocket are left out, so the result can be shorter than _currencies. Match its
// entries by currency definition, as GenerateCompensationReward does, and not by index.
CurrencyAmounts AResetCurrencyOnSeasonEndModule::GetCurrenciesBeforeReset() const {
    CurrencyAmounts amounts;
    for (const CurrencyResetRecord& record : _currencies) {
        if (auto* pocket = ICurrencyManager::PocketOf(record.Currency.Get())) amounts.push_back(pocket->Amount());
    }
    return amounts;
}

void AResetCurrencyOnSeasonEndModule::ResetPockets() const {
    Currencies::UncountedChanges uncounted;  // so that quests don't count the change as spending
    // The loop sets balances and doesn't subtract, so a pocket below ResetToAmount is raised to
    // it. The object above lives until the method returns and so covers each change.
    for (const CurrencyResetRecord& record : _currencies) {
        if (auto* pocket = ICurrencyManager::PocketOf(record.Currency.Get())) pocket->Set(record.ResetToAmount, DirtyFlag::OnEndOfFrame);
    }
}

bool AResetCurrencyOnSeasonEndModule::IsPartOf(const SeasonInstance& season) const {
    if (!season.IsValid()) return false;
    // Looks at the templates of the definition, not at the modules of the run, because a run may
    // lack the module itself; OnSeasonStarting handles that case.
    auto templates = season.Definition()->GetModuleTemplates<AResetCurrencyOnSeasonEndModule>();
    return std::ranges::find(templates, ID(), &UniqueSeasonModule::ID) != templates.end();
}

// Skips runs whose start is in the future: they may have started while the clock was far ahead.
std::vector<SeasonInstance*> AResetCurrencyOnSeasonEndModule::OtherOpenRuns() const {
    std::vector<SeasonInstance*> otherRuns;
    DateTime now = Timer::TimerUtils::UtcNow();
    for (const auto& season : ParentSeason()->AllSeasons()) {
        if (!season || season.get() == ParentSeason() || !season->HasStarted() || season->StartDate() > now || !IsPartOf(*season)) continue;
        // A run without saved data for this module counts as open, because nothing has recorded a
        // reset for it.
        auto* data = season->TryGetModuleData<ResetCurrencyModuleData>(ID()->SaveID());
        if (!data || !data->WasReset()) otherRuns.push_back(season.get());
    }
    return otherRuns;
}

// Example: run A started on day 1 and run B on day 31, and neither has reset. B is open and A
// isn't, because B starts later. Once B has reset, it drops out of OtherOpenRuns, and A counts as
// open again if it still hasn't reset.
bool AResetCurrencyOnSeasonEndModule::IsOpen() const {
    auto* data = SaveData();
    if (!data || data->WasReset() || !ParentSeason()->HasStarted()) return false;
    return std::ranges::none_of(OtherOpenRuns(), [this](const SeasonInstance* other) { return other->StartDate() > ParentSeason()->StartDate(); });
}

// Every player receives currency at a season's start. Players for whom the season never opened don't know of it, so they aren't compensated.
bool AResetCurrencyOnSeasonEndModule::HasPlayerMetSeason() const { return ParentSeason()->Definition()->IsOpen(); }

// A started run that isn't open gets only the reset mark. Its pockets stay untouched, because they
// belong to a later run or were reset before. A run that hasn't started is left alone.
void AResetCurrencyOnSeasonEndModule::TryClearCurrencies(bool compensate) {
    if (IsOpen()) Clear(compensate);
    else if (SaveData() && ParentSeason()->HasStarted()) SaveData()->SetWasReset();
}

// Doesn't check IsOpen, so callers must first make sure that the pockets may be reset.
void AResetCurrencyOnSeasonEndModule::Clear(bool compensate) {
    CurrencyAmounts leftovers = GetCurrenciesBeforeReset();
    bool isAnythingLeft = std::ranges::any_of(leftovers, [](const CurrencyAmount& amount) { return amount.Value() > 0; });
    // The order matters: ProcessCompensation pays, so it is called only after the other conditions
    // hold. If it fails, the method returns before the reset and without the mark, and a later
    // call can try again. If one of the other conditions is false, the pockets are reset without
    // payment.
    if (compensate && isAnythingLeft && HasPlayerMetSeason() && !SaveData()->WasCompensated() && !ProcessCompensation(leftovers)) return;
    ResetPockets();
    SaveData()->SetWasReset();
}

// Compensates amounts that were added after the reset, because the player may still claim rewards of the season during the overtime. If a later run
// has started, the currencies belong to that run.
void AResetCurrencyOnSeasonEndModule::ClearLateAmounts() {
    // Unlike IsOpen, this also counts later runs that have already reset their currencies.
    bool isFollowed = std::ranges::any_of(ParentSeason()->AllSeasons(), [this](const auto& season) {
        return season && season->HasStarted() && season->StartDate() > ParentSeason()->StartDate() && IsPartOf(*season);
    });
    CurrencyAmounts leftovers;
    for (const CurrencyResetRecord& record : _currencies) {
        // For a followed run, each pocket is treated as missing, so leftovers stays empty and
        // nothing is paid or reset.
        auto* pocket = isFollowed ? nullptr : ICurrencyManager::PocketOf(record.Currency.Get());
        // Only the part above ResetToAmount is new, because the earlier reset left that amount in
        // the pocket. With ResetToAmount 10 and a balance of 25, 15 units are compensated.
        if (pocket && pocket->Value() > record.ResetToAmount) leftovers.emplace_back(record.Currency.Get(), pocket->Value() - record.ResetToAmount);
    }
    // A player who never met the season gets the reset without payment. If the payment fails, the
    // pockets keep their amounts.
    if (!leftovers.empty() && (!HasPlayerMetSeason() || ProcessCompensation(leftovers))) ResetPockets();
}

// Resets the currencies of ended runs that haven't done so themselves.
void AResetCurrencyOnSeasonEndModule::OnSeasonStarting() {
    // The id is required below, where its SaveID addresses the data of the other runs.
    if (!ID()) return Debug::LogError(fmt::format("A module of {} has no id, so it resets no currency.", ParentSeason()->IDText()), nullptr);
    for (SeasonInstance* other : OtherOpenRuns()) {
        // Runs that are still in progress or in overtime are skipped, since they handle the
        // currencies at their own state changes.
        if (other->CurrentState() != SeasonState::Ended || other->StartDate() > ParentSeason()->StartDate()) continue;
        auto* module = other->TryGetModule<AResetCurrencyOnSeasonEndModule>(ID());
        // Calls Clear directly, because TryClearCurrencies would find the older run closed: this
        // run has started later and is open, so the older one would only be marked and its
        // leftovers never paid.
        if (module && IsOpen()) module->Clear(true);
        else other->GetOrCreateModuleData<ResetCurrencyModuleData>(ID()->SaveID()).SetWasReset();
    }
}

void AResetCurrencyOnSeasonEndModule::OnSeasonStateChanged(SeasonState newState) {
    if (newState == SeasonState::InProgress && ID()) SaveData()->UndoReset();
    // Usually the reset happens when overtime starts, and the end of overtime only handles late
    // amounts. If the first attempt failed, WasReset is still false, and the end tries the full
    // compensation again.
    if (newState == SeasonState::Ended && ID() && SaveData()->WasReset()) ClearLateAmounts();
    else if (newState == SeasonState::Overtime || newState == SeasonState::Ended) TryClearCurrencies(true);
}

Reward AResetCurrencyOnSeasonEndModule::GenerateCompensationReward(const CurrencyAmounts& currenciesBeforeReset) const {
    Rewards::RewardList rewards;
    for (const CurrencyResetRecord& record : _currencies) {
        auto amount = std::ranges::find(currenciesBeforeReset, record.Currency.Get(), &CurrencyAmount::Definition);
        // Checks for end() before reading the amount, because GetCurrenciesBeforeReset omits
        // currencies without a pocket.
        if (!record.Currency || amount == currenciesBeforeReset.end() || amount->Value() <= 0 || !record.CompensateOnReset) continue;
        // The generator runs once per record, and its result is then scaled by the amount. With 40
        // units left, a part of 5 coins becomes 200 coins.
        for (const Reward& part : RewardUtils::FlattenRewardInstanceToList(record.CompensationPerUnit.TryGenerateReward(true))) {
            if (auto* currency = Engine::As<Rewards::ACurrencyRewardInstance>(part.get())) {
                rewards.push_back(CurrencyRewardsExtensionMethods::ToRewardInstance(currency->CurrencyAmount().Multiply(amount->Value())));
            } else if (Reward copy = part->GetCopy(); auto* stackable = Engine::As<Rewards::IStackableReward>(copy.get())) {
                // Multiplies in 64 bits and caps the result before the cast, because the product
                // may not fit an int: 3,000,000 times 1,000 becomes 2,147,483,647.
                stackable->SetAmount(
                    static_cast<int>(std::min<std::int64_t>(std::int64_t{stackable->Amount()} * amount->Value(), std::numeric_limits<int>::max())));
                rewards.push_back(copy);
            } else {
                // A part that can't be stacked is copied once per unit, so 40 units add 40 entries
                // to the list.
                for (int i = 0; i < amount->Value(); ++i) rewards.push_back(part->GetCopy());
            }
        }
    }
    return CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(RewardUtils::ToMultiRewardInstance(std::move(rewards)));
}

void AResetCurrencyOnSeasonEndModule::MarkAsCompensated() {
    if (auto* data = SaveData()) data->SetWasCompensated(true);
}

void AResetCurrencyOnSeasonEndModule::ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const {
    start = season.StartDate();
    // With the default of 7 days, a season that ends on day 30 has a time frame until day 37, and
    // the days between are its overtime.
    end = season.EndDate() + _compensationAvailableDuration;
}

void AResetCurrencyOnSeasonEndModule::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    dependencies.insert(typeid(ICurrencyManager));
}

void ResetCurrencyOnSeasonEndModule::OnSeasonStateChanged(SeasonState newState) {
    // Holds back only the Ended state. Overtime still reaches the base class and resets the
    // currencies at once, even with _clearManually.
    if (!_clearManually || newState != SeasonState::Ended) AResetCurrencyOnSeasonEndModule::OnSeasonStateChanged(newState);
}

// A missing level or screen manager counts as no open level and no screen change, so it doesn't
// block the window.
static bool IsAtHome() {
    auto* levels = AGame::Service<Entities::Level::LevelManager>();
    auto* screens = AGame::Service<View::ScreenManager>();
    return AGame::IsLoaded() && !(levels && levels->IsLevelOpen()) && !(screens && screens->IsChanging());
}

// Waits until the game has loaded and no battle is open, because a season may end during either.
static Engine::Task<> Show(SeasonCompensationWindowContext context, Engine::Ref<View::WindowDefinition> window) {
    // The parameters are taken by value, because the coroutine goes on after ProcessCompensation
    // has returned. The outer loop checks again after the half second, since a level may have
    // opened in the meantime.
    while (!IsAtHome()) {
        while (!IsAtHome()) co_await Engine::NextFrame();
        co_await Engine::UnscaledSeconds(0.5);
    }
    // Falls back to the general claim window if no window was passed or it didn't open. The reward
    // is already granted by then, so this affects only the display.
    if (window && window->OpenWindow(context)) co_return;
    if (auto* claimer = AGame::Service<IGlobalRewardClaimer>())
        claimer->OpenClaimWindow({context.CompensationReward, context.ClaimResultContext, nullptr});
}

bool ResetCurrencyOnSeasonEndModule::ProcessCompensation(const CurrencyAmounts& currenciesBeforeReset) {
    Reward reward = GenerateCompensationReward(currenciesBeforeReset);
    if (IsEmpty(reward)) return true;
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    SeasonCompensationWindowContext context{currenciesBeforeReset, reward, nullptr, ParentSeason()};
    // Keeps the old mark for a failed claim. ClearLateAmounts may call this for a run that was
    // already paid once, and then the mark has to stay true.
    bool isClaimed = false, wasCompensated = SaveData()->WasCompensated();
    MarkAsCompensated();  // first, because a listener of the reward may reset the currencies, too
    // The lambda writes to locals by reference and isClaimed is read right after the call, so it
    // has to run before ChangeAutomatically returns.
    Orvo::CloudSave::ICloudSaveData::ChangeAutomatically(
        [&] { isClaimed = claimer && claimer->TryClaimSilently(reward, context.ClaimResultContext); });
    if (!isClaimed) {
        SaveData()->SetWasCompensated(wasCompensated);
        return false;
    }

    bool hasOwnWindow = _openCompensationWindow && _compensationWindow && Engine::Is<Rewards::MultiRewardInstance>(reward.get());
    // Isn't awaited, so the caller can reset the pockets at once, however long the window has to
    // wait.
    Show(std::move(context), hasOwnWindow ? _compensationWindow : nullptr);
    return true;
}

void ResetCurrencyOnSeasonEndModule::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    AResetCurrencyOnSeasonEndModule::PopulateDependencies(dependencies);
    dependencies.insert(typeid(IGlobalRewardClaimer));
}

// The ID depends only on the currency, so two of these modules with the same currency share one
// ID.
std::string CurrencyRegenOnSeasonStartModule::UniqueID() const { return "Regen_" + (_currency ? _currency->UniqueID() : ""); }

void CurrencyRegenOnSeasonStartModule::OnSeasonStarting() {
    if (!_currency) return Debug::LogError("CurrencyDefinition is not set for CurrencyRegenOnSeasonStartModule.", nullptr);
    auto* pocket = ICurrencyManager::PocketOf(_currency.Get());
    // Without this exit, the cap below would lower a balance that is already above the limit, such
    // as 120 with a limit of 100.
    if (!pocket || (_limit.IsToggled && pocket->Value() >= _limit.Value())) return;
    // With a balance of 80, a limit of 100 and an amount of 30, the sum of 110 is capped to 100.
    // With the amount off, the limit itself is added, and the cap turns 180 into 100, which fills
    // the currency up exactly.
    double amount = pocket->ExactValue() + (_maxRegenAmount.IsToggled ? _maxRegenAmount.Value() : _limit.Value());
    pocket->Set(_limit.IsToggled ? std::min<double>(amount, _limit.Value()) : amount, DirtyFlag::OnEndOfFrame);
}

void CurrencyRegenOnSeasonStartModule::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    dependencies.insert(typeid(ICurrencyManager));
}

void ResetCurrencyModuleData::Describe(Engine::TypeBuilder<ResetCurrencyModuleData>& type) {
    type.SaveName("ResetCurrencyModuleData").Base<ASeasonModuleSaveData>();
    // Both marks are saved, because the other runs and later sessions decide by them who owns the
    // pockets and what was paid.
    type.Saved<&ResetCurrencyModuleData::_wasCompensated, &ResetCurrencyModuleData::_wasReset>();
}
void CurrencyResetRecord::Describe(Engine::TypeBuilder<CurrencyResetRecord>& type) {
    using Self = CurrencyResetRecord;
    type.Field<&Self::Currency>().Needed();
    type.Saved("currencyDef", &Self::Currency);
    type.Both<&Self::ResetToAmount>().AtLeast(0);
    type.Both<&Self::CompensateOnReset>();
    type.Both("compensation", &Self::CompensationPerUnit);
}
void AResetCurrencyOnSeasonEndModule::Describe(Engine::TypeBuilder<AResetCurrencyOnSeasonEndModule>& type) {
    type.Base<UniqueSeasonModule>();
    type.Both<&AResetCurrencyOnSeasonEndModule::_compensationAvailableDuration, &AResetCurrencyOnSeasonEndModule::_currencies>();
}
void ResetCurrencyOnSeasonEndModule::Describe(Engine::TypeBuilder<ResetCurrencyOnSeasonEndModule>& type) {
    type.SaveName("ResetCurrencyOnSeasonEndModule").Base<AResetCurrencyOnSeasonEndModule>();
    type.Fields<&ResetCurrencyOnSeasonEndModule::_clearManually, &ResetCurrencyOnSeasonEndModule::_openCompensationWindow,
                &ResetCurrencyOnSeasonEndModule::_compensationWindow>();
}
void CurrencyRegenOnSeasonStartModule::Describe(Engine::TypeBuilder<CurrencyRegenOnSeasonStartModule>& type) {
    type.SaveName("CurrencyRegenOnSeasonStartModule").Base<ASeasonModule>();
    type.Both<&CurrencyRegenOnSeasonStartModule::_currency>().field.Needed();
    // The name in the data is "amount", which differs from the member's name.
    type.Both("amount", &CurrencyRegenOnSeasonStartModule::_maxRegenAmount);
    type.Both<&CurrencyRegenOnSeasonStartModule::_limit>();
}

}  // namespace Orvo::Seasonality
