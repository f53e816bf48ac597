/*
 * These tests run a small campaign through the world manager and check how wins and losses open
 * stages, fill chests, move the selection and end up in the save. The fixture writes the stages
 * and chests as JSON assets, starts the game and records claimed chests as text. Results enter
 * through RecordResult, mostly by way of the Win helper, and the tests then read the manager, the
 * save data or the balances. A second group feeds in save texts directly, to check old layouts,
 * extreme values and the size of what is written.
 */
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/economy/tests/EconomyTest.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/meta/world/RunRewardModifiers.h"
#include "game/meta/world/WorldManager.h"
#include "game/meta/world/WorldProgressSaveData.h"
#include "game/meta/world/WorldRequirements.h"

namespace Entities::WorldProgress {
namespace {

using Level::StageResult;
constexpr StageDiffMode Normal = StageDiffMode::Normal, Hard = StageDiffMode::Hard;

// A campaign of three stages, followed by two stages that repeat without end. Each stage has three chests, with 10 coins, 20 coins and a gem.
class World : public Orvo::Currencies::EconomyTest {
protected:
    World() {
        Write(
            "data/box1",
            R"({"$type": "BundleDefinition", "uniqueID": "b1", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10}}]})");
        Write(
            "data/box2",
            R"({"$type": "BundleDefinition", "uniqueID": "b2", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 20}}]})");
        Write(
            "data/box3",
            R"({"$type": "BundleDefinition", "uniqueID": "b3", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/gems", "amount": 1}}]})");
        // Iterates over a std::string because a plain literal would also yield its terminating
        // zero character. The same digit links each chest to its box.
        for (char i : std::string("123")) {
            Write(std::string("data/chest") + i,
                  fmt::format(R"({{"$type": "ChestDefinition", "uniqueID": "c{0}", "rewardGenerator": "data/box{0}"}})", i));
        }
        // The chests are earned by the health left at a win: any win gives the first, half the
        // second and 0.9 the third. Reaching a threshold exactly is enough. Both modes use the
        // same table.
        Write("data/stars", R"({"$type": "StarRequirementDefinition", "entries": [
            {"health": 0, "chest": "data/chest1"}, {"health": 0.5, "chest": "data/chest2"}, {"health": 0.9, "chest": "data/chest3"}]})");
        for (char i : std::string("abcxy")) {
            Write(std::string("data/") + i, fmt::format(R"({{"$type": "CampaignStageDefinition", "uniqueID": "{}",
                "flow": {{"$type": "ClassicLevelFlowDefinition", "waves": [{{"duration": 1}}]}}, "starChestRequirements": "data/stars", "hardModeStarChestRequirements": "data/stars"}})",
                                                        i));
        }
        // After the three campaign stages the loop repeats, so index 3 is x, 4 is y and 5 is x
        // again.
        Write("data/group", R"({"$type": "StageGroup", "uniqueID": "main", "stages": ["data/a", "data/b", "data/c"], "loop": ["data/x", "data/y"]})");
        Write("data/world", R"({"$type": "WorldProgressSaveDataVariable", "saveID": "world", "dataContainerDefinition": "data/progress"})");
        Write("templates/world", R"({"components": [{"$type": "WorldManager", "stageGroup": "data/group", "save": "data/world"}]})");
        Restart();
    }
    // The manager and the event listener are set up anew for each start. The recorded text isn't
    // cleared, so claims from before and after a restart end up in the same string.
    void Restart() override {
        EconomyTest::Restart();
        world = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/world")).GetComponent<WorldManager>();
        world->Load({});
        Orvo::Core::AGame::GlobalEventAggregator().Register<EventStarChestClaimed>(
            [this](const EventStarChestClaimed& event) { claimed += fmt::format("{}.{} ", event.StageNumber, event.StarNumber); });
    }
    // Records a won run of 60 seconds, at full health unless stated otherwise. The return value
    // tells whether the win opened a new Normal stage, not whether it was recorded.
    bool Win(int stage, float health = 1, StageDiffMode mode = Normal) { return world->RecordResult({stage, mode, true, health, 60}); }
    // The index must belong to an existing stage, because the instance is used without a check and
    // a negative index yields null.
    Level::StageModeWrapper& Stage(int index, StageDiffMode mode = Normal) { return world->GetStageInstance(index)->GetModeInstance(mode); }

    WorldManager* world = nullptr;
    // One "stage.star" pair per claimed chest, in the order of claiming. Both numbers count from
    // 1, whereas the methods take indices from 0.
    std::string claimed;
};

TEST_F(World, OpensOneStageAfterAnother) {
    // Writes one digit per stage index from 0 to 7, where 1 means open.
    auto unlocked = [this](StageDiffMode mode) {
        std::string open;
        for (int i = 0; i < 8; ++i) open += world->IsStageDiffModeUnlocked(mode, i) ? '1' : '0';
        return open;
    };
    EXPECT_EQ(unlocked(Normal), "10000000");
    EXPECT_EQ(unlocked(Hard), "00000000");
    EXPECT_EQ(world->UnlockedStageInstances().size(), 1u);
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(Win(i));
    EXPECT_EQ(unlocked(Normal), "11110000");
    // Winning the three campaign stages opens the first stage in Hard mode. From there on, Hard
    // stages open one by one through Hard wins.
    EXPECT_EQ(unlocked(Hard), "10000000");
    EXPECT_TRUE(Win(3));
    EXPECT_EQ(unlocked(Hard), "10000000") << "The previous stage must be won in Hard mode";
    // The win returns false although it opens the second Hard stage, as the next line shows, so
    // the return value can't be used to detect that.
    EXPECT_FALSE(Win(0, 1, Hard));
    EXPECT_EQ(unlocked(Hard), "11000000");

    std::string stages;
    for (int i = 0; i < 8; ++i) stages += world->GetStageInstance(i)->Definition()->UniqueID();
    EXPECT_EQ(stages, "abcxyxyx");
    EXPECT_EQ(world->GetStageInstance(-1), nullptr);
}

TEST_F(World, SelectsTheNextUnlockedStageAfterAWin) {
    int changes = 0;
    world->WorldProgressChangedSignal.AddListener([&] { ++changes; });
    for (int i = 0; i < 4; ++i) Win(i);
    EXPECT_FALSE(Win(1)) << "A stage that was already won unlocks nothing";
    EXPECT_EQ(world->GetCurrentStage()->StageIndex(), 4);
    // Four wins and the repeated one make five signals. A result is announced even if it opens
    // nothing.
    EXPECT_EQ(changes, 5);
    EXPECT_EQ(world->TryGetNextStage()->StageIndex(), 5);

    // With Hard mode selected, the next stage is looked up among the Hard stages. The win opens
    // index 1 there, although Normal mode is already at index 4.
    world->SetCurrentStage(world->GetStageInstance(0), Hard);
    Win(0, 1, Hard);
    EXPECT_EQ(world->GetCurrentStage()->StageIndex(), 1) << "Stage 5 is still closed in Hard mode";
    EXPECT_EQ(world->GetCurrentStage()->SelectedDiffMode(), Hard);
    EXPECT_EQ(Level::StageLevelContext(world->GetStageDefinition(0, Hard), 0, Hard).CreateNextContext()->CampaignMode(), Hard);

    // A loss counts for the whole world and for the stage in the mode that was played. The
    // survived time is kept for lost runs, too.
    world->RecordResult({1, Hard, false, 0, 90});
    EXPECT_EQ(world->LostRunsCount(), 1);
    EXPECT_EQ(Stage(1, Hard).SaveData()->LostCount(), 1);
    EXPECT_EQ(Stage(1, Hard).LongestSurvivedTime(), std::chrono::seconds(90));
}

// A Hard selection isn't resumed after a restart. The game goes back to Normal mode and picks the
// newest open stage, here index 4, whereas a Normal selection is kept as it was.
TEST_F(World, SelectsTheNextNormalStageAfterARestartInHardMode) {
    for (int i = 0; i < 4; ++i) Win(i);
    world->SetCurrentStage(world->GetStageInstance(0), Hard);
    Frame();
    Restart();
    EXPECT_EQ(world->CurrentStageDiffMode(), Normal);
    EXPECT_EQ(world->GetCurrentStage()->StageIndex(), 4);

    world->SetCurrentStage(world->GetStageInstance(2), Normal);
    Frame();
    Restart();
    EXPECT_EQ(world->GetCurrentStage()->StageIndex(), 2) << "A stage chosen in Normal mode stays";
}

// The better health of 0.6 is kept over the later 0.4 and earns the first two chests. They can be
// claimed in either order, and a second claim of the same chest is refused.
TEST_F(World, GrantsEachStarRewardOnce) {
    EXPECT_FALSE(Stage(0).TryClaimStarReward(0));
    Win(0, 0.6f);
    Win(0, 0.4f);
    EXPECT_FLOAT_EQ(Stage(0).BestHealth(), 0.6f);
    EXPECT_EQ(Stage(0).ClaimableRewardsCount(), 2);
    EXPECT_FALSE(Stage(0).TryClaimStarReward(2));
    EXPECT_TRUE(Stage(0).TryClaimStarReward(1));
    EXPECT_FALSE(Stage(0).TryClaimStarReward(1));
    EXPECT_EQ(Balance(coins), 20);
    Win(0, 0.9f);
    // The report at the end of a run works out its stars on its own, so it has to agree with the
    // chests about a health of exactly 0.9.
    Level::RunInstance run(std::make_shared<Level::StageLevelContext>(world->GetStageDefinition(0, Normal)));
    run.Result = Level::RunResultType::Win;
    run.LevelContext().RemainingPlayerHpPct = 0.9f;
    EXPECT_EQ(run.EvaluateAchievedStars(), 3) << "The report shows the granted stars";
    // Claims what is left, the 10 coins and the gem. Together with the 20 coins from before, the
    // balance is 30.
    EXPECT_TRUE(Stage(0).TryClaimAllStarRewards());
    EXPECT_FALSE(Stage(0).TryClaimAllStarRewards());
    EXPECT_EQ(claimed, "1.2 1.1 1.3 ");

    Frame();
    Restart();
    EXPECT_EQ(Balance(coins), 30);
    EXPECT_EQ(Balance(gems), 1);
    EXPECT_EQ(Stage(0).ClaimedStarRewardsCount(), 3);
    EXPECT_FALSE(Stage(0).HasUnseenStarReward());
    EXPECT_EQ(world->HighestStageIndexCompleted(), 0);
}

// The first stage has earned three chests and the second one, since 0.4 is below the second
// threshold. One call claims them stage by stage, with the stars in ascending order.
TEST_F(World, OpensTheChestsOfSeveralStagesTogether) {
    Win(0, 0.95f);
    Win(1, 0.4f);
    EXPECT_TRUE(Level::StageModeWrapper::TryClaimChestsOf({&Stage(0), &Stage(1)}));
    EXPECT_EQ(Stage(0).ClaimableRewardsCount() + Stage(1).ClaimableRewardsCount(), 0);
    EXPECT_EQ(claimed, "1.1 1.2 1.3 2.1 ");
}

// The first chest is replaced by one without a reward. The claim fails, so the chest must stay
// claimable and no event may be sent; otherwise the player would lose it.
TEST_F(World, KeepsAStarRewardClaimableIfClaimingFails) {
    Write("data/box1", R"({"$type": "BundleDefinition", "uniqueID": "b1"})");
    Write("data/chest1", R"({"$type": "ChestDefinition", "uniqueID": "c1"})");
    Restart();
    Win(0, 0.1f);
    EXPECT_FALSE(Stage(0).TryClaimStarReward(0));
    EXPECT_EQ(Stage(0).ClaimableRewardsCount(), 1);
    EXPECT_EQ(claimed, "");
}

// In this layout a stage keeps its values directly, without a level for modes. They are read as
// the Normal mode, null lists are accepted, and writing the save again puts them into the newer
// layout.
TEST_F(World, ReadsSavesWithoutHardMode) {
    Engine::JsonSerializer serializer;
    WorldProgressSaveData save;
    serializer.Populate(
        R"({"currWI": 2, "worldData": {"1": {"bH": 0.7, "lostCount": 4, "cRI": [true, false], "sRI": null, "bT": {"TimeSpan": "00:02:00"}}}})", save);
    EXPECT_EQ(save.CurrentStageIndex(), 2);
    EXPECT_EQ(save.HighestCompletedStageIndex(), 0);
    ModeSaveData& mode = save.GetOrCreateStageSaveData(1).GetOrCreateModeSaveData(Normal);
    EXPECT_FLOAT_EQ(mode.BestHealth(), 0.7f);
    EXPECT_EQ(mode.LostCount(), 4);
    EXPECT_TRUE(mode.IsStarRewardClaimed(0));
    EXPECT_EQ(mode.LongestSurvivedTime(), std::chrono::minutes(2));
    std::string text = serializer.Write(save);
    EXPECT_NE(text.find(R"("worldData":{"1":{"md":{"Normal":{"bH":0.7,)"), std::string::npos) << text;
}

// A save contains thousands of nights. Older versions can read them, too, because missing members keep their defaults.
TEST_F(World, SavesOnlyWhatANightNeeds) {
    Engine::JsonSerializer serializer;
    // Reads a night, adds 72.7 seconds to its longest time and writes it again. A time of null
    // counts as zero.
    auto rewritten = [&](const char* text) {
        ModeSaveData night;
        serializer.Populate(text, night);
        night.SetLongestSurvivedTime(night.LongestSurvivedTime() + std::chrono::milliseconds(72'700));
        return serializer.Write(night);
    };
    // Health and losses are written even if they are 0, but empty lists and a missing time are
    // left out.
    EXPECT_EQ(serializer.Write(ModeSaveData()), R"({"bH":0.0,"lostCount":0})");
    // The seen list equals the claimed list and is dropped as redundant. The time is cut to whole
    // seconds, so 72.7 becomes 00:01:12.
    EXPECT_EQ(rewritten(R"({"bH": 1, "lostCount": 2, "cRI": [true, true], "sRI": [true, true], "bT": null})"),
              R"({"bH":1.0,"lostCount":2,"cRI":[true,true],"bT":{"TimeSpan":"00:01:12"}})");
    // Here the lists differ, so both must be kept. The times add up to 132.7 seconds, written as
    // 00:02:12.
    EXPECT_EQ(rewritten(R"({"bH": 1, "lostCount": 0, "cRI": [true], "sRI": [true, true], "bT": {"TimeSpan": "00:01:00"}})"),
              R"({"bH":1.0,"lostCount":0,"cRI":[true],"sRI":[true,true],"bT":{"TimeSpan":"00:02:12"}})")
        << "The second chest can still be claimed, and isn't new";
}

// Otherwise, the save of a player who plays for years becomes too large for the server.
TEST_F(World, OnlySavesTheModesOfAStageThatHaveAResult) {
    auto saved = [&] { return Engine::JsonSerializer().Write(world->SaveData()); };
    for (int i = 0; i < 4; ++i) Win(i);
    // Selecting a mode, reading its values and marking its rewards as seen must not create an
    // entry for it.
    for (StageDiffMode mode : {Hard, Normal}) {
        world->SetStageMode(mode);
        EXPECT_EQ(world->CurrentStageLostCount(), 0);
        for (const auto& stage : world->UnlockedStageInstances()) {
            stage->GetModeInstance(mode).SetAllStarRewardsSeen();
            EXPECT_FALSE(stage->GetModeInstance(mode).HasUnseenStarReward());
        }
    }
    EXPECT_EQ(saved().find(R"("Hard")"), std::string::npos) << saved();
    // The newest stage is open but has no result, so its set of modes is empty.
    EXPECT_TRUE(saved().ends_with(R"("4":{"md":{}}},"speed":0,"lostRuns":0,"visited":0})")) << saved();

    // A loss is a result even with no health and no time. The entry for Hard mode is created now
    // and survives the restart.
    world->RecordResult({0, Hard, false, 0, 0});
    Frame();
    Restart();
    EXPECT_EQ(Stage(0, Hard).SaveData()->LostCount(), 1);
}

// The digits are Normal and Hard for each stage in turn. Stage 0 drops its Hard mode, whose lists
// are empty. Stage 1 keeps both, one for its losses and one for its time. Stage 2 drops Normal but
// keeps Hard, because a member this version doesn't know might be a result.
TEST_F(World, ForgetsTheModesWithoutAResultInOldSaves) {
    Engine::Assets::Load<WorldProgressSaveDataVariable>("data/world")
        ->TryLoadDataFromExternalString(R"({"hcWI": 2, "worldData": {
            "0": {"md": {"Normal": {"bH": 1, "lostCount": 0, "cRI": [true]}, "Hard": {"bH": 0, "lostCount": 0, "cRI": [], "sRI": [], "bT": null}}},
            "1": {"md": {"Normal": {"bH": 0, "lostCount": 2}, "Hard": {"bH": 0, "lostCount": 0, "bT": {"TimeSpan": "00:00:09"}}}},
            "2": {"md": {"Normal": {"bH": 0, "lostCount": 0}, "Hard": {"bH": 0, "lostCount": 0, "ofANewerVersion": 1}}}}})",
                                        Orvo::Saving::DirtyFlag::OnEndOfFrame);
    std::string modes;
    for (int i = 0; i < 3; ++i) {
        for (StageDiffMode mode : {Normal, Hard}) modes += Stage(i, mode).SaveData() ? '1' : '0';
    }
    EXPECT_EQ(modes, "101101");
}

// The huge number is limited to the last stage the game supports, and the test asks for that index
// instead of assuming it. Winning there opens nothing, yet the selection must stay in place after
// a restart.
TEST_F(World, KeepsTheProgressAtTheLastStage) {
    Engine::Assets::Load<WorldProgressSaveDataVariable>("data/world")
        ->TryLoadDataFromExternalString(R"({"hcWI": 1000000000})", Orvo::Saving::DirtyFlag::OnEndOfFrame);
    int last = world->GetHighestUnlockedStageIndex(Normal);
    EXPECT_FALSE(Win(last)) << "It unlocks no other stage";
    Frame();
    Restart();
    EXPECT_EQ(world->GetCurrentStage()->StageIndex(), last);
}

// Values below zero and far beyond the end must still leave at least one open stage and a valid
// selection. The texts are loaded into the running game, without a restart.
TEST_F(World, LoadsSavesWithImpossibleProgress) {
    for (const char* progress : {R"({"hcWI": -5, "currWI": -7})", R"({"hcWI": 1000000000, "currWI": 1000000000})"}) {
        Engine::Assets::Load<WorldProgressSaveDataVariable>("data/world")
            ->TryLoadDataFromExternalString(progress, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        EXPECT_GE(world->UnlockedStageInstances().size(), 1u);
        EXPECT_TRUE(world->GetCurrentStage());
    }
}

TEST_F(World, ProgressConditionsFollowWinsAndLosses) {
    Engine::JsonSettings asDesignersWrite;
    asDesignersWrite.form = Engine::DataForm::Fields;
    auto conditions = Engine::JsonSerializer(asDesignersWrite).Read<std::vector<std::shared_ptr<Orvo::Conditions::ICondition>>>(R"([
        {"$type": "StageIndexUnlockedRequirement", "activationVal": 2}, {"$type": "HardModeUnlockedRequirement"},
        {"$type": "WorldProgressRequirement", "value": {"stageIndex": 2}, "activationRule": "EqualsTo"},
        {"$type": "CurrentStageLostCountRequirement", "activationVal": 1}, {"$type": "MatchesLostRequirement", "activationVal": 2},
        {"$type": "NthLostRunCondition", "moduloValue": 3, "offsetValue": 1}])");
    // One digit per condition, in the order of the list above.
    auto met = [&] {
        std::string text;
        for (const auto& condition : conditions) text += condition->Evaluate() ? '1' : '0';
        return text;
    };
    auto lose = [this](int stage) { world->RecordResult({stage, Normal, false, 0, 10}); };
    EXPECT_EQ(met(), "000000");
    // The first loss meets the lost count of the selected stage and, as 1 modulo 3 is 1, the last
    // condition.
    lose(0);
    EXPECT_EQ(met(), "000101");
    // The selection moves on to stage 2, which meets the first and third conditions. Nothing has
    // been lost on that stage, so the fourth no longer holds.
    Win(0), Win(1);
    EXPECT_EQ(met(), "101001");
    // The loss happens on stage 0 while stage 2 is selected. The total rises to 2, which meets the
    // fifth condition and ends the last one, but the selected stage's own count stays at 0.
    lose(0);
    EXPECT_EQ(met(), "101010");
    // The third win opens Hard mode and moves the selection to stage 3, so the condition for
    // exactly stage 2 stops holding.
    Win(2);
    EXPECT_EQ(met(), "110010");
}

TEST_F(World, RequirementsForTheSelectedStageFollowEachSelection) {
    WorldProgressRequirement isFirstStage;
    std::string met;
    isFirstStage.AddFollower([&] { met += isFirstStage.Evaluate() ? '1' : '0'; });
    Engine::JsonSerializer().Populate(R"({"_ActivationRule": 2})", isFirstStage);
    Win(0);
    // The number of notifications isn't fixed, so just the latest digit is compared. Reading the
    // last character of an empty string would be undefined, hence the assertion that stops the
    // test.
    ASSERT_FALSE(met.empty());
    EXPECT_EQ(met.back(), '0');
    world->SetCurrentStage(world->GetStageInstance(0));
    EXPECT_EQ(met.back(), '1');
}

TEST_F(World, ScalesRewardsByTheCompletedPartOfTheRun) {
    using namespace Orvo::Rewards;
    Level::RunRewardContext run(0, Level::RunResultType::Loss, 0.6f, 100);
    // The test keeps its own pointers to the two amounts. The modifiers change rewards in place,
    // so each result can be read here and is also the input of the next modifier.
    auto some = std::make_shared<CurrencyIntRewardInstance>(coins, 100), few = std::make_shared<CurrencyIntRewardInstance>(gems, 7);
    auto reward = std::make_shared<MultiRewardInstance>(RewardList{some, std::make_shared<MultiRewardInstance>(RewardList{few})});
    auto amounts = [&] { return std::pair(some->Amount(), few->Amount()); };
    RunPercentageRewardModifier modifier;
    // Without a run there is nothing to scale by, and the amounts stay the same.
    modifier.ModifyReward(reward, nullptr);
    EXPECT_EQ(amounts(), std::pair(100, 7));
    // 60 percent of 100 is 60, and 4.2 gems become 4. The gems sit in a reward within a reward, so
    // nested ones must be reached as well.
    modifier.ModifyReward(reward, &run);
    EXPECT_EQ(amounts(), std::pair(60, 4));
    ChallengeNewStagesCompletedRewardModifier().ModifyReward(reward, &run);
    EXPECT_EQ(amounts(), std::pair(0, 0));

    // A new reward is needed because the earlier amounts are now 0 and could no longer show a
    // difference.
    auto dawn = std::make_shared<CurrencyIntRewardInstance>(coins, 50);
    run.RunResult = Level::RunResultType::Win;
    run.RewardScale = 1;
    VictoryRewardModifier().ModifyReward(dawn, &run);
    EXPECT_EQ(dawn->Amount(), 50);
    run.RunResult = Level::RunResultType::Loss;
    VictoryRewardModifier().ModifyReward(dawn, &run);
    EXPECT_EQ(dawn->Amount(), 0) << "A lost run grants no victory reward";
}

}  // namespace
}  // namespace Entities::WorldProgress
