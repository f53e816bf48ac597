/*
 * Holds the configuration of a leaderboard and derives from it the provider to use, the services
 * to load and the letter that delivers a reward. Describe lists the configurable fields, which the
 * other methods read. The definition also owns the LeaderboardInstance that runs it.
 */
#include "liveops/leaderboards/LeaderboardDefinition.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/leaderboards/LeaderboardInstance.h"
#include "liveops/leaderboards/LeaderboardRewardTable.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/news/INewsFeed.h"

namespace Entities::Leaderboards {

// The instance receives a definition whose fields still have their defaults, so its constructor
// must not rely on configured values.
LeaderboardDefinition::LeaderboardDefinition() : _board(std::make_unique<LeaderboardInstance>(*this)) {}
// Defined here because the header only declares LeaderboardInstance, and unique_ptr needs the
// complete type to delete it.
LeaderboardDefinition::~LeaderboardDefinition() = default;

void LeaderboardDefinition::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    dependencies.insert(typeid(Orvo::Rewards::IGlobalRewardClaimer));
    dependencies.insert(typeid(Orvo::News::INewsFeed));
    // Adds only the services of the chosen provider, and throws if there is none.
    Provider().PopulateDependencies(dependencies);
}

ALeaderboardProvider& LeaderboardDefinition::Provider() const {
    // Evaluated in each call, so the choice follows the current value of Server. Without a shared
    // provider, the normal one is used even if a server is set.
    bool isShared = _sharedLeaderboardProvider && !Orvo::EngineGameServices::EngineGameServicesManager::Server.empty();
    const auto& provider = isShared ? _sharedLeaderboardProvider : _leaderboardProvider;
    if (!provider) throw std::runtime_error(fmt::format("The leaderboard '{}' has no provider", UniqueID()));
    return *provider;
}

Orvo::News::NewsEntry LeaderboardDefinition::WriteLetter(const Orvo::Rewards::Reward& reward, int rank, const std::string& cycle) const {
    Orvo::DateTime now = Orvo::Timer::TimerUtils::UtcNow();
    Orvo::News::NewsInterval time{now, now + _rewardNewsDuration};
    Orvo::News::NewsTextConfig text = _rewardNewsText;
    // Changes a copy, so the configured text stays reusable. A RANK parameter that is already
    // configured is kept, because try_emplace doesn't overwrite.
    text.Parameters.try_emplace("RANK", Orvo::Utils::FormatHelper::FormatLargeNumber(rank));
    // The ID depends on the definition and the cycle, not on the rank: "arena" and "12" give
    // "arena_12_LeaderboardReward".
    return {.ID = fmt::format("{}_{}_LeaderboardReward", UniqueID(), cycle),
            .Text = text,
            .Time = {time, time},
            .IsPopup = true,
            .Components = {std::make_shared<LeaderboardRewardNewsComponent>(reward, UniqueID(), cycle)},
            .MainGraphic = _rewardNewsPicture};
}

void LeaderboardDefinition::Describe(Engine::TypeBuilder<LeaderboardDefinition>& type) {
    using Self = LeaderboardDefinition;
    type.Base<SavedDefinition>();
    type.Field("provider", &Self::_leaderboardProvider).Needed();
    type.Field("sharedProvider", &Self::_sharedLeaderboardProvider);
    type.Both("providerLeaderboardID", &Self::_providerLeaderboardId);
    type.Field("updaters", &Self::_leaderboardUpdaters);
    type.Field("rewards", &Self::_rewardTable);
    type.Field("badge", &Self::_notificationHolder);
    type.Field<&Self::_announcesNewCycle>();
    type.Field("visual", &Self::_scoreVisualPresetBundle);
    type.Field<&Self::_maxEntries>().AtLeast(1);
    type.Field<&Self::_minScoreToEnlist>().AtLeast(0);
    type.Field("rewardByLetter", &Self::_postRewardAsNews);
    // RANK must match the key that WriteLetter fills in.
    type.Field("letter", &Self::_rewardNewsText).Placeholders({"RANK"});
    type.Field("letterStays", &Self::_rewardNewsDuration);
    type.Field("letterPicture", &Self::_rewardNewsPicture);
}

}  // namespace Entities::Leaderboards
