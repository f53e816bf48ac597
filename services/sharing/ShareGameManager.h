#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/definitions/PlatformSpecificData.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/ui/Fwd.h"

namespace Entities::ShareGame {

enum class ShareGameResult {
    Unknown = 0,  // the device can't tell; counts as shared
    SharedWithReward = 1,
    SharedWithoutReward = 2,
    CopiedToClipboardWithReward = 3,
    CopiedToClipboardWithoutReward = 4,
    Canceled = 5,
    Ignored = 6  // the player closed the window
};

class ShareGameConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ShareGameConfig>& type);

    using Message = Orvo::DataStructures::PlatformSpecificData<Orvo::Localization::EngineLocalizedString>;
    Message ShareMessage;                                          // one text per platform, because each contains a link to the platform's store
    Engine::Ref<Orvo::Rewards::ARewardGenerator> ShareReward;      // granted when the player shares the game for the first time
    Engine::Ref<Orvo::Rewards::ARewardGenerator> RepeatingReward;  // granted when the player shares the game again, at most once per interval
    float RepeatingRewardIntervalInDays = 7;                       // minimum number of days between two rewards; 0: each time is rewarded
    std::unique_ptr<Orvo::Conditions::ICondition> ShowConditionAfterLevel, ShowConditionAfterEvolution, CanGrantRewardCondition;
};

struct EventShareGameClicked : Orvo::Core::IEvent {
    bool WithReward = false;
};
struct EventShareGameResult : Orvo::Core::IEvent {
    ShareGameResult Result{};
};
struct EventShareGameRewardClaimed : Orvo::Core::IEvent {
    Orvo::Rewards::Reward Reward;
    bool IsFirstReward = false;
};
struct EventShareGameWindowOpened : Orvo::Core::IEvent {
    bool IsRewardAvailable = false;
};

// Lets the player recommend the game to friends, and grants a reward: once for the first time, and later again after some days.
class ShareGameManager : public Orvo::Core::AServiceManager<ShareGameManager> {
public:
    static void Describe(Engine::TypeBuilder<ShareGameManager>& type);

    bool HasShownPopUp() const { return _hasShownPopup->GetValue(); }
    bool IsRewardAvailable() const { return GetCurrentReward() != nullptr; }
    // Returns the reward that the player gets for sharing the game now, or null if there is none.
    const Orvo::Rewards::ARewardGenerator* GetCurrentReward() const;
    Orvo::Rewards::Reward GenerateReward() const;

    // These functions open the window for sharing if a reward is available and the settings allow it at this moment. The window is opened after a
    // level only if the player has never seen it, and after an evolution only if the player hasn't seen it since the time of one reward.
    Orvo::View::WindowDetail* TryShowShareGameWindowAfterLevel();
    Orvo::View::WindowDetail* TryShowShareGameWindowAfterEvolution();
    Orvo::View::WindowDetail* ShowShareGameWindow();

    // Shares the game. Grants the reward that the player was shown, unless the device reports that the game wasn't shared.
    Engine::Task<ShareGameResult> Share(Orvo::Rewards::Reward reward);

protected:
    void OnCreate() override;

private:
    std::optional<Orvo::DateTime> LastReward() const;
    void TryGrantReward(const Orvo::Rewards::Reward& reward);
    void WaitForNextReward();
    void UpdateNotification();

    Engine::Ref<ShareGameConfig> _config;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _badge;
    Orvo::Rewards::ClaimMetaData _rewardClaimMetaData;  // defines how the reward is shown; if null, in a window
    Engine::Ref<Orvo::Saving::PersistentBoolVariable> _hasShownPopup;
    Engine::Ref<Orvo::Saving::PersistentDateTimeVariable> _lastReward;
    Orvo::Timer::TimerHandler _nextReward{"ShareGameRepeatingReward"};
    Orvo::Timer::TimerHandler _nextOffer{"ShareGameOffer"};
};

}  // namespace Entities::ShareGame
