/*
 * Tests the bestiary from the outside, with assets written as JSON and with the global events that
 * a battle would send. The fixture writes the data and calls Restart, which loads the world and
 * the bestiary from their templates. Tests then trigger spawns or finished runs and query the
 * manager. Calling Restart again plays the part of a new session with the same save, and it also
 * applies templates that a test has rewritten. Listeners on the old manager have to be added again
 * afterwards.
 */
#include "framework/core/events/EventAggregator.h"
#include "framework/core/presentation/Toggles.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "game/meta/bestiary/BestiaryManager.h"
#include "game/meta/world/WorldManager.h"
#include "services/analytics/tests/ReceivedAnalytics.h"

namespace Entities::Bestiary {
namespace {

using Orvo::Core::AGame;

// Two rats and a king in the stages of the campaign, and a ghost that appears nowhere. Rats grant 10 coins for 5 kills, 20 for the next 10, and 30
// for the next 20. The king grants nothing.
class BestiaryTest : public Orvo::Currencies::EconomyTest {
protected:
    BestiaryTest() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "EnemyDefinitionsTranslator", "asset": "data/enemies"}]})");
        Write("data/common", R"({"$type": "EnemyClassDefinition", "uniqueID": "common"})");
        Write("data/boss", R"({"$type": "EnemyClassDefinition", "uniqueID": "boss"})");
        // Creates a definition and an ID asset for each enemy, since stages refer to enemies by
        // the ID asset. The ghost gets both, but no stage below uses it.
        for (const auto& [enemy, enemyClass] : {std::pair("rat", "common"), {"bat", "common"}, {"king", "boss"}, {"ghost", "common"}}) {
            Write(std::string("data/") + enemy,
                  fmt::format(R"({{"$type": "EnemyDefinition", "uniqueID": "{}", "enemyClass": "data/{}"}})", enemy, enemyClass));
            // Doubled braces are literal braces for fmt, and {0} inserts the same name twice.
            Write(fmt::format("data/{}ID", enemy), fmt::format(R"({{"$type": "EnemyID", "uniqueID": "{0}ID", "defaultUnit": "data/{0}"}})", enemy));
        }
        Write("data/enemies", R"({"$type": "EnemyDefinitionsTranslator", "definitions": ["data/rat", "data/bat", "data/king", "data/ghost"]})");
        WriteStage("first", "king");
        WriteStage("second", "rat");
        WriteStage("third", "king");
        WriteStage("last", "bat");
        // The king stands in two stages, which tests that duplicates are merged. The bat appears
        // just in the loop, which tests that looped stages are included.
        Write("data/group",
              R"({"$type": "StageGroup", "uniqueID": "main", "stages": ["data/first", "data/second", "data/third"], "loop": ["data/last"]})");
        // This group isn't among the includedStageGroups of the bestiary, although it shares a
        // stage with the main group.
        Write("data/other", R"({"$type": "StageGroup", "uniqueID": "other", "stages": ["data/first"]})");
        Write("data/world", R"({"$type": "WorldProgressSaveDataVariable", "saveID": "world", "dataContainerDefinition": "data/progress"})");
        Write("data/coinsByTier", R"({"$type": "TieredBundleDefinition", "uniqueID": "t", "records": [
            {"index": 0, "preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10}},
            {"index": 1, "preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 20}},
            {"index": 2, "preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 30}}]})");
        // The required kills are counted per tier and add up, so the three rewards are reached at
        // 5, 15 and 35 kills. The boss group has no rewards.
        Write("data/book", R"({"$type": "BestiaryConfig", "includedStageGroups": ["data/group"], "groups": [
            {"enemyClass": "data/common", "killRewards": "data/coinsByTier", "requiredKills": [5, 10, 20]}, {"enemyClass": "data/boss"}]})");
        Write("data/save", R"({"$type": "BestiaryDataVariable", "saveID": "bestiary", "dataContainerDefinition": "data/progress"})");
        WriteWorld("group");
        Write("templates/bestiary",
              R"({"components": [{"$type": "BestiaryManager", "config": "data/book", "data": "data/save", "rewardNotification": "data/badge"},
                  "BestiaryAnalyticsModule"]})");
        Write("data/badge", R"({"$type": "GlobalNotificationHolder"})");
        Restart();
    }
    // Names the enemy both in the presets and in the only wave of the stage.
    void WriteStage(const std::string& id, const std::string& enemy) {
        Write("data/" + id, fmt::format(R"({{"$type": "CampaignStageDefinition", "uniqueID": "{0}", "unitPresets": [{{"enemyID": "data/{1}ID"}}],
            "flow": {{"$type": "ClassicLevelFlowDefinition", "waves": [{{"enemies": [{{"enemyType": "data/{1}ID", "count": 1}}]}}]}}}})",
                                        id, enemy));
    }
    void WriteWorld(const std::string& group) {
        Write("templates/world",
              fmt::format(R"({{"components": [{{"$type": "WorldManager", "stageGroup": "data/{}", "save": "data/world"}}]}})", group));
    }
    void Restart() override {
        EconomyTest::Restart();
        for (const char* id : {"templates/world", "templates/bestiary"}) {
            Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>(id)).GetComponent<Orvo::Loader::ILoadable>()->Load({});
        }
        // The pointer has to be fetched again, because the manager of the previous session is no
        // longer the current one.
        bestiary = AGame::Service<BestiaryManager>();
    }
    static EnemyDefinition& Enemy(const std::string& id) { return *Engine::Assets::Load<EnemyDefinition>("data/" + id); }
    // Reports the kills of one finished run. The stage is the same for any enemy, and each call
    // uses a new run, so kills from several calls add up only in the bestiary.
    void Fight(const std::string& enemy, int kills) {
        Level::RunEndedEvent event;
        auto* stage = Engine::Assets::Load<Level::AStageDefinition>("data/second");
        event.Run = std::make_shared<Level::RunInstance>(std::make_shared<Level::StageLevelContext>(stage));
        for (int i = 0; i < kills; ++i) event.Run->RegisterKill(Enemy(enemy));
        AGame::GlobalEventAggregator().Trigger(event);
    }

    BestiaryManager* bestiary = nullptr;
};

TEST_F(BestiaryTest, ListsEachEnemyOfTheCampaignOnce) {
    std::string names;
    for (const auto& enemy : bestiary->SortedEnemies()) names += enemy->UniqueID() + " ";
    // The order matches the first appearance in the campaign: the king in the first stage, the rat
    // in the second, and the bat in the loop. The king's second stage adds nothing, and the ghost
    // is missing.
    EXPECT_EQ(names, "king rat bat ");
    // The group of the rat holds the common enemies of the campaign, so the ghost is missing here
    // too, although it has the same class.
    EXPECT_EQ(bestiary->GetEnemiesForGroup(*bestiary->GetEnemyGroup(Enemy("rat"))), (BestiaryManager::Enemies{&Enemy("rat"), &Enemy("bat")}));
}

TEST_F(BestiaryTest, IntroducesAnEnemyOnce) {
    std::string met;
    auto meet = [&](const char* id) { AGame::GlobalEventAggregator().Trigger(Level::EventEnemySpawned{.Definition = &Enemy(id)}); };
    auto listen = [&] {
        bestiary->NewEnemyDiscovered.AddListener(Engine::Action<EnemyDefinition&>([&](EnemyDefinition& enemy) { met += enemy.UniqueID() + " "; }));
    };
    listen();
    for (const char* id : {"rat", "ghost", "rat"}) meet(id);
    Frame();
    // The second session must remember the enemies of the first. The ghost is met again and not
    // reported, while the bat is new. The ghost also shows that enemies outside the campaign are
    // introduced.
    Restart();
    listen();
    for (const char* id : {"ghost", "bat"}) meet(id);
    EXPECT_EQ(met, "rat ghost bat ");
}

TEST_F(BestiaryTest, ForgetsKillsAndSeenEnemiesForTests) {
    int newEnemies = 0;
    bestiary->NewEnemyDiscovered.AddListener(Engine::Action<EnemyDefinition&>([&](EnemyDefinition&) { ++newEnemies; }));
    // The second round repeats the first to prove that both were forgotten. A remembered rat would
    // leave newEnemies at 1, and a remembered claim would raise the claimed tiers to 2.
    for (int round : {1, 2}) {
        AGame::GlobalEventAggregator().Trigger(Level::EventEnemySpawned{.Definition = &Enemy("rat")});
        EXPECT_EQ(newEnemies, round);
        // With 15 kills two tiers are reached and one is claimed below. The other is still open
        // when the kills are cleared, which gives the last check of the round its meaning.
        Fight("rat", 15);
        EXPECT_TRUE(bestiary->TryClaimReward(Enemy("rat")));
        EXPECT_EQ(bestiary->GetClaimedTiers(Enemy("rat")), 1);
        bestiary->ClearKills();
        bestiary->ClearSeenEnemies();
        EXPECT_FALSE(bestiary->HasUnclaimedReward());
    }
}

TEST_F(BestiaryTest, ShowsNewEnemiesOneAfterAnother) {
    Write("templates/popup", R"({"name": "P", "components": ["ToggleStageObject", {"$type": "NewEnemyPopupView", "visibilityToggle": "#P"},
        {"$type": "NewEnemyController", "popup": "#P", "excludedEnemies": ["data/king"]}]})");
    auto* popup =
        Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/popup")).GetComponent<Orvo::StateControls::ToggleStageObject>();
    // The four enemies appear at once. The king is excluded by the controller, so the rat and the
    // bat are left to be shown, and the ghost has waited too long by the time they are done.
    for (const char* id : {"rat", "king", "bat", "ghost"}) AGame::GlobalEventAggregator().Trigger(Level::EventEnemySpawned{.Definition = &Enemy(id)});
    std::string shown;
    Engine::Time::SetScale(2);  // each popup is still shown for three real seconds
    for (int i = 0; i < 40; ++i) {
        // Six frames of half a second make the three seconds of a popup. If the doubled time scale
        // counted, a popup would last three frames.
        Frame(0.5);
        shown += popup->State() ? '#' : '.';
    }
    // The scale is global, so it is set back for the tests that follow.
    Engine::Time::SetScale(1);
    // Expects exactly two popups of six frames, with a gap between them and nothing after the
    // second.
    EXPECT_THAT(shown, testing::MatchesRegex("\\.+######\\.+######\\.+")) << "The ghost has appeared too long ago";
}

TEST_F(BestiaryTest, PaysTheRewardOfEachTierOnce) {
    auto& analytics = Orvo::Analytics::ListenToAnalytics();
    EnemyDefinition& rat = Enemy("rat");
    // One kill short of the first tier.
    Fight("rat", 4);
    EXPECT_FALSE(bestiary->TryClaimReward(rat));
    // Makes 40 kills in total, which is enough for all three tiers at once.
    Fight("rat", 36);
    EXPECT_TRUE(Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge")->OwnNotificationEnabled());
    EXPECT_TRUE(bestiary->HasUnclaimedReward());
    // A listener of the reward tries to claim the same reward again, and gets the next one.
    Engine::Action<> greedy([&] { bestiary->TryClaimReward(rat); });
    // The listener runs while the first reward is being paid. It is added for one call, so the
    // coins of the second reward don't trigger a claim of the third.
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddOnce(
        [&](Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { greedy(); });
    EXPECT_TRUE(bestiary->TryClaimReward(rat));
    // The first tier pays 10 and the nested claim 20.
    EXPECT_EQ(Balance(coins), 30);
    Frame();
    // Tiers are numbered from 1 in analytics, while the bundle above starts at index 0. Other
    // received events, such as the one for the nested claim, don't matter to this check.
    EXPECT_THAT(analytics.received,
                testing::Contains(
                    R"(economy_earn {"source":"bestiary","claim_method":"free","source_id":"rat","tier":1,"rewards":"coins:10","coins_amount":10})"));
    Restart();
    // Kills survive the restart, and so do the two claims, as the final balance shows.
    EXPECT_EQ(bestiary->GetTotalKills(Enemy("rat")), 40);
    Orvo::Rewards::IGlobalRewardClaimer::Result result;
    Reward claimed;
    // A listener that fails must neither make the claim fail nor leave the reward open to be
    // claimed again.
    AGame::GlobalEventAggregator().Register<BestiaryRewardClaimedEvent>(
        [](const BestiaryRewardClaimedEvent&) { throw std::runtime_error("Not now"); });
    // Claims the third tier, the last one open, and brings the balance from 30 to 60. The two
    // calls after it find nothing left.
    EXPECT_TRUE(bestiary->TryClaimAllSilent(result, claimed));
    EXPECT_FALSE(bestiary->TryClaimAllSilent(result, claimed));
    EXPECT_FALSE(bestiary->TryClaimReward(Enemy("rat")));
    EXPECT_EQ(Balance(coins), 60);
    EXPECT_FALSE(bestiary->HasUnclaimedReward());
}

TEST_F(BestiaryTest, KeepsARewardClaimableIfClaimingFails) {
    // Replaces the economy with a setup in which claims are expected to fail. It takes effect with
    // the restart.
    Write("templates/economy", R"({"components": [{"$type": "BaseCurrencyManager", "save": "data/wallets"}, {"$type": "GlobalRewardClaimer"}]})");
    Restart();
    // Exactly enough for the first tier, so the failures below don't come from missing kills.
    Fight("rat", 5);
    Orvo::Rewards::IGlobalRewardClaimer::Result result;
    Reward claimed;
    EXPECT_FALSE(bestiary->TryClaimReward(Enemy("rat")));
    EXPECT_FALSE(bestiary->TryClaimAllSilent(result, claimed));
    // Both ways of claiming have failed by now, and neither may have marked the tier as claimed.
    EXPECT_TRUE(bestiary->IsRewardClaimable(Enemy("rat")));
}

TEST_F(BestiaryTest, CountsKillsOnlyInTheCampaign) {
    // Moves the world to a stage group that the bestiary doesn't include.
    WriteWorld("other");
    Restart();
    // Nine kills would reach the first tier in the campaign. The run itself uses a stage of the
    // main group, so the group of the world must decide whether kills count.
    Fight("rat", 9);
    EXPECT_EQ(bestiary->GetTotalKills(Enemy("rat")), 0);
}

}  // namespace
}  // namespace Entities::Bestiary
