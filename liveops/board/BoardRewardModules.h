#pragma once

#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/rewards/RewardLadder.h"
#include "framework/scheduling/timers/MidnightTimer.h"
#include "liveops/board/BoardEventModule.h"
#include "services/news/NewsEntry.h"

namespace Entities::Seasonality {

class BoardLadderData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<BoardLadderData>& type);
    Orvo::Rewards::RewardLadder& Ladder() { return _ladder; }
    void SetChanged() { SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame); }
    // Marks the first steps as claimed if the data come from an older save. Such a save only contains the number of claimed rewards.
    void ReadOldClaims(const Orvo::Rewards::RewardLadder::Steps& steps);

private:
    void ReadClaimedCount(int count) { _oldClaimedCount = count; }
    Orvo::Rewards::RewardLadder _ladder;
    int _oldClaimedCount = 0;
};

// Rewards for progress in an event. The player claims all available rewards at once.
class ABoardLadderModule : public Orvo::Seasonality::UniqueSeasonModule, public Orvo::Seasonality::IModuleWithWindow {
public:
    using Steps = Orvo::Rewards::RewardLadder::Steps;
    static void Describe(Engine::TypeBuilder<ABoardLadderModule>& type);

    const Steps& Rewards() const { return _rewards; }
    // Returns the player's progress in the unit of the goals, such as days or points.
    virtual int Reached() const = 0;
    Orvo::Rewards::ClaimState StateOf(int goal) const;
    const Orvo::Rewards::LadderStep* Next() const;
    int ClaimedRewardsCount() const;
    int ClaimableRewardsCount() const;

    // Claims all available rewards. metaData defines how they are shown; if it is null, a claim window shows them.
    void ClaimAllRewards(Orvo::Rewards::ClaimMetaData metaData = nullptr);
    // Passes all available rewards to give, and marks them as claimed if it returns true. isByLetter tells listeners that the player hasn't claimed
    // them yet.
    bool TryGiveClaimable(Engine::FunctionRef<bool(const Orvo::Rewards::Reward& reward)> give, bool isByLetter = false);

    void OpenRewardsWindow();
    std::optional<Window> TryGetWindowWithContext() override;
    void Initialize() override;

protected:
    virtual BoardLadderData* Data() const = 0;
    virtual void Notify(int claimedCount, const Orvo::Rewards::Reward& reward, bool isByLetter) const = 0;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _rewardsWindow;  // the window that shows the rewards
    Steps _rewards;                                            // the rewards, each with its goal
};

class BoardDailyLoginData : public BoardLadderData {
public:
    static void Describe(Engine::TypeBuilder<BoardDailyLoginData>& type);
    int VisitedDays() const { return _visitedDays; }
    // Counts today as a day on which the player has started the game. Returns false if today was already counted.
    bool TryCountToday();

private:
    int _visitedDays = 0;
    std::optional<Orvo::DateTime> _lastVisit;
};

// Rewards for the days on which the player has started the game, even without opening the board.
class BoardDailyLoginModule : public ABoardLadderModule {
public:
    static void Describe(Engine::TypeBuilder<BoardDailyLoginModule>& type);
    int Reached() const override;

    // True after the window was opened automatically in this session.
    bool AutoOpenConsumed = false;

    void Initialize() override;
    void Terminate() override { _midnight.reset(); }
    void OnSeasonStateChanged(SeasonState newState) override;

protected:
    BoardDailyLoginData* Data() const override { return GetOrCreateSaveData<BoardDailyLoginData>(); }
    void Notify(int claimedCount, const Orvo::Rewards::Reward& reward, bool isByLetter) const override;

private:
    void CountToday();
    std::optional<Orvo::Timer::MidnightTimer> _midnight;
};

class BoardProgressRewardsData : public BoardLadderData {
public:
    static void Describe(Engine::TypeBuilder<BoardProgressRewardsData>& type);
};

// Rewards for the event's progress currency. Claiming doesn't spend the currency.
class BoardProgressRewardsModule : public ABoardLadderModule {
public:
    static void Describe(Engine::TypeBuilder<BoardProgressRewardsModule>& type);
    int Reached() const override;

    void Initialize() override;

protected:
    BoardProgressRewardsData* Data() const override { return GetOrCreateSaveData<BoardProgressRewardsData>(); }
    void Notify(int claimedCount, const Orvo::Rewards::Reward& reward, bool isByLetter) const override;

private:
    void OnCurrencyChange(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { DispatchStateChanged(); }
};

class BoardEndOfEventMailData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<BoardEndOfEventMailData>& type);
    bool WasDelivered() const { return _wasDelivered; }
    void SetWasDelivered(bool wasDelivered) { Change(_wasDelivered, wasDelivered); }

private:
    bool _wasDelivered = false;
};

// Sends unclaimed rewards by letter at the end of the event. Dice are added to the player's remaining dice instead.
class BoardEndOfEventMailModule : public Orvo::Seasonality::UniqueSeasonModule, public Orvo::Seasonality::ITimedSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<BoardEndOfEventMailModule>& type);

    int InitPriority() const override { return -60; }  // before the event's currencies are compensated and reset
    void Initialize() override;
    void OnSeasonStateChanged(SeasonState newState) override;
    void OnOfflineSeasonEnd() override { SendLeftoversByLetter(); }
    void SendLeftovers() override { SendLeftoversByLetter(); }
    void ResolveTimeFrame(const SeasonInstance& season, Orvo::DateTime& start, Orvo::DateTime& end) const override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    void SendLeftoversByLetter();
    Orvo::Rewards::Reward PocketEventMoney(const Orvo::Rewards::Reward& reward) const;
    void SendLetter(const Orvo::Rewards::Reward& reward) const;

    Orvo::News::NewsTextConfig _mailText;   // the text of the letter
    bool _isPopup = false;                  // opens the letter automatically
    bool _excludeExchangeCurrency = false;  // adds the exchange currency to the player's balance, not to the letter
    Orvo::DataStructures::UTimeSpan _mailAvailableDuration{std::chrono::days(3)};  // time for which the letter stays
    Orvo::DataStructures::UTimeSpan _overtimeDuration;                             // keeps the season in overtime for this long after its end
};

struct BoardDailyLoginAdvancedEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    int VisitedDays = 0;
    int ClaimedRewardsCount = 0;
};
struct BoardDailyLoginRewardClaimedEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    int ClaimedCount = 0;
    int TotalClaimedCount = 0;
    Orvo::Rewards::Reward Reward;
};
// Sent when a progress reward was claimed, and when it was sent by letter.
struct BoardProgressRewardClaimedEvent : Orvo::Core::IEvent {
    Engine::Ref<SeasonInstance> Season;
    int ClaimedCount = 0;
    int TotalClaimedCount = 0;
    Orvo::Rewards::Reward Reward;
};

}  // namespace Entities::Seasonality
