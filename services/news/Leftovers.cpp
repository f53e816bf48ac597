/*
 * Turns an unclaimed reward into a letter: reduces it to its non-empty parts, wraps them in a
 * single component and hands the letter to the feed, which saves it.
 */
#include "services/news/Leftovers.h"

#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/saving/DirtyFlag.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

namespace Orvo::News {

bool TrySendLeftovers(const std::string& from, const Rewards::Reward& reward, const char* source) {
    auto* news = Core::AGame::Service<INewsFeed>();
    if (!news) return false;
    namespace Methods = Rewards::CurrencyRewardsExtensionMethods;
    // Filtering comes before the check for emptiness, so a reward made only of empty parts sends
    // no letter either.
    Rewards::RewardList parts = Methods::FilterOutEmptyRewards(Methods::FlattenAndSimplifyCurrenciesToList(reward));
    if (parts.empty()) return true;
    DateTime now = Timer::TimerUtils::UtcNow();
    NewsInterval month{now - std::chrono::days(1), now + std::chrono::days(30)};
    // The feed replaces a letter with the same ID. The time in the ID keeps a second letter from
    // the same source beside the first.
    NewsEntry letter{.ID = fmt::format("{}_{}", from, now.ticks.count()), .Time = {std::nullopt, month}};
    letter.Text.Title.SetTerm("News/Leftovers");
    letter.Text.ShortText.SetTerm(source);
    letter.Text.Description.SetTerm("News/LeftoversText");
    letter.Components.push_back(std::make_shared<RewardInstanceNewsComponent>(Rewards::RewardUtils::FromList(std::move(parts))));
    news->AddPersistentNewsEntry(std::move(letter));
    return true;
}

}  // namespace Orvo::News
