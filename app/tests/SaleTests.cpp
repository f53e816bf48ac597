#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "app/tests/TheGame.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/saving/JsonDocDataStorageUtils.h"
#include "framework/saving/containers/IPersistentDataContainer.h"
#include "game/meta/skins/GachaSkins.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/patrol/PatrolEarningsManager.h"

namespace {

using namespace App;
using namespace Orvo::UniversalOffers;

// All that the player has, by the variables that keep it, but for the books of purchases and of what he has done.
class Belongings {
public:
    Belongings() {
        for (const auto& file : std::filesystem::recursive_directory_iterator("content/data")) {
            std::string id = std::filesystem::relative(file.path(), "content").replace_extension().generic_string();
            bool isBook = id.starts_with("data/offers/") || id.starts_with("data/quests/") || id.starts_with("data/specialOffers/");
            if (file.path().extension() != ".json" || isBook) continue;
            Json data = Content::Read(id);
            if (data.is_object() && data.value("dataContainerDefinition", Json()) == "data/saves/progress")
                _variables[id] = Assets::Load<Orvo::Saving::IPersistentDataContainer>(id);
        }
    }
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

// Buys everything twice. What can be bought again brings again what it brought.
TEST_F(TheGame, IsSoldNothingThatAddsNothing) {
    using namespace std::chrono;
    Time::SetWallClock([] { return sys_days(December / 22 / 2026); });
    Start();
    KnowTheWay(12);
    Belongings belongings;
    auto buy = [&](IBaseOffer& offer) -> std::optional<std::set<std::string>> {
        PurchaseContext purchase(offer, "test");
        if (purchase.HasFailed()) return std::nullopt;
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
        bool isSurprise = std::ranges::any_of(parts, [](const auto& part) { return Is<Orvo::Rewards::ChestRewardInstance>(part.get()); });
        auto first = buy(*offer);
        if (!first) continue;
        ++bought;
        EXPECT_FALSE(first->empty()) << offer->OfferID();
        auto again = buy(*offer);
        if (!again) continue;
        EXPECT_FALSE(again->empty()) << offer->OfferID();
        EXPECT_TRUE(isSurprise || std::ranges::includes(*again, *first))
            << offer->OfferID() << " brought " << Join(*first) << "\nand then " << Join(*again);
    }
    EXPECT_GT(bought, 40);
}

TEST_F(TheGame, IsSoldNoHeroWhomHeCanHaveForNothing) {
    auto& scout = *Assets::Load<Entities::Skins::AGachaSkinDefinition>("data/skins/heroes/scout");
    IBaseOffer& offer = *Assets::Load<ABaseOfferDefinitionProvider>("data/skins/offers/scout")->GetCurrentBaseOffer();
    EXPECT_TRUE(offer.IsAvailable());
    scout.AddGachaCurrency(scout.GetUnlockCost());
    EXPECT_FALSE(offer.IsAvailable());
}

TEST_F(TheGame, BuysThePatrolThatWasShown) {
    KnowTheWay(5);
    IBaseOffer& offer = *Assets::Load<ABaseOfferDefinitionProvider>("data/patrol/offer")->GetCurrentBaseOffer();
    auto text = [](const Orvo::Rewards::Reward& reward) { return Orvo::Saving::JsonDocDataStorageUtils::Serialize(reward); };
    std::string shown = text(offer.GenerateFullReward());
    std::vector<Entities::Patrol::PatrolEarningsEvent> reported;
    AGame::GlobalEventAggregator().Register<Entities::Patrol::PatrolEarningsEvent>([&](const auto& patrol) { reported.push_back(patrol); });
    EXPECT_EQ(TryPurchaseOffer(offer), OfferPurchaseFailureReason::None);
    ASSERT_EQ(reported.size(), 1u);
    Orvo::Rewards::RewardUtils::ResetClaimedState(*reported[0].Rewards);
    EXPECT_EQ(text(reported[0].Rewards), shown);
    EXPECT_EQ(reported[0].ClaimMultiplicator, 1);
    EXPECT_EQ(reported[0].CurrencySpent.front().Value(), 10);
}

}  // namespace
