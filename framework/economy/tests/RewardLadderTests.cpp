/*
 * Checks that a ladder of goals pays a step at most once, even if claims are nested, fail or end
 * the ladder. The ladder remembers claimed goals, while the steps are passed in with the calls
 * that need them.
 */
#include <gmock/gmock.h>

#include "framework/economy/rewards/RewardLadder.h"

namespace Orvo::Rewards {
namespace {

using testing::ElementsAre;

// Two steps share the goal 20, so claiming 20 covers both: Claimable lists it once and RewardFor
// combines two rewards.
const RewardLadder::Steps steps{{10}, {20}, {20}, {60}};

TEST(RewardLadder, PaysEachReachedStepOnce) {
    RewardLadder ladder;
    EXPECT_THAT(ladder.Claimable(steps, 9), ElementsAre());
    EXPECT_THAT(ladder.Claimable(steps, 25), ElementsAre(10, 20));
    EXPECT_EQ(Engine::As<MultiRewardInstance>(RewardLadder::RewardFor(steps, {20}).get())->Rewards().size(), 2);
    // A listener of the reward tries to claim the same step again, and also claims another one.
    auto nested = [&] { return !ladder.TryClaim({20}, [] { return true; }) && ladder.TryClaim({10}, [] { return true; }); };
    EXPECT_TRUE(ladder.TryClaim({20}, nested));
    // The nested call has claimed 10, so the whole request is refused and 60 stays open.
    EXPECT_FALSE(ladder.TryClaim({60, 10}, [] { return true; }));
    EXPECT_EQ(ladder.Next(steps)->Goal, 60);
    EXPECT_EQ(ladder.StateOf(60, 59), ClaimState::NotClaimable);
    EXPECT_TRUE(ladder.TryClaim(ladder.Claimable(steps, 60), [] { return true; }));
    EXPECT_TRUE(ladder.IsAllClaimed(steps));
    EXPECT_FALSE(ladder.IsAllClaimed({{5}, {10}})) << "A step that an update adds isn't claimed yet";
}

TEST(RewardLadder, AFailedClaimUnmarksOnlyItsOwnSteps) {
    RewardLadder ladder;
    EXPECT_FALSE(ladder.TryClaim({10}, []() -> bool { throw std::runtime_error("No"); }));
    EXPECT_FALSE(ladder.TryClaim({10}, [&] { return !ladder.TryClaim({20}, [] { return true; }); }));
    EXPECT_THAT(ladder.Claimed(), ElementsAre(20));
    auto ended = std::make_unique<RewardLadder>();
    // The callback destroys the ladder during its own claim, so TryClaim can't rely on members
    // afterwards.
    EXPECT_FALSE(ended->TryClaim({10}, [&] { return ended = nullptr, false; }));
}

TEST(RewardLadder, EachStepFillsAnEqualPartOfTheProgressBar) {
    // Three of four steps are reached at 20, which gives 3/4. 40 is halfway to 60 and adds half a
    // quarter: 7/8.
    for (auto [reached, progress] : {std::pair{-5, 0.f}, {5, 1 / 8.f}, {10, 1 / 4.f}, {20, 3 / 4.f}, {40, 7 / 8.f}, {60, 1.f}, {99, 1.f}})
        EXPECT_FLOAT_EQ(RewardLadder::Progress(steps, reached), progress) << reached;
    EXPECT_EQ(RewardLadder::Progress({}, 5), 0);
}

}  // namespace
}  // namespace Orvo::Rewards
