/*
 * Plays the game by script and checks what video ads, tickets, gems and a subscription buy, and
 * which skill cards the choices and the trader offer. The tests steer the fixture with taps and
 * stretches of running time, then read the outcome from windows, currency pockets and the
 * remaining uses of an ad placement. A watched ad takes one use of its placement, while a reward
 * kept by IAds can be claimed without any uses left, even after the game is killed. Windows need
 * time to open, so a Play() has to come between the action that opens one and the first look at
 * it.
 */
#include "app/tests/TheGame.h"
#include "engine/ui/ScreenRect.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/PlaylistController.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "game/level/draft/skills/SkillConfig.h"
#include "game/level/draft/skills/SkillGeneration.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/MagicButton.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/vip/VipManager.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/networks/SimulatedAdNetwork.h"
#include "services/ads/placements/MonetizationManager.h"
#include "services/ads/skips/SkipitsManager.h"
#include "services/news/NewsComponents.h"

namespace {

using namespace App;

// Follows one player through three ways to get a reward: a ticket, an ad that was already watched,
// and a subscription. Each part sets the ticket count anew, so that the result can come from only
// one of them.
TEST_F(TheGame, ShowsAnAdAfterANightAndAcceptsVideoTickets) {
    using namespace Entities::Level;
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* passes = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/skips");
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    UnlockMenu();
    world->SetHighestStageIndexCompleted(9);
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto* adverts = AGame::Service<Entities::Monetization::MonetizationManager>();
    // The order matters: the last round leaves the retention value at 1, so ads are allowed for
    // the rest of the test. With true first, the night would end without the ad that is expected
    // below.
    for (bool isLater : {false, true}) {
        Assets::Load<Orvo::Saving::PersistentIntVariable>("data/analytics/retention")->SetValue(isLater);
        EXPECT_EQ(adverts->CanShowInterstitial(), isLater) << "Ads are only shown from the second day";
        EXPECT_EQ(adverts->CanShowAdPlacement("banner"), isLater);
    }
    // Exactly one ticket, so that an empty pocket after "Pay" proves that it was spent. The
    // placement still loses a use, which takes it from 5 to 4.
    currencies->SetCurrency({passes, 1});
    auto* levels = AGame::Service<LevelManager>();
    levels->StartLevel(std::make_shared<StageLevelContext>(world->GetStageDefinition(8, StageDiffMode::Normal)));
    Play(3);
    Tap(Level(), "Go");
    Play(2);
    CurrentLevel::Run()->ForceWin();
    Play(5);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(Find(*Find(*TopWindow(), "Double"), "Left")->GetComponent<Text>()->GetText(), "5/5");
    EXPECT_TRUE(Find(*Find(*Find(*TopWindow(), "Double"), "Pass"), "Icon")->IsActive()) << "The button shows the video ticket that the player has";
    Tap(*TopWindow(), "Double");
    Tap(AGame::Service<WindowManager>()->TopUI()->GetObject(), "Pay");
    EXPECT_EQ(currencies->GetCurrencyPocket(passes)->Value(), 0);
    auto* place = Entities::Monetization::MonetizationManager::Find("doubleReward");
    EXPECT_EQ(place->GetRemainingUses(), 4);

    // A player who watched a video ad before the game was killed still gets the reward, even if the daily limit of this ad is reached. The reward
    // costs no video ticket.
    while (place->IsAvailable()) place->RegisterUse();
    auto* ads = AGame::Service<Orvo::Adverts::IAds>();
    // With all uses gone and nothing kept, the placement grants nothing. This makes KeepReward()
    // the only cause of the change two lines further down.
    EXPECT_FALSE(ads->GrantsRewardAt("doubleReward"));
    ads->KeepReward("doubleReward");
    EXPECT_TRUE(ads->GrantsRewardAt("doubleReward"));
    // A ticket is available again, so TryToSkip() could spend it. The answer Video shows that the
    // kept reward goes first, and WatchVideo() then succeeds although the placement has no uses
    // left.
    currencies->SetCurrency({passes, 1});
    EXPECT_EQ(Orvo::Skipits::SkipitsManager::TryToSkip("doubleReward", nullptr).Result(), Orvo::Skipits::SkipResult::Video);
    EXPECT_TRUE(Orvo::Adverts::WatchVideo("doubleReward").Result());
    Play(1);
    // Leaving the result window starts the ad between nights. Its window has to be on top first
    // and the window with the rank after it, so the two must not open in the opposite order.
    Tap(*TopWindow(), "Leave", 2);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_TRUE(TopWindow()->Name().starts_with("Video")) << TopWindow()->Name();
    Play(6);
    EXPECT_TRUE(Find(*TopWindow(), "Rank")) << "The window of the new rank opens after the ad";
    EXPECT_FALSE(adverts->CanShowInterstitial()) << "The next night ends without an ad";
    Tap(*TopWindow(), "Take", 3);
    EXPECT_EQ(Scene::Find("Level"), nullptr);
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Home");

    // Without tickets, the skip can only come from the subscription, which runs until one day from
    // now.
    currencies->SetCurrency({passes, 0});
    AGame::Service<Entities::Vip::VipManager>()->Subscribe(Entities::Vip::VipType::Premium, Orvo::DateTime::UtcNow() + std::chrono::days(1));
    EXPECT_EQ(Orvo::Skipits::SkipitsManager::TryToSkip("revive", nullptr).Result(), Orvo::Skipits::SkipResult::Skip)
        << "Premium members need no video tickets";
    using namespace Orvo::UniversalOffers;
    auto* gift = Assets::Load<ABaseOfferDefinitionProvider>("data/shop/gifts/gemsForVideo")->GetCurrentBaseOffer();
    EXPECT_EQ(PurchaseOffer(*gift, "shop").Result().State, PurchaseState::Success)
        << "Premium members can skip the ad even if tickets aren't accepted";
}

// Uses three placements in one night: the trader, the locked elite chest and the revive. Each ad
// must take exactly one use from its own placement, for example 2 to 1 for the trader and 5 to 4
// for the chest.
TEST_F(TheGame, GrantsRewardsForVideoAdsDuringANight) {
    using namespace Entities::Level;
    auto* config = Assets::Load<MagicButtonConfig>("data/level/magicButton");
    auto remaining = [](const char* place) { return Entities::Monetization::MonetizationManager::Find(place)->GetRemainingUses(); };
    // A chance of 1 and a range that holds only wave 0 leave nothing to luck, so the button can be
    // tapped early in the night.
    config->ChanceToDisplay = 1;
    config->MinWaveToSpawnIn = config->MaxWaveToSpawnIn = 0;
    config->TakenCount->SetValue(1);  // the trader's first deal is free, so this one costs a video ad
    UnlockMenu();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Tap(Home(), "Play");
    Play(3);
    Tap(Level(), "Go");
    Play(1);
    Tap(CurrentLevel::Get<MagicButtonController>()->GetObject(), "Button");
    Play(1);
    EXPECT_EQ(Find(*Find(*TopWindow(), "Watch"), "Left")->GetComponent<Text>()->GetText(), "2/2");
    // The button is looked up before the ad starts, because the ad may put another window on top
    // and TopWindow() would then search the wrong one.
    auto* buy = Find(*TopWindow(), "Buy")->GetComponent<Button>();
    Tap(*TopWindow(), "Watch");
    EXPECT_FALSE(buy->IsInteractable()) << "The cards must not be for sale while the video ad is shown";
    // Collects the playback position of every source of the playlist. A playing source moves on
    // within half a second, so two equal lists mean that none was playing. Comparing the floats
    // exactly is fine here, since a halted position doesn't change at all.
    auto timesOfMusic = [] {
        std::vector<float> times;
        auto& music = AGame::Service<Orvo::Audio::ISoundManager>()->GetPlaylistController()->GetObject();
        for (auto* source : music.GetComponents<Orvo::Audio::EnhancedAudioSource>()) times.push_back(source->Source().Time());
        return times;
    };
    // Taken after the tap on "Watch", when the ad is already running. An earlier reading would
    // include music that was still playing.
    std::vector<float> before = timesOfMusic();
    Play(0.5);
    EXPECT_EQ(timesOfMusic(), before) << "The music of the battle is silent during the video ad";
    Play(5);
    EXPECT_EQ(remaining("trader"), 1);
    ASSERT_NE(TopWindow(), nullptr) << "The choice of cards opens after the video ad";
    Tap(*TopWindow(), "Card(Clone)");
    Play(2);
    EXPECT_EQ(TopWindow(), nullptr);

    AGame::Service<SkillManager>()->OpenSkillChoiceWindow({.SkillChoiceType = SkillChoiceType::EliteClaimAll, .RequireVideoAd = true}, "1", false);
    // Waits up to 15 seconds in steps of 0.5 and stops as soon as a window is there. The extra
    // second afterwards lets it finish opening before its buttons are used.
    for (int i = 0; i < 30 && !TopWindow(); ++i) Play(0.5);
    Play(1);
    EXPECT_EQ(Find(*Find(*TopWindow(), "Lock"), "Left")->GetComponent<Text>()->GetText(), "5/5");
    Tap(*Find(*TopWindow(), "Lock"), "Watch");
    Play(5);
    EXPECT_EQ(remaining("eliteUnlock"), 4);
    Tap(*TopWindow(), "Card(Clone)");
    Play(2);
    // Far more damage than the hero can survive, so the next window is the one that offers the
    // revive.
    CurrentLevel::Run()->Player()->TakeDamage(1e6f);
    Play(2);
    Tap(*TopWindow(), "Video");
    Play(6);
    EXPECT_EQ(remaining("revive"), 4);
}

// Kills the game in the short gap between the payment for the ad and the revive. The reward must
// survive on its own, because the placement has no further use to pay for a second ad.
TEST_F(TheGame, KeepsThePaidReviveIfTheGameIsKilledBeforeTheHeroIsRevived) {
    using namespace Entities::Level;
    using namespace Orvo::Adverts;
    // Looks the service up at each call, since the game is killed and started again halfway
    // through. A stored pointer would still refer to the service of the first game.
    auto ads = [] { return AGame::Service<IAds>(); };
    startsAtHome = false;
    UnlockMenu();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    BeginNight();
    AnswerDrafts();
    // The loop below leaves exactly one use. The ad takes it, so after the restart only the kept
    // reward can bring the hero back.
    auto* place = Entities::Monetization::MonetizationManager::Find("revive");
    while (place->GetRemainingUses() > 1) place->RegisterUse();
    CurrentLevel::Run()->Player()->TakeDamage(1e6f);
    Play(2);
    // Only the simulated network can be told to pay late. Other ad sources lack this component and
    // are passed over.
    for (AAdverts* adverts : ads()->GetAdverts()) {
        if (auto* network = adverts->GetObject().GetComponent<SimulatedAdNetwork>()) network->SetTrouble(AdTrouble::PaysLate);
    }
    bool isPaid = false;
    ads()->Signals(AdType::RewardedVideo).Completed.AddListener([&](const std::string&, const AdInfoRef&) { isPaid = true; });
    Tap(*TopWindow(), "Video");
    // Advances by single frames to stop right after the payment. A step of half a second could run
    // past the gap and revive the hero before the game is killed. The limit of 900 frames ends the
    // wait if no payment comes.
    for (int i = 0; i < 900 && !isPaid; ++i) Play(frame);
    Play(frame);
    ASSERT_TRUE(isPaid);
    ASSERT_FALSE(CurrentLevel::Run()->Player()->IsAlive()) << "The window is still closing";
    KillGame();
    Start();
    ASSERT_NE(ads(), nullptr);
    // The two checks belong together: the reward is still there, but the placement is used up. The
    // revive further down therefore can't come from a new ad, and it must consume the reward, or
    // it could be claimed twice.
    EXPECT_TRUE(ads()->HasReward("revive"));
    EXPECT_FALSE(Entities::Monetization::MonetizationManager::Find("revive")->IsAvailable()) << "This was the last ad of the day";
    Tap(*TopWindow(), "Answer(Clone)", 5);
    ASSERT_NE(CurrentLevel::Run(), nullptr);
    ASSERT_FALSE(CurrentLevel::Run()->Player()->IsAlive());
    Tap(*TopWindow(), "Video", 1);
    EXPECT_TRUE(CurrentLevel::Run()->Player()->IsAlive()) << "The revive needs no other ad";
    EXPECT_FALSE(ads()->HasReward("revive"));
}

TEST_F(TheGame, MarksTheRewardThatAnAlreadyWatchedAdDoubles) {
    BeginNight();
    // All uses are spent first, so the mark can only stem from the kept reward. That reward has to
    // be in place before the win, because the window is built when the night ends.
    auto* place = Entities::Monetization::MonetizationManager::Find("doubleReward");
    while (place->IsAvailable()) place->RegisterUse();
    AGame::Service<Orvo::Adverts::IAds>()->KeepReward("doubleReward");
    Entities::Level::CurrentLevel::Run()->ForceWin();
    Play(5);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_TRUE(Find(*TopWindow(), "CanDouble(Clone)"));
}

TEST_F(TheGame, IgnoresTapsOnCardsRightAfterTheirChestOpens) {
    using namespace Entities::Level;
    UnlockMenu();
    SeeWhatOpened();
    BeginNight();
    AnswerDrafts();
    // Enough gems and no question before spending let a single tap on "Pay" open the chest. A
    // question in between would catch the second tap and hide what is tested.
    Pocket("gems").Add(1000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Assets::Load<Orvo::DataStructures::AVariable<bool>>("data/variables/askBeforeSpending")->SetValue(false);
    auto* skills = AGame::Service<SkillManager>();
    skills->OpenSkillChoiceWindow({.SkillChoiceType = SkillChoiceType::EliteClaimAll, .RequireVideoAd = true}, "1", false);
    for (int i = 0; i < 30 && !TopWindow(); ++i) Play(0.5);
    Play(1);
    auto cards = [&] { return skills->CurrentSkills().size(); };
    std::size_t before = cards();
    // The position is stored because the button disappears with the first tap. The later taps hit
    // the same spot on the screen, where a card now lies, just as a quick double tap would.
    Vector2 position = ScreenRect(RectTransform::Of(*Find(*Find(*TopWindow(), "Lock"), "Pay"))).Center();
    auto tap = [&] {
        Input::Tap(position);
        Play(0.1);
    };
    tap();
    EXPECT_FALSE(Find(*TopWindow(), "Lock")->IsActive());
    tap();
    EXPECT_EQ(cards(), before) << "The second tap comes too early to choose a card";
    // The second tap comes 0.1 seconds after the chest was opened and is ignored. With this pause
    // the third comes after about 0.7 seconds and has to count.
    Play(0.5);
    tap();
    EXPECT_GT(cards(), before);
}

// Checks that neither a stray tap nor a refused question costs gems, and that only the confirmed
// purchase does.
TEST_F(TheGame, AsksBeforeAllCardsAreTakenForGems) {
    using namespace Entities::Level;
    UnlockMenu();
    SeeWhatOpened();
    BeginNight();
    // Waits for a draft that has the "Again" button, because its position must be measured before
    // AnswerDrafts() closes that window.
    for (int i = 0; i < 20 && !(TopWindow() && Find(*TopWindow(), "Again")); ++i) Play(0.5);
    Vector2 otherCards = ScreenRect(RectTransform::Of(*Find(*TopWindow(), "Again"))).Center();
    AnswerDrafts();
    auto& gems = Pocket("gems");
    gems.Set(100, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    auto* skills = AGame::Service<SkillManager>();
    skills->OpenSkillChoiceWindow({.SkillChoiceType = SkillChoiceType::EliteClaimAll}, "1", false);
    for (int i = 0; i < 30 && !TopWindow(); ++i) Play(0.5);
    Play(1);
    std::size_t before = skills->CurrentSkills().size();
    // Taps where "Again" was in the earlier draft. In this window, the same spot must neither
    // spend gems nor take a card.
    Input::Tap(otherCards);
    Play(1);
    EXPECT_EQ(gems.Value(), 100);
    EXPECT_EQ(skills->CurrentSkills().size(), before);

    // The question is answered with "Left" first, which leaves all 100 gems, and then with
    // "Right", which takes 40 for three cards.
    Tap(*TopWindow(), "TakeAll", 1);
    Tap(*TopWindow(), "Left", 1);
    EXPECT_EQ(gems.Value(), 100);
    Tap(*TopWindow(), "TakeAll", 1);
    Tap(*TopWindow(), "Right", 1);
    EXPECT_EQ(gems.Value(), 60);
    EXPECT_EQ(skills->CurrentSkills().size(), before + 3);
}

TEST_F(TheGame, OffersOnlyNewCardsAfterAReroll) {
    using namespace Entities::Level;
    UnlockMenu();
    BeginNight();
    auto* skills = AGame::Service<SkillManager>();
    const SkillGenerationParams& others = skills->Config()->GetRerollSkillGenerationParams(SkillChoiceType::DefaultOnLevelUp);
    // Two cards count as the same if definition and tower match. The rarity is ignored, so the
    // same improvement in another rarity is a repeat too.
    int repeats = 0;
    for (int i = 0; i < 300; ++i) {
        // Each round draws a normal bundle and then a reroll straight after it. No other draw may
        // come between them, since the reroll is compared with the bundle just before it.
        SkillInstances before = skills->GenerateChoiceBundle(3, skills->GetSkillGenerationParams(SkillChoiceType::DefaultOnLevelUp));
        for (const auto& card : skills->GenerateChoiceBundle(3, others)) {
            repeats += std::ranges::any_of(before,
                                           [&](const auto& old) { return old->Definition() == card->Definition() && old->Tower() == card->Tower(); });
        }
    }
    EXPECT_EQ(repeats, 0);
}

TEST_F(TheGame, GrantsTheTradersFreeDealOnceEvenIfTheGameIsKilled) {
    using namespace Entities::Level;
    // Loads the config at each call, so that the checks after the restart read the state of the
    // new game and not an object of the killed one.
    auto config = [] { return Assets::Load<MagicButtonConfig>("data/level/magicButton"); };
    config()->ChanceToDisplay = 1;
    config()->MinWaveToSpawnIn = config()->MaxWaveToSpawnIn = 0;
    UnlockMenu();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    BeginNight();
    Tap(CurrentLevel::Get<MagicButtonController>()->GetObject(), "Button");
    Play(1);
    ASSERT_TRUE(config()->IsFree());
    Tap(*TopWindow(), "Buy");
    Play(2);
    CurrentLevel::Run()->ForceWin();
    Play(5);
    KillGame();
    Start();
    // The free deal was taken before the kill and must stay taken. The finished night also counts
    // once: neither the kill nor the restart may lose it or add another.
    EXPECT_FALSE(config()->IsFree());
    EXPECT_EQ(Assets::Load<Orvo::Saving::PersistentIntVariable>("data/variables/gamesPlayed")->GetValue(), 1);
}

TEST_F(TheGame, DoesNotOpenTheTraderAfterTheHeroHasDied) {
    using namespace Entities::Level;
    auto* config = Assets::Load<MagicButtonConfig>("data/level/magicButton");
    config->ChanceToDisplay = 1;
    config->MinWaveToSpawnIn = config->MaxWaveToSpawnIn = 0;
    UnlockMenu();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    BeginNight();
    AnswerDrafts();
    // No time passes between the death and the tap, so the button is hit before the revive window
    // is due. The short wait of 0.05 seconds keeps it that way, and a window on top could only
    // come from the tap.
    CurrentLevel::Run()->Player()->TakeDamage(1e6f);
    Tap(CurrentLevel::Get<MagicButtonController>()->GetObject(), "Button", 0.05);
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, OffersTheCardThatTheTraderHasShown) {
    using namespace Entities::Level;
    auto* config = Assets::Load<MagicButtonConfig>("data/level/magicButton");
    config->ChanceToDisplay = 1;
    config->MinWaveToSpawnIn = config->MaxWaveToSpawnIn = 0;
    UnlockMenu(12);
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    BeginNight();
    AnswerDrafts();
    auto* skills = AGame::Service<SkillManager>();
    // Opens the trader's window and returns the card on display. The window stays open, so the
    // caller has to close it before looking again.
    auto look = [&] {
        Tap(CurrentLevel::Get<MagicButtonController>()->GetObject(), "Button", 1);
        return Find(*TopWindow(), "Ware")->GetComponentInChildren<SkillDisplay>()->Skill();
    };
    auto shown = look();
    Tap(*TopWindow(), "Close", 1);
    EXPECT_EQ(look(), shown) << "The trader shows the same card if the window is opened again";
    Tap(*TopWindow(), "Close", 1);
    // These are the parameters of the trader's own choice type, so CanOffer() judges the card by
    // the rules of that choice. The loop then adds the card for the same tower until it can't be
    // offered any more.
    const SkillGenerationParams& params = skills->GetSkillGenerationParams(config->SkillChoiceType);
    while (skills->CanOffer(shown, params)) skills->AddSkill(shown->Definition()->TryGenerateSkillInstance(shown->Tower()), false);
    auto other = look();
    EXPECT_FALSE(other->IsCompatible(*shown)) << "The trader replaces a card that the player can't take any more";
    Tap(*TopWindow(), "Buy", 2);
    // Compares definitions, so another instance of the same card is accepted. Displays without a
    // skill are skipped before their definition is read.
    auto cards = TopWindow()->GetComponentsInChildren<SkillDisplay>();
    EXPECT_TRUE(std::ranges::any_of(cards, [&](auto* card) { return card->Skill() && card->Skill()->Definition() == other->Definition(); }));
}

// The battle is only paused, so a small window offers the missing gems instead of the whole shop.
TEST_F(TheGame, OffersAPackOfGemsIfTheTraderIsTooExpensive) {
    using namespace Entities::Level;
    UnlockMenu();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    BeginNight();
    AnswerDrafts();
    auto* config = Assets::Load<MagicButtonConfig>("data/level/magicButton");
    // Marks all free deals as taken, so that the purchase costs gems. The 5 gems set next are too
    // few for it.
    config->TakenCount->SetValue(config->FreeCount);
    Pocket("gems").Set(5, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/magicButton")->OpenWindow(MagicButtonWindowContext{config, nullptr});
    Play(1);
    Tap(*TopWindow(), "Buy", 1);
    EXPECT_EQ(TopWindow()->Name(), "SingleOffer(Clone)");
}

TEST_F(TheGame, OffersTheTradersCardEvenIfItIsUnique) {
    using namespace Entities::Level;
    UnlockMenu(4);
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    BeginNight();
    AnswerDrafts();
    auto* skills = AGame::Service<SkillManager>();
    // A card of this kind can be owned only once. It is the hard case for the trader, because
    // offering it in the shop window must not count as having it already.
    auto isUniqueUpgrade = [](const ASkillInstance& card) {
        return card.Definition()->Type() == SkillDefinitionType::UpgradeTower && card.Definition()->MaxIdenticalInstances() == 1;
    };
    // Restricts the draws to tower upgrades, so that the search below finds a unique one sooner.
    // It is still random, hence the limit of 500 attempts and the check that one was found.
    auto upgradesOnly = std::make_shared<SkillTypeFilterModifier>();
    upgradesOnly->SkillTypes = {SkillDefinitionType::UpgradeTower};
    skills->AddSkillGenerationModifier(upgradesOnly);
    std::shared_ptr<ASkillInstance> shown;
    for (int i = 0; i < 500 && !(shown && isUniqueUpgrade(*shown)); ++i) shown = skills->FindCardForSale(SkillChoiceType::EliteClaimAll);
    ASSERT_TRUE(shown && isUniqueUpgrade(*shown));
    auto config = Assets::Load<MagicButtonConfig>("data/level/magicButton");
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/magicButton")->OpenWindow(MagicButtonWindowContext{config, shown});
    Play(1);
    Tap(*TopWindow(), "Buy", 2);
    auto cards = TopWindow()->GetComponentsInChildren<SkillDisplay>();
    // Compares the instances themselves: the choice must contain the very card that was passed to
    // the window, not a new one with the same definition.
    EXPECT_TRUE(std::ranges::any_of(cards, [&](auto* card) { return card->Skill() == shown; }));
}

// The info bubble of a locked chest promises these chances (Skills/LockedChances).
TEST_F(TheGame, DrawsImprovementsByTheirRarity) {
    using namespace Entities::Level;
    UnlockMenu(30);
    BeginNight();
    AnswerDrafts();
    auto* skills = AGame::Service<SkillManager>();
    // Counts as doubles, so the ratios below keep their fractions. A rarity that was never drawn
    // counts as 0, and the division then yields no finite number, which fails the check.
    std::map<std::string, double> drawn;
    for (int i = 0; i < 5000; ++i) {
        for (const auto& card : skills->GenerateChoiceBundle(3, skills->GetSkillGenerationParams(SkillChoiceType::EliteClaimAll), nullptr)) {
            std::string id = card->Definition()->UniqueID();
            if (id == "heavyShots" || id == "keenEyes" || id == "quickHands") ++drawn[card->Rarity()->UniqueID()];  // have three rarities each
        }
    }
    // The ratios correspond to weights of 6 to 3 to 1: 600 common cards go with about 300 rare and
    // 100 epic ones. The tolerance is 30 percent, so 1.4 to 2.6 and 4.2 to 7.8 pass, which leaves
    // room for chance.
    EXPECT_NEAR(drawn["common"] / drawn["rare"], 2, 0.6);
    EXPECT_NEAR(drawn["common"] / drawn["epic"], 6, 1.8);
}

TEST_F(TheGame, SellsTheSpeedUpForGemsInsteadOfAVideoAd) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* gems = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/gems");
    // The price is 3 gems, so 2 of these 5 must be left at the end.
    currencies->SetCurrency({gems, 5});
    UnlockMenu();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Tap(Home(), "Play");
    Play(3);
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/faster")->OpenWindow();
    Play(1);
    // Every event appends its location. A second event for the same purchase would double the text
    // and fail the comparison, so this also checks that the purchase is reported only once.
    std::string spared;
    AGame::GlobalEventAggregator().Register<Orvo::Adverts::EventVideoWatched>([&](const auto& event) { spared += event.LocationID; });
    Tap(*TopWindow(), "Watch");
    Tap(AGame::Service<WindowManager>()->TopUI()->GetObject(), "Pay");
    Play(1);
    EXPECT_EQ(currencies->GetCurrencyPocket(gems)->Value(), 2);
    EXPECT_TRUE(Find(*TopWindow(), "Left")->IsActive());
    EXPECT_EQ(spared, "bonus_speedup") << "Paying with gems counts as a watched video ad";
}

TEST_F(TheGame, ShowsABannerThatHidesNoButtonAndOpensTheShop) {
    Time::WallTime now = std::chrono::sys_days(std::chrono::January / 10 / 2100);
    // The clock reads the local variable at each call, so adding two days to it moves the game's
    // time without waiting. The game is started again after the jump, as a player who returns past
    // the first day.
    Time::SetWallClock([&] { return now; });
    Start();
    UnlockMenu(12);
    now += std::chrono::days(2);
    Start();
    for (int i = 0; i < 20 && !AGame::Service<Orvo::Adverts::IAds>()->IsBannerSetToVisible(); ++i) {
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(0.5);
    }
    ASSERT_TRUE(AGame::Service<Orvo::Adverts::IAds>()->IsBannerSetToVisible());
    Play(0.5);
    // Measured only once the banner is visible, so that the layout includes it. The lower edge of
    // each button must lie above the upper edge of the bar.
    float menu = RectTransform::Of(*Find(Bar(), "Bar")).WorldCorners()[2].y;
    for (const char* button : {"Play", "Weapon", "Quests"}) EXPECT_GT(RectTransform::Of(*Find(Home(), button)).WorldCorners()[0].y, menu) << button;
    // Waits until no window has appeared for a while, because a late one would cover the banner.
    // Without windows, three checks are made one second apart. After a window is closed, the
    // counter goes to 0 and the loop step raises it to 1, so two more quiet checks are needed.
    for (int quiet = 0; quiet < 3; ++quiet, Play(1)) {
        if (!TopWindow()) continue;
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        quiet = 0;
    }
    // The ad interface itself gives no access to a scene object, so it is cast to the component
    // behind it to reach the strip.
    Tap(dynamic_cast<Component*>(AGame::Service<Orvo::Adverts::IAds>())->GetObject(), "Strip", 1);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(AGame::Service<WindowManager>()->GetTopWindow()->ID(), "shop");
    AGame::Service<Orvo::Adverts::IAds>()->SetHasRemoveAds(true);
    EXPECT_FALSE(AGame::Service<Orvo::Adverts::IAds>()->IsBannerSetToVisible());
    application.reset();  // ends the game first, because it uses the clock of this test
}

TEST_F(TheGame, DeliversAnOfferWallRewardOnce) {
    expected.emplace_back("[OfferWall] Claimed");
    // Clicks the button component directly instead of tapping the screen. If the object is
    // missing, the assertion fails the test but leaves only this lambda, so the steps after it
    // still run.
    auto press = [this](const StageObject& root, const char* name) {
        StageObject* object = Find(root, name);
        ASSERT_NE(object, nullptr) << name;
        object->GetComponent<Button>()->Click();
        Play(1);
    };
    UnlockMenu();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Tap(Home(), "Shop");
    Play(1);
    press(*Find(Shop(), "OfferWall"), "Open");
    press(*Find(*TopWindow(), "One"), "Do");
    press(*TopWindow(), "Close");
    press(*Find(Shop(), "OfferWall"), "Check");
    ASSERT_NE(TopWindow(), nullptr) << "The reward is delivered by letter";
    // The letter is closed before the second "Check". Otherwise it would still be on top, and the
    // last check couldn't tell it from a second delivery.
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    press(*Find(Shop(), "OfferWall"), "Check");
    EXPECT_EQ(TopWindow(), nullptr) << "The reward is delivered only once";
}

}  // namespace
