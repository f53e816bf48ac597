#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/definitions/PlatformSpecificData.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/rewards/ARewardGenerator.h"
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
    Engine::Ref<Orvo::Rewards::ARewardGenerator> RepeatingReward;  // granted each further time
    float RepeatingRewardIntervalInDays = 7;                       // days after a reward until sharing is rewarded again; 0: always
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
    // Returns null if there is no reward now.
    const Orvo::Rewards::ARewardGenerator* GetCurrentReward() const;
    Orvo::Rewards::Reward GenerateReward() const;

    // Both open the window only if a reward is available. The first one only opens it if it was never open before.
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
    Engine::Ref<Orvo::Saving::PersistentBoolVariable> _hasShownPopup;
    Engine::Ref<Orvo::Saving::PersistentDateTimeVariable> _lastReward;
    Orvo::Timer::TimerHandler _nextReward{"ShareGameRepeatingReward"};
};

}  // namespace Entities::ShareGame
