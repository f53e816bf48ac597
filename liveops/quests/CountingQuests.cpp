/*
 * Implements quests that advance by counting, with either one goal or a ladder of goals. Add,
 * AddOnce, AddOnceIn and CountClaims lead to AddUnconditionally, which caps the count at the last
 * goal, reports the progress and hands a surplus to the next quest of the chain. The counter is a
 * copy of the definition's one and runs between StartListening and StopListening. A CountQuest
 * keeps its claim in its reward, while a ladder records the claimed goals in _ladder and pays them
 * one goal at a time.
 */
#include "liveops/quests/CountingQuests.h"

#include "engine/types/Type.h"
#include "framework/core/json/JsonUtils.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "liveops/quests/QuestCategoryInstance.h"

namespace Orvo::QuestSystem {

float ACountingQuest::Progress() const {
    int goal = NextGoal();
    // A goal of 0 counts as reached, which also avoids a division by zero. The count can be above
    // the next goal if a ladder step is unclaimed: 12 of 10 gives 1.
    return goal > 0 ? std::clamp(static_cast<float>(_count) / goal, 0.f, 1.f) : 1;
}

std::string ACountingQuest::ProgressText() const { return Utils::FormatHelper::FormatProgress(std::min(_count, NextGoal()), NextGoal()); }

Localization::EngineLocalizedString ACountingQuest::Title() const {
    auto title = AQuestInstance::Title();
    title.SetParameterValue("VALUE", NextGoal());
    if (const AQuestCounter* counter = CounterOfDefinition()) counter->FillTitle(title);
    return title;
}

void ACountingQuest::Add(int amount) {
    if (CanProgress()) AddUnconditionally(amount);
}

// Adds the surplus to the next quest of a chain. That quest already exists, because it is given as soon as this one is completed.
void ACountingQuest::AddUnconditionally(int amount) {
    if (amount <= 0 || IsCompleted() || !Category()) return;
    // Keeps the quest alive until the end of the method, even if OnProgressed causes its owner to
    // drop it.
    Quest self = shared_from_this();
    // The sum is made in 64 bits, so it can't overflow before it is capped. With a count of 8, an
    // amount of 5 and a last goal of 10, the total is 13, the count 10 and the surplus 3.
    std::int64_t total = std::int64_t(_count) + amount;
    _count = static_cast<int>(std::min<std::int64_t>(total, LastGoal()));
    // Has to run before the next quest is looked up. It can change the state of this quest, so the
    // category is checked again afterwards.
    OnProgressed();
    if (total <= _count || !Category() || !_counter || !_counter->CarriesOverSurplus()) return;
    auto next = std::dynamic_pointer_cast<ACountingQuest>(Category()->NextInChain(*this));
    if (!next || !next->_counter) return;
    const auto &counter = *_counter, &nextCounter = *next->_counter;
    // The surplus only goes to a quest with the same type of counter. Add checks whether that
    // quest can progress, and can pass a remaining surplus further down the chain.
    if (typeid(nextCounter) == typeid(counter)) next->Add(static_cast<int>(total - _count));
}

void ACountingQuest::AddOnce(int id) {
    if (CanProgress()) AddEarlier(id);
}

void ACountingQuest::AddEarlier(int id) {
    if (IsCompleted() || !Category() || std::ranges::count(_thingsCounted, id)) return;
    // Stored before the count changes, so the same ID is refused if OnProgressed leads to another
    // call with it.
    _thingsCounted.push_back(id);
    AddUnconditionally(1);
}

void ACountingQuest::AddOnceIn(const Timer::Period& period) {
    // Adds one at most, however many periods have passed since the last time.
    if (!Category() || !period.HasPassedSince(_lastTime)) return;
    _lastTime = period.CountCycle(_lastTime);
    AddUnconditionally(1);
}

std::vector<Engine::Ref<AQuestCategoryDefinition>> ACountingQuest::CountsClaimsIn() const {
    const AQuestCounter* counter = CounterOfDefinition();
    return counter ? counter->CountsClaimsIn() : AQuestInstance::CountsClaimsIn();
}

std::int64_t ACountingQuest::ClaimsOf(const QuestCategoryData& category) const { return category.QuestsClaimed; }

int ACountingQuest::CountNewClaims(const QuestCategoryInstance& ownCategory) {
    std::int64_t claims = 0;
    for (const auto& category : CountsClaimsIn()) {
        if (!category) continue;
        std::int64_t claimCount = ClaimsOf(ownCategory.DataOf(*category));
        // A category seen for the first time is stored with its current count, so its earlier
        // claims add nothing.
        auto [lastCount, isFirst] = _claimsSeen.try_emplace(category->SaveID(), claimCount);
        // With 5 claims seen and 8 now, this adds 3 and stores 8. If the count has dropped, it
        // adds 0 and the lower number becomes the new base.
        claims += std::max<std::int64_t>(claimCount - std::exchange(lastCount->second, claimCount), 0);
    }
    return static_cast<int>(std::min<std::int64_t>(claims, std::numeric_limits<int>::max()));
}

void ACountingQuest::CountClaims(bool counts) {
    if (!Category()) return;
    // Runs even if counts is false, so that claims made in that time are marked as seen and aren't
    // added later.
    int claims = CountNewClaims(*Category());
    // The seen claims may have changed even if nothing is added to the count.
    SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    if (counts) AddUnconditionally(claims);
}

void ACountingQuest::CountLastClaims(const QuestCategoryInstance& category) {
    if (IsCompleted() || !category.HasBegun() || !CountsMissedClaims()) return;
    // Writes the count directly: no progress is reported and a surplus isn't passed on.
    _count = static_cast<int>(std::min<std::int64_t>(std::int64_t(_count) + CountNewClaims(category), LastGoal()));
}

// Keeps the existing counter, because one of its functions may be running: an event that it counts can cause the quest to stop and start again.
void ACountingQuest::StartListening() {
    const AQuestCounter* counter = CounterOfDefinition();
    // The quest needs its own copy, because Start ties the counter to this quest while the
    // definition's counter is const.
    if (!_counter && counter) _counter = Utils::JsonUtils::JsonCopy(*counter);
    if (_counter) _counter->Start(*this);
}

void ACountingQuest::StopListening() {
    if (_counter) _counter->Stop();
}

CountQuest::CountQuest(QuestDefinition& definition, Rewards::Reward reward)
    : ACountingQuest(definition), _goal(definition.Goal()), _reward(std::move(reward)) {}

bool CountQuest::TryClaim(const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData) {
    return IsClaimable() && Pay(_reward, source, metaData);  // the reward stores that it was claimed
}

// If this version of the game doesn't know the saved reward, the quest grants what its definition says now.
void CountQuest::ReplaceUnknownReward() {
    auto* definition = Engine::As<QuestDefinition>(Definition());
    if ((_reward && !HasUnknownParts(_reward)) || !definition) return;
    // The unreadable reward is kept, so that Describe can write it back as long as the quest is
    // unclaimed.
    _unknownReward = std::exchange(_reward, definition->GenerateReward());
    // The newly generated reward doesn't know about the saved claim. Without this, a quest that
    // was already claimed could pay again.
    Rewards::RewardUtils::SetClaimedState(*_reward, _wasClaimed);
}

const Rewards::RewardLadder::Steps& ALadderQuest::Steps() const {
    // Static, because the method returns a reference that has to outlive the call.
    static const Rewards::RewardLadder::Steps empty;
    auto* definition = Engine::As<ALadderQuestDefinition>(Definition());
    return definition ? definition->Steps() : empty;
}

int ALadderQuest::NextGoal() const {
    const auto* next = _ladder.Next(Steps());
    // Once the ladder has no next step, the last goal is shown.
    return next ? next->Goal : LastGoal();
}

Rewards::Reward ALadderQuest::RewardOfStep(int step) const {
    // The key combines the definition, the time of receipt and the step, so two steps of a ladder
    // don't share a draw, nor does the same quest received at another time.
    return Rewards::DrawInAdvance(fmt::format("{} {} {}", Definition()->UniqueID(), TimeReceived(), step),
                                  [&] { return Steps()[step].GenerateReward(); });
}

// Steps with the same goal are claimed together.
Rewards::Reward ALadderQuest::RewardFor(int goal) const {
    Rewards::RewardList rewards;
    for (int step = 0; step < std::ssize(Steps()); ++step) {
        if (Steps()[step].Goal == goal) rewards.push_back(RewardOfStep(step));
    }
    // With goals 10, 10 and 20, goal 10 gives a combined reward of two steps and goal 20 the plain
    // reward of one. A goal without steps gives an empty combined reward.
    return rewards.size() == 1 ? rewards.front() : std::make_shared<Rewards::MultiRewardInstance>(std::move(rewards));
}

Rewards::Reward ALadderQuest::Reward() const { return Steps().empty() ? std::make_shared<Rewards::EmptyRewardInstance>() : RewardFor(NextGoal()); }

Rewards::Reward ALadderQuest::RewardsDue() const {
    if (!IsClaimable()) return nullptr;
    auto claimableRewards = std::make_shared<Rewards::MultiRewardInstance>();
    for (int goal : _ladder.Claimable(Steps(), Count())) claimableRewards->AddReward(RewardFor(goal));
    return claimableRewards;
}

Rewards::ClaimState ALadderQuest::StateOfStep(int step) const {
    // TryClaimStep relies on this check, too: it only reads the step's goal after this method has
    // returned Claimable.
    if (step < 0 || step >= std::ssize(Steps())) return Rewards::ClaimState::NotClaimable;
    return _ladder.StateOf(Steps()[step].Goal, Count());
}

bool ALadderQuest::TryClaimStep(int step, const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData) {
    return StateOfStep(step) == Rewards::ClaimState::Claimable && TryClaimGoal(Steps()[step].Goal, source, metaData);
}

bool ALadderQuest::TryClaim(const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData) {
    auto goals = _ladder.Claimable(Steps(), Count());
    // Claims just the first claimable goal, so a caller who wants all of them repeats the call
    // until it returns false.
    return !goals.empty() && TryClaimGoal(goals.front(), source, metaData);
}

bool ALadderQuest::TryClaimGoal(int goal, const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData) {
    // Paying and reporting progress can run code that drops the quest, but SetDirty and the return
    // still follow.
    Quest self = shared_from_this();
    auto reward = RewardFor(goal);
    bool isPaid = _ladder.TryClaim({goal}, [&] { return Pay(reward, source, metaData); });
    // A failed payment reports no progress, but the quest is still marked for saving.
    isPaid ? OnProgressed() : SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    return isPaid;
}

// Reads older saves, which only contain the number of claimed steps.
void ALadderQuest::ReadStepsClaimed(int count) {
    // A count of 3 marks the goals of steps 0 to 2. The limit matters if the definition now has
    // fewer steps than were claimed.
    for (int step = 0; step < std::min<std::int64_t>(count, std::ssize(Steps())); ++step) _ladder.Mark(Steps()[step].Goal);
}

void ACountingQuest::Describe(Engine::TypeBuilder<ACountingQuest>& type) {
    type.Base<AQuestInstance>();
    type.Saved("val", &ACountingQuest::_count).AtLeast(0);
    type.Saved("once", &ACountingQuest::_thingsCounted);
    type.Saved("lLD", &ACountingQuest::_lastTime);
    type.Saved("seen", &ACountingQuest::_claimsSeen).Replace();
}
void CountQuest::Describe(Engine::TypeBuilder<CountQuest>& type) {
    type.SaveName("CountQuest").Base<ACountingQuest>();
    type.Saved("reqCnt", &CountQuest::_goal).AtLeast(0);
    // While a replaced reward is unclaimed, the original one is written, so the save doesn't lose
    // it. After the claim, the reward that was paid is written.
    type.Saved(
        "rew", [](const CountQuest& quest) { return quest._unknownReward && !quest.IsClaimed() ? quest._unknownReward : quest._reward; },
        [](CountQuest& quest, Rewards::Reward reward) { quest._reward = std::move(reward); });
    // Saved apart from the reward, because the claim stored inside an unknown reward can't be
    // relied on after loading.
    type.Saved("paid", &CountQuest::IsClaimed, [](CountQuest& quest, bool wasClaimed) { quest._wasClaimed = wasClaimed; });
    // Needs both the reward and the paid flag, so it can only run once they have been read.
    type.AfterRead(&CountQuest::ReplaceUnknownReward);
}
void ALadderQuest::Describe(Engine::TypeBuilder<ALadderQuest>& type) {
    type.Base<ACountingQuest>();
    type.Saved("clmRw", &ALadderQuest::_ladder);
    type.Read("clmd", &ALadderQuest::ReadStepsClaimed);
}
void Achievement::Describe(Engine::TypeBuilder<Achievement>& type) { type.SaveName("Achievement").Base<ALadderQuest>(); }

}  // namespace Orvo::QuestSystem
