/*
 * Maps a letter's texts and its reward component to the names under which they are configured and
 * saved.
 */
#include "services/news/INewsFeed.h"

#include "engine/types/Type.h"

namespace Orvo::News {

void NewsTextConfig::Describe(Engine::TypeBuilder<NewsTextConfig>& type) {
    type.Field("title", &NewsTextConfig::Title);
    type.Field("description", &NewsTextConfig::Description);
    type.Field("shortText", &NewsTextConfig::ShortText);
    type.Field("parameters", &NewsTextConfig::Parameters);
    // Saved names differ from field names: Title is "title" above, but "titleLoc" here. Renaming
    // one leaves existing saves without a match.
    type.Saved("titleLoc", &NewsTextConfig::Title);
    type.Saved("descLoc", &NewsTextConfig::Description);
    type.Saved("shortDescLoc", &NewsTextConfig::ShortText);
    type.Saved("params", &NewsTextConfig::Parameters);
}
void RewardInstanceNewsComponent::Describe(Engine::TypeBuilder<RewardInstanceNewsComponent>& type) {
    type.Base<ANewsComponent>();
    type.Saved("reward", &RewardInstanceNewsComponent::_reward);
}
static const Engine::Described<RewardInstanceNewsComponent> reward;

}  // namespace Orvo::News
