#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/seasons/luckydraw/LuckyDrawData.h"
#include "liveops/seasons/luckydraw/LuckyDrawOdds.h"
#include "liveops/seasons/modules/IModuleWithWindow.h"

namespace Entities::Seasonality {

// What a draw has brought. It is the player's already, so all that is left to do is to show it.
struct LuckyDraw {
    std::vector<int> Slots;  // in the order in which they were drawn
    std::vector<int> LockedBefore;
    std::vector<std::vector<int>> LockedAfter;  // each of them; none without locking
    Orvo::Rewards::Reward Reward;
    Orvo::Rewards::IGlobalRewardClaimer::Result Claim;

    // Opens the claim window, once.
    void Show(std::shared_ptr<Orvo::Rewards::OpenWindowClaimMetaData> metaData = nullptr) const;
};

// A wheel of rewards that a season has. The player pays for a turn of it, or for several at once, and gets one for free from time to time.
// Whoever misses the jackpot for long enough gets it for certain.
class LuckyDrawModule : public Orvo::Seasonality::UniqueSeasonModule, public Orvo::Seasonality::IModuleWithWindow {
public:
    using CurrencyAmount = Orvo::Currencies::CurrencyAmount;
    using RollTable = Orvo::Rewards::RollTableDefinition;
    static void Describe(Engine::TypeBuilder<LuckyDrawModule>& type);

    // What is paid, drawn, counted and locked is in one save, whenever the game ends. None when the player has too little; then he is told
    // where to get more.
    std::optional<LuckyDraw> DrawSingle() { return IsFreeDrawAvailable() ? Draw(1, {}, true) : DrawFor(_single); }
    std::optional<LuckyDraw> DrawMultiple() { return DrawFor(_multi); }
    // Costs nothing, and shows what it brought at once.
    void ClaimRewards(int drawCount, std::shared_ptr<Orvo::Rewards::OpenWindowClaimMetaData> metaData = nullptr);

    std::vector<LuckyDrawEntry> GetAllRewardsDefinitions() const;
    const RollTable* RewardsDefinition() const { return _rewardsDefinition.Get(); }
    const CurrencyAmount& SingleDrawCostAmount() const { return _single.Cost; }
    const CurrencyAmount& MultiDrawCostAmount() const { return _multi.Cost; }
    int MultiDrawAmount() const { return _multi.Amount; }

    int CurrentLuckyPoints() const { return _persistentSaveDataVariable->GetValue()->LuckyPoints(); }
    int LuckyPointsForGuaranteedReward() const { return _luckyPointsForGuaranteedReward; }
    int DrawCount() const;  // in this season
    int TotalDrawCount() const { return _persistentSaveDataVariable->GetValue()->DrawCount(); }
    void SetDrawCount(int count);  // both

    bool IsFreeDrawAvailable() const { return _freeDraw && !_freeDraw->IsRunning(); }
    std::string FreeDrawCooldownTimerID() const { return "LuckyDrawFreeDrawCooldown_" + ModuleSaveID(); }

    void OpenLuckyDrawWindow();
    std::optional<Window> TryGetWindowWithContext() override;

    void Initialize() override;
    void Terminate() override;
    void OnSeasonStateChanged(Orvo::Seasonality::SeasonState state) override;

private:
    // So many draws at once for one price.
    struct Offer {
        static void Describe(Engine::TypeBuilder<Offer>& type);
        int Amount = 1;
        CurrencyAmount Cost;
        // What happens when the player can't pay.
        bool OpensShop = true;
        Engine::Ref<Orvo::View::WindowDefinition> OpensWindow;
    };

    std::string ModuleSaveID() const { return ID() ? ID()->SaveID() : ""; }
    LuckyDrawOdds Odds() const;
    std::optional<LuckyDraw> DrawFor(const Offer& offer);
    std::optional<LuckyDraw> Draw(int count, const CurrencyAmount& price, bool usesFreeDraw = false);
    // Notes so many draws, and how it stands before the next one. A negative number takes them back.
    void Book(int draws, const LuckyDrawOdds& next, const std::optional<Orvo::DateTime>& lastFreeDraw);
    Orvo::Rewards::Reward MakeReward(const std::vector<int>& slots) const;
    void Tell(int count, const CurrencyAmount& price, const Orvo::Rewards::Reward& reward);
    void OfferMore(const Offer& offer) const;

    void OfferFreeDraws();
    void SetFreeDrawTimer();
    void OnSaveReplaced();
    void OnFreeDrawTimer(Orvo::Timer::TimerState);
    void UpdateNotification();

    Engine::Ref<Orvo::View::WindowDefinition> _luckyDrawWindow;
    Engine::Ref<LuckyDrawPersistentDataVariable> _persistentSaveDataVariable;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;
    Engine::Ref<RollTable> _rewardsDefinition;
    int _guaranteedRewardIndex = 0;
    bool _useLocking = false;
    int _luckyPointsPerDraw = 1;
    int _luckyPointsForGuaranteedReward = 200;
    Offer _single;
    Offer _multi{.Amount = 5};
    bool _enableFreeDraw = false;
    Orvo::DataStructures::UTimeSpan _freeDrawCooldown = std::chrono::hours(12);

    std::shared_ptr<Orvo::Timer::TimerHandler> _freeDraw;  // from the start of the season on
};

// One or several draws were made.
struct LuckyDrawSpinEvent : Orvo::Core::IEvent {
    Engine::Ref<Orvo::Seasonality::SeasonInstance> Season;
    int SpinsCount = 0;
    Orvo::Currencies::CurrencyAmount Cost;  // none for a free one
    Orvo::Rewards::Reward Reward;
};

}  // namespace Entities::Seasonality
