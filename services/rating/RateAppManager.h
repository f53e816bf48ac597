#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/ui/Fwd.h"

namespace Orvo::RateApp {

class RateAppConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<RateAppConfig>& type);

    int FilteredMinRating = 5;  // minimum number of stars for sending the player to the store
    DataStructures::UTimeSpan PopupCooldown = std::chrono::minutes(30);
    std::unique_ptr<Conditions::ICondition> ShowCondition;
    bool ShowRatingWhenRatingWasFilteredOut = false;  // asks again if the player gave fewer stars
};

struct EventRateAppShown : Core::IEvent {};
struct EventRateAppResult : Core::IEvent {
    std::optional<int> Rating;  // null if the player declined
};
struct EventRateAppRewardClaimed : Core::IEvent {
    Rewards::Reward Reward;
};

// Asks the player occasionally to rate the game, and sends those who like it to the store. The first answer is rewarded, whatever it is.
class RateAppManager : public Core::AServiceManager<RateAppManager> {
public:
    static void Describe(Engine::TypeBuilder<RateAppManager>& type);

    int NumTimesRateAppShown() const { return _numTimesRateAppShown->GetValue(); }
    bool UserRatedApp() const { return _userRatedApp->GetValue(); }

    bool IsReadyToShow() const;
    View::WindowDetail* TryShowRateAppWindow();
    void OpenStoreListing();

    // The rating window calls PrepareRateFlow when it opens, and CompleteRateFlow with the player's answer.
    void PrepareRateFlow();
    void CompleteRateFlow(std::optional<int> rating);

    // Returns the reward for the first answer, or null if it was already claimed. The window shows this reward and passes the same object
    // to TryClaimReward. If it consists of currencies, they fly from source to their counters.
    Rewards::Reward GenerateReward() const;
    void TryClaimReward(const Rewards::Reward& reward, Engine::Transform* source = nullptr);

    // Makes the game forget that the player was asked. For tests by developers.
    void ResetState();

protected:
    void OnCreate() override;

private:
    Engine::Ref<View::WindowDefinition> _rateAppWindow;
    Engine::Ref<Utils::AExternalLink> _storeLink;
    Engine::Ref<RateAppConfig> _config;
    Engine::Ref<Rewards::ARewardGenerator> _rewardForFirstRating;
    Engine::Ref<Saving::PersistentIntVariable> _numTimesRateAppShown;
    Engine::Ref<Saving::PersistentBoolVariable> _userRatedApp;
    Engine::Ref<Saving::PersistentBoolVariable> _userSentToRateOnStore;
    Engine::Ref<Saving::PersistentBoolVariable> _claimedRateReward;
    Timer::TimerHandler _cooldownTimer{"RateCooldown"};
};

}  // namespace Orvo::RateApp
