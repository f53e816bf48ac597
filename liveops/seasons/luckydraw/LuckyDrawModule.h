#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/time/UDateTime.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/seasons/ASeasonModule.h"
#include "liveops/seasons/luckydraw/LuckyDrawOdds.h"
#include "liveops/seasons/modules/IModuleWithWindow.h"

namespace Entities::Seasonality {

// Saves the state of a lucky draw for one season.
class LuckyDrawData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawData>& type);

    int DrawCount() const { return _drawCount; }
    void SetDrawCount(int count) { Change(_drawCount, count); }
    // Returns the locked slots in the order in which they were drawn.
    const std::vector<int>& LockedSlots() const { return _lockedSlots; }
    void SetLockedSlots(std::vector<int> slots) { Change(_lockedSlots, std::move(slots)); }

private:
    int _drawCount = 0;
    std::vector<int> _lockedSlots;
};

// Data that persist over all seasons, for all draws that use the same variable.
class LuckyDrawPersistentData : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawPersistentData>& type);

    int DrawCount() const { return _drawCount; }
    void SetDrawCount(int count) { Change(_drawCount, count); }
    int LuckyPoints() const { return _luckyPoints; }
    void SetLuckyPoints(int points) { Change(_luckyPoints, points); }
    // Returns the time of the module's last free draw.
    std::optional<Orvo::DateTime> LastFreeDraw(const std::string& moduleID) const;
    void SetLastFreeDraw(const std::string& moduleID, const std::optional<Orvo::DateTime>& time);

private:
    void Change(int& value, int newValue) {
        if (std::exchange(value, newValue) != newValue) SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }

    int _drawCount = 0;
    int _luckyPoints = 0;
    std::map<std::string, Orvo::DataStructures::UDateTime> _freeDraws;
};

class LuckyDrawPersistentDataVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<LuckyDrawPersistentData>> {};

// The result of a draw. The reward is already granted; only the animation and the claim window are left.
struct LuckyDraw {
    std::vector<int> Slots;                     // in the order in which they were drawn
    std::vector<int> LockedBefore;              // the locked slots before the first draw
    std::vector<std::vector<int>> LockedAfter;  // the locked slots after each draw; empty without locking
    Orvo::Rewards::Reward Reward;
    Orvo::Rewards::IGlobalRewardClaimer::Result Claim;

    // Opens the claim window for the reward, unless the reward was already shown.
    void Show() const;
};

// A wheel of rewards in a season. The player pays for one draw or for several at once, and gets a free draw from time to time. After enough draws
// without the jackpot, the next draw is the jackpot.
class LuckyDrawModule : public Orvo::Seasonality::UniqueSeasonModule, public Orvo::Seasonality::IModuleWithWindow {
public:
    using CurrencyAmount = Orvo::Currencies::CurrencyAmount;
    using RollTable = Orvo::Rewards::RollTableDefinition;
    static void Describe(Engine::TypeBuilder<LuckyDrawModule>& type);

    // Draws once, for free if a free draw is available. Saves the price, the reward and the counters in one step, so that they match even if the game
    // is closed. Returns nullopt if nothing was drawn. If the player can't pay, opens the shop or the window that designers chose.
    std::optional<LuckyDraw> DrawSingle() { return IsFreeDrawAvailable() ? Draw(1, {}, true) : DrawFor(_single); }
    std::optional<LuckyDraw> DrawMultiple() { return DrawFor(_multi); }
    // Draws `count` times without a price, and claims the rewards. The next free draw doesn't change.
    std::optional<LuckyDraw> GrantDraws(int count) { return Draw(count, {}); }

    std::vector<LuckyDrawEntry> GetAllRewardsDefinitions() const;
    const RollTable* RewardsDefinition() const { return _rewardsDefinition.Get(); }
    const CurrencyAmount& SingleDrawCostAmount() const { return _single.Cost; }
    const CurrencyAmount& MultiDrawCostAmount() const { return _multi.Cost; }
    int MultiDrawAmount() const { return _multi.Amount; }

    int JackpotIndex() const { return _guaranteedRewardIndex; }

    int CurrentLuckyPoints() const { return _persistentSaveDataVariable->GetValue()->LuckyPoints(); }
    int LuckyPointsForGuaranteedReward() const { return _luckyPointsForGuaranteedReward; }
    int DrawsToCertainJackpot() const { return Odds().DrawsToCertainJackpot(); }
    int DrawCount() const;  // the number of draws in this season
    int TotalDrawCount() const { return _persistentSaveDataVariable->GetValue()->DrawCount(); }
    void SetDrawCount(int count);  // Sets the counts of this season and of all seasons.

    bool IsFreeDrawAvailable() const { return _freeDraw && !_freeDraw->IsRunning(); }
    std::string FreeDrawCooldownTimerID() const { return "LuckyDrawFreeDrawCooldown_" + ModuleSaveID(); }

    void OpenLuckyDrawWindow();
    std::optional<Window> TryGetWindowWithContext() override;

    void Initialize() override;
    void Terminate() override;
    void OnSeasonStateChanged(Orvo::Seasonality::SeasonState state) override;

private:
    // A number of draws for one price.
    struct Offer {
        static void Describe(Engine::TypeBuilder<Offer>& type);
        int Amount = 1;
        CurrencyAmount Cost;
        // Used if the player can't pay. If OpensShop is true and the shop sells the currency, opens the shop. Otherwise, opens the window
        // OpensWindow.
        bool OpensShop = true;
        Engine::Ref<Orvo::View::WindowDefinition> OpensWindow;
    };

    std::string ModuleSaveID() const { return ID() ? ID()->SaveID() : ""; }
    LuckyDrawOdds Odds() const;
    std::optional<LuckyDraw> DrawFor(const Offer& offer);
    std::optional<LuckyDraw> Draw(int count, const CurrencyAmount& price, bool usesFreeDraw = false);
    // Adds draws to the counters, and saves the points and locked slots for the next draw. A negative number undoes a failed draw.
    void SaveDraws(int draws, const LuckyDrawOdds& next, const std::optional<Orvo::DateTime>& lastFreeDraw);
    Orvo::Rewards::Reward MakeReward(const std::vector<int>& slots) const;
    void Notify(int count, const CurrencyAmount& price, const Orvo::Rewards::Reward& reward);
    void OfferDraws(const Offer& offer) const;

    void OfferFreeDraws();
    void SetFreeDrawTimer();
    void OnSaveReplaced();
    void OnFreeDrawTimer(Orvo::Timer::TimerState);
    void UpdateNotification();

    Engine::Ref<Orvo::View::WindowDefinition> _luckyDrawWindow;                // the window of the wheel
    Engine::Ref<LuckyDrawPersistentDataVariable> _persistentSaveDataVariable;  // stores lucky points and free draws for longer than one season
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;  // the badge for a free draw
    Engine::Ref<RollTable> _rewardsDefinition;                                           // the segments of the wheel
    int _guaranteedRewardIndex = 0;                                                      // the index of the jackpot
    bool _useLocking = false;                                                            // each reward can only be won once, until the jackpot is won
    int _luckyPointsPerDraw = 1;                                                         // added for each draw that misses the jackpot
    int _luckyPointsForGuaranteedReward = 200;                                           // with this number of points, the next draw wins the jackpot
    Offer _single;                                                                       // one draw and its price
    Offer _multi{.Amount = 5};                                                           // several draws and their price
    bool _enableFreeDraw = false;                                                        // offers a free draw from time to time
    Orvo::DataStructures::UTimeSpan _freeDrawCooldown = std::chrono::hours(12);          // the time between two free draws

    std::shared_ptr<Orvo::Timer::TimerHandler> _freeDraw;  // exists from the start of the season on
};

// Sent after one or several draws.
struct LuckyDrawSpinEvent : Orvo::Core::IEvent {
    Engine::Ref<Orvo::Seasonality::SeasonInstance> Season;
    int SpinsCount = 0;
    Orvo::Currencies::CurrencyAmount Cost;  // has no currency if the draw was free
    Orvo::Rewards::Reward Reward;
};

}  // namespace Entities::Seasonality
