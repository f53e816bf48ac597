/*
 * Drives the running game through its screens and checks what happens to the player's belongings:
 * rewards, currencies, towers, gear, runes, buildings, skins and the profile. A case prepares a
 * state through services, definitions and data modules, lets time pass with Play, touches named
 * objects with Tap, and then compares the visible scene with the services behind it. TopWindow()
 * is the main probe, and null there means that no window is open. Screens and windows need a Play
 * after they are opened before their objects are looked up or touched. Where a case calls Start()
 * again, the checks after it hold only for what the game has saved.
 */
#include "app/tests/TheGame.h"
#include "devtools/WindowSamples.h"
#include "engine/input/EventSystem.h"
#include "engine/ui/ScreenRect.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/ui/AfterLevelWindow.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/TalentDisplays.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/EquipmentDisplays.h"
#include "game/meta/equipment/EquipmentItemWindow.h"
#include "game/meta/equipment/GemDisplays.h"
#include "game/meta/equipment/GemInfo.h"
#include "game/meta/equipment/GemRewards.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/Armory.h"
#include "game/meta/loadout/Bag.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/LoadoutScreen.h"
#include "game/meta/loadout/LoadoutTowerDisplay.h"
#include "game/meta/loadout/TowerMaterialRewards.h"
#include "game/meta/profile/CosmeticModules.h"
#include "game/meta/profile/IProfileManager.h"
#include "game/meta/profile/ProfileCosmeticViews.h"
#include "game/meta/skins/GachaSkinViews.h"
#include "game/meta/skins/SkinRewards.h"
#include "game/meta/skins/heroes/HeroSkins.h"
#include "game/meta/world/StageSelectorScrollView.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/luckywheel/LuckyWheelReward.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/vip/VipManager.h"

namespace {

using namespace App;

// The player can continue by touching the screen, however many rewards there are.
TEST_F(TheGame, ClosesTheRewardsOfManyChestsWithOneTap) {
    using namespace Orvo::Rewards;
    // One reward instance stands for twelve chests here. The single tap below must therefore
    // finish all of them, not just the first.
    auto* royal = Assets::Load<ChestDefinition>("data/world/chests/royal");
    AGame::Service<IGlobalRewardClaimer>()->TryClaim(std::make_shared<ChestRewardInstance>(royal, 12));
    Play(4);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_TRUE(Find(*TopWindow(), "Chest")->IsActive());
    Tap(*TopWindow(), "Take", 1);
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, ListsARewardWithoutACounterBeforeTheChestOpens) {
    using namespace Orvo::Rewards;
    // The chest and the skin are claimed as one reward, so the list must have a card for each of
    // them, although the skin has no amount to count.
    auto reward = std::make_shared<MultiRewardInstance>();
    reward->AddReward(std::make_shared<ChestRewardInstance>(Assets::Load<ChestDefinition>("data/world/chests/royal")));
    reward->AddReward(
        std::make_shared<Entities::Skins::SkinRewardInstance>(Assets::Load<Entities::Skins::ABaseSkinDefinition>("data/skins/heroes/scout")));
    AGame::Service<IGlobalRewardClaimer>()->TryClaim(reward, std::make_shared<OpenWindowClaimMetaData>());
    // The claim leads to two windows in turn. The first round sees the list with its two cards and
    // an inactive chest. Its tap on "Take" must bring up the second window, where the chest is
    // active, and the tap there must leave nothing open.
    for (bool opensChest : {false, true}) {
        Play(4);
        ASSERT_NE(TopWindow(), nullptr);
        EXPECT_EQ(Find(*TopWindow(), "Chest")->IsActive(), opensChest);
        if (!opensChest) EXPECT_EQ(Find(*TopWindow(), "Cards")->Children().size(), 2u);
        Tap(*TopWindow(), "Take", 1);
    }
    EXPECT_EQ(TopWindow(), nullptr);
}

// With low graphics quality, the animations are left out, but not the rewards.
TEST_F(TheGame, ShowsRewardsAtLowGraphicsQuality) {
    using namespace Orvo::Rewards;
    // The quality level is static and so outlasts this case. That is why the last line sets it
    // back to 1.
    Application::QualityLevel = 0;
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    auto* chest = Assets::Load<ChestDefinition>("data/world/chests/royal");
    claimer->TryClaim(std::make_shared<ChestRewardInstance>(chest));
    Play(3);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_TRUE(Find(*TopWindow(), "Chest")->IsActive());
    Tap(*TopWindow(), "Take", 1);
    EXPECT_EQ(TopWindow(), nullptr);

    using namespace Entities::LuckyWheel;
    claimer->TryClaim(std::make_shared<LuckyWheelReward>(Assets::Load<ALuckyWheelTypeDefinition>("data/luckyWheel/coins")));
    Play(1);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(TopWindow()->Name(), "LuckyWheel(Clone)");
    // The wheel is closed through the manager instead of a button, and the following Play lets
    // that settle, so that the next claim starts without any window.
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Play(1);

    // Neither hero is a currency, so this reward must wait for the player's tap even though the
    // animations are missing.
    auto heroes = std::make_shared<MultiRewardInstance>();
    for (const char* hero : {"scout", "lamplighter"}) {
        heroes->AddReward(std::make_shared<Entities::Skins::SkinRewardInstance>(
            Assets::Load<Entities::Skins::ABaseSkinDefinition>(std::string("data/skins/heroes/") + hero)));
    }
    claimer->TryClaim(heroes);
    Play(4);
    ASSERT_NE(TopWindow(), nullptr) << "Only currency rewards are taken automatically";
    Tap(*TopWindow(), "Take", 1);

    // This claim checks both ends: a window must list the gift first, and after "Take" no second
    // window may follow.
    claimer->TryClaim(std::make_shared<Entities::Vip::VipRewardInstance>());
    Play(3);
    ASSERT_NE(TopWindow(), nullptr) << "The gift for new members is listed";
    Tap(*TopWindow(), "Take", 1);
    EXPECT_EQ(TopWindow(), nullptr) << "The window for the membership would be empty";
    Application::QualityLevel = 1;
}

TEST_F(TheGame, ShowsAPendingChestWhenThePlayerReturnsHome) {
    using namespace Orvo::Rewards;
    UnlockMenu();
    SeeWhatOpened();
    auto* chest = Assets::Load<ChestDefinition>("data/world/chests/royal");
    // These are two separate claims, not one reward with two chests. The window of the first one
    // opens, and the second one has to wait for its turn, which makes it the pending chest of this
    // case.
    for (int i = 0; i < 2; ++i) AGame::Service<IGlobalRewardClaimer>()->TryClaim(std::make_shared<ChestRewardInstance>(chest));
    Play(0.5);
    ASSERT_NE(TopWindow(), nullptr);
    auto* levels = AGame::Service<Entities::Level::LevelManager>();
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    levels->StartLevel(std::make_shared<Entities::Level::StageLevelContext>(world->GetStageDefinition(0, Entities::Level::StageDiffMode::Normal), 0));
    Play(0.5);  // the window of the first chest closes together with Home
    // Sixty steps of 0.05 cover the same time as Play(3), but the check runs after each step. A
    // window that appears over the level only for a moment is noticed, too, which a single check
    // at the end would miss.
    for (int i = 0; i < 60; ++i) {
        Play(0.05);
        EXPECT_EQ(TopWindow(), nullptr);
    }
    // Without an open level, the missing windows above would prove nothing, so the case stops here
    // if the level didn't start.
    ASSERT_TRUE(levels->IsLevelOpen());
    levels->CloseLevel();
    // Nothing is claimed again after the level closes. The window that shows up now can only come
    // from a claim made before the level.
    Play(3);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_TRUE(Find(*TopWindow(), "Chest")->IsActive());
}

// Thirty chests and a short Play make sure that the cards are still appearing when the first tap
// comes.
TEST_F(TheGame, FirstTapRevealsAllRewardsBeforeTheyAreTaken) {
    using namespace Orvo::Rewards;
    AGame::Service<IGlobalRewardClaimer>()->TryClaim(
        std::make_shared<ChestRewardInstance>(Assets::Load<ChestDefinition>("data/world/chests/royal"), 30));
    Play(0.5);
    ASSERT_NE(TopWindow(), nullptr);
    StageObject& cards = *Find(*TopWindow(), "Cards");
    // A card counts as seen once its horizontal scale is above 0.9. A card that is still growing,
    // for instance at 0.5, makes the whole result false.
    auto isAllSeen = [&] {
        return std::ranges::all_of(cards.Children(), [](const auto& card) { return card->GetTransform().LocalScale().x > 0.9f; });
    };
    // all_of is true for an empty range. This check therefore also proves that there is at least
    // one card and that the tap below has something left to reveal.
    ASSERT_FALSE(isAllSeen());
    Tap(*TopWindow(), "Take");
    // The first tap may only finish the animation. If it took the rewards already, the window
    // would be gone here and the player would never have seen all cards.
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_TRUE(isAllSeen());
    Tap(*TopWindow(), "Take");
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, OpensTheBuildingWhosePlateIsTouched) {
    UnlockMenu(30);
    GoTo("base");
    Play(1);
    for (const auto& plot : Find(*Scene::Find("Base")->Roots().front(), "Picture")->Children()) {
        // Touches each plate near its left edge, in the middle and near its right edge, at half
        // its height. For a plate that starts at x = 100 and is 200 wide, the points are at 110,
        // 200 and 290.
        for (float part : {0.05f, 0.5f, 0.95f}) {
            Rect plate = ScreenRect(RectTransform::Of(*Find(*plot, "Plate")));
            auto hits = EventSystem::RaycastAll(plate.min + plate.size * Vector2(part, 0.5f));
            // Only the first hit counts. If a neighbouring building or other object covers the
            // plate there, the first hit isn't under this plot and the check fails with the plot's
            // name.
            EXPECT_TRUE(!hits.empty() && hits.front()->IsUnder(*plot)) << plot->Name();
        }
    }
}

TEST_F(TheGame, DecoratesTheBaseAsSoonAsItsBuildingsAreHighEnough) {
    using namespace Entities::Buildings;
    UnlockMenu();
    GoTo("base");
    Play(1);
    auto& roots = Scene::Find("Base")->Roots();
    // Searches the roots by name and then goes down to the hearth. The iterator is dereferenced
    // without a check, so the scene must have a root called "Stage".
    StageObject& hearth = *Find(**std::ranges::find(roots, "Stage", [](const auto& root) { return root->Name(); }), "Hearth");
    auto& forge = *Assets::Load<BuildingDefinition>("data/buildings/forge");
    // Writes the state straight into the data modules, so the forge stands at level 3 without
    // being built and improved step by step.
    forge.GetOrCreateDataModule<ConstructionModuleData>().SetState(ConstructionState::Constructed);
    forge.GetOrCreateDataModule<BuildingUpgradeData>().SetLevel(3);
    EXPECT_FALSE(hearth.IsActive());
    // The level that matters is reached by a real upgrade, started and skipped at once, because
    // the decoration has to react to the upgrade itself while the screen stays open.
    forge.TryGetBuildingModule<UpgradingModule>()->TryStartUpgrade(false);
    forge.TryGetBuildingModule<UpgradingModule>()->TrySkipUpgrade();
    Play(0.1);
    EXPECT_TRUE(hearth.IsActive());
}

// Each fifth level of a building also costs blueprints, so the game must list them among the required currencies.
TEST_F(TheGame, ListsAllCurrenciesForTheNextLevelOfABuilding) {
    using namespace Entities::Buildings;
    UnlockMenu(30);
    GoTo("base");
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto& mine = *Assets::Load<BuildingDefinition>("data/buildings/mine");
    auto* blueprints = Pocket("blueprints").Amount().Definition();
    // Level 4 is followed by level 5, which costs blueprints, and level 5 is followed by level 6,
    // which doesn't. The two rounds check that the currency is listed when needed and left out
    // when not.
    for (int level : {4, 5}) {
        mine.GetOrCreateDataModule<BuildingUpgradeData>().SetLevel(level);
        // The level was written directly into the data, so the case itself tells the listeners
        // about the change before the window opens.
        mine.TryGetBuildingModule<UpgradingModule>()->LevelChanged.Dispatch();
        WindowManager::GetWindowDefinitionFromID("buildingStorage")->OpenWindow(&mine);
        Play(1);
        auto counted = AGame::Service<Entities::Global::ViewExtensions>()->GetCurrentlyRequiredCurrencies();
        // Compares two truth values: whether the blueprints were found, and whether this is the
        // round with level 4. A currency that is listed too often fails just like a missing one.
        EXPECT_EQ(std::ranges::find(counted, blueprints) != counted.end(), level == 4);
        // Closes the window before the next round, so that the currencies counted there belong to
        // a newly opened window.
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(1);
    }
}

// Players who touch "Improve" repeatedly must not finish the improvement for gems.
TEST_F(TheGame, OffersToFinishAnImprovementAtAnotherPlaceThanToStartIt) {
    using namespace Entities::Buildings;
    UnlockMenu(30);
    GoTo("base");
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    // There is plenty of both currencies, so a tap that finished the improvement for gems couldn't
    // fail for lack of them and would show in the balance below.
    for (const char* currency : {"coins", "gems"}) Pocket(currency).Set(5000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    auto& forge = *Assets::Load<BuildingDefinition>("data/buildings/forge");
    forge.GetOrCreateDataModule<ConstructionModuleData>().SetState(ConstructionState::Constructed);
    // Both the construction state and the level are set in the data, so the matching signals are
    // sent by hand before the window is opened.
    forge.TryGetBuildingModule<ConstructionModule>()->StateChanged.Dispatch();
    forge.GetOrCreateDataModule<BuildingUpgradeData>().SetLevel(3);
    forge.TryGetBuildingModule<UpgradingModule>()->LevelChanged.Dispatch();
    WindowManager::GetWindowDefinitionFromID("buildingBonuses")->OpenWindow(&forge);
    Play(2);
    // The corners are read before the first tap, while "Improve" is still at its place. All later
    // taps go to this point of the screen, whatever is shown there by then.
    auto corners = RectTransform::Of(*Find(*TopWindow(), "Improve")).WorldCorners();
    auto& levels = *forge.TryGetBuildingModule<UpgradingModule>();
    for (int i = 0; i < 4; ++i) {
        // Corners 0 and 2 lie diagonally opposite, so half their sum is the centre: (100, 50) and
        // (300, 110) give (200, 80). The first tap starts the improvement, and the other three
        // must not end it.
        Input::Tap(Vector2(corners[0] + corners[2]) / 2.f);
        Play(1);
        EXPECT_TRUE(levels.IsUpgradeInProgress());
    }
    EXPECT_EQ(Pocket("gems").Value(), 5000);
    StageObject& bonus = *Find(*TopWindow(), "Bonus");
    // Copies the announced bonus as text while the improvement is still running, because the
    // window changes its contents once the improvement is finished.
    std::string announced = Find(*Find(bonus, "Next"), "Value")->GetComponent<Text>()->GetText();
    Tap(*TopWindow(), "Finish");
    EXPECT_FALSE(levels.IsUpgradeInProgress());
    EXPECT_EQ(Find(bonus, "Value")->GetComponent<Text>()->GetText(), announced) << "The window shows the bonus of the new level";

    StageObject& locked = *Find(*Find(*TopWindow(), "Levels"), "Locked");
    int night = std::stoi(Find(locked, "Value")->GetComponent<Text>()->GetText());
    // The argument is a zero-based index of the last completed night, hence next - 2. If the
    // locked level needs night 10, the first round sets index 7, so night 9 is next and the lock
    // stays. The second sets index 8, so night 10 is next and the lock must vanish. There is no
    // Play between the change and the check, so the window has to react at once.
    for (int next : {night - 1, night}) {
        AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(next - 2);
        EXPECT_EQ(locked.IsActive(), next < night) << next;
    }
}

// The player can buy coins in the shop while the list is open.
TEST_F(TheGame, MarksEachTalentAsSoonAsItCanBePaid) {
    using namespace Entities::Buildings;
    UnlockMenu(45);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto& school = *Assets::Load<BuildingDefinition>("data/buildings/school");
    auto& talents = *school.TryGetBuildingModule<TalentModule>();
    school.GetOrCreateDataModule<ConstructionModuleData>().SetState(ConstructionState::Constructed);
    school.GetOrCreateDataModule<BuildingUpgradeData>().SetLevel(3);
    // Raises the second talent to level 5, so that its next level costs more than 100 coins but no
    // more than 5000. Its mark can then change while the window is open.
    talents.SetTalentLevel(talents.TalentEntries()[1].TalentDefinition.Get(), 5);
    // Builds one digit for each talent button, in the order of the list. "11000" means that the
    // first two of five talents are marked. A mark inside a hidden parent counts as 0.
    auto marked = [&] {
        std::string marks;
        for (auto* talent : TopWindow()->GetComponentsInChildren<TalentButtonController>())
            marks += Find(talent->GetObject(), "Ready")->IsActiveInHierarchy() ? '1' : '0';
        return marks;
    };
    Pocket("coins").Set(100, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    WindowManager::GetWindowDefinitionFromID("buildingTalents")->OpenWindow(&school);
    Play(1);
    EXPECT_EQ(marked(), "10000");
    // The window stays open while the coins arrive. Only the second mark may be added, since the
    // other three talents stay unavailable even with 5000 coins.
    Pocket("coins").Set(5000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Play(0.1);
    EXPECT_EQ(marked(), "11000");
}

TEST_F(TheGame, ShowsAllPricesOfImprovingTheWholeGear) {
    UnlockMenu(30);
    // Both maps use the name of the currency as their key. "spent" first holds the starting
    // amounts and is turned into the real costs after the improvement.
    std::map<std::string, double> spent, shown;
    for (const char* currency : {"coins", "sketches/hat", "sketches/boots"}) {
        Pocket(currency).Set(20000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        spent[currency] = 20000;
    }
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/quickUpgrade")->OpenWindow();
    Play(1);
    for (auto* price : Find(*TopWindow(), "Panel")->GetComponentsInChildren<Orvo::Currencies::CurrencyDisplay>()) {
        for (const auto& [currency, before] : spent) {
            // Prices are matched by the identity of their currency definition, and displays for
            // other currencies are passed over. The exact value is taken rather than the text,
            // which might be shortened.
            if (price->CurrencyDefinition() == &Pocket(currency).Definition()) shown[currency] = price->CurrentAmount().ExactValue();
        }
    }
    Tap(*TopWindow(), "Improve", 1);
    // Subtracts what is left from the starting amount. If 18,500 of 20,000 coins remain, 1500 were
    // spent.
    for (auto& [currency, amount] : spent) amount -= Pocket(currency).Value();
    // The maps are compared as a whole, so a price that the window doesn't show fails as a missing
    // key, not only a price with a wrong amount.
    EXPECT_EQ(shown, spent);
}

// Coins alone don't help if tower cards or sketches are missing, too. So the game must not offer coins for gems.
TEST_F(TheGame, OffersNoCoinsForAnUpgradeThatAlsoLacksCardsOrSketches) {
    using namespace Entities;
    UnlockMenu(30);
    Pocket("coins").Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    auto& loadout = *AGame::Service<Loadout::LoadoutManager>();
    auto& cannon = *Assets::Load<Loadout::ATowerDefinition>("data/towers/cannon");
    // Adding the negative of the current count brings the cards to exactly zero, however many the
    // player had.
    loadout.AddMaterials(cannon, -cannon.MaterialCount());
    loadout.TowerWindow()->OpenWindow(&cannon);
    Play(1);
    // Coins and cards are both missing now, so the tower's window must stay on top. After ten
    // cards are added below, only coins are missing, and the same tap may offer them.
    Tap(*TopWindow(), "Upgrade");
    EXPECT_EQ(TopWindow()->Name(), "Tower(Clone)");
    loadout.AddMaterials(cannon, 10);
    Tap(*TopWindow(), "Upgrade");
    EXPECT_EQ(TopWindow()->Name(), "MissingMoney(Clone)");

    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto& coat = *Assets::Load<Equipment::EquipmentItemTypeDefinition>("data/equipment/items/coat");
    AGame::Service<Equipment::SocketedEquipmentManager>()->GetEquipmentByType(coat).SetLevel(10);
    // The coins are still at zero from the first part, so the coat lacks both coins and sketches.
    Pocket("sketches/coat").Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/equipmentItem")->OpenWindow(Equipment::EquipmentItemDetailsWindowContext{&coat});
    Play(1);
    Tap(*TopWindow(), "Improve");
    EXPECT_EQ(TopWindow()->Name(), "Sources(Clone)") << "The shop sells no sketches here";
}

// A held button must not open the window about missing coins, above all not several times.
TEST_F(TheGame, ImprovesGearWhileTheButtonIsHeldAndThereAreCoins) {
    using namespace Entities::Equipment;
    UnlockMenu(30);
    GoTo("equipment");
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Pocket("coins").Set(400, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Play(0.5);
    auto* card = Scene::Find("Equipment")->Roots().front()->GetComponentInChildren<EquipmentItemDisplay>();
    // Only puts the finger down, so the button is held until TouchUp. The improvements in between
    // must come from the button repeating itself.
    Input::TouchDown(0, ScreenRect(RectTransform::Of(*Find(card->GetObject(), "Improve"))).Center());
    Play(3);
    Input::TouchUp(0);
    Play(0.5);
    // The coins run out at level 4 although the finger is still down. The repeating must simply
    // end there, without a window about the missing coins.
    EXPECT_EQ(AGame::Service<SocketedEquipmentManager>()->GetEquipmentByType(*card->ItemType()).Level(), 4);
    EXPECT_EQ(TopWindow(), nullptr);
}

// The player must see the new bonus before another tap pays for the next one.
TEST_F(TheGame, ChangesTheBonusOfARuneOnceForADoubleTap) {
    using namespace Entities::Equipment;
    UnlockMenu(30);
    auto rune = std::make_shared<GemInstance>(*Assets::Load<GemBonusDefinition>("data/equipment/gems/force"),
                                              *Assets::Load<EquipmentItemTypeDefinition>("data/equipment/items/coat"),
                                              *Assets::Load<Orvo::Rewards::RarityDefinition>("data/rarities/rare"));
    AGame::Service<SocketedEquipmentManager>()->AddGem(rune);
    Pocket("blueprints").Set(12, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    // The window receives a plain pointer to the rune. The shared pointer in this case keeps the
    // rune alive as long as the window is used.
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/runeReroll")->OpenWindow(rune.get());
    Play(1);
    // The second tap follows after only 0.2 and must be ignored. One change costs 4 blueprints, so
    // 12 become 8 and not 4. Once the window has had time to show the result, the third tap counts
    // and leaves 4.
    Tap(*TopWindow(), "Carve", 0.2);
    Tap(*TopWindow(), "Carve", 1);
    EXPECT_EQ(Pocket("blueprints").Value(), 8);
    Tap(*TopWindow(), "Carve", 1);
    EXPECT_EQ(Pocket("blueprints").Value(), 4);
}

TEST_F(TheGame, ImprovesTheTowerThatThePlayerChose) {
    using namespace Entities::Loadout;
    // Looks the tower up at each use, so that the checks after Start() read what the restarted
    // game holds and not a reference from before.
    auto cannon = []() -> ATowerDefinition& { return *Assets::Load<ATowerDefinition>("data/towers/cannon"); };
    // Three cards pay for level 2 and leave one, which is too few for level 3. The second tap on
    // "Upgrade" must therefore change nothing.
    AGame::Service<LoadoutManager>()->AddMaterials(cannon(), 3);
    Play(0.2);
    EXPECT_TRUE(Find(*Find(Bar(), "Towers"), "Dot")->IsActive());
    GoTo("towers");
    Play(1);
    for (auto* card : Scene::Find("Towers")->Roots().front()->GetComponentsInChildren<LoadoutTowerDisplay>()) {
        // The list holds a card for other towers, too. Only the one whose definition is the cannon
        // is touched, so the window has to open for the chosen tower and not just for the first.
        if (card->TowerDefinition() == &cannon()) Tap(card->GetObject(), "Body");
    }
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*TopWindow(), "Upgrade");
    Tap(*TopWindow(), "Upgrade");
    EXPECT_EQ(cannon().CurrentLoadoutLevel(), 2) << "There are too few cards for level 3";
    Start();
    EXPECT_EQ(cannon().CurrentLoadoutLevel(), 2);
    EXPECT_EQ(cannon().MaterialCount(), 1);
}

TEST_F(TheGame, OpensTheRequestedTabOfTheTowersScreen) {
    using namespace Entities::Loadout;
    UnlockMenu();
    // The context is handed over by its address. It is a local variable of the whole case, so it
    // outlives the change of screens.
    LoadoutScreenContext talents(LoadoutTab::Talents);
    AGame::Service<Orvo::View::ScreenManager>()->ChangeScreen(*Assets::Load<Orvo::View::ScreenDefinition>("data/screens/towers"), {&talents});
    Play(2);
    StageObject& pages = *Find(*Scene::Find("Towers")->Roots().front(), "Pages");
    EXPECT_TRUE(pages.FindChild("Talents")->IsActive());
    EXPECT_FALSE(pages.FindChild("Towers")->IsActive());
    // Leaves the screen first, so that the quest has to open it again. The earlier request for the
    // talents must not decide which tab is shown then.
    Tap(Bar(), "Frontier");
    Play(1);
    Assets::Load<Orvo::QuestSystem::AQuestDefinition>("data/quests/deeds/talents")->Navigate();
    Play(2);
    // Looks for the pages again instead of using the reference from above, because the screen was
    // left and opened anew. Despite its name, this quest leads to the tab with the towers.
    EXPECT_TRUE(Find(*Scene::Find("Towers")->Roots().front(), "Pages")->FindChild("Towers")->IsActive());
}

TEST_F(TheGame, ShowsTowerDetailsInTheArmoryAfterTheTierWasSeen) {
    auto& cannon = *Assets::Load<Entities::Level::ATowerDefinition>("data/towers/cannon");
    // Must be set before the armory is opened: tiers up to 2 count as seen and tier 3 doesn't,
    // which gives one tier on each side of the limit.
    cannon.SaveData()->SetMaxSeenStage(2);
    GoTo("towers");
    Play(1);
    Tap(*Scene::Find("Towers")->Roots().front(), "Armory");
    Play(1);
    for (auto* section : Scene::Find("Armory")->Roots().front()->GetComponentsInChildren<Entities::Loadout::ArmoryTowerSection>()) {
        if (section->TowerDefinition() != &cannon) continue;
        Tap(section->GetObject(), "Tier3");
        EXPECT_EQ(TopWindow(), nullptr) << "The player hasn't seen this tier yet";
        Tap(section->GetObject(), "Tier2");
    }
    ASSERT_NE(TopWindow(), nullptr);
    // 14 times 2 times 1.02 is 28.56, which is shown with one decimal.
    EXPECT_EQ(Find(*Find(*TopWindow(), "Action"), "Value")->GetComponent<Text>()->GetText(), "28.6");  // 14 times 2, and 2% from the gear
}

TEST_F(TheGame, ShowsTheSameValuesOfATowerInTheArmoryAndInItsOwnWindow) {
    using namespace Entities;
    auto& gear = *AGame::Service<Equipment::SocketedEquipmentManager>();
    // With all gear at level 7, its bonuses are part of the values. A window that forgot them
    // would show other numbers than the one that counts them.
    for (auto* item : Equipment::SocketedEquipmentManager::AllEquipmentTypeDefinitions()) gear.GetEquipmentByType(*item).SetLevel(7);
    // The levels were set one by one on the items, so the manager announces the change once, after
    // the last of them.
    gear.NotifyChanged();
    GoTo("towers");
    // Closes everything before it opens the next window. The window returned by one call is
    // therefore gone after the next call, and its texts have to be collected before.
    auto show = [&](const char* window, Orvo::Core::Param context) -> StageObject& {
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Assets::Load<Orvo::View::WindowDefinition>(std::string("data/windows/") + window)->OpenWindow(context);
        Play(0.5);
        return *TopWindow();
    };
    for (Level::ATowerDefinition* tower : Loadout::LoadoutManager::AllTowers()) {
        tower->SaveData()->SetCurrentLoadoutLevel(3);
        // The text starts with a bar, and each value is followed by one, as in "|28|1.2|". A
        // search for "|8|" then can't succeed inside "28".
        std::string values = "|";
        StageObject& display = show("tower", tower);
        for (auto* row : display.GetComponentsInChildren<Loadout::LoadoutAttributeDisplay>())
            values += Find(row->GetObject(), "Now")->GetComponent<Text>()->GetText() + "|";
        // The window gets only a plain pointer to this instance, which has to live until the
        // armory's rows have been read.
        auto instance = tower->CreateInstance(1);
        StageObject& armory = show("towerInfo", Level::TowerInfoWindowContext{instance.get()});
        EXPECT_EQ(Find(armory, "Tier")->IsActive(), tower->Category()->UniqueID() != "hero") << "Only towers have floors";
        for (const char* row : {"Action", "Cooldown", "Reach"}) {
            // Rows that are hidden for this tower have no value to compare.
            if (!Find(armory, row)->IsActive()) continue;
            // The tower's own window adds the exact number to the range: "Medium 52%".
            std::string end = row == std::string("Reach") ? " " : "|";
            // A cooldown of 1.2 is searched as "|1.2|". A reach of "Medium" is searched as
            // "|Medium ", which matches "|Medium 52%|" in the tower's own window.
            std::string value = "|" + Find(*Find(armory, row), "Value")->GetComponent<Text>()->GetText() + end;
            EXPECT_NE(values.find(value), std::string::npos) << tower->UniqueID() << ": " << value << " isn't in " << values;
        }
    }
}

TEST_F(TheGame, EquipsAndSavesTheChosenWeapon) {
    using namespace Entities::Loadout;
    // Asks the service at each call, so the last check reads the weapon that the game loaded after
    // Start().
    auto weapon = [] { return AGame::Service<LoadoutManager>()->HeroTower()->UniqueID(); };
    EXPECT_EQ(weapon(), "crossbow");
    Tap(Home(), "Weapon");
    // The choice of weapons is part of the top layer of the interface, so it is searched there and
    // not in TopWindow().
    auto weapons = AGame::Service<WindowManager>()->TopUI()->GetObject().GetComponentsInChildren<EquipLoadoutTowerDisplay>();
    // The next line touches the second weapon, so the case has to stop if there are fewer than
    // two.
    ASSERT_GE(weapons.size(), 2u);
    Tap(weapons[1]->GetObject(), "Icon");
    EXPECT_EQ(weapon(), "trident");
    Start();
    EXPECT_EQ(weapon(), "trident");
}

TEST_F(TheGame, AppliesEquipmentBonusesInBattle) {
    using namespace Entities::Equipment;
    auto coat = [] {
        return AGame::Service<SocketedEquipmentManager>()
            ->GetEquipmentByType(*Assets::Load<EquipmentItemTypeDefinition>("data/equipment/items/coat"))
            .Level();
    };
    // Reads the health from the collection as the player sees it. It also changes the screen, so
    // each use has to be followed by going to the screen that the next steps need.
    auto health = [&] {
        GoTo("collection");
        Play(1);
        StageObject& collection = *Scene::Find("Collection")->Roots().front();
        Tap(*Find(collection, "Tabs"), "Walls");
        Play(1);
        return std::stoi(Find(*Find(collection, "Health"), "Amount")->GetComponent<Text>()->GetText());
    };
    const int usual = health();
    EXPECT_TRUE(Find(*Find(Bar(), "Warden"), "Dot")->IsActive());
    GoTo("equipment");
    Play(1);
    StageObject& screen = *Scene::Find("Equipment")->Roots().front();
    auto power = [&] { return std::stoi(Find(*Find(screen, "Power"), "Number")->GetComponent<Text>()->GetText()); };
    const int before = power();
    // The third tap finds too few coins and must not raise the level. The coat ends at level 3,
    // and the power rises by one for each of the two levels that were paid.
    for (int i = 0; i < 3; ++i) Tap(*Find(screen, "Coat"), "Improve");
    EXPECT_EQ(coat(), 3) << "250 coins are enough for two levels";
    Play(1);
    EXPECT_EQ(power(), before + 2);

    auto& vigour = *Assets::Load<GemBonusDefinition>("data/equipment/gems/vigour");
    auto& item = *Assets::Load<EquipmentItemTypeDefinition>("data/equipment/items/coat");
    // The rune fits the coat, so it is listed in the coat's window. It is then put in by touches,
    // as a player would do it.
    AGame::Service<SocketedEquipmentManager>()->AddGem(
        std::make_shared<GemInstance>(vigour, item, *Assets::Load<Orvo::Rewards::RarityDefinition>("data/rarities/rare")));
    Tap(*Find(screen, "Coat"), "Name");
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*Find(*TopWindow(), "List"), "Rune0");
    Tap(*TopWindow(), "SetIn");

    // Restarts before measuring again, so both the coat's level and the rune in it must have been
    // saved to reach the expected health.
    Start();
    EXPECT_EQ(coat(), 3);
    const int now = health();
    EXPECT_NEAR(now, usual + 4 + 8, 1) << "From the coat's levels and the rune; fractions are cut off";
    StageObject& walls = *Find(*Find(*Scene::Find("Collection")->Roots().front(), "Pages"), "Walls");
    EXPECT_TRUE(Find(walls, "Outline")->IsActive()) << "The selected wall is outlined";
    Tap(Bar(), "Frontier");
    Play(1);
    Tap(Home(), "Play");
    Play(3);
    auto& warden = *Entities::Level::CurrentLevel::Battlefield()->Player();
    // The health in battle is cut to a whole number, like the displayed one, so both must agree
    // exactly.
    EXPECT_EQ(static_cast<int>(warden.MaxHealth()), now);
    Tap(Level(), "Go");
    EXPECT_GT(warden.Shield(), 0) << "The buckler adds a shield";
}

TEST_F(TheGame, UnlocksTheThirdEquipmentSetAsSoonAsThePlayerJoinsTheCircle) {
    UnlockMenu(78);
    GoTo("equipment");
    StageObject& lock = *Find(*Find(*Scene::Find("Equipment")->Roots().front(), "Set III"), "Circle");
    // Before the purchase, the lock must really be visible, including its parents. Afterwards its
    // own flag is checked, because a hidden parent alone would not mean that the set is unlocked.
    // No Play lies between, so the lock has to react at once.
    EXPECT_TRUE(lock.IsActiveInHierarchy());
    AGame::Service<Entities::Vip::VipManager>()->TryHandleVipPurchase(Entities::Vip::VipType::Basic);
    EXPECT_FALSE(lock.IsActive());
}

TEST_F(TheGame, PlaysLevelUpEffectsAfterTheWindowHasClosed) {
    GoTo("equipment");
    Play(1);
    StageObject& screen = *Scene::Find("Equipment")->Roots().front();
    auto* hat = Find(*Find(screen, "Hat"), "Stage")->GetComponent<Orvo::Tweening::TweenAnimationController>();
    Tap(screen, "Improve all");
    // Play continues for only 0.02 after this tap, so the loop below can watch the window from the
    // start of its closing.
    Tap(*TopWindow(), "Improve", 0.02);
    auto* windows = AGame::Service<WindowManager>();
    // Checks in steps of 0.02 that the hat stands still while any window is open. The loop ends
    // when the last window is gone, or after 200 steps, which is 4 in total, so a window that
    // never closes can't hang the case.
    for (int i = 0; i < 200 && !windows->OpenedWindows().empty(); ++i, Play(0.02)) ASSERT_FALSE(hat->IsPlaying());
    Play(0.05);
    EXPECT_TRUE(hat->IsPlaying());
    // If nothing can be improved, a short message says so, and no window opens.
    Tap(screen, "Improve all", 1);
    EXPECT_EQ(TopWindow(), nullptr);
    Tap(screen, "Runes");
    // There are no runes to merge, so the window with the runes must stay on top and no result may
    // appear.
    Tap(*TopWindow(), "Merge", 1);
    EXPECT_EQ(TopWindow()->Name(), "Runes(Clone)");
}

TEST_F(TheGame, ShowsTheSourcesOfAnUnownedRune) {
    UnlockMenu(3);  // the next night brings the first runes
    Tap(Home(), "Next", 1);
    // The cell that is currently selected belongs to the scroll view, so the "Info" of the right
    // night is reached through it and not by name.
    auto* stages = Find(Home(), "Stages")->GetComponent<Entities::WorldProgress::StageSelectorScrollView>();
    Tap(stages->TryGetCurrentCellDisplay()->GetObject(), "Info");
    Tap(*TopWindow(), "AnyRunes(Clone)");
    Play(0.5);
    ASSERT_EQ(TopWindow()->Name(), "RuneInfo(Clone)");
    // The source of the rune must lead back to a place where the player can get it, here the
    // selection of stages.
    Tap(*TopWindow(), "Source(Clone)");
    Play(0.5);
    EXPECT_EQ(TopWindow()->Name(), "Stages(Clone)");
}

TEST_F(TheGame, ShowsWhereShardsComeFrom) {
    UnlockMenu();
    for (auto [skin, source] :
         {std::pair("heroes/scout", "Your renown"), std::pair("relics/lens", "Star chests"), std::pair("walls/dawn", "Deeds")}) {
        auto* definition = Assets::Load<Entities::Skins::AGachaSkinDefinition>(std::string("data/skins/") + skin);
        Assets::Load<Orvo::View::WindowDefinition>("data/windows/shards")->OpenWindow(Entities::Skins::GachaSkinCurrencyData(definition, 5));
        Play(0.5);
        // Collects the texts of the window in one string, so the check doesn't depend on the
        // object that holds the source.
        std::string said;
        Describe(*TopWindow(), "", said);
        EXPECT_THAT(said, testing::HasSubstr(source)) << skin;
        // Closes the window, so that the next round reads the one for its own skin.
        Tap(*TopWindow(), "Done", 0.5);
    }
}

// The collection opens four nights before the season. The first look at the window of the season would open it for good.
TEST_F(TheGame, LeadsToTheSeasonOnlyIfItIsOpen) {
    using namespace std::chrono;
    for (auto [skin, day] : {std::pair("heroes/nightbloom", sys_days(January / 10 / 2025)), std::pair("walls/quay", sys_days(February / 7 / 2025))}) {
        for (bool isOpen : {false, true}) {
            // Each round needs new progress. Otherwise the second skin would start with the season
            // that the first one had already opened, and its round with a closed season would
            // fail.
            StartAgainFromTheBeginning();
            // The clock is set before Start(), so the game already begins on a day of the right
            // season. The day is copied into the function, because the clock keeps using it after
            // this round.
            Time::SetWallClock([day = day] { return day; });
            Start();
            // With 10 nights the collection is open but not the season, and with 14 both are.
            UnlockMenu(isOpen ? 14 : 10);
            auto* definition = Assets::Load<Entities::Skins::AGachaSkinDefinition>(std::string("data/skins/") + skin);
            Assets::Load<Orvo::View::WindowDefinition>("data/windows/shards")->OpenWindow(Entities::Skins::GachaSkinCurrencyData(definition, 5));
            Play(0.5);
            Tap(*TopWindow(), "Source(Clone)", 1);
            // While the season is closed, touching the source must leave the window with the
            // shards on top.
            EXPECT_EQ(TopWindow()->Name(), isOpen ? "Season(Clone)" : "Shards(Clone)") << skin;
        }
    }
}

TEST_F(TheGame, ShowsAfterADefeatWhichItemLacksRunes) {
    using namespace Entities::Equipment;
    UnlockMenu(10);
    auto& equipment = *AGame::Service<SocketedEquipmentManager>();
    // Gives each of three items one rune of a different rarity. The best one belongs to the coat,
    // which is neither first nor last, so the right item can't be found just by its place in the
    // order.
    for (auto [item, rarity] : {std::pair("hat", "common"), std::pair("coat", "epic"), std::pair("gloves", "rare")})
        equipment.AddGem(std::make_shared<GemInstance>(*Assets::Load<GemBonusDefinition>("data/equipment/gems/vigour"),
                                                       *Assets::Load<EquipmentItemTypeDefinition>(std::string("data/equipment/items/") + item),
                                                       *Assets::Load<Orvo::Rewards::RarityDefinition>(std::string("data/rarities/") + rarity)));
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetLostRunsCount(2);
    Entities::Level::AfterLevelWindowContext defeat;
    defeat.ResultType = Entities::Level::RunResultType::Loss;
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/afterLevel")->OpenWindow(defeat);
    Play(4);
    StageObject& ways = *Find(*TopWindow(), "Ways");
    // This defeat brought no reward with a tower, so the way to improve one is hidden, while the
    // heading and the way to the runes remain.
    EXPECT_FALSE(Find(ways, "Grow")->IsActive());
    EXPECT_TRUE(Find(*TopWindow(), "Improve")->IsActive()) << "The heading is needed without a tower, too";
    Tap(ways, "Runes", 1);
    EXPECT_EQ(Find(*TopWindow(), "Title")->GetComponent<Text>()->GetText(), "Watch coat");
}

TEST_F(TheGame, UpdatesTheCardsInTheReportWhenTheirTowerIsImproved) {
    UnlockMenu();
    auto& loadout = *AGame::Service<Entities::Loadout::LoadoutManager>();
    auto& tower = *Assets::Load<Entities::Level::ATowerDefinition>("data/towers/crossbow");
    // Supplies enough cards and coins, so that the upgrade further below can't fail for lack of
    // them.
    loadout.AddMaterials(tower, 100);
    Pocket("coins").Add(10'000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Entities::Level::AfterLevelWindowContext victory;
    victory.ResultType = Entities::Level::RunResultType::Win;
    victory.Reward = std::make_shared<Entities::Loadout::TowerMaterialRewardInstance>(&tower, 5);
    // The cards are claimed before the window opens. The total that the window shows then already
    // contains the five from the reward.
    AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>()->TryClaim(victory.Reward);
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/afterLevel")->OpenWindow(victory);
    Play(4);
    StageObject& cards = *Find(*TopWindow(), "TowerCards(Clone)");
    auto shownCards = [&] { return std::stoi(Find(*Find(cards, "Total"), "Text")->GetComponent<Text>()->GetText()); };
    int before = tower.MaterialCount();
    EXPECT_EQ(shownCards(), before);
    // Upgrades the tower through the service while the report is open. No Play follows, so the
    // displayed total has to change as soon as the cards are spent.
    ASSERT_TRUE(loadout.UpgradeTower(tower));
    EXPECT_LT(tower.MaterialCount(), before);
    EXPECT_EQ(shownCards(), tower.MaterialCount());
}

TEST_F(TheGame, ClosingTheGameDoesNotMarkRunesAsSeen) {
    using namespace Entities::Equipment;
    UnlockMenu(10);
    // Counts the unequipped runes that are still marked as new. It asks the service each time, so
    // it also works after Start().
    auto newOnes = [] {
        return std::ranges::count_if(AGame::Service<SocketedEquipmentManager>()->GetUnequippedGems(nullptr),
                                     [](const auto& gem) { return gem->IsNew(); });
    };
    auto rune = std::make_shared<GemInstance>(*Assets::Load<GemBonusDefinition>("data/equipment/gems/vigour"),
                                              *Assets::Load<EquipmentItemTypeDefinition>("data/equipment/items/coat"),
                                              *Assets::Load<Orvo::Rewards::RarityDefinition>("data/rarities/rare"));
    AGame::Service<SocketedEquipmentManager>()->AddGem(rune);
    Play(0.1);
    auto before = newOnes();
    // If there were no new rune, the comparison at the end would be zero with zero and prove
    // nothing.
    ASSERT_GT(before, 0);
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/runes")->OpenWindow();
    Play(0.5);  // too short for the player to read the window, so the rune must stay new
    ASSERT_EQ(TopWindow()->Name(), "Runes(Clone)");
    // The game is restarted while the window with the runes is still open. Tearing the window down
    // must not count as the player closing it after reading.
    Start();
    EXPECT_EQ(newOnes(), before);
}

TEST_F(TheGame, MarksNoRuneInAPublicProfileAsNew) {
    using namespace Entities::Equipment;
    UnlockMenu(10);
    auto rune = std::make_shared<GemInstance>(*Assets::Load<GemBonusDefinition>("data/equipment/gems/vigour"),
                                              *Assets::Load<EquipmentItemTypeDefinition>("data/equipment/items/coat"),
                                              *Assets::Load<Orvo::Rewards::RarityDefinition>("data/rarities/rare"));
    AGame::Service<SocketedEquipmentManager>()->AddGem(rune);
    // The profile shows equipped runes, so the rune is put in without ever having been looked at.
    ASSERT_TRUE(AGame::Service<SocketedEquipmentManager>()->TryEquipGem(*rune));
    Orvo::Debugging::WindowSamples::Open("data/windows/publicProfile");  // shows the player's own profile
    Play(2);
    int runes = 0;
    TopWindow()->ForEachInChildren<GemDisplay>(false, [&](const GemDisplay& display) {
        // Displays without a rune are empty places and are passed over.
        if (!display.Gem()) return;
        ++runes;
        EXPECT_FALSE(display.Gem()->IsNew());
    });
    // The check inside the loop never runs if the profile shows no rune. The counter makes that
    // case fail, too.
    EXPECT_EQ(runes, 1);
}

TEST_F(TheGame, ExplainsTheBonusOfARuneInTheRewardWindow) {
    using namespace Entities::Equipment;
    auto rune = std::make_shared<GemInstance>(*Assets::Load<GemBonusDefinition>("data/equipment/gems/vigour"),
                                              *Assets::Load<EquipmentItemTypeDefinition>("data/equipment/items/coat"),
                                              *Assets::Load<Orvo::Rewards::RarityDefinition>("data/rarities/rare"));
    AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>()->TryClaim(std::make_shared<GemRewardInstance>(rune),
                                                                    std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>());
    Play(2);
    Tap(*TopWindow(), "Touch");
    // The bubble lies in the top layer of the interface and not inside the reward window, so it is
    // searched there.
    auto* bubble = AGame::Service<WindowManager>()->TopUI()->GetObject().GetComponentInChildren<GemInfoBubbleController>();
    // Tests for null before asking whether the bubble is visible, and stops here because the next
    // line reads from it.
    ASSERT_TRUE(bubble && bubble->IsVisible());
    EXPECT_EQ(Find(*Find(bubble->GetObject(), "Bonus"), "Value")->GetComponent<Text>()->GetText(), "+8%");
}

TEST_F(TheGame, FinishesABuildingWhileTheGameIsClosed) {
    using namespace Entities::Buildings;
    // Finds the module anew at each call, so the state after Start() is that of the restarted
    // game. The forge must have such a module, because the result is dereferenced without a check.
    auto forge = []() -> ConstructionModule& {
        return *Assets::Load<BuildingDefinition>("data/buildings/forge")->TryGetBuildingModule<ConstructionModule>();
    };
    UnlockMenu();
    EXPECT_TRUE(Find(*Find(Bar(), "Base"), "Dot")->IsActive());
    GoTo("base");
    Play(1);
    Tap(*Find(*Scene::Find("Base")->Roots().front(), "Forge"), "Touch");
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*TopWindow(), "Build");
    Play(0.5);
    EXPECT_EQ(TopWindow(), nullptr);
    EXPECT_EQ(forge().CurrentState(), ConstructionState::UnderConstruction);

    // The time is worked out once, when the function is created. From then on the clock stands
    // still exactly one day ahead, and the restart sees the construction as long finished.
    Time::SetWallClock([tomorrow = Time::UtcNow() + std::chrono::days(1)] { return tomorrow; });
    Start();
    EXPECT_EQ(forge().CurrentState(), ConstructionState::Constructed);
    // The forge was paid for when construction began. Another charge at the restart would leave
    // fewer than 150 coins.
    EXPECT_EQ(Find(*Find(Bar(), "Coins"), "Amount")->GetComponent<Text>()->GetText(), "150");
}

TEST_F(TheGame, UsesTheChosenHeroInBattle) {
    auto& scout = *Assets::Load<Entities::Skins::HeroDefinition>("data/skins/heroes/scout");
    GoTo("collection");
    Play(2);
    // Goes through the scene at each call and returns the first page, which holds the heroes.
    auto heroes = [&]() -> StageObject& { return *Find(*Scene::Find("Collection")->Roots().front(), "Pages")->Children().front(); };
    // Gives exactly as many shards as the hero costs, and the instant claim adds them without a
    // window that would cover the collection.
    auto shards = std::make_shared<Entities::Skins::GachaCurrencyRewardInstance>(&scout, scout.GetUnlockCost());
    EXPECT_TRUE(AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>()->TryClaim(shards, std::make_shared<Orvo::Rewards::InstantClaimMetaData>()));
    // The second card belongs to the scout. Selecting it comes first, because "Unlock" and
    // "Choose" act on the selected hero.
    Tap(*Find(*Find(heroes(), "Cards"), "Content")->Children()[1], "Stage");
    Tap(heroes(), "Unlock");
    Play(1);
    ASSERT_NE(TopWindow(), nullptr) << "A window presents the new hero";
    Tap(*TopWindow(), "Done");
    Tap(heroes(), "Choose");
    EXPECT_TRUE(scout.IsEquipped());
    Start();
    Tap(Home(), "Play");
    Play(3);
    ASSERT_NE(Entities::Level::CurrentLevel::Run(), nullptr);
    // The figure in battle is built from the chosen hero, so its first child shows whether the
    // choice was saved and really used, not just marked in the collection.
    EXPECT_EQ(Entities::Level::CurrentLevel::Get<Entities::Level::PlayerController>()->GetObject().FindChild("Figure")->Children().front()->Name(),
              "Scout(Clone)");
}

TEST_F(TheGame, ProfileGrantsLevelRewardsAndChangesNameAndPortrait) {
    using namespace Orvo::Currencies;
    auto& money = *AGame::Service<ICurrencyManager>();
    auto& known = *CurrencyGlobalData::Instance();
    // 15 points are enough to reach a reward in the profile, which makes "Take" available there.
    money.AddCurrency({known.ProfileXP.Get(), 15});
    Tap(Home(), "Renown");
    Tap(*TopWindow(), "Take");
    // The player starts with 250 coins. The reward is asked from the pay scale instead of being
    // written down here, so a change of the scale doesn't break this check.
    EXPECT_EQ(money.GetCurrencyPocket(known.SoftCurrency.Get())->Value(), 250 + Orvo::Rewards::PayScale::RewardFor(1).Value());

    StageObject& profile = *TopWindow();
    Tap(profile, "Rename");
    Tap(*TopWindow(), "Random");
    Tap(*TopWindow(), "Take");
    Tap(*TopWindow(), "Close");
    // Compares addresses: after the window for the name is gone, the same profile must be on top
    // again, not a second one.
    EXPECT_EQ(TopWindow(), &profile);
    std::string name = AGame::Service<Entities::Profile::IProfileManager>()->GetName();
    // The name is random, so only two things can be checked: it is no longer the default, and the
    // open profile already shows it.
    EXPECT_NE(name, "Player");
    EXPECT_EQ(Find(profile, "Title")->GetComponent<Text>()->GetText(), name);

    Tap(profile, "Portrait");
    for (auto* picture : Find(*TopWindow(), "Faces")->GetComponentsInChildren<Entities::Profile::ProfileCosmeticDisplay>()) {
        // Touches the pictures marked as new, so the one just received is selected before it is
        // taken.
        if (Find(picture->GetObject(), "New")->IsActiveInHierarchy()) Tap(picture->GetObject(), "Icon");
    }
    Tap(*TopWindow(), "FacesTake");
    EXPECT_EQ(Assets::Load<Entities::Profile::AProfileCosmeticModuleDefinition>("data/profile/avatars")->EquippedCosmetic()->UniqueID(),
              "avatar.merry");
}

TEST_F(TheGame, ListsOwnedCurrenciesInTheBag) {
    using namespace Orvo::Currencies;
    // Joins the visible amounts in the order of the bag, each followed by a space. Items whose
    // amount is hidden add nothing, so the text shows exactly what the player can read.
    auto amounts = [this] {
        std::string all;
        for (auto* item : TopWindow()->GetComponentsInChildren<Entities::Loadout::BagItemDisplay>()) {
            StageObject* amount = Find(item->GetObject(), "Amount");
            if (amount->IsActiveInHierarchy()) all += amount->GetComponent<Text>()->GetText() + " ";
        }
        return all;
    };
    // Removes the currencies of seasons, because on most days the player has already received some.
    for (const char* seasonal : {"data/currencies/fireflies", "data/currencies/dice"})
        AGame::Service<ICurrencyManager>()->SetCurrency({Assets::Load<ABaseCurrencyDefinition>(seasonal), 0});
    Tap(Home(), "Bag");
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(amounts(), "250 30 30 ") << "Coins, gems and energy";
    // The bag stays open while these are added, so it has to append the new entries by itself.
    for (const char* more : {"data/currencies/blueprints", "data/currencies/skips"}) {
        AGame::Service<ICurrencyManager>()->AddCurrency({Assets::Load<ABaseCurrencyDefinition>(more), 7});
    }
    Play(0.2);
    EXPECT_EQ(amounts(), "250 30 30 7 7 ") << "The last one begins a second row";
}

}  // namespace
