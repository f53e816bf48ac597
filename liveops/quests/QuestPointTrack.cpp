#include "liveops/quests/QuestPointTrack.h"

#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "liveops/quests/QuestCategory.h"

namespace Orvo::QuestSystem {

using Core::AGame;

std::shared_ptr<AQuestInstance> QuestPointTrackDefinition::CreateInstance() { return std::make_shared<QuestPointTrack>(*this); }

void QuestPointTrack::StartListening() {
    AGame::GlobalEventAggregator().Register<EventQuestRewardClaimed>({this, &QuestPointTrack::OnQuestRewardClaimed});
    auto* definition = Engine::As<QuestPointTrackDefinition>(Definition());
    TakePoints(definition && definition->CountsMissedQuests());
}
void QuestPointTrack::StopListening() {
    AGame::GlobalEventAggregator().Unregister<EventQuestRewardClaimed>({this, &QuestPointTrack::OnQuestRewardClaimed});
}

// Only what came since it first saw a category counts.
void QuestPointTrack::TakePoints(bool counts) {
    auto* definition = Engine::As<QuestPointTrackDefinition>(Definition());
    std::int64_t points = 0;
    for (const auto& category : definition ? definition->Categories() : std::vector<Engine::Ref<AQuestCategoryDefinition>>()) {
        if (!category || !Category()) continue;
        std::int64_t now = Category()->PointsClaimedIn(*category);
        auto [seen, isFirst] = _pointsSeen.try_emplace(category->SaveID(), now);
        points += std::max<std::int64_t>(now - std::exchange(seen->second, now), 0);
    }
    SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    if (counts) AddInAnyCase(static_cast<int>(std::min<std::int64_t>(points, std::numeric_limits<int>::max())));
}

void QuestPointTrackDefinition::Describe(Engine::TypeBuilder<QuestPointTrackDefinition>& type) {
    type.Base<ALadderQuestDefinition>();
    type.Field("countsQuestsOf", &QuestPointTrackDefinition::_categories);
    type.Field<&QuestPointTrackDefinition::_countsMissedQuests>();
}
void QuestPointTrack::Describe(Engine::TypeBuilder<QuestPointTrack>& type) {
    type.SaveName("QPProgQuest").Base<ALadderQuest>();
    type.Saved("seen", &QuestPointTrack::_pointsSeen).Replace();
}
static const Engine::Described<QuestPointTrackDefinition> definition;
static const Engine::Described<QuestPointTrack> track;

}  // namespace Orvo::QuestSystem
