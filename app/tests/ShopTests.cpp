/*
 * Plays the shop, the offers and the purchases from the player's side: a test sets the progress
 * and the balances, taps objects by name, lets time pass with Play and then compares balances,
 * visible objects or the top window. Where the path through the interface doesn't matter, tests
 * call the currency, window or purchasing services directly. Windows that open by themselves would
 * catch the taps, so many tests close them first. Play advances frames of the length in frame,
 * while days pass through the wall clock and a new Start. Tests that replace the platform, the
 * store, the clock or the content must undo that or end the game before their own objects are
 * gone.
 */
#include "app/tests/ContentCopy.h"
#include "app/tests/TheGame.h"
#include "engine/content/Files.h"
#include "engine/input/EventSystem.h"
#include "engine/objects/Instantiate.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScreenRect.h"
#include "engine/ui/ScrollRect.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/versions/Version.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/saving/variables/DevicePrefsVariables.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/widgets/layouts/FoldoutLayout.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/PassingOffers.h"
#include "liveops/offers/SkinOffer.h"
#include "liveops/shop/ShopManager.h"
#include "liveops/shop/StageOffers.h"
#include "liveops/specialoffers/SpecialOffer.h"
#include "liveops/vip/VipManager.h"
#include "services/ads/IAds.h"
#include "services/analytics/AAnalyticsImplementation.h"
#include "services/purchasing/IAPManager.h"
#include "services/purchasing/LocalStore.h"
#include "services/purchasing/stores/StoreDevice.h"

namespace {

using namespace App;

// A special offer shows its remaining time, so it mustn't disappear earlier because the player spends or wins money.
TEST_F(TheGame, KeepsSpecialOffersWhateverThePlayerOwns) {
    using Entities::Economy::SpecialOfferDefinition;
    for (int nights : {10, 150}) {
        UnlockMenu(nights);
        // Reads the directory instead of a list of names, so a newly added offer is tested without
        // a change here.
        for (const auto& file : std::filesystem::directory_iterator("content/data/specialOffers")) {
            auto* offer = As<SpecialOfferDefinition>(&Assets::Get("data/specialOffers/" + file.path().stem().string()));
            if (!offer) continue;
            // Collects the distinct answers for a poor and a rich player. If an offer met its
            // requirement with 0 but not with 100,000, the set would hold two pairs and the test
            // would fail.
            std::set<std::pair<bool, bool>> states;
            for (int amount : {0, 100'000}) {
                for (const char* currency : {"coins", "gems", "blueprints", "energy"})
                    AGame::Service<Orvo::Currencies::ICurrencyManager>()->SetCurrency(
                        {Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(std::string("data/currencies/") + currency), double(amount)});
                states.insert({offer->IsRequirementMet(), offer->ShouldDisplayFallback()});
            }
            EXPECT_EQ(states.size(), 1) << file.path();
        }
    }
}

// Before the merchant exchanges blueprints, none of his offers contains enough of them.
TEST_F(TheGame, OpensTheShopOnlyWhereTheMissingCurrencyIsSold) {
    // Asks for 30 units of a currency as if the player lacked them, and returns the name of the
    // window that opens, or an empty string if there is none.
    auto lack = [this](const char* currency) {
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Orvo::Currencies::CurrencyAmount price(Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(std::string("data/currencies/") + currency),
                                               30);
        EXPECT_TRUE(Orvo::Currencies::IShopping::TryOpenShopForMissing({&price, 1}));
        Play(1);
        return TopWindow() ? TopWindow()->Name() : "";
    };
    UnlockMenu(50);
    SeeWhatOpened();
    EXPECT_EQ(lack("keys"), "Shop(Clone)");
    // Something the shop doesn't sell leads to a list of places where it can be found.
    EXPECT_EQ(lack("sketches/hat"), "Sources(Clone)");
    EXPECT_EQ(lack("blueprints"), "Sources(Clone)");
    // The entry must lead somewhere: here the first source opens the list of stages.
    Tap(*Find(*TopWindow(), "Places"), "Source(Clone)", 1);
    EXPECT_EQ(TopWindow()->Name(), "Stages(Clone)");
    UnlockMenu(200);
    // The same 30 blueprints that led to the sources after 50 nights lead to the shop after 200.
    EXPECT_EQ(lack("blueprints"), "Shop(Clone)");
}

TEST_F(TheGame, SellsAPassingOfferForTheSamePriceOnAllPages) {
    using namespace Orvo::UniversalOffers;
    UnlockMenu(10);
    SeeWhatOpened();
    auto* passing = Assets::Load<PassingOfferDefinitionProvider>("data/shop/passing");
    passing->OnSaveReplaced();  // starts the first offer, which otherwise takes a minute
    GoTo("shop");
    EXPECT_TRUE(Find(*Find(Shop(), "Passing"), "Inside")->IsActiveInHierarchy()) << "The player must be able to see what the chest contains";
    Tap(Shop(), "Stores", 1);
    int usual = 0;
    // Looks for the discounted offer among the ordinary cards of this page. Its card must hold the
    // very offer object that the passing provider currently has, which makes the price the same in
    // both places.
    Shop().ForEachInChildren<OfferController>(false, [&](OfferController& card) {
        if (!passing->IsDiscounted(card.OfferDefinition())) return;
        ++usual;
        EXPECT_EQ(card.GetComponent<OfferDisplay>()->Offer(), passing->GetCurrentBaseOffer());
    });
    // Without this count, the test would also pass if no card was discounted and the comparison
    // above never ran.
    EXPECT_EQ(usual, 1);
}

TEST_F(TheGame, SellsAWallOnce) {
    using namespace Orvo::UniversalOffers;
    using namespace Orvo::Currencies;
    // Functions instead of pointers, because Start below begins the game anew and each use should
    // load the asset of the running game.
    auto offer = [] { return Assets::Load<Entities::Skins::SkinOfferProvider>("data/skins/offers/rampart"); };
    auto gems = [] { return Assets::Load<ABaseCurrencyDefinition>("data/currencies/gems"); };
    // One gem less than the price of 200.
    AGame::Service<ICurrencyManager>()->SetCurrency({gems(), 199});
    EXPECT_EQ(TryPurchaseOffer(*offer()), OfferPurchaseFailureReason::InsufficientFunds);
    AGame::Service<ICurrencyManager>()->SetCurrency({gems(), 500});
    EXPECT_EQ(TryPurchaseOffer(*offer()), OfferPurchaseFailureReason::None);
    // A new start shows that the ownership was saved and not merely kept in memory.
    Start();
    EXPECT_TRUE(offer()->SkinDefinition()->IsUnlocked());
    // The 300 remaining gems would pay for a second wall, so the refusal comes from the ownership
    // and not from the balance.
    EXPECT_EQ(TryPurchaseOffer(*offer()), OfferPurchaseFailureReason::Unknown);
    EXPECT_EQ(AGame::Service<ICurrencyManager>()->GetCurrencyPocket(gems())->Value(), 300);
}

TEST_F(TheGame, HidesAPageOfTheShopWithoutOffers) {
    // Searches again on each call, so it reports the current state of the tab.
    auto tab = [&](const char* name) { return Find(*Find(Shop(), "Tabs"), name)->IsActiveInHierarchy(); };
    UnlockMenu(5);
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Tap(Home(), "Shop", 1);
    EXPECT_TRUE(tab("Today") && tab("Stores"));
    EXPECT_FALSE(tab("Journey"));
    auto badge = Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badges/stall");
    EXPECT_FALSE(badge->OwnNotificationEnabled()) << "The badge of the shop must not point to a gift on a hidden page";
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(14);
    // There is no Play after the progress, so the open shop must show the page at once.
    EXPECT_TRUE(tab("Journey"));
    EXPECT_TRUE(badge->OwnNotificationEnabled());
}

TEST_F(TheGame, ShowsLargerPacksWithOtherImages) {
    UnlockMenu(5);
    Tap(Home(), "Shop");
    Tap(*Find(Shop(), "Tabs"), "Stores");
    Play(0.5);
    // A set of sprite pointers: two packs with the same image would leave it with fewer than three
    // entries.
    std::set<const Sprite*> images;
    for (const char* pack : {"Purse", "Bag", "Barrel"}) {
        images.insert(Find(*Find(Shop(), pack), "Reward")->GetComponentInChildren<Orvo::Currencies::CurrencyDisplay>()->Icon()->GetSprite());
    }
    EXPECT_EQ(images.size(), 3);
}

TEST_F(TheGame, SellsEachOfferOfTheShopWithinItsLimits) {
    auto& gems = Pocket("gems");
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    // One lost run and this progress give the shop the offers that are needed below.
    world->SetLostRunsCount(1);
    world->SetHighestStageIndexCompleted(11);
    // The start of a running balance that the checks below follow: the gift adds 5 and the special
    // offer costs 25, so 120 becomes 125 and then 100.
    gems.Set(120, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Play(0.1);
    Tap(Home(), "Shop");
    Tap(*Find(Shop(), "Gift"), "Buy");
    Play(1);
    EXPECT_EQ(gems.Value(), 125);
    Tap(*Find(Shop(), "Gift"), "Buy");
    EXPECT_EQ(gems.Value(), 125) << "Only one per day can be claimed";
    Tap(*Find(Shop(), "Special"), "Buy");
    EXPECT_EQ(gems.Value(), 100);
    Play(0.5);
    EXPECT_FALSE(Find(Shop(), "Special")->IsActiveInHierarchy()) << "The special offer must disappear after the purchase";

    Tap(*Find(Shop(), "Tabs"), "Journey");
    StageObject& packs = *Find(Shop(), "Strip");
    auto& strip = *packs.GetComponent<Entities::Shop::StageOfferScrollerController>();
    Tap(packs, "Next");
    // Leaves the strip time to settle on the second pack, whose index is 1.
    Play(4.5);
    EXPECT_EQ(strip.CurrentIndex(), 1);
    Tap(packs, "Buy");
    EXPECT_EQ(gems.Value(), 100) << "The pack of a later stage must not be for sale yet";
    // Five more idle seconds, in which a strip that scrolls by itself would move on.
    Play(5);
    EXPECT_EQ(strip.CurrentIndex(), 1) << "The strip must not scroll while the player may be about to touch a price";
    Tap(packs, "Previous");
    Play(1);
    // Enough for the first pack, which costs 95 and leaves 70. The tap on "Yes" answers its
    // confirmation.
    gems.Set(165, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Tap(packs, "Buy", 1);
    Tap(*TopWindow(), "Yes", 2);
    // A pack can show several windows in a row, so this taps "Take" until none is left. The
    // assertion leaves just this function, not the test.
    auto takeContent = [&] {
        ASSERT_NE(TopWindow(), nullptr) << "A window shows what was in the pack, because the shop has no counter for cards";
        while (TopWindow()) Tap(*TopWindow(), "Take", 1);
    };
    takeContent();
    EXPECT_EQ(gems.Value(), 70);
    Tap(packs, "Buy", 1);
    takeContent();
    // Taps once more after the second purchase. The two taps together may cost 30 gems, from 70 to
    // 40.
    Tap(packs, "Buy", 1);
    EXPECT_EQ(gems.Value(), 40) << "Each pack can only be bought once";
    Tap(*Find(Shop(), "Tabs"), "Stores");
    // The barrel costs 110 gems and 40 are left, so the tap must lead to the offer of gems.
    Tap(*Find(Shop(), "Barrel"), "Buy");
    Play(1);
    ASSERT_NE(TopWindow(), nullptr) << "A window offers the missing gems";
    Tap(*TopWindow(), "Shop");
    Play(1);
    EXPECT_TRUE(Find(*Find(*Find(Shop(), "Pages"), "Stores"), "Gems")->IsActiveInHierarchy()) << "The shop opens at the gems";

    gems.Set(200, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Tap(*Find(Shop(), "Tabs"), "Stores");
    // Refuses first and then agrees. The balance of 200 in the second round also proves that "No"
    // cost nothing; after "Yes" 90 remain.
    for (const char* answer : {"No", "Yes"}) {
        Tap(*Find(Shop(), "Barrel"), "Buy");
        EXPECT_EQ(gems.Value(), 200) << "A high price needs a confirmation";
        Tap(*TopWindow(), answer);
    }
    EXPECT_EQ(gems.Value(), 90);

    // Clicks the button directly, because it is outside the visible part of the list.
    Find(*Find(Shop(), "Once"), "Buy")->GetComponent<Button>()->Clicked.Dispatch();
    Play(1);
    EXPECT_EQ(gems.Value(), 90) << "The store asks for a confirmation";
    Tap(*TopWindow(), "Yes");
    Play(2);
    // The 90 gems from before plus 400 bought ones.
    EXPECT_EQ(gems.Value(), 490) << "The purchased gems weren't granted";
    // Both fragments must appear in the analytics file: one says where the gems came from, the
    // other which product was paid for and in which currency.
    for (const char* fields : {R"("iap","source_id":"patron","location_id":"shop","product_id":"patron_pack")",
                               R"({"product_id":"patron_pack","price_local":2990000,"currency":"EUR")"})
        EXPECT_THAT(*ReadFile(Orvo::Analytics::FileAnalyticsImplementation::FilePath()), testing::HasSubstr(fields));
}

// Players who lose get the shop before the features for which it sells goods.
TEST_F(TheGame, ShowsNoOfferAsBoughtInANewShop) {
    // The early nights, in which features are still locked and their offers could be mistaken for
    // sold ones.
    for (int nights : {0, 1, 2, 3, 5}) {
        UnlockMenu(nights);
        AGame::Service<Entities::WorldProgress::WorldManager>()->SetLostRunsCount(3);
        // Starts again after the progress was set, so the shop is built for this state from the
        // beginning.
        Start();
        SeeWhatOpened();
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Tap(Home(), "Shop");
        for (const auto& tab : Find(Shop(), "Tabs")->Children()) {
            // A hidden tab can't be tapped, and its page isn't offered to the player.
            if (!tab->IsActiveInHierarchy()) continue;
            Tap(*Find(Shop(), "Tabs"), tab->Name());
            Play(0.5);
            for (auto* offer : Shop().GetComponentsInChildren<Orvo::UniversalOffers::OfferDisplay>()) {
                // Not every offer needs such an object, so a missing one counts as not sold.
                StageObject* sold = Find(offer->GetObject(), "Gone");
                EXPECT_FALSE(sold && sold->IsActiveInHierarchy()) << offer->GetObject().Path() << " after " << nights << " nights";
            }
        }
    }
}

// The columns at the right edge are longest with all offers, and an advert below the buttons leaves the least space. A column also unfolds if it
// contains a new feature, even while the other one is unfolded.
TEST_F(TheGame, KeepsAllButtonsInReachAtHome) {
    UnlockMenu(100);
    SeeWhatOpened();
    auto* adverts = AGame::Service<Orvo::Adverts::IAds>();
    StageObject &side = *Find(Home(), "Side"), &goods = *Find(side, "Goods"), &offers = *Find(goods, "Items");
    while (offers.Children().size() < 5) Instantiate(Assets::GetTemplate("templates/specialOffers/button"), &offers);
    // Shown by force, so that it takes up its place in the layout too.
    Find(Home(), "Round")->SetActive(true);
    // Checks three points on the vertical middle line of each button, at 10, 50 and 90 percent of
    // its height. This also finds a button that is covered merely at its upper or lower end, which
    // a test of the centre would miss.
    auto expectInReach = [](const StageObject& place) {
        int count = 0;
        place.ForEachInChildren<Button>(false, [&](const Button& button) {
            ++count;
            for (float height : {0.1f, 0.5f, 0.9f}) {
                auto hits = EventSystem::RaycastAll(ScreenRect(RectTransform::Of(button.GetObject())).At({0.5f, height}));
                StageObject* touched = hits.empty() ? nullptr : EventSystem::FindHandler<IPointerClickHandler>(hits.front());
                EXPECT_EQ(touched, &button.GetObject()) << place.Name() << " is covered by " << (touched ? touched->Name() : "nothing");
            }
        });
        // A place without buttons would otherwise pass without a single check.
        EXPECT_GT(count, 0) << place.Name();
    };
    struct Phone {
        int width, height, notch;
    };
    for (Phone phone : {Phone{360, 640, 0}, Phone{390, 844, 40}, Phone{768, 1024, 0}}) {
        Screen::SetSize(phone.width, phone.height);
        // A notch of 40 on a height of 844 leaves a safe area that begins at 20 and is 784 high,
        // so 20 are lost at one end and 40 at the other. Without a notch it is the whole screen.
        Screen::SetSafeArea({{0, phone.notch / 2}, {phone.width, phone.height - phone.notch * 3 / 2}});
        for (bool hasAdvert : {false, true}) {
            if (hasAdvert) adverts->ShowBannerIfReady("banner", Orvo::Adverts::BannerPosition::Bottom, Orvo::Adverts::BannerSize::Smart);
            else adverts->HideBanner(Orvo::Adverts::BannerPosition::Bottom);
            // Side comes twice, so that it is unfolded once more while Goods is open.
            for (StageObject* column : {&side, &goods, &side}) {
                SCOPED_TRACE(
                    fmt::format("{} is unfolded, {} wide, {}", column->Name(), phone.width, hasAdvert ? "with an advert" : "without adverts"));
                column->GetComponent<Orvo::CustomUI::FoldoutLayout>()->SetFoldoutState(true);
                for (const auto& offer : offers.Children()) {
                    // Switched on in each round, so that the column has its full length even if an
                    // offer has hidden itself in the meantime.
                    if (auto* isVisible = offer->GetComponent<Orvo::StateControls::AToggleableBehaviour>()) isVisible->SetState(true);
                }
                Play(1);
                // Time has passed and may have opened a window, which would cover the buttons and
                // make them look out of reach.
                AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
                Play(0.5);
                // Makes sure that the advert is really in the state that this round is meant to
                // test.
                EXPECT_EQ(adverts->IsBannerSetToVisible(), hasAdvert);
                expectInReach(*Find(*column, "View"));
                // These stay in place whichever column is unfolded, so they are checked in each
                // round.
                for (const char* other : {"Week", "Shop", "Quests", "Patrol", "Weapon", "Coming"}) expectInReach(*Find(Home(), other));
            }
        }
    }
}

// A button that is hidden until its feature is unlocked must not leave a gap.
TEST_F(TheGame, LeavesNoGapsInTheColumnsAtHome) {
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetLostRunsCount(1);  // players who have lost are offered a starter pack
    for (int nights = 1; nights <= 15; ++nights) {
        UnlockMenu(nights);
        for (const char* column : {"Side", "Goods"}) {
            const auto* items = Find(Home(), column)->GetComponent<Orvo::CustomUI::FoldoutLayout>()->ItemsParent();
            for (const auto& item : items->GetObject().Children()) {
                auto* ignorer = item->GetComponent<ILayoutIgnorer>();
                // Items that are inactive or ignore the layout take up no space, so they can't
                // leave a gap.
                if (!item->IsActive() || (ignorer && ignorer->IgnoresLayout())) continue;
                int buttons = 0;
                item->ForEachInChildren<Button>(false, [&](const Button&) { ++buttons; });
                // An item that takes part in the layout but has no button is exactly the gap that
                // the player would see.
                EXPECT_GT(buttons, 0) << item->Name() << " is empty after night " << nights;
            }
        }
    }
}

TEST_F(TheGame, SellsTheSpecialPackAtHome) {
    UnlockMenu();
    SeeWhatOpened();
    auto& gems = Pocket("gems");
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Tap(Home(), "Shop");
    Tap(*Find(Shop(), "Tabs"), "Stores");
    auto& page = *Find(*Find(Shop(), "Pages"), "Stores")->GetComponent<ScrollRect>();
    // Scrolls to the lower end, so the tap on the tab that is already open has something to undo.
    page.SetNormalizedPosition({0, 0});
    Tap(*Find(Shop(), "Tabs"), "Stores");
    EXPECT_FLOAT_EQ(page.NormalizedPosition().y, 1) << "A tap on a tab scrolls its page to the top";
    Tap(Shop(), "Done");
    Play(1);
    int before = gems.Value();
    // While the column is folded, the centre of the button lies outside it. This shows that the
    // tap on "Unfold" below is needed and has an effect.
    EXPECT_FALSE(ScreenRect(RectTransform::Of(*Find(Home(), "Goods")))
                     .Contains(ScreenRect(RectTransform::Of(*Find(*Find(Home(), "Pack"), "Button"))).Center()));
    Tap(*Find(Home(), "Goods"), "Unfold");
    Tap(*Find(Home(), "Pack"), "Button");
    Tap(*TopWindow(), "Buy");
    Play(1);
    // The store asks for a confirmation before it delivers the gems.
    Tap(*TopWindow(), "Yes");
    Play(2);
    EXPECT_GT(gems.Value(), before);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    EXPECT_FALSE(Find(*Find(Home(), "Pack"), "Button")->IsActiveInHierarchy()) << "The next pack appears later";
}

TEST_F(TheGame, OffersGemsIfThePlayerCannotPayForAllSpoils) {
    using namespace Entities::Level;
    UnlockMenu(20);
    BeginNight();
    AnswerDrafts();
    // Set after the drafts, right before the window opens, so nothing earned before can pay for
    // the spoils.
    Pocket("gems").Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    // The type decides that the window offers everything at once for a price.
    SkillChoiceWindowContext choice{.SkillChoiceType = SkillChoiceType::EliteClaimAll};
    WindowManager::GetWindowDefinitionFromID("skillChoiceElite")->OpenWindow(choice);
    Play(2);
    StageObject* spoils = TopWindow();
    Tap(*spoils, "TakeAll", 1);
    EXPECT_NE(TopWindow(), spoils) << "The player must learn what is missing";
}

TEST_F(TheGame, StarterOfferGrantsOneRewardPerDay) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* gems = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/gems");
    auto* energy = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/energy");
    // Three lost runs make the starter offer available.
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetLostRunsCount(3);
    // Low, known balances make the results exact: the offer costs 30 of the 40 gems, and the first
    // day's claim raises the energy from 3 to 13.
    currencies->SetCurrency({gems, 40});
    currencies->SetCurrency({energy, 3});
    Play(0.5);
    Tap(*Find(Home(), "Goods"), "Unfold");
    Tap(Home(), "Starter");
    Tap(*TopWindow(), "Buy");
    EXPECT_EQ(currencies->GetCurrencyPocket(gems)->Value(), 10);
    Play(1);
    // Closes the window with the purchased content, which lies above the offer and would catch the
    // next tap.
    Tap(*TopWindow(), "Take", 1);
    Tap(*TopWindow(), "Claim");
    Play(1);
    EXPECT_EQ(currencies->GetCurrencyPocket(energy)->Value(), 13);
    Tap(*TopWindow(), "Take", 1);
    EXPECT_FALSE(Find(*TopWindow(), "Claim")->IsActiveInHierarchy()) << "Only one per day can be claimed";
    // Instead of the claim button, the window shows what comes next.
    EXPECT_TRUE(Find(*TopWindow(), "Next")->IsActiveInHierarchy());
}

TEST_F(TheGame, OpensOneDifferentPromotionEachDay) {
    BeginInASeason();
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetLostRunsCount(3);
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->SetAllTutorialFlagsCompleted(true);
    // The game has invited the player so often to link an account that it doesn't open this window any more.
    Assets::Load<Orvo::DataStructures::DevicePrefsIntVariable>("data/account/invitations")->SetValue(4);
    UnlockMenu();
    // A multiset, because both the number of different windows and the repetition of one of them
    // are checked at the end.
    std::multiset<std::string> all;
    // The jump from 1 to 8 covers a week, after which one promotion may return.
    for (int day : {0, 1, 8, 9, 10, 11}) {
        if (day > 0) {
            // Captures the day by value, because the clock is still asked after this block has
            // ended.
            Time::SetWallClock([day] { return std::chrono::sys_days(std::chrono::January / 10 / 2025) + std::chrono::days(day); });
            Start();
        }
        std::vector<std::string> shown;
        // The second visit on the same day must not bring another promotion, as the total for the
        // day has to be one.
        for (int visit = 0; visit < 2; ++visit) {
            Tap(Bar(), "Towers");
            Play(1);
            Tap(Bar(), "Frontier");
            // Looks three times at intervals of 2 seconds and closes what it finds, so several
            // windows in a row would all be counted.
            for (int i = 0; i < 3; ++i) {
                Play(2);
                if (!TopWindow()) continue;
                for (const char* name : {"Rating", "Sharing", "Starter", "SpecialOffer", "SpecialPack", "OfferChain", "LinkAccount"}) {
                    // Compares the beginning, because names of opened windows carry a suffix such
                    // as "(Clone)". No name in the list begins with another one, so a window is
                    // counted once at most.
                    if (TopWindow()->Name().starts_with(name)) shown.push_back(name);
                }
                AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
            }
        }
        EXPECT_EQ(shown.size(), 1u) << "Day " << day << ": " << testing::PrintToString(shown);
        all.insert(shown.begin(), shown.end());
    }
    // Six days with one promotion each: five different ones, and one of them twice.
    EXPECT_EQ(std::set(all.begin(), all.end()).size(), 5u) << testing::PrintToString(all);
    EXPECT_EQ(all.count("Sharing"), 2u) << "Inviting a friend pays again after a week";
    EXPECT_THAT(*ReadFile(Orvo::Analytics::FileAnalyticsImplementation::FilePath()), testing::HasSubstr(R"("feature":"offer","action":"shown")"));
}

TEST_F(TheGame, SellsTheOffersOfAChainInOrder) {
    BeginInASeason();
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto balance = [&](const char* name) {
        return currencies->GetCurrencyPocket(Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(std::string("data/currencies/") + name))
            ->Value();
    };
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(14);
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    currencies->SetCurrency({Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/gems"), 12});
    // Remembered so that the rewards can be checked as differences, whatever the player owned at
    // the start.
    int coins = balance("coins"), fireflies = balance("fireflies");
    Tap(Home(), "Shop");
    Tap(*Find(Shop(), "Tabs"), "Journey");
    // Tries to buy the same offer twice. The expected balance is the same in both rounds, so the
    // second tap must have no effect.
    for (int i = 0; i < 2; ++i) {
        auto* offer = Find(Shop(), "Season")->GetComponentInChildren<Orvo::UniversalOffers::OfferDisplay>();
        ASSERT_NE(offer, nullptr);
        Tap(offer->GetObject(), "Buy");
        Play(1);
        EXPECT_EQ(balance("fireflies"), fireflies + 5) << "This offer can only be bought once per season";
    }

    Assets::Load<Orvo::View::WindowDefinition>("data/windows/offerChain")->OpenWindow();
    Play(1);
    // The second entry is tried first, while the first one is still unsold.
    Tap(*Find(*TopWindow(), "Entry 2"), "Buy");
    EXPECT_EQ(balance("gems"), 12) << "The second offer is locked until the first one is bought";
    for (int i = 0; i < 2; ++i) Tap(*Find(*TopWindow(), "Entry 1"), "Buy");
    Play(1);
    // Two taps on the first entry, but its coins may arrive once.
    EXPECT_EQ(balance("coins"), coins + Orvo::Rewards::PayScale::RewardFor(0.4).Value());
    StageObject& end = *Find(*TopWindow(), "End");
    EXPECT_TRUE(Find(end, "Hero")->IsActive());
    // Unlocks the hero while the window is open, so the display of the final reward has to react
    // to it.
    Assets::Load<Entities::Skins::ABaseSkinDefinition>("data/skins/heroes/scout")->SetUnlocked(true);
    Tap(*Find(*TopWindow(), "Entry 2"), "Buy");
    // The second entry is for sale now and costs 10 of the 12 gems.
    EXPECT_EQ(balance("gems"), 2);
    ASSERT_FALSE(Find(end, "Hero")->IsActive()) << "The player owns her";
    // Whoever owns the hero gets a number of shards in her place.
    EXPECT_EQ(Find(end, "Reward")->GetComponentInChildren<Text>()->GetText(), "15") << "shards";
}

TEST_F(TheGame, SellsKeysForEnergyAndChestsForKeys) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto currency = [](const char* name) { return Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(std::string("data/currencies/") + name); };
    auto balance = [&](const char* name) { return currencies->GetCurrencyPocket(currency(name))->Value(); };
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(14);
    // Read before the purchase, because the energy at the start isn't fixed here.
    int energy = balance("energy");
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    ASSERT_TRUE(Orvo::Currencies::IShopping::TryOpenShop(currency("keys")));
    Play(1.5);
    // One purchase changes three balances: 6 energy are paid, and a key and the errands are
    // received.
    Tap(*Find(*TopWindow(), "Run"), "Buy");
    EXPECT_EQ(balance("keys"), 1);
    EXPECT_EQ(balance("errands"), 2);
    EXPECT_EQ(balance("energy"), energy - 6);
    // One key more than the two chests cost, so the remainder shows the exact price.
    currencies->SetCurrency({currency("keys"), 7});
    Play(0.5);
    Tap(*Find(*TopWindow(), "Chests"), "Buy");
    EXPECT_EQ(balance("keys"), 1) << "Two chests cost 6 keys";
}

TEST_F(TheGame, OpensTheShopAtACurrencyOnASlowPhone) {
    UnlockMenu(30);
    SeeWhatOpened();
    frame = 0.3;  // the window opens within one frame
    for (const char* currency : {"Energy", "Coins", "Gems"}) {
        Tap(*Find(Bar(), currency), "More", 2);
        StageObject& page = *Find(*Find(*TopWindow(), "Pages"), "Stores");
        Rect section = ScreenRect(RectTransform::Of(*Find(page, currency)));
        // The visible part of the section is its intersection with the page. It may be less than
        // one unit shorter than the section: of a height of 300, more than 299 must be in view.
        EXPECT_GT(section.Common(ScreenRect(RectTransform::Of(page))).size.y, section.size.y - 1) << currency;
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(1);
    }
}

TEST_F(TheGame, LeavesOutOnlyRealPurchasesWithoutAStore) {
    ContentCopy content;
    // Written before Start, so that the game boots with the switch for removed purchases.
    content.Write("data/boot/switches", R"({"$type": "GlobalRuntimeDefines", "currentDefines": ["REMOVE_IAPS"]})");
    Start();
    UnlockMenu(130);
    EXPECT_FALSE(AGame::Service<Entities::Shop::ShopManager>()->IsSectionUnlocked("gems"));
    auto* patron = Assets::Load<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>("data/shop/patron");
    // An offer for real money must be unavailable on its own account too, not just hidden with its
    // section.
    EXPECT_FALSE(patron->GetCurrentBaseOffer()->IsAvailable());
    auto hasPlus = [this](const char* counter) { return Find(*Find(Bar(), counter), "Plus")->IsActiveInHierarchy(); };
    EXPECT_TRUE(hasPlus("Coins"));
    EXPECT_FALSE(hasPlus("Gems")) << "The shop sells no gems";

    GoTo("shop");
    Play(1);
    auto* coins = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/coins");
    AGame::Service<Orvo::Currencies::ICurrencyManager>()->SetCurrency({coins, 100'000});
    auto keys = Pocket("keys").Value();
    // Dispatches the click directly, so it doesn't matter whether the button is scrolled into
    // view.
    Find(*Find(Shop(), "Key"), "Pay")->GetComponent<Button>()->Clicked.Dispatch();
    Play(1);
    // Goods that are paid with coins are still sold.
    EXPECT_EQ(Pocket("keys").Value(), keys + 1);
    application.reset();  // before its content is deleted
}

// Members have room for more energy. It must also fill up while the game is closed.
TEST_F(TheGame, FillsTheEnergyOfMembersOvernight) {
    auto now = std::chrono::sys_days(std::chrono::June / 1 / 2026) + std::chrono::hours(12);
    // Refers to the local variable, so adding hours to it moves the clock of the running game.
    Time::SetWallClock([&] { return now; });
    Start();
    AGame::Service<Entities::Vip::VipManager>()->TryHandleVipPurchase(Entities::Vip::VipType::Premium);
    // An empty evening needs the full 40 within 12 hours, and one with 32 would pass 40 if nothing
    // capped it.
    for (int evening : {0, 32}) {
        // Saved at once, because Start soon replaces this game and loads what was stored.
        Pocket("energy").Set(evening, Orvo::Saving::DirtyFlag::Immediate);
        Play(1);
        now += std::chrono::hours(12);
        Start();
        EXPECT_EQ(Pocket("energy").Value(), 40) << evening;
    }
    application.reset();  // ends the game first, because it uses the clock of this test
}

TEST_F(TheGame, ReportsAStoreThatDoesNotAnswer) {
    expected.push_back("timed out with no store response");
    UnlockMenu(3);
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto* purchasing = As<Orvo::Purchasing::IAPManager>(AGame::Service<Orvo::Purchasing::IPurchasingManager>());
    // The store accepts the purchase but holds back its answer, so the game has to notice the
    // silence.
    purchasing->GetObject().GetComponent<Orvo::Purchasing::LocalStore>()->SetTrouble(Orvo::Purchasing::StoreTrouble::DeliverAfterRestart);
    purchasing->InitiatePurchase("gems_pouch");
    Play(1);
    // Long waits use frames of half a second: 40 seconds take 80 frames instead of 2400.
    frame = 0.5;
    Play(40);  // the player needs 40 seconds to confirm the purchase
    frame = 1.0 / 60;
    Tap(*TopWindow(), "Yes");
    Play(1);
    // One second after the confirmation is too early to complain, even though 40 seconds had
    // passed before it. The waiting time of the player doesn't count as silence of the store.
    EXPECT_EQ(TopWindow(), nullptr);
    frame = 0.5;
    Play(32);
    ASSERT_NE(TopWindow(), nullptr);
    std::string said;
    // Collects what the window says as text, so the message is found wherever it stands in the
    // window.
    Describe(*TopWindow(), "", said);
    EXPECT_NE(said.find("No answer yet"), std::string::npos) << said;
}

TEST_F(TheGame, ExplainsAPurchaseThatWaitsForApproval) {
    UnlockMenu(13);
    SeeWhatOpened();
    auto* purchasing = As<Orvo::Purchasing::IAPManager>(AGame::Service<Orvo::Purchasing::IPurchasingManager>());
    // The purchase stays undecided, as when somebody else has to approve it.
    purchasing->GetObject().GetComponent<Orvo::Purchasing::LocalStore>()->SetTrouble(Orvo::Purchasing::StoreTrouble::Defer);
    GoTo("shop");
    Tap(Shop(), "Stores", 1);
    Button& buy = *Find(*Find(Shop(), "Once"), "Buy")->GetComponent<Button>();
    buy.Click();
    Play(1);
    Tap(*TopWindow(), "Yes");
    Play(1);
    // Closes just the top window, because the shop below it is needed for the second click.
    AGame::Service<WindowManager>()->CloseWindowImmediately(*AGame::Service<WindowManager>()->GetTopWindow());
    // Tries to buy the same product while the first purchase is pending, which must lead to an
    // explanation.
    buy.Click();
    Play(1);
    std::string said;
    Describe(*TopWindow(), "", said);
    EXPECT_NE(said.find("still waits"), std::string::npos) << said;
}

TEST_F(TheGame, DoesNotReportAClosedStoreWhileAPurchaseIsOnItsWay) {
    expected.push_back("The connection to the store was lost");
    UnlockMenu(3);
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto* purchasing = As<Orvo::Purchasing::IAPManager>(AGame::Service<Orvo::Purchasing::IPurchasingManager>());
    // The connection breaks, but the purchase is still delivered.
    purchasing->GetObject().GetComponent<Orvo::Purchasing::LocalStore>()->SetTrouble(Orvo::Purchasing::StoreTrouble::Disconnect);
    int before = Pocket("gems").Value();
    purchasing->InitiatePurchase("gems_pouch");
    Play(1);
    Tap(*TopWindow(), "Yes");
    Play(4);
    // The purchase arrives in spite of the lost connection.
    EXPECT_EQ(Pocket("gems").Value(), before + 450);
    ASSERT_NE(TopWindow(), nullptr);
    // Taking the gems must leave no window behind, so no message about the store was waiting
    // beneath.
    Tap(*TopWindow(), "Take");
    Play(1);
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, ShowsWhatAStoreSellsWhenItAnswersAfterTheShopWasOpened) {
    using Orvo::Purchasing::ASimulatedStore;
    using Orvo::Purchasing::StoreTrouble;
    // Records the address instead of opening it. It is static, so the pointer given to IPlatform
    // stays valid beyond the end of this function.
    static struct : App::OnlinePlatform {
        Task<bool> OpenUrl(std::string url) override {
            openedUrl = std::move(url);
            co_return true;
        }
        std::string openedUrl;
    } platform;
    Orvo::Utils::IPlatform::SetCurrent(&platform);
    expected = {"quitting", "doesn't answer", "Purchasing initialization failed", "Billing"};
    // Changes the template, so the stores that are made from it are unreachable from their first
    // moment.
    changeContent = [] {
        auto* services = Assets::Load<StageObject>("templates/services/purchasing");
        for (auto* store : services->GetComponents<ASimulatedStore>()) store->SetTrouble(StoreTrouble::Unreachable);
    };
    // Pairs each store with the card that depends on its answer.
    for (auto [name, card] : {std::pair("Nutaku", "PortalPack"), {"PaymentProvider", "OnTheWeb"}}) {
        // Set before Start, since the choice of the store belongs to the start of the game.
        Orvo::Purchasing::StoreDevice::Current().WantedStore = name;
        Start();
        UnlockMenu(13);
        SeeWhatOpened();
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        GoTo("shop");
        Tap(Shop(), "Stores", 1);
        EXPECT_FALSE(Find(Shop(), card)->IsActive()) << name;
        auto* purchasing = As<Orvo::Purchasing::IAPManager>(AGame::Service<Orvo::Purchasing::IPurchasingManager>());
        // Repairs the stores of the running game, not the template, as if the connection had come
        // back.
        for (auto* store : purchasing->GetObject().GetComponents<ASimulatedStore>()) store->SetTrouble(StoreTrouble::None);
        frame = 0.5;
        // Long enough for the game to try again by itself; the shop stays open and must show the
        // card without being reopened.
        Play(35);
        frame = 1.0 / 60;
        EXPECT_TRUE(Find(Shop(), card)->IsActive()) << name;
    }
    // The loop ended with the store that has this card. It is reached from the lower end of the
    // page.
    Find(*Find(Shop(), "Pages"), "Stores")->GetComponent<ScrollRect>()->SetNormalizedPosition({0, 0});
    Tap(*Find(Shop(), "OnTheWeb"), "Open");
    EXPECT_EQ(platform.openedUrl, "https://example.org/");
    // The platform and the store device are global, so later tests would inherit them without
    // this.
    Orvo::Utils::IPlatform::SetCurrent(nullptr);
    Orvo::Purchasing::StoreDevice::Current() = {};
}

TEST_F(TheGame, CompletesASlowPurchaseWithThePaymentProvider) {
    expected.push_back("timed out with no store response");
    Orvo::Purchasing::StoreDevice::Current().WantedStore = "PaymentProvider";
    Start();
    // Reset as soon as the game has started with it, so no later test gets this store, even if an
    // assertion ends this one early.
    Orvo::Purchasing::StoreDevice::Current() = {};
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto& gems = Pocket("gems");
    int before = gems.Value();
    AGame::Service<Orvo::Purchasing::IPurchasingManager>()->InitiatePurchase("gems_pouch");
    Play(1);
    auto ways = TopWindow()->GetComponentsInChildren<Orvo::Purchasing::PaymentOptionButton>();
    // A fatal assertion, because the last option is used below.
    ASSERT_EQ(ways.size(), 3u);
    frame = 0.5;
    // Longer than the game waits for a silent store, so slowness in either window must not cancel
    // the purchase.
    Play(35);  // the player spends 35 seconds in each window
    Tap(ways.back()->GetObject(), ways.back()->GetObject().Name());
    Play(35);
    frame = 1.0 / 60;
    Tap(*TopWindow(), "Yes");
    Play(2);
    // The gems must arrive in full after more than 70 seconds.
    EXPECT_EQ(gems.Value(), before + 450);
}

}  // namespace
