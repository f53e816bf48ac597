#include "liveops/quests/QuestPointTrack.h"

#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "liveops/quests/QuestCategory.h"

namespace Orvo::QuestSystem {

using Core::AGame;

std::shared_ptr<AQuestInstance> QuestPointTrackDefinition::CreateInstance() { return std::make_shared<QuestPointTrack>(*this); }

const std::vector<QuestStep>& QuestPointTrack::Steps() const {
    static const std::vector<QuestStep> none;
    auto* definition = Engine::As<QuestPointTrackDefinition>(Definition());
    return definition ? definition->Steps() : none;
}

ClaimState QuestPointTrack::StateOfStep(int step) const {
    if (step < 0 || step >= std::ssize(Steps()) || _points < Steps()[step].Goal) return ClaimState::NotClaimable;
    return std::ranges::count(_claimedSteps, Steps()[step].Goal) ? ClaimState::Claimed : ClaimState::Claimable;
}

int QuestPointTrack::FirstStep(ClaimState state, bool is) const {
    for (int step = 0; step < std::ssize(Steps()); ++step) {
        if ((StateOfStep(step) == state) == is) return step;
    }
    return -1;
}

float QuestPointTrack::Progress() const {
    float progress = 0;
    for (int from = 0; const QuestStep& step : Steps()) {
        if (step.Goal > from) progress += std::clamp(float(_points - from) / (step.Goal - from), 0.f, 1.f) / Steps().size();
        from = step.Goal;
    }
    return progress;
}

Rewards::Reward QuestPointTrack::Reward() const {
    int next = std::max(FirstStep(ClaimState::Claimed, false), 0);
    return Steps().empty() ? std::make_shared<Rewards::EmptyRewardInstance>() : Steps()[next].GenerateReward();
}

Rewards::Reward QuestPointTrack::RewardsDue() const {
    auto due = std::make_shared<Rewards::MultiRewardInstance>();
    for (int step = 0; step < std::ssize(Steps()); ++step) {
        if (StateOfStep(step) == ClaimState::Claimable) due->AddReward(Steps()[step].GenerateReward());
    }
    return due->IsEmpty() ? nullptr : due;
}

bool QuestPointTrack::TryClaim(const Rewards::VisualSourcePosition& source) { return TryClaimStep(FirstStep(ClaimState::Claimable, true), source); }

bool QuestPointTrack::TryClaimStep(int step, const Rewards::VisualSourcePosition& source) {
    if (StateOfStep(step) != ClaimState::Claimable) return false;
    Quest self = shared_from_this();
    int goal = Steps()[step].Goal;
    bool isPaid = Pay(Steps()[step].GenerateReward(), source, [this, goal](bool isPaid) {
        if (isPaid) _claimedSteps.push_back(goal);
        else std::erase(_claimedSteps, goal);
    });
    if (isPaid) OnProgressed();
    return isPaid;
}

void QuestPointTrack::StartListening() {
    AGame::GlobalEventAggregator().Register<EventQuestRewardClaimed>({this, &QuestPointTrack::OnQuestRewardClaimed});
}
void QuestPointTrack::StopListening() {
    AGame::GlobalEventAggregator().Unregister<EventQuestRewardClaimed>({this, &QuestPointTrack::OnQuestRewardClaimed});
}

void QuestPointTrack::OnQuestRewardClaimed(const EventQuestRewardClaimed& event) {
    auto* definition = Engine::As<QuestPointTrackDefinition>(Definition());
    bool counts = event.Quest.get() != this && event.Quest->IsValid() && definition && definition->CountsQuestsOf(event.Category.Get());
    int left = Steps().empty() ? 0 : Steps().back().Goal - _points;
    if (!counts || left <= 0 || event.Quest->Definition()->Points() <= 0 || !CanProgress()) return;
    _points += event.Quest->Definition()->Points();
    OnProgressed();
}

void QuestPointTrackDefinition::Describe(Engine::TypeBuilder<QuestPointTrackDefinition>& type) {
    type.Base<AQuestDefinition>();
    type.Field("steps", &QuestPointTrackDefinition::_steps);
    type.Field("countsQuestsOf", &QuestPointTrackDefinition::_categories);
}
void QuestPointTrack::Describe(Engine::TypeBuilder<QuestPointTrack>& type) {
    type.SaveName("QPProgQuest").Base<AQuestInstance>();
    type.Saved("val", &QuestPointTrack::_points);
    type.Saved("clmRw", &QuestPointTrack::_claimedSteps);
}
static const Engine::Described<QuestPointTrackDefinition> definition;
static const Engine::Described<QuestPointTrack> track;

}  // namespace Orvo::QuestSystem
