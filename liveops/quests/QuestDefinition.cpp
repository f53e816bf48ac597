#include "liveops/quests/QuestDefinition.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "liveops/quests/CountingQuests.h"
#include "liveops/quests/QuestViews.h"

namespace Orvo::QuestSystem {

static void AddDependencies(const std::shared_ptr<AQuestCounter>& counter, Loader::ServiceTypes& dependencies) {
    if (counter) counter->PopulateDependencies(dependencies);
}

void AQuestDefinition::AddFollower(const Engine::Action<>& follower) {
    for (const auto& requirement : {_visibility, _progression}) {
        if (requirement) requirement->AddFollower(follower);
    }
}
void AQuestDefinition::RemoveFollower(const Engine::Action<>& follower) {
    for (const auto& requirement : {_visibility, _progression}) {
        if (requirement) requirement->RemoveFollower(follower);
    }
}

bool AQuestDefinition::HasValidNavigation() const {
    return std::ranges::any_of(_navigation, [](const auto& destination) { return destination && destination->IsValid(); });
}
void AQuestDefinition::Navigate() const { Entities::Global::NavigateTo(_navigation); }

std::shared_ptr<AQuestInstance> QuestDefinition::CreateInstance() { return std::make_shared<CountQuest>(*this, GenerateReward()); }
void QuestDefinition::PopulateDependencies(Loader::ServiceTypes& dependencies) const { AddDependencies(_counter, dependencies); }

void ALadderQuestDefinition::SortSteps() { std::ranges::stable_sort(_steps, {}, &Rewards::LadderStep::Goal); }

std::shared_ptr<AQuestInstance> AchievementDefinition::CreateInstance() { return std::make_shared<Achievement>(*this); }
void AchievementDefinition::PopulateDependencies(Loader::ServiceTypes& dependencies) const { AddDependencies(_counter, dependencies); }

void AQuestDefinition::Describe(Engine::TypeBuilder<AQuestDefinition>& type) {
    using Self = AQuestDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_title, &Self::_picture, &Self::_display, &Self::_points, &Self::_availability, &Self::_visibility, &Self::_progression,
                &Self::_navigation>();
}
void QuestDefinition::Describe(Engine::TypeBuilder<QuestDefinition>& type) {
    type.Base<AQuestDefinition>();
    type.Field<&QuestDefinition::_goal>();
    type.Field("counts", &QuestDefinition::_counter);
    type.Field<&QuestDefinition::_reward>();
}
void ALadderQuestDefinition::Describe(Engine::TypeBuilder<ALadderQuestDefinition>& type) {
    type.Base<AQuestDefinition>();
    type.Field<&ALadderQuestDefinition::_steps>();
    type.AfterLoad(&ALadderQuestDefinition::SortSteps);
}
void AchievementDefinition::Describe(Engine::TypeBuilder<AchievementDefinition>& type) {
    type.Base<ALadderQuestDefinition>();
    type.Field("counts", &AchievementDefinition::_counter);
}
static const Engine::Described<InvalidatedQuestDefinition> invalidated;
static const Engine::Described<QuestDefinitionsTranslator> translator;
static const Engine::Described<QuestDefinition> quest;
static const Engine::Described<AchievementDefinition> achievement;

}  // namespace Orvo::QuestSystem
