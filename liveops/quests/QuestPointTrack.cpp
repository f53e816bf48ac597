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
}
void QuestPointTrack::StopListening() {
    AGame::GlobalEventAggregator().Unregister<EventQuestRewardClaimed>({this, &QuestPointTrack::OnQuestRewardClaimed});
}

void QuestPointTrack::OnQuestRewardClaimed(const EventQuestRewardClaimed& event) {
    auto* definition = Engine::As<QuestPointTrackDefinition>(Definition());
    bool counts = event.Quest.get() != this && event.Quest->IsValid() && definition && definition->CountsQuestsOf(event.Category.Get());
    if (counts) Add(event.Quest->Definition()->Points());
}

void QuestPointTrackDefinition::Describe(Engine::TypeBuilder<QuestPointTrackDefinition>& type) {
    type.Base<ALadderQuestDefinition>();
    type.Field("countsQuestsOf", &QuestPointTrackDefinition::_categories);
}
void QuestPointTrack::Describe(Engine::TypeBuilder<QuestPointTrack>& type) { type.SaveName("QPProgQuest").Base<ALadderQuest>(); }
static const Engine::Described<QuestPointTrackDefinition> definition;
static const Engine::Described<QuestPointTrack> track;

}  // namespace Orvo::QuestSystem
