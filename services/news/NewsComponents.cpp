#include "services/news/NewsComponents.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/stats/control_expressions/ControlExpressionsManager.h"
#include "services/news/NewsManager.h"
#include "services/web/WebAssetManager.h"

namespace Orvo::News {

using ControlExpressions::ControlExpressionsManager;
using Core::AGame;
using Rewards::IGlobalRewardClaimer;

ARewardNewsComponent* ARewardNewsComponent::TryGetUnclaimed(const NewsInstance& letter) {
    for (const auto& component : letter.Entry().Components) {
        auto* reward = Engine::As<ARewardNewsComponent>(component.get());
        if (reward && !reward->IsClaimed(letter)) return reward;
    }
    return nullptr;
}

// Identifies the reward of a letter from the game's makers. Such a letter appears on all of the player's devices, so its reward is recorded
// for the account. Letters of features are part of the save instead.
static std::string GiftId(const std::string& record) { return "letter:" + record; }

bool ARewardNewsComponent::IsClaimed(const NewsInstance& letter) const {
    auto* feed = AGame::Service<NewsManager>();
    std::string record = ClaimIdIn(letter.Entry());
    return feed && (feed->TimeOfAction(record) || !Rewards::Grant(GiftId(record)).IsNew());
}

// Returns the ID under which a claim is saved. The first reward uses the letter's ID, further ones add their number, such as "prize#2".
std::string ARewardNewsComponent::ClaimIdIn(const NewsEntry& letter) const {
    int index = 1;
    for (const auto& component : letter.Components) {
        if (component.get() == this) break;
        if (Engine::As<ARewardNewsComponent>(component.get())) ++index;
    }
    return index == 1 ? letter.ID : fmt::format("{}#{}", letter.ID, index);
}

// If only some parts of a saved letter's reward are unknown, removes them from `reward` and returns them, so that the player can claim the others now.
// Otherwise returns null. A reward from current data always waits as a whole, so that a correction of these data reaches all players.
Rewards::Reward ARewardNewsComponent::TakeLaterParts(Rewards::Reward& reward, bool isFromFeature) const {
    return isFromFeature && Engine::Is<const RewardInstanceNewsComponent>(this) ? Rewards::TakeUnknownParts(reward) : nullptr;
}

bool ARewardNewsComponent::IsKnown(bool isFromFeature) const {
    Rewards::Reward reward = Engine::Random::Separately([this] { return CreateReward(); });
    TakeLaterParts(reward, isFromFeature);
    return !Rewards::HasUnknownParts(reward);
}

bool ARewardNewsComponent::InvokeAction(const Letter& letter) {
    Rewards::Reward reward;
    Result result;
    if (!InvokeActionSilently(letter, reward, result)) return false;
    AGame::The<IGlobalRewardClaimer>().OpenClaimWindow({reward, result, nullptr});
    return true;
}

// Returns true if the feature has taken back its letter, which the player may still have open.
static bool IsTakenBack(const NewsInstance& letter, const NewsManager& feed) {
    auto isSame = [&](const Letter& listed) { return listed->ID() == letter.ID(); };
    return letter.IsFromFeature() && std::ranges::none_of(feed.NewsInstances(), isSame);
}

static void SendLaterParts(NewsManager& feed, NewsEntry letter, const std::string& id, Rewards::Reward parts) {
    letter.ID = id;
    letter.Components = {std::make_shared<RewardInstanceNewsComponent>(std::move(parts))};
    feed.AddPersistentNewsEntry(std::move(letter));
}

// Claims the reward. The claim is recorded before that, because a listener may try to claim the same reward again. If parts of the reward are unknown,
// a letter with them is sent first, which is hidden until one of them is known.
bool ARewardNewsComponent::InvokeActionSilently(const Letter& letter, Rewards::Reward& reward, Result& result) {
    auto* feed = AGame::Service<NewsManager>();
    auto& claimer = AGame::The<IGlobalRewardClaimer>();
    reward = feed && !IsTakenBack(*letter, *feed) && !IsClaimed(*letter) ? CreateReward() : nullptr;
    if (!reward) return false;
    std::string record = ClaimIdIn(letter->Entry()), laterID = record + "_later";
    Rewards::Reward laterParts = TakeLaterParts(reward, letter->IsFromFeature());
    if (laterParts) SendLaterParts(*feed, letter->Entry(), laterID, laterParts);
    feed->RecordNewsActionCompleted(record);
    std::optional<Rewards::Grant> gift;
    if (!letter->IsFromFeature()) gift.emplace(GiftId(record));
    if (!claimer.TryClaimSilently(reward, result)) {
        feed->ChangeTogether([&] {
            feed->TakeBackNewsAction(record);
            if (laterParts) feed->TryRemovePersistentNewsEntry(laterID);
        });
        return false;
    }
    letter->ActionInvoked.Dispatch();
    Core::Announce("A letter's reward was taken", NewsRewardClaimedEvent{.NewsID = letter->ID(), .Reward = reward});
    return true;
}

int ARewardNewsComponent::InvokeAllSilently(const Letter& letter, Rewards::MultiRewardInstance& rewards, Rewards::ClaimResultContext& claimResult) {
    int count = 0;
    for (const auto& component : letter->Entry().Components) {
        Rewards::Reward reward;
        Result result;
        auto* claimable = Engine::As<ARewardNewsComponent>(component.get());
        if (!claimable || !claimable->InvokeActionSilently(letter, reward, result)) continue;
        rewards.AddReward(reward);
        if (result) claimResult.Merge(*result);
        ++count;
    }
    return count;
}

Rewards::Reward RewardPresetNewsComponent::CreateReward() const {
    auto rewards = std::make_shared<Rewards::MultiRewardInstance>();
    for (const auto& record : _rewardPresets) {
        if (Rewards::Reward reward = record.TryGenerateReward(true, nullptr)) rewards->AddReward(std::move(reward));
    }
    return rewards;
}

static std::unique_ptr<ControlExpressions::AControlExpressionAction> ActionOf(const std::string& expression) {
    auto* expressions = AGame::Service<ControlExpressionsManager>();
    return expressions ? expressions->TryGetExpressionAction(expression) : nullptr;
}

bool ControlExpressionNewsComponent::ShouldCloseWindowOnInvoke() const {
    auto action = ActionOf(_controlExpression);
    return action && action->ShouldCloseWindowOnInvoke();
}

bool ControlExpressionNewsComponent::InvokeAction(const Letter& letter) {
    auto action = ActionOf(_controlExpression);
    if (!action) {
        Debug::LogError("Invalid control expression");
        return false;
    }
    if (!action->InvokeAction()) return false;
    // If the letter has a reward, it isn't completed by this action, but when the player claims the reward.
    auto* feed = AGame::Service<NewsManager>();
    if (feed && !letter->TryGetComponent<ARewardNewsComponent>()) feed->RecordNewsActionCompleted(letter->ID());
    letter->ActionInvoked.Dispatch();
    return true;
}

View::WindowDefinition* NewsImageOnlyWindowComponent::CustomWindow(const NewsConfig& config) const {
    if (!config.ImageOnlyNewsWindow) Debug::LogError("[NewsManager] Image only window definition is null, opening as regular window");
    return config.ImageOnlyNewsWindow.Get();
}

std::shared_ptr<DynamicSprites::IDynamicSpriteAssetController> NewsImageOnlyWindowComponent::MainImage() const {
    auto* web = AGame::Service<Utils::WebAssetManager>();
    return web ? web->GetWebSprite(_imageUrl, false) : nullptr;
}

bool NewsReminderComponent::ShouldRemind(const DateTime& lastTimeOpened) const {
    DateTime now = Timer::TimerUtils::UtcNow();
    if (_isPeriodicReminder) return now - lastTimeOpened >= _reminderCycle;
    return std::ranges::any_of(_reminders, [&](const DateTime& reminder) { return lastTimeOpened <= reminder && reminder <= now; });
}

void RewardInstanceNewsComponent::Describe(Engine::TypeBuilder<RewardInstanceNewsComponent>& type) {
    type.SaveName("RewardInstanceNewsComponent").Base<ARewardNewsComponent>();
    type.Saved<&RewardInstanceNewsComponent::_rewardInstance>();
}
void RewardPresetNewsComponent::Describe(Engine::TypeBuilder<RewardPresetNewsComponent>& type) {
    type.SaveName("RewardPresetNewsComponent").Base<ARewardNewsComponent>();
    type.Both<&RewardPresetNewsComponent::_rewardPresets>().field.Needed("The letter has no reward. Set a rewardPreset.");
}
void ControlExpressionNewsComponent::Describe(Engine::TypeBuilder<ControlExpressionNewsComponent>& type) {
    using Self = ControlExpressionNewsComponent;
    type.SaveName("ControlExprNewsComp").Base<ANewsComponentWithAction>();
    type.Field<&Self::_buttonText>().Needed("The button has no text. Set one, such as Seasons/Visit.");
    type.BothCapitalized<&Self::_controlExpression>().field.Needed("The button does nothing. Set an expression, such as OpenWindow*season.");
    type.Saved("titleLoc", &Self::_buttonText);
    type.Read("title", &Self::SetPlainButtonText);
}
void NewsImageOnlyWindowComponent::Describe(Engine::TypeBuilder<NewsImageOnlyWindowComponent>& type) {
    type.SaveName("NewsImageOnlyWindowComp").Base<ANewsComponent>();
    type.Field<&NewsImageOnlyWindowComponent::_imageUrl>().Needed();
    type.Saved("img", &NewsImageOnlyWindowComponent::_imageUrl);
}
void NewsReminderComponent::Describe(Engine::TypeBuilder<NewsReminderComponent>& type) {
    using Self = NewsReminderComponent;
    type.SaveName("NewsReminderComp").Base<ANewsComponent>();
    type.Both<&Self::_isPeriodicReminder>();
    type.Fields<&Self::_reminderCycle, &Self::_reminders>();
    type.Saved("remindAfterTime", &Self::_reminderCycle);
    type.Saved("title", &Self::_reminders);
}

}  // namespace Orvo::News
