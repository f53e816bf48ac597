#include "services/news/Leftovers.h"

#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "framework/saving/DirtyFlag.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

namespace Orvo::News {

static void SendLetter(INewsFeed& news, const std::string& from, Rewards::RewardList rewards, const char* source) {
    DateTime now = Timer::TimerUtils::UtcNow();
    NewsInterval month{now - std::chrono::days(1), now + std::chrono::days(30)};
    NewsEntry letter{.ID = fmt::format("{}_{}", from, now.ticks.count()), .Time = {std::nullopt, month}};
    letter.Text.Title.SetTerm("News/Leftovers");
    letter.Text.ShortText.SetTerm(source);
    letter.Text.Description.SetTerm("News/LeftoversText");
    letter.Components.push_back(std::make_shared<RewardInstanceNewsComponent>(Rewards::RewardUtils::FromList(std::move(rewards))));
    news.AddPersistentNewsEntry(std::move(letter));
}

bool TrySendLeftovers(const std::string& from, const Rewards::Reward& reward, const char* source) {
    auto* news = Core::AGame::Service<INewsFeed>();
    if (!news) return false;
    namespace Methods = Rewards::CurrencyRewardsExtensionMethods;
    Rewards::RewardList knownRewards;
    std::map<std::string, Rewards::RewardList> unknownRewards;  // by their JSON
    for (const Rewards::Reward& part : Methods::FilterOutEmptyRewards(Methods::FlattenAndSimplifyCurrenciesToList(reward))) {
        auto* unknown = Engine::As<Rewards::UnknownReward>(part.get());
        (unknown ? unknownRewards[unknown->Json] : knownRewards).push_back(part);
    }
    if (!knownRewards.empty()) SendLetter(*news, from, std::move(knownRewards), source);
    // Each unknown reward gets a letter of its own, which appears as soon as the reward is known, so that no other has to wait.
    for (int number = 0; auto& [json, rewards] : unknownRewards)
        SendLetter(*news, fmt::format("{}_later{}", from, ++number), std::move(rewards), source);
    return true;
}

}  // namespace Orvo::News
