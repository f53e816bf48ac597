/*
 * Does a player's routine between nights by calling the game's own services: the claiming
 * functions collect rewards, and the spending functions turn the currencies into upgrades and
 * purchases. Nothing is stored here, so each function can be called again and works from the state
 * it finds. Most loops repeat one action until the game refuses it, and that refusal is what ends
 * them. Everything that belongs to a season goes through ForEachInSeasons, which skips seasons
 * that are closed. OpenDiceBoard must have finished before UseDiceAndDraws, because boards that
 * were never opened are skipped there.
 */
#include "workshop/Chores.h"

#include <algorithm>

#include "engine/content/Assets.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "game/level/fight/towers/ILevelableProfileManager.h"
#include "game/meta/bestiary/BestiaryManager.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/CurrencyGeneratorModule.h"
#include "game/meta/buildings/OfflineEarningsModule.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/GemMergeManager.h"
#include "game/meta/equipment/QuickUpgradeOrder.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/skins/GachaSkins.h"
#include "game/meta/skins/SkinManager.h"
#include "game/meta/skins/artifacts/ArtifactSkinModule.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/board/BoardEventModule.h"
#include "liveops/board/BoardRewardModules.h"
#include "liveops/challenges/ChallengeProgressRewards.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/dailypass/DailyRewardsManager.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/PricingData.h"
#include "liveops/patrol/PatrolEarningsManager.h"
#include "liveops/quests/QuestManager.h"
#include "liveops/seasonoffers/SeasonOffers.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/luckydraw/LuckyDrawProgressRewardsModule.h"
#include "liveops/shop/DailyShopManager.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"
#include "workshop/Shortcuts.h"

namespace App {

using namespace Entities;
using Entities::Level::ATowerDefinition;
using Entities::Level::StageDiffMode;
using Entities::Loadout::LoadoutManager;
using Orvo::Core::AGame;
using Claimed = Orvo::Rewards::IGlobalRewardClaimer::Result;

// Calls `visit` for all modules of type T in active seasons that the player has unlocked.
template <class T, class Use>
static void ForEachInSeasons(Use&& visit) {
    auto* seasons = AGame::Service<Orvo::Seasonality::SeasonalityManager>();
    if (!seasons) return;
    // Walks over a copy of the list, so the loop stays valid if `visit` makes the manager add or
    // remove seasons.
    for (const auto& season : std::vector(seasons->Seasons())) {
        if (!season || !season->IsActive() || !season->Definition()->IsOpen()) continue;
        for (T* module : season->template GetModulesImplementing<T>()) visit(*module);
    }
}

void ClaimStarChests() {
    for (const auto& stage : AGame::Service<WorldProgress::WorldManager>()->UnlockedStageInstances()) {
        for (StageDiffMode mode : {StageDiffMode::Normal, StageDiffMode::Hard}) {
            auto& played = stage->GetModeInstance(mode);
            // Star indices start at 0, so a total of 3 tries 0, 1 and 2. The result is ignored,
            // because a star that can't be claimed must not keep the later ones from being tried.
            for (int star = 0; star < played.GetTotalStarCount(); ++star) played.TryClaimStarReward(star);
        }
    }
}

void ClaimQuestRewards() {
    auto* manager = AGame::Service<Orvo::QuestSystem::QuestManager>();
    if (!manager || !manager->AreQuestsUnlocked()) return;
    for (const auto& category : manager->QuestCategories()) {
        for (const auto& quest : Orvo::QuestSystem::Quests(category->RunningCategory().CurrentQuests())) {
            // One quest may be claimable several times in a row. A refused claim ends the loop
            // even if the quest still says that it is claimable, otherwise this would never stop.
            while (quest->IsClaimable() && quest->TryClaim()) {
            }
        }
    }
}

void ClaimFreeOffers() {
    using enum Orvo::UniversalOffers::PricingType;
    // Returns true only after a successful purchase, so it can serve as a loop condition. A
    // missing offer, an unavailable one or one with another type of price returns false and costs
    // nothing. Variable prices are accepted together with free ones.
    auto tryPurchase = [](Orvo::UniversalOffers::IBaseOffer* offer) {
        bool isFree = offer && offer->IsAvailable() && (offer->Pricing().Type() == Free || offer->Pricing().Type() == Variable);
        return isFree && TryPurchaseOffer(*offer) == Orvo::UniversalOffers::OfferPurchaseFailureReason::None;
    };
    for (const char* gems : {"data/shop/gifts/gems", "data/shop/errands/stamps"}) {
        auto* sale = Engine::Assets::Load<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>(gems);
        // Asks for the current offer again in each round, because the provider may have a
        // different one after a purchase.
        while (sale && tryPurchase(sale->GetCurrentBaseOffer())) {
        }
    }
    if (auto* shop = AGame::Service<DailyShop::DailyShopManager>()) {
        // Tries each deal once and ignores the result, so a deal with a price doesn't hide a free
        // one behind it.
        for (const auto& deal : DailyShop::Deals(shop->CurrentOffers())) tryPurchase(deal.get());
    }
    ForEachInSeasons<Seasonality::OfferChainModule>([&](auto& chain) {
        // The number of purchased offers is the index of the next one: after two purchases it asks
        // for index 2. The chain ends at the first offer that isn't free, even if free ones
        // follow.
        while (chain.HasRemainingOffers() && tryPurchase(chain.GetOffer(0, chain.PurchasedOffers()))) {
        }
    });
}

namespace {

void OpenLetters() {
    auto* news = AGame::Service<Orvo::News::NewsManager>();
    if (!news) return;
    // Uses a copy of the list, because opening letters and taking gifts may change the manager's
    // own one.
    for (const auto& letter : std::vector(news->NewsInstances())) {
        news->RecordNewsInstanceOpened(letter->ID());
        Orvo::Rewards::Reward reward;
        Claimed result;
        // Searches again after each gift, so a letter with several gifts is emptied. Without the
        // break, a gift that can't be claimed would be found again forever.
        while (auto* gift = Orvo::News::ARewardNewsComponent::TryGetUnclaimed(*letter)) {
            if (!gift->InvokeActionSilently(letter, reward, result)) break;
        }
    }
}

const auto& AllBuildings() { return Buildings::BuildingTranslator::Instance()->GetDefinitions(); }

void CollectFromBuildings() {
    for (const auto& building : AllBuildings()) {
        Orvo::Rewards::Reward reward;
        Claimed result;
        // A building may have both modules, so they are checked independently. The reward and the
        // result are only there because the calls need them, and nobody reads them here.
        if (auto* generator = building->TryGetBuildingModule<Buildings::CurrencyGeneratorModule>()) generator->ClaimAllRewardsSilent(result, reward);
        if (auto* earnings = building->TryGetBuildingModule<Buildings::OfflineEarningsModule>()) earnings->ClaimAllRewardsSilent(result, reward);
    }
}

void TakeLevelRewards() {
    auto* profile = AGame::Service<Level::ILevelableProfileManager>();
    // Starts at 2, because nobody rises to level 1, and includes the current level: at level 4 it
    // checks 2, 3 and 4, at level 1 nothing. Without a profile the loop doesn't begin.
    for (int level = 2; profile && level <= profile->Level(); ++level) {
        if (profile->IsLvlUpRewardClaimable(level)) profile->ClaimLvlUpReward(level, std::make_shared<Orvo::Rewards::InstantClaimMetaData>());
    }
}

}  // namespace

void ClaimOpenRewards() {
    TakeLevelRewards();
    OpenLetters();
    CollectFromBuildings();
    if (auto* patrol = AGame::Service<Patrol::PatrolEarningsManager>(); patrol && patrol->IsFreeClaimAvailable()) patrol->TryClaimFreeReward();
    if (auto* week = AGame::Service<DailyPass::DailyRewardsManager>(); week && week->IsAnyRewardClaimable())
        week->TryClaimRewards(*week, week->Today(), {});
    ForEachInSeasons<Orvo::Seasonality::BattlePassSeasonModule>([](auto& pass) {
        if (pass.HasUnclaimedRewards()) pass.TryClaimReward(Orvo::Seasonality::BattlePassClaimMode::All);
        // Asked after the claim above, so the answer already takes the claimed rewards into
        // account.
        if (pass.IsBonusBankClaimable()) pass.TryClaimBonusBankReward();
    });
    Orvo::Rewards::Reward reward;
    Claimed result;
    // The building file must exist and be readable, because it is loaded on each call, even when
    // the bestiary has nothing to give.
    auto* archive =
        Engine::Assets::Load<Buildings::BuildingDefinition>("data/buildings/archive")->TryGetBuildingModule<Buildings::ConstructionModule>();
    auto* bestiary = AGame::Service<Bestiary::BestiaryManager>();
    // Rewards of the bestiary stay unclaimed until the archive has been built.
    if (bestiary && bestiary->HasUnclaimedReward() && archive->CurrentState() == Buildings::ConstructionState::Constructed)
        bestiary->TryClaimAllSilent(result, reward);
}

void ClaimChallengeRewards() {
    auto atOnce = std::make_shared<Orvo::Rewards::InstantClaimMetaData>();
    ForEachInSeasons<Seasonality::AChallengeProgressRewardsModule>([&](auto& ladder) { ladder.ClaimAllRewards(atOnce); });
    ForEachInSeasons<Seasonality::CheckpointChallengeModule>([&](auto& challenge) {
        // Takes all open interval rewards before the challenge advances. Both loops end at the
        // first refusal.
        while (challenge.TryToClaimIntervalReward(atOnce)) {
        }
        while (challenge.Advance()) {
        }
    });
}

void SpendOnTowers() {
    auto* loadout = AGame::Service<LoadoutManager>();
    while (loadout) {
        // Reads the towers again in each round, because every upgrade changes levels and what is
        // still affordable. This is a copy, so erasing from it leaves the loadout alone.
        std::vector<ATowerDefinition*> affordable = loadout->AllUnlockedTowers();
        std::erase_if(affordable, [&](ATowerDefinition* tower) { return !loadout->CanUpgrade(*tower); });
        // The check for an empty list must come first, because min_element would return an end
        // iterator that can't be dereferenced. With levels 3, 1 and 2, all affordable, the second
        // tower rises to 2. Then the second and third are equal, and the first of them is next.
        if (affordable.empty() || !loadout->UpgradeTower(**std::ranges::min_element(affordable, {}, &ATowerDefinition::CurrentLoadoutLevel))) return;
    }
}

void SpendOnBuildings() {
    auto& currencies = *AGame::Service<Orvo::Currencies::ICurrencyManager>();
    // Buildings share the currencies, so those that come first in the definitions are served
    // first.
    for (const auto& building : AllBuildings()) {
        auto* construction = building->TryGetBuildingModule<Buildings::ConstructionModule>();
        if (construction && construction->CurrentState() == Buildings::ConstructionState::ReadyForConstruction &&
            currencies.HasEnoughCurrencyTotal(construction->ConstructionCost())) {
            construction->TryStartConstruction(true);
        }
        auto* upgrading = building->TryGetBuildingModule<Buildings::UpgradingModule>();
        // Starts at most one upgrade per building and call, while the talents below are upgraded
        // until the game refuses.
        if (upgrading && upgrading->CanUpgrade()) upgrading->TryStartUpgrade(true);
        auto* talentModule = building->TryGetBuildingModule<Buildings::TalentModule>();
        if (!talentModule) continue;
        for (auto* talent : talentModule->GetActiveTalents()) {
            while (talentModule->HasEnoughForUpgrade(*talent) && talentModule->TryUpgradeTalent(*talent)) {
            }
        }
    }
}

void SpendOnGear() {
    auto* equipment = AGame::Service<Equipment::SocketedEquipmentManager>();
    if (!equipment) return;
    if (auto order = Equipment::QuickUpgradeOrder::Calculate(*equipment); !order.IsEmpty()) order.TryExecute(*equipment);
    // Merges before the gems are placed, so the recommendation can choose from the merged ones.
    if (auto* merging = AGame::Service<Equipment::GemMergeManager>()) merging->MergeAll();
    equipment->EquipRecommendedGems();
}

// Puts the relics with the most stars into the places.
static void PlaceRelics(Skins::ArtifactSkinModule& relics) {
    // Empties all slots before filling any, so relics from an earlier choice don't occupy places
    // while the new one is made.
    for (int slot = 0; slot < relics.SlotCount(); ++slot) relics.UnequipFromSlot(slot);
    for (int slot = 0; slot < relics.SlotCount(); ++slot) {
        auto candidates = relics.GetCandidatesForSlot(relics.GetSlot(slot));
        std::erase_if(candidates, [&](auto* relic) { return !relics.CanEquipInSlot(*relic, slot); });
        // Lower slots choose first. With 2, 4 and 4 stars, the first relic with 4 is taken. A slot
        // without a suitable relic stays empty.
        if (!candidates.empty()) relics.TryEquipToSlot(**std::ranges::max_element(candidates, {}, &Skins::ArtifactDefinition::StarLevel), slot);
    }
}

// Unlocks and upgrades heroes and relics, and selects those with the most stars.
void SpendOnHeroes() {
    auto* skins = AGame::Service<Skins::SkinManager>();
    if (!skins) return;
    for (const auto& skinModule : skins->SkinModules()) {
        auto* module = Engine::As<Skins::AGachaSkinModule>(skinModule.Get());
        if (!module) continue;
        Skins::AGachaSkinDefinition* best = nullptr;
        for (auto* skin : module->GetAllGachaSkins()) {
            // Unlocks before upgrading, so a new skin can gain stars and be selected in the same
            // pass.
            if (!skin->IsUnlocked() && skin->CanUnlock()) skin->TryUnlockWithCurrency();
            while (skin->CanUpgradeStarLevel() && skin->TryUpgradeStarLevel()) {
            }
            // Compares after the upgrades of this skin. Only a higher level replaces the best one,
            // so with 3, 5 and 5 stars the second skin wins.
            if (skin->IsUnlocked() && (!best || skin->StarLevel() > best->StarLevel())) best = skin;
        }
        // Relics fill several slots, so `best` counts only for the other modules, which wear a
        // single skin.
        if (auto* relics = Engine::As<Skins::ArtifactSkinModule>(module)) PlaceRelics(*relics);
        else if (best && !best->IsEquipped()) best->Equip();
    }
}

void BuyChests() {
    for (const char* chest : {"royal", "fine", "plain"}) {
        auto* sale = Engine::Assets::Load<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>(std::string("data/shop/chests/") + chest);
        auto* offer = sale ? sale->GetCurrentBaseOffer() : nullptr;
        // Repeats until the offer is sold out or the purchase fails, for example for lack of
        // currency, and then goes on to the next chest.
        while (offer && offer->IsAvailable() && TryPurchaseOffer(*offer) == Orvo::UniversalOffers::OfferPurchaseFailureReason::None) {
        }
    }
}

Engine::Task<> OpenDiceBoard() {
    ForEachInSeasons<Seasonality::BoardEventModule>([](auto& board) {
        if (board.IsInProgress() && !board.HasBoard()) board.OpenBoardEventWindow();
    });
    // Waits until the opened windows are closed, so the caller continues without them.
    co_await CloseAutomaticWindows();
}

void UseDiceAndDraws() {
    auto atOnce = std::make_shared<Orvo::Rewards::InstantClaimMetaData>();
    const Seasonality::BoardRollMultiplier singleRoll;
    ForEachInSeasons<Seasonality::BoardEventModule>([&](auto& board) {
        if (!board.HasBoard()) return;
        // Claims the ladders of all open seasons, not only those of this board.
        auto takeGoals = [&] { ForEachInSeasons<Seasonality::ABoardLadderModule>([&](auto& ladder) { ladder.ClaimAllRewards(atOnce); }); };
        // Claims goals before the first roll and after each one, so dice among the rewards count
        // in the next condition. Premium dice go first, each with a chosen 6.
        for (takeGoals(); board.HasPremiumDice() && board.TryRollCustom(6, singleRoll); takeGoals()) {
        }
        // Needs no claim at the start, because the loop above always ends with one. With a cost of
        // 2 and a balance of 5 it rolls twice and keeps 1, unless a goal gives more.
        for (; board.RollCurrency().Balance() >= singleRoll.RollCost && board.TryRoll(singleRoll); takeGoals()) {
        }
    });
    auto& currencies = *AGame::Service<Orvo::Currencies::ICurrencyManager>();
    ForEachInSeasons<Seasonality::LuckyDrawModule>([&](auto& draw) {
        // A free draw is enough to continue, even if the currency for a paid one is missing.
        while ((draw.IsFreeDrawAvailable() || currencies.HasEnoughCurrency(draw.SingleDrawCostAmount())) && draw.DrawSingle()) {
        }
    });
    // Comes after all draws, so the progress of each one counts.
    ForEachInSeasons<Seasonality::LuckyDrawProgressRewardsModule>([&](auto& steps) { steps.ClaimAllRewards(atOnce); });
    ForEachInSeasons<Seasonality::OffersModule>([](auto& stall) {
        for (const auto& offer : stall.GetOffers()) {
            // Buys last, so currencies won above can be spent here. An offer that is too expensive
            // only ends its own loop, and the next one is still tried.
            while (offer->IsAvailable() && TryPurchaseOffer(*offer) == Orvo::UniversalOffers::OfferPurchaseFailureReason::None) {
            }
        }
    });
}

}  // namespace App
