/*
 * Checks that the shop keeps its promises: bought offers bring something, rewards are worth their
 * price, shown discounts and contents are correct, and offers end once their reward is useless.
 * Belongings compares saved data before and after a purchase, while WhatFollows and MeasuredWorth
 * turn an offer into a value in gems. Where a test needs these steps, they come in this order:
 * clock and content before the start, then progress, then closing the windows that opened by
 * themselves, then the purchase. Many expected numbers come from the game's own content, so new
 * content is checked by the same rules.
 */
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "app/tests/TheGame.h"
#include "engine/math/Random.h"
#include "engine/ui/Button.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/saving/JsonDocDataStorageUtils.h"
#include "framework/saving/containers/IPersistentDataContainer.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/common/Messages.h"
#include "game/level/draft/skills/SkillConfig.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/ui/MagicButton.h"
#include "game/meta/equipment/GemRewards.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/TowerMaterialRewards.h"
#include "game/meta/skins/GachaSkins.h"
#include "liveops/dailypass/DailyRewardsManager.h"
#include "liveops/offers/OfferDefinitionProvider.h"
#include "liveops/offers/OfferInstance.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/PricingData.h"
#include "liveops/patrol/PatrolEarningsManager.h"
#include "liveops/seasonoffers/SeasonOffers.h"
#include "liveops/shop/StageOffers.h"
#include "liveops/trackoffers/TrackOffers.h"
#include "liveops/vip/VipManager.h"
#include "services/analytics/tests/ReceivedAnalytics.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/LocalStore.h"
#include "services/purchasing/ProductCatalog.h"
#include "services/purchasing/offers/BaseOfferManager.h"
#include "workshop/Shortcuts.h"

namespace {

using namespace App;
using namespace Orvo::UniversalOffers;

// All saved variables of the player, except the records of purchases and achievements.
class Belongings {
public:
    // Collects the files whose container is the player's progress. The path
    // `content/data/variables/stamps.json` becomes the ID `data/variables/stamps`. The working
    // folder must contain `content`.
    Belongings() {
        for (const auto& file : std::filesystem::recursive_directory_iterator("content/data")) {
            std::string id = std::filesystem::relative(file.path(), "content").replace_extension().generic_string();
            // These can change with a purchase even if nothing is granted. If they were included,
            // an offer without a reward would seem to bring something.
            bool isBook = id.starts_with("data/offers/") || id.starts_with("data/quests/") || id.starts_with("data/specialOffers/") ||
                          id == "data/saves/rewardSeeds" || id == "data/store/history";
            if (file.path().extension() != ".json" || isBook) continue;
            Json data = Content::Read(id);
            if (data.is_object() && data.value("dataContainerDefinition", Json()) == "data/saves/progress")
                _variables[id] = Assets::Load<Orvo::Saving::IPersistentDataContainer>(id);
        }
    }
    // Compares each variable with its text at the previous call and remembers the new text. The
    // first call returns every variable whose text isn't empty, so call it once and drop the
    // result right before the change that is to be measured.
    std::set<std::string> WhatHasChanged() {
        std::set<std::string> changed;
        for (const auto& [id, variable] : _variables) {
            std::string now = variable->TrySerializeData().value_or("");
            if (std::exchange(_texts[id], now) != now) changed.insert(id);
        }
        return changed;
    }

private:
    std::map<std::string, Ref<Orvo::Saving::IPersistentDataContainer>> _variables;
    std::map<std::string, std::string> _texts;
};

std::string Join(const std::set<std::string>& texts) {
    std::string all;
    for (const std::string& text : texts) all += text + " ";
    return all;
}

// Buys each offer twice. If it can be bought again, it must bring its reward again.
TEST_F(TheGame, SellsOnlyOffersThatGrantSomething) {
    using namespace std::chrono;
    // The date is fixed before the start, so the same sales run on whichever day the test is
    // executed.
    Time::SetWallClock([] { return sys_days(December / 22 / 2026); });
    Start();
    UnlockMenu(12);
    Belongings belongings;
    // Returns nothing if the purchase can't begin, and an empty set if it succeeded without
    // changing anything. The difference matters below: the first case skips the offer, the second
    // one is an error.
    auto buy = [&](IBaseOffer& offer) -> std::optional<std::set<std::string>> {
        PurchaseContext purchase(offer, "test");
        if (purchase.HasFailed()) return std::nullopt;
        // Without a price, nothing is taken from the player. Otherwise, the currency that was paid
        // would count as a change, and an offer without a reward would pass.
        purchase.Pricing = {};
        belongings.WhatHasChanged();
        CompletePurchase(purchase);
        EXPECT_FALSE(purchase.HasFailed()) << offer.OfferID();
        return belongings.WhatHasChanged();
    };
    int bought = 0;
    for (const auto& provider : OfferDefinitionsTranslator::Instance()->GetDefinitions()) {
        IBaseOffer* offer = provider->GetCurrentBaseOffer();
        if (!offer || offer->Pricing().Type() == PricingType::Free) continue;
        auto parts = Orvo::Rewards::RewardUtils::FlattenRewardInstanceToList(offer->GenerateReward());
        // Chests are random, and cards that the player no longer needs are replaced.
        bool mayVary = std::ranges::any_of(parts, [](const auto& part) {
            return Is<Orvo::Rewards::ChestRewardInstance>(part.get()) || Is<Entities::Loadout::TowerMaterialRewardInstance>(part.get());
        });
        std::set<const Entities::Level::ATowerDefinition*> towers;
        for (const auto& part : parts) {
            auto* cards = As<Entities::Loadout::TowerMaterialRewardInstance>(part.get());
            EXPECT_TRUE(!cards || towers.insert(cards->Tower()).second) << offer->OfferID() << " lists a tower twice";
        }
        auto first = buy(*offer);
        if (!first) continue;
        ++bought;
        EXPECT_FALSE(first->empty()) << offer->OfferID();
        auto again = buy(*offer);
        if (!again) continue;
        EXPECT_FALSE(again->empty()) << offer->OfferID();
        // The second purchase may change more variables than the first, but must not miss any of
        // them. The names of the variables are compared, not the amounts. std::ranges::includes
        // needs sorted ranges, which std::set provides.
        EXPECT_TRUE(mayVary || std::ranges::includes(*again, *first))
            << offer->OfferID() << " brought " << Join(*first) << "\nand then " << Join(*again);
    }
    EXPECT_GT(bought, 40);
}

// Returns the rewards that the player gets on the days after a purchase, for example after the purchase of a starter pack.
Orvo::Rewards::Reward WhatFollows(const ABaseOfferDefinitionProvider& provider) {
    // If nothing follows, the result is an empty reward rather than null, so the caller can add it
    // without a check.
    auto all = std::make_shared<Orvo::Rewards::MultiRewardInstance>();
    for (const char* id : {"data/trackOffers/starter", "data/trackOffers/builder"}) {
        auto* track = Assets::Load<Entities::Economy::TrackOfferRewardsDefinition>(id);
        for (int day = 0; track->PurchaseOffer() == &provider && day < track->TotalRewards(); ++day) all->AddReward(track->GenerateReward(day));
    }
    auto* week = AGame::Service<Entities::DailyPass::DailyRewardsManager>();
    for (int day = 0; provider.UniqueID() == "dailyPass" && day < 7; ++day)
        all->AddReward(week->Rewards(day)->PremiumReward.TryGenerateReward(true, nullptr));
    return all;
}

// Returns the value of an offer's rewards in gems. Opens chests often, so that chance hardly affects the result.
std::optional<double> MeasuredWorth(const ABaseOfferDefinitionProvider& provider, IBaseOffer& offer) {
    // The average of 1000 draws varies about 32 times less than a single draw, since the spread
    // falls with the square root of their number.
    constexpr int purchases = 1000;
    double sum = 0;
    for (int i = 0; i < purchases; ++i) {
        Orvo::Rewards::MultiRewardInstance all({offer.GenerateReward(), WhatFollows(provider)});
        auto worth = Orvo::Rewards::WorthOf(Orvo::Rewards::ChestRewardUnpacker::GetUnpackResult(all.GetCopy()).Reward);
        // A reward without a known value makes the whole offer unmeasurable. Counting it as 0
        // would make the offer look too expensive.
        if (!worth) return std::nullopt;
        sum += *worth;
    }
    return sum / purchases;
}

// Calculates the worth of rewards from the merchant's prices. Only counts rewards that the player can still use.
TEST_F(TheGame, SellsNothingAboveItsWorth) {
    using namespace std::chrono;
    Time::SetWallClock([] { return sys_days(December / 22 / 2026); });
    Start();
    // Brings all towers to their highest level, so that their cards are no longer of use to the
    // player and don't count.
    auto finishTowers = [] {
        for (auto* tower : Entities::Loadout::LoadoutManager::AllTowers()) tower->SaveData()->SetCurrentLoadoutLevel(tower->MaxLoadoutLevel());
    };
    auto finishHeroes = [] {
        for (const auto& skin : Entities::Skins::SkinDefinitionTranslator::Instance()->GetDefinitions()) {
            auto* gacha = As<Entities::Skins::AGachaSkinDefinition>(skin.Get());
            if (!gacha) continue;
            gacha->SetUnlocked(true);
            // Adds exactly what the remaining stars cost, so the loop below can buy them one by
            // one and ends when an upgrade is refused.
            gacha->AddGachaCurrency(gacha->GetRemainingUpgradeCost());
            while (gacha->TryUpgradeStarLevel()) {
            }
        }
    };
    auto* week = AGame::Service<Entities::DailyPass::DailyRewardsManager>();
    for (int day = 0; day < 7; ++day)
        EXPECT_TRUE(Orvo::Rewards::IsWorthBuying(week->Rewards(day)->BasicReward.TryGenerateReward(true, nullptr), {&week->MissedDayPrice(), 1}))
            << "Day " << day;
    // The document is declared in the loop so that it lives until the loop ends. The list is only
    // a part of it.
    for (Json scales = Content::Read("data/store/exchange"); const Json& scale : scales["virtualCurrencyOffers"]) {
        auto* exchange = AGame::Service<Orvo::Offers::BaseOfferManager>()->GetVirtualCurrencyOffer(scale["ID"].get<std::string>());
        double worth = *Orvo::Rewards::WorthOf(exchange->CreateReward()), price = *Orvo::Rewards::WorthOf(std::vector{exchange->GetPrice()});
        // If the price is worth 100 gems, the reward must be worth at least 85.
        EXPECT_GE(worth, 0.85 * price) << scale["ID"] << ": the exchange may lose at most 15 percent";
    }
    int measured = 0;
    // Each entry names a night and what the player has finished by then. The states add up: at
    // night 400, the towers are still complete from night 60.
    for (auto [night, grows] : std::vector<std::pair<int, std::function<void()>>>{{4, [] {}}, {12, [] {}}, {60, finishTowers}, {400, finishHeroes}}) {
        UnlockMenu(night);
        grows();
        for (const auto& provider : OfferDefinitionsTranslator::Instance()->GetDefinitions()) {
            IBaseOffer* offer = provider->GetCurrentBaseOffer();
            auto price = offer ? Orvo::Rewards::WorthOf(offer->Prices()) : std::nullopt;
            auto worth = price && *price > 0 ? MeasuredWorth(*provider, *offer) : std::nullopt;
            if (!worth) continue;
            ++measured;
            // The tolerance of 3 percent leaves room for the chance that remains in the average:
            // an offer for 100 gems must bring more than 97.
            bool isWorthIt = *worth > 0.97 * *price;
            // An offer may lose its value when the player has finished the towers or heroes, but
            // then it must not be available any more.
            EXPECT_TRUE(isWorthIt || !offer->IsAvailable())
                << offer->OfferID() << " brings " << *worth << " for " << *price << " after night " << night;
            // At night 12, the test hasn't finished any towers or heroes yet. An offer that is too
            // weak even then would have no player to whom it could be sold, so being unavailable
            // is no excuse here.
            EXPECT_TRUE(isWorthIt || night != 12) << offer->OfferID() << " is never sold: it brings " << *worth << " for " << *price;
        }
    }
    EXPECT_GT(measured, 100);
}

// Exchanging a currency for another one and back must bring no profit, although the amounts are rounded.
TEST_F(TheGame, ExchangingCurrenciesBackAndForthBringsNoProfit) {
    auto* offers = AGame::Service<Orvo::Offers::BaseOfferManager>();
    auto* buy = offers->GetVirtualCurrencyOffer("blueprint_for_coins");
    auto* coins = buy->GetPrice().Definition();
    for (const char* id : {"coins_for_blueprints", "coins_for_many_blueprints"}) {
        auto* sell = offers->GetVirtualCurrencyOffer(id);
        for (int night = 1; night < 500; ++night) {
            // The object sets the night for as long as it exists, and the amounts below depend on
            // it. It needs a name, because a temporary object would end in the same line.
            Orvo::Rewards::PayScale::AtNight reached(night);
            // Buying as many blueprints as the sale takes must cost at least the coins that the
            // sale brings. If a blueprint costs 40 coins and the sale takes 5 of them, it may
            // bring 200 coins, but not 201.
            EXPECT_GE(buy->GetPrice().Value() * sell->GetPrice().Value(), sell->AmountOf(coins)) << id << " at night " << night;
        }
    }
}

// All offers of the same card in a night have the same price, and cards aren't sold when it is too late to use them.
TEST_F(TheGame, SellsCardsInANightOnlyWhileTheyAreWorthIt) {
    using namespace Entities::Level;
    UnlockMenu();
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto* stage = AGame::Service<Entities::WorldProgress::WorldManager>()->GetStageDefinition(3, StageDiffMode::Normal);
    auto night = std::make_shared<StageLevelContext>(stage, 3);
    // Waves are counted from 0, so the last index is the number of waves minus 1. The run that is
    // created here only serves to ask for that number.
    night->CurrentWaveIndex = RunInstance(night).WaveCount() - 1;
    auto* trader = Assets::Load<MagicButtonConfig>("data/level/magicButton");
    // A chance of 1 and the same wave as lower and upper limit make the trader appear in exactly
    // the wave in which the level starts.
    trader->ChanceToDisplay = 1;
    trader->MinWaveToSpawnIn = trader->MaxWaveToSpawnIn = night->CurrentWaveIndex;
    const SkillConfig& config = *AGame::Service<SkillManager>()->Config();
    double card = trader->CurrencyCost.Value().ExactValue();
    EXPECT_LE(config.EliteSkillChoiceTakeAllCost.ExactValue(), 2 * card) << "Taking all three cards only adds two";
    EXPECT_LE(config.EliteSkillChoiceUnlockForCurrencyCost.Value().ExactValue(), card);

    AGame::Service<LevelManager>()->StartLevel(night);
    Play(4);
    Tap(Level(), "Go");
    Play(2);
    AnswerDrafts();
    RunInstance& run = *CurrentLevel::Run();
    StageObject& button = *Find(CurrentLevel::Get<MagicButtonController>()->GetObject(), "Button");
    EXPECT_TRUE(button.IsActive());
    // Leaves up to three ordinary enemies alive, so that the level doesn't end, and heals the
    // player, so that they don't lose. Enemies that drop a choice of skills always die and don't
    // count towards the three, because || stops at the first true condition.
    auto leaveThree = [&] {
        int livingEnemies = 0;
        // The loop runs over a copy, because a dying enemy may leave the list.
        for (EnemyController* enemy : std::vector(run.Enemies().Enemies())) {
            if (enemy->Definition().DropsEliteSkillChoice() || ++livingEnemies > 3) enemy->Die();
        }
        run.Player()->HealByPercent(100);
        Play(0.5);
        AnswerDrafts();
    };
    auto isOver = [&] { return run.IsLastWaveOver && !CurrentLevel::Get<EnemySpawnerController>()->IsSpawningInProgress(); };
    // The limit of 1000 rounds ends the loop even if the wave doesn't end.
    for (int i = 0; i < 1000 && !isOver(); ++i) leaveThree();
    leaveThree();
    // Living enemies show that the level still goes on. So the button has disappeared because no
    // wave is left, not because the level is over.
    EXPECT_GT(run.Enemies().Count(), 0);
    EXPECT_FALSE(button.IsActive());
}

TEST_F(TheGame, DoesNotSellAHeroThatCanBeUnlockedForFree) {
    auto& scout = *Assets::Load<Entities::Skins::AGachaSkinDefinition>("data/skins/heroes/scout");
    IBaseOffer& offer = *Assets::Load<ABaseOfferDefinitionProvider>("data/skins/offers/scout")->GetCurrentBaseOffer();
    EXPECT_TRUE(offer.IsAvailable());
    // The player now has enough to unlock the hero, but hasn't done so yet. This alone must end
    // the offer.
    scout.AddGachaCurrency(scout.GetUnlockCost());
    EXPECT_FALSE(offer.IsAvailable());
}

TEST_F(TheGame, GrantsThePatrolRewardThatTheOfferShows) {
    UnlockMenu(5);
    IBaseOffer& offer = *Assets::Load<ABaseOfferDefinitionProvider>("data/patrol/offer")->GetCurrentBaseOffer();
    auto text = [](const Orvo::Rewards::Reward& reward) { return Orvo::Saving::JsonDocDataStorageUtils::Serialize(reward); };
    std::string shown = text(offer.GenerateFullReward());
    // Asking whether the offer is available must neither draw random numbers nor leave a fixed
    // seed behind, so the state is kept for a comparison.
    Engine::Random::State luck = Engine::Random::GetState();
    EXPECT_TRUE(offer.IsAvailable());
    EXPECT_EQ(Engine::Random::GetState(), luck) << "Whoever looks at the offer would always draw the same from the next chest";
    std::vector<Entities::Patrol::PatrolEarningsEvent> reported;
    AGame::GlobalEventAggregator().Register<Entities::Patrol::PatrolEarningsEvent>([&](const auto& patrol) { reported.push_back(patrol); });
    auto& analytics = StageObject::Create("Analytics").AddComponent<Orvo::Analytics::ListeningAnalytics>();
    static_cast<Orvo::Analytics::BaseAnalyticsManager*>(AGame::Service<Orvo::Analytics::IAnalytics>())->SetImplementation(&analytics);
    EXPECT_EQ(TryPurchaseOffer(offer), OfferPurchaseFailureReason::None);
    Play(1);
    for (const char* event : {R"(economy_spend {"sink":"patrol")", R"(economy_earn {"source":"patrol")"}) {
        auto isIt = [&](const std::string& received) { return received.starts_with(event); };
        EXPECT_EQ(std::ranges::count_if(analytics.received, isIt), 1) << event;
    }
    ASSERT_EQ(reported.size(), 1u);
    // The reported reward has already been claimed, and its text would show that. Resetting it
    // makes it comparable with the reward that was shown before the purchase.
    Orvo::Rewards::RewardUtils::ResetClaimedState(*reported[0].Rewards);
    EXPECT_EQ(text(reported[0].Rewards), shown);
    EXPECT_EQ(reported[0].ClaimMultiplicator, 1);
    EXPECT_EQ(reported[0].CurrencySpent.front().Value(), 10);
    EXPECT_NE(text(offer.GenerateFullReward()), shown) << "The next patrol finds other cards, although the free one is still running";

    auto& rules = *Assets::Load<Entities::Patrol::PatrolEarningsConfig>("data/patrol/config");
    // Replaces the reward of a bought patrol with one that is easy to count: 30 gems each, so 3
    // patrols must bring 90.
    rules.BoughtReward = Assets::Load<Orvo::Rewards::ARewardGenerator>("data/rewards/welcome");
    std::string three = text(AGame::Service<Entities::Patrol::PatrolEarningsManager>()->GetReward(3));
    EXPECT_NE(three.find(R"("gems","V":90)"), std::string::npos) << "30 gems for each patrol, but: " << three;
    // The configuration is a shared asset, so the change must not remain after this check.
    rules.BoughtReward = nullptr;
}

// An offer that already exists must end if the player can't use its reward any more, because the hero has all stars or the towers have their highest
// level.
TEST_F(TheGame, EndsOffersWhoseRewardIsNoLongerUseful) {
    // Creates a running offer from the current state. It exists before the hero and the towers are
    // finished, so the test shows that it really ends and isn't merely kept from starting.
    auto dealOf = [](const char* offer) {
        auto& provider = *Assets::Load<ABaseOfferDefinitionProvider>(offer);
        return std::make_unique<OfferInstance>(provider, *provider.GetCurrentBaseOffer());
    };
    UnlockMenu(5);
    auto shards = dealOf("data/seasons/chain/scout"), cards = dealOf("data/shop/deals/cards");
    EXPECT_TRUE(shards->IsAvailable());
    EXPECT_TRUE(cards->IsAvailable());
    auto& scout = *Assets::Load<Entities::Skins::AGachaSkinDefinition>("data/skins/heroes/scout");
    scout.SetUnlocked(true);
    scout.AddGachaCurrency(scout.GetRemainingUpgradeCost());
    while (scout.TryUpgradeStarLevel()) {
    }
    EXPECT_FALSE(shards->IsAvailable());
    for (auto* tower : Entities::Loadout::LoadoutManager::AllTowers()) tower->SaveData()->SetCurrentLoadoutLevel(tower->MaxLoadoutLevel());
    EXPECT_FALSE(cards->IsAvailable());
    // The steps of the chain are different. They must stay available even now that the hero and
    // the towers are finished, because one closed step would block those behind it.
    for (const char* page : {"page1", "page2", "page3"}) {
        for (const auto& step : Assets::Load<Entities::Seasonality::OfferChainPageDefinition>(std::string("data/seasons/chain/") + page)->Offers)
            EXPECT_TRUE(step->GetCurrentBaseOffer()->IsAvailable()) << "Nobody gets to the end of the chain without " << step->UniqueID();
    }
}

TEST_F(TheGame, SellsStagePacksInHardModeToo) {
    UnlockMenu(9);
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    auto* packs = AGame::Service<Entities::Shop::StageOffersManager>();
    auto isSold = [&] { return packs->GetOffersForStage(4, 4).front()->IsAvailable(); };
    EXPECT_TRUE(isSold());
    EXPECT_TRUE(Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badges/packs")->OwnNotificationEnabled());
    world->SetStageMode(Entities::Level::StageDiffMode::Hard);
    EXPECT_TRUE(isSold());
}

// A VIP member has already received the immediate reward, so the window must not promise it again. A premium member must see no offer of a
// subscription, because a second month at the same time would bring nothing.
TEST_F(TheGame, ShowsVipMembersOnlyTheRemainingBenefits) {
    // Opens the window anew for each question, so that it is built with the current membership.
    // The first Play gives windows that follow a purchase time to appear before they are closed.
    auto isShown = [this](const char* what) {
        Play(1);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        auto* circle = Assets::Load<Orvo::View::WindowDefinition>("data/windows/vip")->OpenWindow();
        Play(1);
        return Find(circle->GetWindowController()->GetObject(), what)->IsActive();
    };
    AGame::Service<Entities::Vip::VipManager>()->TryHandleVipPurchase(Entities::Vip::VipType::Basic);
    EXPECT_FALSE(isShown("At once")) << "The immediate reward of a basic member is still shown";
    EXPECT_TRUE(isShown("Subscription"));
    EXPECT_NE(Find(*TopWindow(), "Time")->GetComponent<Text>()->GetText(), "");
    AGame::Service<Entities::Vip::VipManager>()->TryHandleVipPurchase(Entities::Vip::VipType::Premium);
    EXPECT_FALSE(isShown("Subscription"));
}

TEST_F(TheGame, MembershipsAreSoldWithThePlaceFromWhichTheCircleWasOpened) {
    AGame::Service<Entities::Features::FeaturesManager>()->RecordFeatureVisit(
        *Assets::Load<Entities::Features::FeatureDefinition>("data/features/circle"));
    UnlockMenu(30);
    Tap(*Find(Home(), "Side"), "Unfold");
    Tap(Home(), "Circle", 1);
    std::vector<std::string> places;
    for (auto* offer : TopWindow()->GetComponentsInChildren<OfferDisplay>(true)) places.push_back(offer->LocationID());
    // The size is checked too, because Each also accepts an empty list.
    EXPECT_THAT(places, testing::AllOf(testing::SizeIs(4), testing::Each("home")));
}

TEST_F(TheGame, ListsTheWelcomeRewardOfAMembershipBeforeItsChestOpens) {
    AGame::Service<Entities::Vip::VipManager>()->TryHandleVipPurchase(Entities::Vip::VipType::Premium);
    Play(1);
    ASSERT_EQ(TopWindow()->Name(), "Claim(Clone)");
    EXPECT_FALSE(Find(*TopWindow(), "Chest")->IsActive());
}

TEST_F(TheGame, AdvisesPermanentMembersToEndTheirSubscription) {
    auto isAdvised = [this] {
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        auto* circle = Assets::Load<Orvo::View::WindowDefinition>("data/windows/vip")->OpenWindow();
        Play(1);
        return Find(circle->GetWindowController()->GetObject(), "Needless")->IsActive();
    };
    // Buys the monthly subscription through the store, where it keeps running. The permanent
    // membership below is granted directly and doesn't end it, so the player would go on paying
    // for nothing.
    AGame::Service<Orvo::Purchasing::IPurchasingManager>()->InitiatePurchase("circle_month");
    Play(1);
    Tap(*TopWindow(), "Yes", 3);
    EXPECT_FALSE(isAdvised());
    AGame::Service<Entities::Vip::VipManager>()->TryHandleVipPurchase(Entities::Vip::VipType::Premium, Entities::Vip::VipDurationMode::Permanent);
    EXPECT_TRUE(isAdvised());
    Tap(*TopWindow(), "Manage", 1);
    Tap(*TopWindow(), "Yes", 3);
    EXPECT_FALSE(isAdvised());
}

// After the paid month, the player opens the circle on a phone with another store. That store can't know whether the subscription still runs.
TEST_F(TheGame, WarnsOfASubscriptionInAnotherStoreBeforeThePurchase) {
    using namespace std::chrono;
    // The membership began 31 days ago and ends `untilEnd` from now, so days(-1) means that it
    // ended yesterday. A warning needs both another store and a membership that has ended. The
    // first and the third case below each lack one of these conditions.
    auto isWarned = [this](const char* store, days untilEnd) {
        auto& vip = *AGame::Service<Entities::Vip::VipManager>();
        Orvo::DateTime now = Orvo::DateTime::UtcNow();
        vip.Subscribe(Entities::Vip::VipType::Premium, now + untilEnd, now - days(31), store);
        Play(1);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        auto* circle = Assets::Load<Orvo::View::WindowDefinition>("data/windows/vip")->OpenWindow();
        Play(1);
        return Find(circle->GetWindowController()->GetObject(), "OtherStore")->IsActive();
    };
    EXPECT_FALSE(isWarned(Orvo::Purchasing::LocalStore::Name, days(-1)));
    EXPECT_TRUE(isWarned("GooglePlay", days(-1)));
    EXPECT_FALSE(isWarned("GooglePlay", days(1))) << "A member can't subscribe again";
}

TEST_F(TheGame, CancelsAPurchaseIfTheOfferEndsDuringConfirmation) {
    using namespace std::chrono;
    Time::SetWallClock([] { return sys_days(January / 6 / 2027) + hours(12); });
    Start();
    UnlockMenu(12);
    SeeWhatOpened();
    for (auto settled = CloseAutomaticWindows(); !settled.IsDone();) Play(0.5);
    Pocket("gems").Set(500, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Tap(Home(), "Shop", 1);
    Tap(*Find(Shop(), "Tabs"), "Stores");
    // Clicks the button directly, because it is outside the visible part of the list.
    Find(*Find(Shop(), "Royal"), "Buy")->GetComponent<Button>()->Clicked.Dispatch();
    Play(1);
    ASSERT_NE(TopWindow(), nullptr) << "A high price needs a confirmation";
    // The sale ends while the window waits for an answer. The purchase must therefore check the
    // offer again after the confirmation, and not only when the button is pressed.
    Time::SetWallClock([] { return sys_days(January / 7 / 2027) + hours(12); });
    Tap(*TopWindow(), "Yes");
    EXPECT_EQ(Pocket("gems").Value(), 500) << "The sale has ended, so nothing is bought";
    std::string said;
    Describe(AGame::Service<Entities::Global::MessagesManager>()->GetObject(), "", said);
    EXPECT_NE(said.find("This offer is over"), std::string::npos) << said;
}

TEST_F(TheGame, GivesAStarForEachPurchase) {
    UnlockMenu(5);
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto& stars = *Assets::Load<Orvo::DataStructures::AVariable<int>>("data/variables/stamps");
    int before = stars.GetValue();
    for (const char* product : {"gems_handful", "patron_pack"}) {
        AGame::Service<Orvo::Purchasing::IPurchasingManager>()->InitiatePurchase(product);
        Play(1);
        Tap(*TopWindow(), "Yes");
        Play(2);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        // The expected number rises by one in each round, so a product that gives no star or two
        // stars is noticed at once.
        EXPECT_EQ(stars.GetValue(), ++before) << product;
    }
    IBaseOffer& exchange = *Assets::Load<ABaseOfferDefinitionProvider>("data/shop/errands/stamps")->GetCurrentBaseOffer();
    // The player has exactly the price. The 0 afterwards shows that the stars are taken, and that
    // a purchase paid with them brings no new one.
    stars.SetValue(exchange.Pricing().VariablePrice());
    EXPECT_EQ(TryPurchaseOffer(exchange), OfferPurchaseFailureReason::None);
    EXPECT_EQ(stars.GetValue(), 0);
}

// The server uses these numbers to check purchases.
TEST_F(TheGame, SellsProductsWithTheGemsThatTheServerKnows) {
    UnlockMenu(5);
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto* store = AGame::Service<Orvo::Purchasing::IPurchasingManager>();
    int bought = 0;
    for (const auto& product : Orvo::Purchasing::CustomProductCatalog::Instance()->Products()) {
        if (!store->GetProduct(product.ID())) continue;  // this store doesn't sell it
        int before = Pocket("gems").Value();
        store->InitiatePurchase(product.ID());
        Play(1);
        Tap(*TopWindow(), "Yes");
        Play(2);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        EXPECT_EQ(Pocket("gems").Value() - before, product.Gems) << product.ID();
        ++bought;
    }
    EXPECT_GE(bought, 10);
}

// If the player lacks coins, the game offers one of the merchant's packs of coins, with its current discount or doubled reward.
TEST_F(TheGame, OffersACoinPackIfThePlayerLacksCoins) {
    changeContent = [] {
        const JsonSerializer designers({.form = DataForm::Fields, .replaceLists = true});
        for (const char* offer : {"data/shop/coins/bag", "data/shop/coins/barrel"})  // removes the sales that may be running
            designers.Populate(R"({"variants": []})", *Assets::Load<OfferDefinitionProvider>(offer));
    };
    Start();
    UnlockMenu(5);
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto &coins = Pocket("coins"), &gems = Pocket("gems");
    // Sets both currencies, asks for a price in coins and buys the pack that the game suggests.
    // Returns the coins gained and the gems paid, so the expectations below are pairs of these two
    // numbers.
    auto buyWhatHelps = [&](int has, int price) {
        coins.Set(has, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        gems.Set(100, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        EXPECT_TRUE(Orvo::Currencies::IShopping::TryOpenShopForMissing(std::vector{coins.Amount().CopyWithValue(price)}));
        Play(1);
        Tap(*TopWindow(), "Buy");
        Play(1);
        return std::pair(coins.Value() - has, 100 - gems.Value());
    };
    // The size of the packs depends on the player's progress, so it is calculated after
    // UnlockMenu.
    int purse = Orvo::Rewards::PayScale::RewardFor(1.5).Value(), bag = Orvo::Rewards::PayScale::RewardFor(4.5).Value();
    EXPECT_EQ(buyWhatHelps(10, 200), std::pair(purse, 10)) << "The smallest pack is enough";
    EXPECT_EQ(buyWhatHelps(100, 1200), std::pair(2 * bag, 40)) << "The first bag is doubled";
    // The same pack cost 10 gems at the first purchase, so its discount is used up by now.
    EXPECT_EQ(buyWhatHelps(100, 200), std::pair(purse, 15));
}

// The highest levels of buildings cost both. The shop exchanges blueprints, but sells no stardust.
TEST_F(TheGame, SellsNoBlueprintsIfStardustIsAlsoMissing) {
    UnlockMenu(200);
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    std::vector<Orvo::Currencies::CurrencyAmount> price;
    for (const char* currency : {"blueprints", "stardust"}) {
        Pocket(currency).Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        price.push_back(Pocket(currency).Amount().CopyWithValue(10));
    }
    // First, both currencies are missing, and no window may open, because blueprints alone
    // wouldn't help. Then pop_back removes the stardust, which was added last, and the shop must
    // open. The order matters, since a window from the other case would still be on top.
    for (bool isAlsoMissing : {true, false}) {
        EXPECT_TRUE(Orvo::Currencies::IShopping::TryOpenShopForMissing(price));
        Play(1);
        EXPECT_EQ(TopWindow() == nullptr, isAlsoMissing);
        price.pop_back();
    }
}

// Returns the lowest price for at least `needed` units, if each pack can be bought any number of times.
double Cheapest(int needed, const std::vector<std::pair<int, double>>& packs) {
    // costs[n] is the lowest price for at least n units. A pack may bring more than is needed, so
    // the rest is cut off at 0. With packs of 3 for 2 and 5 for 3, 4 units cost 3, and 7 units
    // cost 5. `needed` must not be negative, and sizes must be above 0, so that the smaller
    // amounts are ready before the larger ones.
    std::vector<double> costs(needed + 1, 0);
    for (int amount = 1; amount <= needed; ++amount) {
        costs[amount] = std::numeric_limits<double>::max();
        for (auto [size, price] : packs) costs[amount] = std::min(costs[amount], costs[std::max(amount - size, 0)] + price);
    }
    return costs[needed];
}

// The discount that a pack shows must be correct in comparison with the merchant's own prices.
TEST_F(TheGame, SellsPacksWithTheDiscountThatIsShown) {
    auto* gems = Pocket("gems").Amount().Definition();
    auto* coins = Pocket("coins").Amount().Definition();
    auto* store = AGame::Service<Orvo::Purchasing::IPurchasingManager>();
    auto* offers = AGame::Service<Orvo::Offers::BaseOfferManager>();
    auto euros = [&](const std::string& product) { return static_cast<double>(store->GetProduct(product)->Metadata.LocalizedPrice); };
    auto given = [](const Orvo::Rewards::Reward& reward, const Orvo::Currencies::ABaseCurrencyDefinition* currency) {
        int sum = 0;
        for (const auto& part : Orvo::Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(reward))
            sum += part.Definition() == currency ? part.Value() : 0;
        return sum;
    };
    std::vector<std::pair<int, double>> gemPacks, coinPacks;
    for (const char* product : {"gems_handful", "gems_pouch", "gems_casket"})
        gemPacks.emplace_back(offers->GetRealCurrencyOffer(product)->AmountOf(gems), euros(product));
    for (const char* bag : {"purse", "bag", "barrel"}) {
        auto* offer = As<IBaseOffer>(Assets::Load<ABaseOfferDefinitionProvider>(std::string("data/shop/coins/") + bag));
        coinPacks.emplace_back(given(offer->GenerateReward(), coins), offer->Prices().front().Value());
    }

    Json packs = Content::Read("data/shop/packs/specials");
    int checked = 0;
    for (const Json& pack : packs["offers"]) {
        auto reward = Assets::Load<Orvo::Rewards::ARewardGenerator>(pack["reward"]["generator"].get<std::string>())->GenerateReward(true, nullptr);
        // Keys aren't converted to gems directly: each counts for as many coins as the exchange
        // asks for it.
        int keyInCoins = offers->GetVirtualCurrencyOffer("key_for_coins")->GetPrice().Value();
        int money = given(reward, coins) + keyInCoins * given(reward, Pocket("keys").Amount().Definition());
        // Coins and keys become the lowest number of gems that buys them, the pack's own gems are
        // added, and the sum becomes the lowest price in the store. Other parts of the pack add
        // nothing, so they can't make a discount look better than it is.
        double otherwise = Cheapest(given(reward, gems) + static_cast<int>(Cheapest(money, coinPacks)), gemPacks);
        // If the parts cost 20 and the pack shows a discount of 60, it may cost at most 20 * 40.5
        // / 100 = 8.10. The half percent leaves room for rounding.
        EXPECT_LE(euros(pack["ID"]), otherwise * (100.5 - pack["discount"].get<double>()) / 100)
            << pack["ID"] << " costs " << otherwise << " if its parts are bought separately";
        ++checked;
    }
    EXPECT_EQ(checked, 3);
}

// Returns all chests that are sold for this currency, alone or with other goods.
std::set<const Orvo::Rewards::ChestDefinition*> ChestsFor(const Orvo::Currencies::ABaseCurrencyDefinition& currency) {
    std::set<const Orvo::Rewards::ChestDefinition*> chests;
    for (const auto& provider : OfferDefinitionsTranslator::Instance()->GetDefinitions()) {
        // Looks at all offers of a provider, not just the current one, so that chests from sales
        // that aren't running are included. The set keeps each chest once, even if several offers
        // contain it.
        for (IBaseOffer* offer : provider->GetAllOffers()) {
            auto isPrice = [&](const auto& price) { return price.Definition() == &currency; };
            if (std::ranges::none_of(offer->Prices(), isPrice)) continue;
            for (const auto& part : Orvo::Rewards::RewardUtils::FlattenRewardInstanceToList(offer->GenerateReward()))
                if (auto* chest = As<Orvo::Rewards::ChestRewardInstance>(part.get())) chests.insert(chest->Definition());
        }
    }
    return chests;
}

// The info bubble of a chest promises this. It shows one picture for each record.
TEST_F(TheGame, FillsSoldChestsWithAllPossibleKindsEquallyOften) {
    using namespace Entities::Equipment;
    UnlockMenu(400);
    auto* gear = AGame::Service<SocketedEquipmentManager>();
    for (auto* item : gear->AllEquipmentTypeDefinitions()) gear->GetEquipmentByType(*item).SetLevel(50);  // unlocks all kinds of sketches
    auto chests = ChestsFor(Pocket("gems").Definition());
    EXPECT_FALSE(chests.empty());
    for (const auto* chest : chests) {
        auto* content = As<const Orvo::Rewards::BundleDefinition>(chest->RewardGenerator());
        ASSERT_NE(content, nullptr) << chest->UniqueID();
        for (const auto& record : content->Records()) {
            constexpr int opened = 4000;
            std::map<std::string, int> kinds;
            for (int i = 0; i < opened; ++i) {
                auto reward = record.TryGenerateReward(true, nullptr);
                auto* rune = As<GemRewardInstance>(reward.get());
                ++kinds[rune ? rune->Gem()->BonusDefinition()->UniqueID() + " " + rune->Gem()->Rarity()->UniqueID()
                             : Orvo::Rewards::RewardsAnalytics::GetRewardString(reward.get())];
            }
            // With 8 kinds, each is expected 500 times, and counts from 389 to 611 pass, since 5 *
            // sqrt(500) is about 111.8. This is more than five standard deviations, so chance
            // alone hardly makes the test fail.
            double expected = static_cast<double>(opened) / static_cast<double>(kinds.size());
            for (const auto& [kind, count] : kinds) EXPECT_NEAR(count, expected, 5 * std::sqrt(expected)) << kind << " in " << chest->UniqueID();
        }
    }
}

// A price that is crossed out must have been the usual one for the last month.
TEST_F(TheGame, SellsProductsAtTheFullPriceForAMonthBeforeEachSale) {
    using namespace std::chrono;
    constexpr int month = 30;
    std::map<std::string, int> daysAtFullPrice;
    for (sys_days day = January / 1 / 2027; day < sys_days(January / 1 / 2028); day += days(1)) {
        Time::SetWallClock([day] { return day; });
        for (const auto& provider : OfferDefinitionsTranslator::Instance()->GetDefinitions()) {
            auto* offer = provider->GetCurrentBaseOffer();
            if (!offer || offer->Pricing().ProductID().empty()) continue;
            // The count starts with a full month, because the days before January aren't simulated
            // and a sale in the first days would fail otherwise.
            int& count = daysAtFullPrice.try_emplace(provider->UniqueID(), month).first->second;
            // Only the first day of a sale is checked, because the line below keeps the count at 0
            // while the sale lasts. If a sale ends on 10 February and the next one begins on 5
            // March, the count is 22, and the test fails.
            if (offer->FullPricing() && count > 0) EXPECT_GE(count, month) << offer->OfferID() << " on " << Orvo::DateTime::UtcNow().ToText();
            count = offer->FullPricing() ? 0 : count + 1;
        }
    }
}

}  // namespace
