/*
 * Offers players a window for sharing the game and rewards them for it. The saved time of the last
 * reward decides which reward is due: the first one, a repeating one after an interval, or none.
 * Sharing waits for the native dialog, announces the result and then tries to grant the reward,
 * which saves a new time and restarts the timer for the notification badge. A second timer limits
 * how often the window is offered after an evolution.
 */
#include "services/sharing/ShareGameManager.h"

#include "engine/content/Paths.h"
#include "framework/core/events/Announce.h"
#include "framework/core/platform/NativeShare.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "framework/ui/window/WindowManager.h"

namespace Entities::ShareGame {

namespace ConditionExtensions = Orvo::Conditions::ConditionExtensions;
using Orvo::Core::AGame;
using Orvo::Core::Announce;
using Orvo::Rewards::ARewardGenerator;
using Orvo::Rewards::Reward;
using Orvo::Saving::DirtyFlag;
using Orvo::Timer::Period;
using Orvo::Utils::ShareOutcome;

static Orvo::TimeSpan Days(const ShareGameConfig& config) {
    // A day counts as 86400 seconds, so an interval of 2 gives 48 hours.
    return std::chrono::duration_cast<Orvo::TimeSpan>(std::chrono::duration<double, std::ratio<86400>>(config.RepeatingRewardIntervalInDays));
}
static Period Interval(const ShareGameConfig& config) { return Period::Since(Days(config)); }

void ShareGameManager::OnCreate() {
    AServiceManager::OnCreate();
    _nextReward.SignalOnTimerStateChange.AddListener({this, &ShareGameManager::UpdateNotification});
    _nextReward.Enable();
    _nextOffer.Enable();
    WaitForNextReward();
}

std::optional<Orvo::DateTime> ShareGameManager::LastReward() const {
    const Orvo::DateTime& last = _lastReward->GetValue();
    // The default value of the saved date stands for "never rewarded" and must not be taken for a
    // real time.
    return last == _lastReward->DefaultValue() ? std::nullopt : std::optional(Orvo::DataStructures::DateTimeExtensions::ConvertToUtc(last));
}

const ARewardGenerator* ShareGameManager::GetCurrentReward() const {
    if (!ConditionExtensions::TryEvaluate(_config->CanGrantRewardCondition)) return nullptr;
    auto last = LastReward();
    if (!last) return _config->ShareReward.Get();
    // An interval of 0 makes the repeating reward due right after the first one. With 3, there is
    // no reward until the period of three days has passed.
    bool isDue = _config->RepeatingRewardIntervalInDays <= 0 || Interval(*_config).HasPassedSince(last);
    return isDue ? _config->RepeatingReward.Get() : nullptr;
}

Reward ShareGameManager::GenerateReward() const {
    const ARewardGenerator* generator = GetCurrentReward();
    return generator ? generator->TryGenerateReward(true) : nullptr;
}

Orvo::View::WindowDetail* ShareGameManager::TryShowShareGameWindowAfterLevel() {
    bool isReady = !HasShownPopUp() && IsRewardAvailable() && ConditionExtensions::TryEvaluate(_config->ShowConditionAfterLevel);
    return isReady ? ShowShareGameWindow() : nullptr;
}

Orvo::View::WindowDetail* ShareGameManager::TryShowShareGameWindowAfterEvolution() {
    // Depends on a timer rather than on whether the window was ever shown, so the offer can return
    // after the interval. With an interval of 0 the timer isn't started and holds nothing back.
    bool isReady = !_nextOffer.IsRunning() && IsRewardAvailable() && ConditionExtensions::TryEvaluate(_config->ShowConditionAfterEvolution);
    return isReady ? ShowShareGameWindow() : nullptr;
}

Orvo::View::WindowDetail* ShareGameManager::ShowShareGameWindow() {
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    auto* window = windows ? windows->OpenWindowOnRoot(_window.Get()) : nullptr;
    // A window that couldn't open must not use up the offer, so nothing is saved and no timer
    // starts.
    if (!window) return nullptr;
    _hasShownPopup->SetValue(true, DirtyFlag::OnEndOfFrame);
    if (_config->RepeatingRewardIntervalInDays > 0) _nextOffer.StartTimer(Days(*_config));
    Announce("The window for sharing was opened", EventShareGameWindowOpened{.IsRewardAvailable = IsRewardAvailable()});
    return window;
}

// The reward is passed by value, because the coroutine still needs it after the dialog closes,
// when the caller's own variable may be gone.
Engine::Task<ShareGameResult> ShareGameManager::Share(Reward reward) {
    Announce("The button for sharing was tapped", EventShareGameClicked{.WithReward = reward != nullptr});
    ShareOutcome outcome =
        co_await Orvo::Utils::NativeShare::ShareText(_config->ShareMessage.GetCurrentPlatformData().ToString(), Engine::Paths::ProductName);
    EventShareGameResult result;
    if (outcome == ShareOutcome::NotShared) result.Result = ShareGameResult::Canceled;
    if (outcome == ShareOutcome::Shared) result.Result = reward ? ShareGameResult::SharedWithReward : ShareGameResult::SharedWithoutReward;
    Announce("The dialog for sharing was closed", result);
    // An outcome that is neither Shared nor NotShared keeps the default result but can still lead
    // to the reward.
    if (outcome != ShareOutcome::NotShared) TryGrantReward(reward);
    co_return result.Result;
}

// Grants the reward for sharing. Saves the time first, because a listener may share the game again while the reward is being claimed.
void ShareGameManager::TryGrantReward(const Reward& reward) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    Orvo::Rewards::IGlobalRewardClaimer::Result result;
    // The availability is checked again, because another share may have claimed the reward while
    // the dialog was open.
    if (!reward || !claimer || !IsRewardAvailable()) return;
    // LastReward must be asked before the new time is saved, or no reward would count as the
    // first.
    EventShareGameRewardClaimed claimed{.Reward = reward, .IsFirstReward = !LastReward()};
    Orvo::DateTime before = _lastReward->GetValue();
    _lastReward->SetValue(Period::Count(LastReward()), DirtyFlag::OnEndOfFrame);
    // A failed claim puts the old time back, so the player can still get the reward later.
    if (!claimer->TryClaimSilently(reward, result)) return _lastReward->SetValue(before, DirtyFlag::OnEndOfFrame);
    WaitForNextReward();
    Announce("The reward for sharing was claimed", claimed);
    claimer->Show(reward, result, _rewardClaimMetaData ? _rewardClaimMetaData : Orvo::Rewards::FittingClaimWindow(reward));
}

// Starts a timer that updates the notification badge when the next reward is available. Whether a reward is available depends only on the saved time.
void ShareGameManager::WaitForNextReward() {
    auto last = LastReward();
    // If the period ends in 18 hours, the timer runs for 18 hours. Without an earlier reward there
    // is nothing to wait for.
    auto wait = last ? Interval(*_config).EndFor(*last) - Orvo::Timer::TimerUtils::UtcNow() : Orvo::TimeSpan::zero();
    if (wait > Orvo::TimeSpan::zero() && _config->RepeatingRewardIntervalInDays > 0) _nextReward.StartTimer(wait);
    UpdateNotification();
}

void ShareGameManager::UpdateNotification() {
    if (_badge) _badge->SetOwnNotificationsCount(IsRewardAvailable() ? 1 : 0);
}

// Accepts a single string in place of one per platform.
class MessageConverter final : public Engine::ValueConverter<ShareGameConfig::Message> {
    using Message = ShareGameConfig::Message;
    bool CanWrite() override { return false; }
    void Write(Engine::JsonWriter&, const Message&) override {}
    void Read(const Engine::JsonReader& reader, Message& message) override {
        const Engine::Json& json = reader.Value();
        // An object with one of these members is read as a full message with values per platform.
        // For a plain string, contains gives false, and the text is used for all platforms.
        if (json.contains("Default") || json.contains("Records")) Engine::KindOf<Message>().Read(reader, &message);
        else message.SetForAll(reader.Read<Orvo::Localization::EngineLocalizedString>());
    }
};

void ShareGameConfig::Describe(Engine::TypeBuilder<ShareGameConfig>& type) {
    using Self = ShareGameConfig;
    type.Field<&Self::ShareMessage>();
    type.Saved("msg", &Self::ShareMessage).Convert(std::make_shared<MessageConverter>());
    type.Fields<&Self::ShareReward, &Self::RepeatingReward>();
    type.Field<&Self::RepeatingRewardIntervalInDays>().Between(0, 1000);
    type.Fields<&Self::ShowConditionAfterLevel, &Self::ShowConditionAfterEvolution, &Self::CanGrantRewardCondition>();
}
void ShareGameManager::Describe(Engine::TypeBuilder<ShareGameManager>& type) {
    using Self = ShareGameManager;
    type.Base<ABaseServiceManager>();
    type.Field<&Self::_config>().Needed();
    type.Field<&Self::_window>().Needed();
    type.Field<&Self::_hasShownPopup>().Needed();
    type.Field<&Self::_lastReward>().Needed();
    // Both may be unset: UpdateNotification then does nothing, and TryGrantReward picks a claim
    // window by the reward.
    type.Fields<&Self::_badge, &Self::_rewardClaimMetaData>();
}

}  // namespace Entities::ShareGame
