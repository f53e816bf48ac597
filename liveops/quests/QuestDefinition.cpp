#include "liveops/quests/QuestDefinition.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "liveops/quests/CountingQuests.h"

namespace Orvo::QuestSystem {

static Rewards::Reward Generate(const std::shared_ptr<Rewards::ARewardPreset>& preset) {
    Rewards::Reward reward = preset ? preset->TryGenerateReward(true, nullptr) : nullptr;
    return reward ? reward : std::make_shared<Rewards::EmptyRewardInstance>();
}

static void AddDependencies(const std::shared_ptr<AQuestCounter>& counter, Loader::ServiceTypes& dependencies) {
    if (counter) counter->PopulateDependencies(dependencies);
}

bool AQuestDefinition::HasValidNavigation() const {
    return std::ranges::any_of(_navigation, [](const auto& destination) { return destination && destination->IsValid(); });
}
void AQuestDefinition::Navigate() const { Entities::Global::NavigateTo(_navigation); }

std::shared_ptr<AQuestInstance> QuestDefinition::CreateInstance() { return std::make_shared<CountQuest>(*this, Generate(_reward)); }
void QuestDefinition::PopulateDependencies(Loader::ServiceTypes& dependencies) const { AddDependencies(_counter, dependencies); }

Rewards::Reward QuestStep::GenerateReward() const { return Generate(Reward); }

std::shared_ptr<AQuestInstance> AchievementDefinition::CreateInstance() { return std::make_shared<Achievement>(*this); }
void AchievementDefinition::PopulateDependencies(Loader::ServiceTypes& dependencies) const { AddDependencies(_counter, dependencies); }

void AQuestDefinition::Describe(Engine::TypeBuilder<AQuestDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("title", &AQuestDefinition::_title);
    type.Field("picture", &AQuestDefinition::_picture);
    type.Field("points", &AQuestDefinition::_points);
    type.Field("availability", &AQuestDefinition::_availability);
    type.Field("visibility", &AQuestDefinition::_visibility);
    type.Field("progression", &AQuestDefinition::_progression);
    type.Field("navigation", &AQuestDefinition::_navigation);
}
void QuestDefinition::Describe(Engine::TypeBuilder<QuestDefinition>& type) {
    type.Base<AQuestDefinition>();
    type.Field("goal", &QuestDefinition::_goal);
    type.Field("counts", &QuestDefinition::_counter);
    type.Field("reward", &QuestDefinition::_reward);
}
void QuestStep::Describe(Engine::TypeBuilder<QuestStep>& type) {
    type.Field("goal", &QuestStep::Goal);
    type.Field("reward", &QuestStep::Reward);
}
void AchievementDefinition::Describe(Engine::TypeBuilder<AchievementDefinition>& type) {
    type.Base<AQuestDefinition>();
    type.Field("steps", &AchievementDefinition::_steps);
    type.Field("counts", &AchievementDefinition::_counter);
}
static const Engine::Described<InvalidatedQuestDefinition> invalidated;
static const Engine::Described<QuestDefinitionsTranslator> translator;
static const Engine::Described<QuestDefinition> quest;
static const Engine::Described<AchievementDefinition> achievement;

}  // namespace Orvo::QuestSystem
