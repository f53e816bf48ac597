/*
 * Checks when features open, how the unlock overlay presents them and which rewards wait for them.
 * Progress is set directly as the highest completed stage instead of by playing battles. Tests
 * that expect or rule out a certain presentation first evaluate the features that don't matter,
 * then leave home and return, because the overlay is expected there. Tests of lasting state call
 * Start again and check what the new game remembers.
 */
#include "app/tests/TheGame.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/stats/unlockables/SharedRequirement.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/meta/bestiary/BestiaryManager.h"
#include "game/meta/buildings/BuildingNotificationModules.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/equipment/GemGenerator.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/skins/SkinRewards.h"
#include "game/meta/world/StageDefinitions.h"
#include "liveops/shop/ShopManager.h"

namespace {

using namespace App;
using Entities::Features::FeatureDefinition;

// Asks MayBeUnlocked and not IsUnlocked, so the answer can be true before the game has presented
// the feature.
bool IsOpen(const char* feature) { return Assets::Load<FeatureDefinition>(std::string("data/features/") + feature)->MayBeUnlocked(); }

TEST_F(TheGame, PresentsABuildingAfterTheVictoryThatUnlocksIt) {
    int nights = 1;
    // Passes 1, 2, 3 and so on, so the loop below stops at the first victory that permits the
    // mine. The limit of 200 ends it if that never happens, and the assertion then fails.
    auto win = [&] { AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(nights++); };
    while (!IsOpen("mine") && nights < 200) win();
    ASSERT_TRUE(IsOpen("mine"));
    for (auto& feature : Entities::Features::FeatureDefinitionsProvider::Instance()->GetDefinitions()) {
        // The same victories can open other features. Evaluating those here keeps them from taking
        // the overlay, while the mine is left for the game to discover.
        if (feature->UniqueID() != "mine") feature->EvaluateUnlocked();
    }
    GoTo("towers");
    GoTo("home");
    Play(3);
    auto* unlock = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
    ASSERT_TRUE(unlock->IsVisible());
    EXPECT_EQ(Find(unlock->GetObject(), "Name")->GetComponent<Text>()->GetText(), "Crystal mine");
    SeeWhatOpened();
    EXPECT_FALSE(unlock->IsVisible()) << "The building must be presented only once";
}

TEST_F(TheGame, DoesntPresentAKindOfRuneThatThePlayerHasFromMerging) {
    using namespace Entities::Equipment;
    GemGenerator generator;
    generator.Bonus = Assets::Load<GemBonusDefinition>("data/equipment/gems/wind");
    AGame::Service<SocketedEquipmentManager>()->AddGem(generator.TryGenerate());
    // At 20 the kind must still be locked, although the player owns such a rune. At 100 progress
    // has unlocked it, and the overlay must then name a different kind.
    for (int nights : {20, 100}) {
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(nights);
        for (auto& feature : Entities::Features::FeatureDefinitionsProvider::Instance()->GetDefinitions()) {
            if (!feature->UniqueID().starts_with("runeOf")) feature->EvaluateUnlocked();
        }
        GoTo("towers");
        GoTo("home");
        Play(3);
        EXPECT_EQ(generator.Bonus->IsUnlocked(), nights == 100) << "Merging must not unlock the kind for other rewards";
    }
    auto* unlock = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
    ASSERT_TRUE(unlock->IsVisible());
    EXPECT_EQ(Find(unlock->GetObject(), "Name")->GetComponent<Text>()->GetText(), "Runes of cruelty");
}

TEST_F(TheGame, DoesntPresentWhatThePlayerHasOpenedAlready) {
    using namespace Entities::Buildings;
    // These four are left unevaluated below, and the player gets to each in a different way: two
    // through windows of the same name, the wall through the gatehouse, and the mine by having
    // built it.
    const std::set<std::string> opened{"challenges", "cardPacks", "wall", "mine"};
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(150);
    for (auto& feature : Entities::Features::FeatureDefinitionsProvider::Instance()->GetDefinitions()) {
        if (!opened.contains(feature->UniqueID())) feature->EvaluateUnlocked();
    }
    auto open = [&](const std::string& window, Orvo::Core::Param context = {}) {
        Assets::Load<Orvo::View::WindowDefinition>("data/windows/" + window)->OpenWindow(context);
        Play(1);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    };
    open("challenges");
    open("cardPacks");
    // The window is named differently from the feature, so the building passed as context is what
    // ties this visit to the wall.
    open("gatehouse", Assets::Load<BuildingDefinition>("data/buildings/wall"));
    // The player has never visited this building, but has built it.
    Assets::Load<BuildingDefinition>("data/buildings/mine")->GetOrCreateDataModule<ConstructionModuleData>().SetState(ConstructionState::Constructed);
    GoTo("towers");
    GoTo("home");
    Play(3);
    EXPECT_FALSE(AGame::Service<Entities::Features::FeatureUnlockOverlay>()->IsVisible());
    // Without this check, the hidden overlay could also mean that these features were never
    // unlocked.
    for (const std::string& id : opened) EXPECT_TRUE(Assets::Load<FeatureDefinition>("data/features/" + id)->IsUnlocked()) << id;
}

TEST_F(TheGame, KeepsTheRewardsOfTheBestiaryUntilTheArchiveStands) {
    auto* bestiary = AGame::Service<Entities::Bestiary::BestiaryManager>();
    auto* archive = Assets::Load<Entities::Buildings::BuildingDefinition>("data/buildings/archive");
    auto* module = archive->TryGetBuildingModule<Entities::Buildings::BestiaryModule>();
    bestiary->AddKills(*bestiary->SortedEnemies().front(), 1000);
    Orvo::Rewards::IGlobalRewardClaimer::Result result;
    Orvo::Rewards::Reward reward;
    // A refused claim must leave the reward in place, so that it can still be collected once the
    // archive stands.
    EXPECT_FALSE(module->ClaimAllRewardsSilent(result, reward));
    EXPECT_TRUE(bestiary->HasUnclaimedReward());
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(14);
    Play(0.5);
    EXPECT_TRUE(module->ClaimAllRewardsSilent(result, reward));
    // Takes the last enemy instead of the first, so that a new reward is due, and collects it with
    // the button on the screen.
    bestiary->AddKills(*bestiary->SortedEnemies().back(), 1000);
    GoTo("base");
    Tap(RootOf("Base"), "Collect");
    EXPECT_FALSE(bestiary->HasUnclaimedReward());
}

TEST_F(TheGame, GrantsNoShardsInStarChestsBeforeTheCollectionIsUnlocked) {
    using namespace Entities::WorldProgress;
    using enum Entities::Level::StageDiffMode;
    auto& world = *AGame::Service<WorldManager>();
    auto& collection = *Assets::Load<Orvo::Unlockables::SharedRequirementDefinition>("data/features/opening/collection");
    // Ends one above the last index that the loop sets. If the requirement first held at index 9,
    // nights would be 10 and the normal stages 0 to 8 would be checked, without the one whose
    // victory unlocks the collection.
    int nights = 0;
    while (!collection.Requirement()->Evaluate()) world.SetHighestStageIndexCompleted(nights++);
    ASSERT_GT(nights, 5);
    auto expectNoShards = [&](int stage, Entities::Level::StageDiffMode mode) {
        auto* definition = Engine::As<CampaignStageDefinition>(world.GetStageInstance(stage)->Definition());
        for (const auto& star : definition->GetStarChestRequirements(mode)->Entries()) {
            for (const auto& reward : Orvo::Rewards::RewardUtils::FlattenRewardInstanceToList(star.ChestDefinition->GenerateReward())) {
                bool isShards = Engine::Is<Entities::Skins::GachaCurrencyRewardInstance>(reward.get());
                EXPECT_FALSE(isShards) << star.ChestDefinition->UniqueID() << " of night " << stage + 1;
            }
        }
    };
    for (int stage = 0; stage + 1 < nights; ++stage) expectNoShards(stage, Normal);
    for (int stage = 0; WorldManager::StageNumberForHardMode(stage) < nights; ++stage) expectNoShards(stage, Hard);
}

TEST_F(TheGame, KeepsFeaturesUnlockedIfAnUpdateUnlocksThemLater) {
    UnlockMenu(300);
    EXPECT_TRUE(IsOpen("cardPacks"));
    // Lowering progress from 300 to 150 has the same effect as an update that raises the
    // requirement: the feature must stay open although it was earned with more victories.
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(150);
    Play(0.1);
    Start();
    EXPECT_TRUE(IsOpen("cardPacks"));
    EXPECT_TRUE(Assets::Load<Entities::Shop::ShopSectionID>("data/shop/sections/cards")->IsUnlocked());
}

TEST_F(TheGame, PresentsNewFeaturesAfterRestartsUntilTheyAreSeen) {
    auto isPresented = [&] {
        Play(3);
        return AGame::Service<Entities::Features::FeatureUnlockOverlay>()->IsVisible();
    };
    // Settles everything that opens up to index 5, so that only the step to 6 can cause a
    // presentation later.
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(5);
    Entities::Features::FeatureDefinitionsProvider::ReevaluateAllFeatures();
    SeeWhatOpened();
    Start();
    EXPECT_FALSE(isPresented());
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(6);
    application->Frame(frame);
    // Restarts twice, because showing the overlay must not count as having seen it. Only
    // SeeWhatOpened ends the presentation.
    for (int i = 0; i < 2; ++i) {
        Start();
        EXPECT_TRUE(isPresented()) << "The feature is presented until the player has seen it";
    }
    SeeWhatOpened();
    Start();
    EXPECT_FALSE(isPresented());
}

}  // namespace
