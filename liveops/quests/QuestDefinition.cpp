/*
 * Turns quest data into definitions that can create runtime quests, and reports mistakes in that
 * data. The Describe functions bind the fields, check the goal and sort the steps of ladders;
 * CreateInstance then builds a player's quest from the definition. The goal that counts is the
 * result of Goal(), not the raw field, and the generated reward, the check and the review all use
 * it. The achievement review reads the last step as the highest, so it needs steps that are
 * already sorted.
 */
#include "liveops/quests/QuestDefinition.h"

#include "engine/content/AssetReview.h"
#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/PayScale.h"
#include "liveops/quests/CountingQuests.h"

namespace Orvo::QuestSystem {

void AQuestDefinition::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    if (Counter()) Counter()->PopulateDependencies(dependencies);
}

void AQuestDefinition::AddFollower(const Engine::Action<>& follower, Core::Subscriptions& subscriptions) const {
    // Only these two can notify followers. _availability is a plain condition, so a change of
    // IsAvailable isn't announced and callers have to ask again.
    for (const auto& requirement : {_visibility, _progression}) {
        if (requirement) requirement->AddFollower(follower, subscriptions);
    }
}

bool AQuestDefinition::HasValidNavigation() const {
    // One valid destination is enough. Null entries are skipped, and an empty list gives false.
    return std::ranges::any_of(_navigation, [](const auto& destination) { return destination && destination->IsValid(); });
}
void AQuestDefinition::Navigate() const { Entities::Global::NavigateTo(_navigation); }

static std::optional<int> GoalOf(const AQuestCounter* counter) { return counter ? counter->Goal() : std::nullopt; }

int QuestDefinition::Goal() const {
    // Nights take precedence over both other sources. Pay below 1 is raised to 1, so that the
    // quest doesn't start out completed.
    if (_goalNights > 0) return std::max(Rewards::PayScale::RewardFor(_goalNights).Value(), 1);
    // The counter's own goal beats _goal: with 5 from the counter and 3 in _goal, the result is 5.
    // A _goal of 0 is returned as it is, and the review reports it.
    return GoalOf(Counter()).value_or(_goal.value_or(1));
}

// The reward is generated here, once per instance, from the goal at this moment.
std::shared_ptr<AQuestInstance> QuestDefinition::CreateInstance() { return std::make_shared<CountQuest>(*this, GenerateReward()); }

// Steps with equal goals keep their order from the data, because the sort is stable.
void ALadderQuestDefinition::SortSteps() { std::ranges::stable_sort(_steps, {}, &Rewards::LadderStep::Goal); }

std::shared_ptr<AQuestInstance> AchievementDefinition::CreateInstance() { return std::make_shared<Achievement>(*this); }

void AQuestDefinition::Describe(Engine::TypeBuilder<AQuestDefinition>& type) {
    using Self = AQuestDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_picture, &Self::_display, &Self::_points, &Self::_availability, &Self::_visibility, &Self::_progression,
                &Self::_navigation>();
    type.Field<&Self::_title>().Placeholders({"VALUE"});
}
void QuestDefinition::Describe(Engine::TypeBuilder<QuestDefinition>& type) {
    type.Base<AQuestDefinition>();
    type.Field<&QuestDefinition::_goal>();
    type.Field<&QuestDefinition::_goalNights>().Between(0, 100);
    type.Field("counts", &QuestDefinition::_counter);
    type.Field<&QuestDefinition::_reward>();
    type.Check([](const QuestDefinition& quest) {
        // A goal that equals the effective one passes. Without nights, a difference can only come
        // from the counter, which is why the second message blames "counts".
        bool isOther = quest._goal && quest._goal != quest.Goal();
        if (isOther && quest._goalNights > 0) return std::string("The quest has a \"goal\" and \"goalNights\". Remove one of them.");
        return isOther ? fmt::format("The goal is always {}, because \"counts\" names what must be done. Remove \"goal\".", quest.Goal()) : "";
    });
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
static const Engine::Described<InvalidatedQuestDefinition, QuestDefinitionsTranslator> described;

// Reports quests that can't be completed, or that give no reward. isGift means that a goal is already reached at the start.
static void FindMistakesInQuest(const AQuestDefinition& quest, bool isCounted, bool isGift, bool hasReward, const char* goal, const char* reward,
                                Engine::AssetReview& review) {
    if (!isCounted) review.Report("The quest can't be completed. Set \"counts\", such as { \"$type\": \"EnemiesDefeated\" }.", "counts");
    if (isGift) review.Report("The quest is completed from the start. Set a goal of 1 or more.", goal);
    // Points alone are enough. As they default to 10, a missing reward is only reported if the
    // points were set to 0 or less.
    if (!hasReward && quest.Points() <= 0) review.Report("A player who completes it gets nothing. Set a reward or points.", reward);
}
static const Engine::Reviewed<QuestDefinition> reviewedQuest([](const QuestDefinition& quest, Engine::AssetReview& review) {
    FindMistakesInQuest(quest, quest.Counter() != nullptr, quest.Goal() < 1, quest.HasReward(), "goal", "reward", review);
});
static const Engine::Reviewed<ALadderQuestDefinition> reviewedLadder([](const ALadderQuestDefinition& ladder, Engine::AssetReview& review) {
    if (ladder.Steps().empty()) review.Report("The quest can't be completed. Add steps.", "steps");
});
static const Engine::Reviewed<AchievementDefinition> reviewedAchievement([](const AchievementDefinition& deed, Engine::AssetReview& review) {
    // Without steps, isGift is false and hasReward is true, so an empty ladder causes neither
    // message here.
    bool isGift = std::ranges::any_of(deed.Steps(), [](const auto& step) { return step.Goal < 1; });
    bool hasReward = std::ranges::all_of(deed.Steps(), [](const auto& step) { return step.Preset != nullptr; });
    FindMistakesInQuest(deed, deed.Counter() != nullptr, isGift, hasReward, "steps", "steps", review);
    auto highest = GoalOf(deed.Counter());
    // Steps ascend, so back() has the highest goal; it must not be called on an empty list. If the
    // counter's goal is 20, steps of 10 and 50 are reported.
    if (highest && !deed.Steps().empty() && deed.Steps().back().Goal > *highest)
        review.Report(fmt::format("The last steps can't be reached. \"counts\" names only {}.", *highest), "steps");
});

}  // namespace Orvo::QuestSystem
