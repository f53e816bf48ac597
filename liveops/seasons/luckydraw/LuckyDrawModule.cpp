/*
 * Decides the results of a lucky draw, charges the price, claims the reward and keeps the
 * counters. A draw works on a copy of the odds built from the saved data, so nothing is saved
 * until the reward is known to be claimable. Then the new state is saved before the payment and
 * restored if the payment fails. Counters and locked slots of the season are stored apart from the
 * lucky points and free draw times, which outlast it. The time of the last free draw in that data
 * controls the timer, so the time is saved first and the timer set from it.
 */
#include "liveops/seasons/luckydraw/LuckyDrawModule.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/seasons/modules/SeasonBadge.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Rewards::IGlobalRewardClaimer;
using Orvo::Seasonality::SeasonState;
namespace TimerUtils = Orvo::Timer::TimerUtils;

// Collects the rules and the saved progress in one independent object. Draws on it leave the saved
// data alone until SaveDraws writes the outcome back. A slot is the index of its record, so the
// order of the weights must match the order of the records.
LuckyDrawOdds LuckyDrawModule::Odds() const {
    LuckyDrawOdds odds;
    for (const auto& record : _rewardsDefinition->Records()) odds.Weights.push_back(record.Frequency());
    // Keeps a wrong index usable: with 8 records, 9 becomes 7. Without records it is 0, and Draw
    // stops before using it.
    odds.Jackpot = std::clamp(_guaranteedRewardIndex, 0, std::max(static_cast<int>(odds.Weights.size()) - 1, 0));
    odds.UsesLocking = _useLocking;
    odds.PointsPerDraw = _luckyPointsPerDraw;
    odds.PointsForJackpot = _luckyPointsForGuaranteedReward;
    odds.Points = CurrentLuckyPoints();
    if (_useLocking) odds.LockedSlots = SavedData<LuckyDrawData>().LockedSlots();
    return odds;
}

// Returns nothing both if no price is set and if the player can't afford it. Only in the second
// case is the player offered a way to get more.
std::optional<LuckyDraw> LuckyDrawModule::DrawFor(const Offer& offer) {
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (!currencies || !offer.Cost.IsDefined()) return std::nullopt;
    if (currencies->HasEnoughCurrency(offer.Cost)) return Draw(offer.Amount, offer.Cost);
    OfferDraws(offer);
    return std::nullopt;
}

static bool PayAndClaim(const Orvo::Currencies::CurrencyAmount& price, LuckyDraw& draw) {
    // The claim runs as part of the purchase, so one result covers both and tells Draw whether to
    // restore the old state. It is silent, because the wheel shows the result before
    // LuckyDraw::Show opens the claim window.
    auto claim = [&] { return AGame::Service<IGlobalRewardClaimer>()->TryClaimSilently(draw.Reward, draw.Claim); };
    return Orvo::Currencies::TryBuy({price}, claim);
}

// Makes all draws of a turn for one price and returns nothing if any step fails. previousOdds
// stays untouched as the state to return to, while odds changes with each draw.
std::optional<LuckyDraw> LuckyDrawModule::Draw(int count, const CurrencyAmount& price, bool usesFreeDraw) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    const LuckyDrawOdds previousOdds = Odds();
    LuckyDrawOdds odds = previousOdds;
    // Also makes sure that the season's data exist, because SaveDraws uses them without a check.
    if (!claimer || !GetOrCreateSaveData<LuckyDrawData>() || odds.Weights.empty() || count < 1) return std::nullopt;

    LuckyDraw draw{.LockedBefore = odds.LockedSlots};
    for (int i = 0; i < count; ++i) {
        draw.Slots.push_back(odds.Draw());
        // Stores the locks after each single draw, so that they can be shown step by step. Three
        // draws give three lists; without locking there are none.
        if (_useLocking) draw.LockedAfter.push_back(odds.LockedSlots);
    }
    draw.Reward = MakeReward(draw.Slots);
    // Checked before anything is saved or paid, so this exit has nothing to undo.
    if (!claimer->CanBeFullyClaimed(draw.Reward)) {
        Debug::LogError(fmt::format("The reward drawn by {} can't be claimed, so the price wasn't taken", UniqueID()), nullptr);
        return std::nullopt;
    }

    // Saves the counters first, because listeners of the price and the reward may start another draw.
    Engine::Ref<LuckyDrawModule> self(this);
    // Must be read before SaveDraws replaces it, because a failed payment needs the old time
    // again.
    auto lastFreeDraw = _persistentSaveDataVariable->GetValue()->LastFreeDraw(ModuleSaveID());
    SaveDraws(count, odds, usesFreeDraw ? TimerUtils::UtcNow() : lastFreeDraw);
    if (!PayAndClaim(price, draw)) {
        // The negative count takes the draws back: 40 + 10 - 10 is 40 again. Points, locks and the
        // free draw time return to their earlier values. This is skipped if the module was
        // destroyed during the purchase.
        if (self) SaveDraws(-count, previousOdds, lastFreeDraw);
        return std::nullopt;
    }
    if (self) Notify(count, price, draw.Reward);
    return draw;
}

// Adds the draws to both counters, but sets points, locks and time to the given values. Draw also
// uses it with a negative number to undo a turn.
void LuckyDrawModule::SaveDraws(int draws, const LuckyDrawOdds& next, const std::optional<Orvo::DateTime>& lastFreeDraw) {
    auto& season = *GetOrCreateSaveData<LuckyDrawData>();
    auto& persistent = *_persistentSaveDataVariable->GetValue();
    season.SetDrawCount(season.DrawCount() + draws);
    if (_useLocking) season.SetLockedSlots(next.LockedSlots);
    persistent.SetDrawCount(persistent.DrawCount() + draws);
    persistent.SetLuckyPoints(next.Points);
    // A paid draw passes the time that is already saved, so the timer goes on undisturbed.
    if (persistent.LastFreeDraw(ModuleSaveID()) == lastFreeDraw) return;
    persistent.SetLastFreeDraw(ModuleSaveID(), lastFreeDraw);
    // Comes after the time was saved, because the timer is computed from it. There is no timer if
    // free draws aren't on offer.
    if (_freeDraw) SetFreeDrawTimer();
}

// Leaves out records that generate no reward, so there may be fewer rewards than slots. A single
// reward is returned as it is. Several, or none at all, are wrapped in a MultiRewardInstance.
Orvo::Rewards::Reward LuckyDrawModule::MakeReward(const std::vector<int>& slots) const {
    Orvo::Rewards::RewardList rewards;
    for (int slot : slots) {
        if (auto reward = _rewardsDefinition->Records()[slot].TryGenerateReward(true, nullptr)) rewards.push_back(std::move(reward));
    }
    if (rewards.size() == 1) return rewards.front();
    return std::make_shared<Orvo::Rewards::MultiRewardInstance>(std::move(rewards));
}

void LuckyDrawModule::Notify(int count, const CurrencyAmount& price, const Orvo::Rewards::Reward& reward) {
    // Filled before the dispatch, so that nothing after it reads this module, in case a listener
    // has destroyed it.
    LuckyDrawSpinEvent event{.Season = ParentSeason(), .SpinsCount = count, .Cost = price, .Reward = reward};
    DispatchStateChanged();
    Orvo::Core::Announce("A lucky draw was made", event);
}

// Tries the shop first. The window is the fallback if the shop isn't wanted or doesn't open.
void LuckyDrawModule::OfferDraws(const Offer& offer) const {
    if (offer.OpensShop && Orvo::Currencies::IShopping::TryOpenShop(offer.Cost.Definition())) return;
    if (offer.OpensWindow) offer.OpensWindow->OpenWindow();
}

// Only presents the reward, which was already claimed when the price was paid. Does nothing if it
// was already shown as claimed.
void LuckyDraw::Show() const {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    if (claimer && Claim && !Claim->AlreadyVisuallyClaimed) claimer->OpenClaimWindow({Reward, Claim});
}

std::vector<LuckyDrawEntry> LuckyDrawModule::GetAllRewardsDefinitions() const {
    LuckyDrawOdds odds = Odds();
    std::vector<float> chances = odds.Chances();
    std::vector<LuckyDrawEntry> entries;
    for (const auto& record : _rewardsDefinition->Records()) {
        // The number of entries so far is the slot of this record. The entry points to the record
        // and doesn't copy it.
        int slot = static_cast<int>(entries.size());
        entries.push_back({&record, chances[slot], slot == odds.Jackpot, std::ranges::count(odds.LockedSlots, slot) > 0});
    }
    return entries;
}

int LuckyDrawModule::DrawCount() const { return SavedData<LuckyDrawData>().DrawCount(); }

// Sets the counters of the season and of all seasons to the same number, unlike SaveDraws, which
// adds to each. Points and locks stay as they are.
void LuckyDrawModule::SetDrawCount(int count) {
    if (auto* data = GetOrCreateSaveData<LuckyDrawData>()) data->SetDrawCount(count);
    _persistentSaveDataVariable->GetValue()->SetDrawCount(count);
    DispatchStateChanged();
}

void LuckyDrawModule::OpenLuckyDrawWindow() {
    if (_luckyDrawWindow) _luckyDrawWindow->OpenWindow(ParentSeason());
}

std::optional<LuckyDrawModule::Window> LuckyDrawModule::TryGetWindowWithContext() {
    if (!_luckyDrawWindow) return std::nullopt;
    return Window{_luckyDrawWindow.Get(), ParentSeason()};
}

void LuckyDrawModule::Initialize() {
    _subscriptions.Listen(_persistentSaveDataVariable->Replaced, {this, &LuckyDrawModule::OnSaveReplaced});
    SeasonState state = ParentSeason()->CurrentState();
    // Overtime counts here too, because the game may be started during it, when no change to
    // InProgress will follow.
    if (state == SeasonState::InProgress || state == SeasonState::Overtime) OfferFreeDraws();
}

// Other states don't remove an existing timer; that is left to Terminate.
void LuckyDrawModule::OnSeasonStateChanged(SeasonState state) {
    if (state == SeasonState::InProgress) OfferFreeDraws();
    else UpdateNotification();
}

void LuckyDrawModule::Terminate() {
    // Clears the member before disposing of the timer, so that nothing called meanwhile finds a
    // disposed one. The badge is updated afterwards.
    if (auto timer = std::exchange(_freeDraw, nullptr)) timer->Dispose();
    UpdateNotification();
}

// Can be called repeatedly, because an existing timer is kept. The listener is added after the
// first setting of the timer, so that this doesn't trigger it; the badge is updated below anyway.
void LuckyDrawModule::OfferFreeDraws() {
    if (_enableFreeDraw && !_freeDraw) {
        _freeDraw = std::make_shared<Orvo::Timer::TimerHandler>(FreeDrawCooldownTimerID());
        _freeDraw->Enable();
        SetFreeDrawTimer();
        _freeDraw->SignalOnTimerStateChange.AddListener({this, &LuckyDrawModule::OnFreeDrawTimer});
    }
    UpdateNotification();
}

// Sets the timer by the time in the data, because timers are saved in another file. If the game was killed between the two saves, only the file with
// the reward is right.
void LuckyDrawModule::SetFreeDrawTimer() {
    auto& data = *_persistentSaveDataVariable->GetValue();
    auto last = data.LastFreeDraw(ModuleSaveID());
    Orvo::DateTime now = TimerUtils::UtcNow();
    // An empty time is never greater than now, so this skips modules without a free draw. With a
    // cooldown of 24 hours and a saved time 3 days ahead, the player would otherwise wait 4 days
    // instead of 24 hours.
    if (last > now) data.SetLastFreeDraw(ModuleSaveID(), last = now);  // the clock was ahead at the last free draw
    // After 20 hours of a 24 hour cooldown, 4 hours remain. Without an earlier free draw nothing
    // remains, so the timer is removed.
    Orvo::TimeSpan remainingTime = last ? *last + _freeDrawCooldown - now : Orvo::TimeSpan::zero();
    if (remainingTime > Orvo::TimeSpan::zero()) _freeDraw->StartTimer(remainingTime);
    else _freeDraw->RemoveTimer();
}

void LuckyDrawModule::OnSaveReplaced() {
    // The new data may hold another time of the last free draw, so the timer must be set again
    // before listeners look at the state.
    if (_freeDraw) SetFreeDrawTimer();
    DispatchStateChanged();
}

void LuckyDrawModule::OnFreeDrawTimer(Orvo::Timer::TimerState) {
    // Notices if the update of the badge leads to the destruction of this module.
    Engine::Ref<LuckyDrawModule> self(this);
    UpdateNotification();
    if (self) DispatchStateChanged();
}

void LuckyDrawModule::UpdateNotification() {
    Orvo::Seasonality::SetSeasonBadge(_notificationHolder.Get(), *this, &LuckyDrawModule::IsFreeDrawAvailable);
}

std::optional<Orvo::DateTime> LuckyDrawPersistentData::LastFreeDraw(const std::string& moduleID) const {
    auto found = _freeDraws.find(moduleID);
    return found == _freeDraws.end() ? std::nullopt : std::optional(found->second.UTC());
}

// An empty time removes the entry, which is how a failed first free draw is undone. The map isn't
// changed through Change, so the data must be marked for saving here.
void LuckyDrawPersistentData::SetLastFreeDraw(const std::string& moduleID, const std::optional<Orvo::DateTime>& time) {
    if (time) _freeDraws[moduleID] = *time;
    else _freeDraws.erase(moduleID);
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void LuckyDrawData::Describe(Engine::TypeBuilder<LuckyDrawData>& type) {
    type.SaveName("LuckyDrawData");
    type.Saved<&LuckyDrawData::_drawCount>().AtLeast(0);
    type.Saved<&LuckyDrawData::_lockedSlots>().Replace().AtLeast(0);
}
void LuckyDrawPersistentData::Describe(Engine::TypeBuilder<LuckyDrawPersistentData>& type) {
    type.Saved<&LuckyDrawPersistentData::_drawCount>().AtLeast(0);
    type.Saved<&LuckyDrawPersistentData::_luckyPoints>().AtLeast(0);
    type.Saved<&LuckyDrawPersistentData::_freeDraws>();
}
void LuckyDrawModule::Offer::Describe(Engine::TypeBuilder<Offer>& type) {
    // At least 1, because Draw refuses smaller counts.
    type.Field<&Offer::Amount>().Between(1, 1000);
    type.Fields<&Offer::Cost, &Offer::OpensShop, &Offer::OpensWindow>();
}
void LuckyDrawModule::Describe(Engine::TypeBuilder<LuckyDrawModule>& type) {
    using Self = LuckyDrawModule;
    type.SaveName("LuckyDrawModule").Base<UniqueSeasonModule>();
    type.Field("window", &Self::_luckyDrawWindow).Needed("Lucky Draw Window is not assigned!");
    // Needed, because the draws use the variable without checking it for null. The same holds for
    // the rewards below.
    type.Field("data", &Self::_persistentSaveDataVariable).Needed();
    type.Field("badge", &Self::_notificationHolder);
    type.Field("rewards", &Self::_rewardsDefinition).Needed();
    // Has no range here, because Odds limits it to the existing records.
    type.Field("jackpot", &Self::_guaranteedRewardIndex);
    type.Field<&Self::_useLocking>();
    type.Field<&Self::_luckyPointsPerDraw>().AtLeast(0);
    type.Field("luckyPointsForJackpot", &Self::_luckyPointsForGuaranteedReward).AtLeast(0);
    type.Fields<&Self::_single, &Self::_multi, &Self::_enableFreeDraw, &Self::_freeDrawCooldown>();
    // Checks the single offer only. DrawFor returns nothing for any offer without a price.
    type.Check([](const Self& draw) {
        return draw._single.Cost.IsDefined() ? "" : "A draw has no price, so players can't buy one. Set the cost of single.";
    });
}
static const Engine::Described<LuckyDrawPersistentDataVariable> describedPersistentData;

}  // namespace Entities::Seasonality
