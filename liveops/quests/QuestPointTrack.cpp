/*
 * Connects a ladder of rewards to the points of claimed quests. While it listens, each claim event
 * makes the base class count again, using the categories and point totals that the overrides here
 * supply. The definition decides whether claims made in the meantime count too.
 */
#include "liveops/quests/QuestPointTrack.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "liveops/quests/QuestCategoryInstance.h"

namespace Orvo::QuestSystem {

using Core::AGame;

std::shared_ptr<AQuestInstance> QuestPointTrackDefinition::CreateInstance() { return std::make_shared<QuestPointTrack>(*this); }

void QuestPointTrack::StartListening() {
    _subscriptions.ListenToEvent<EventQuestRewardClaimed>({this, &QuestPointTrack::OnQuestRewardClaimed});
    // Catches up once on start, because no event arrived while the ladder wasn't listening.
    CountClaims(CountsMissedClaims());
}

std::vector<Engine::Ref<AQuestCategoryDefinition>> QuestPointTrack::CountsClaimsIn() const {
    auto* definition = Engine::As<QuestPointTrackDefinition>(Definition());
    return definition ? definition->Categories() : ALadderQuest::CountsClaimsIn();
}
// Counts points rather than quests, so a quest worth more moves the ladder further.
std::int64_t QuestPointTrack::ClaimsOf(const QuestCategoryData& category) const { return category.PointsClaimed; }
bool QuestPointTrack::CountsMissedClaims() const {
    auto* definition = Engine::As<QuestPointTrackDefinition>(Definition());
    return definition && definition->CountsMissedQuests();
}

void QuestPointTrackDefinition::Describe(Engine::TypeBuilder<QuestPointTrackDefinition>& type) {
    type.Base<ALadderQuestDefinition>();
    type.Field("countsQuestsOf", &QuestPointTrackDefinition::_categories).Needed("The ladder counts no quests. Set a category.");
    type.Field<&QuestPointTrackDefinition::_countsMissedQuests>();
}
static const Engine::Reviewed<QuestPointTrackDefinition> reviewed([](const QuestPointTrackDefinition& track, Engine::AssetReview& review) {
    for (const Rewards::LadderStep& step : track.Steps()) {
        // Reports each step without a reward separately, so a step with goal 20 is named by its 20
        // points.
        if (!step.Preset) review.Report(fmt::format("Players get nothing for {} points. Set a reward.", step.Goal), "steps");
    }
});
// Saves contain this name, so it must stay the same even if the class is renamed.
void QuestPointTrack::Describe(Engine::TypeBuilder<QuestPointTrack>& type) { type.SaveName("QPProgQuest").Base<ALadderQuest>(); }

}  // namespace Orvo::QuestSystem
