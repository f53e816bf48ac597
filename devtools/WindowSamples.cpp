/*
 * Opens a game window by the path of its data asset and fills it with sample data, partly fixed
 * and partly taken from the running game. Open loads the asset, decides which window shows it and,
 * for a plain window, asks For for the data. For looks up the window's ID in one table, whose
 * entries call the small builder functions above it. A builder runs only at that lookup, so it
 * sees the seasons, the battle and the services as they are at that moment. An ID without an entry
 * gives an empty Param, as do several builders when the live object they need is missing.
 */
#include "devtools/WindowSamples.h"

#include <functional>
#include <map>

#include "engine/content/Assets.h"
#include "engine/objects/Scene.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "framework/ui/window/DialogWindow.h"
#include "framework/ui/window/ErrorWindow.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/view/ui/EnemyDetails.h"
#include "game/level/view/ui/MagicButton.h"
#include "game/level/view/ui/Revive.h"
#include "game/level/view/ui/TowerInfo.h"
#include "game/level/view/ui/TowerUpgradeTrackWindow.h"
#include "game/meta/buildings/ABuildingModule.h"
#include "game/meta/buildings/TalentDisplays.h"
#include "game/meta/equipment/EquipmentItemWindow.h"
#include "game/meta/equipment/GemInfo.h"
#include "game/meta/equipment/GemRewards.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/TowerMaterialRewards.h"
#include "game/meta/profile/ProfileLevelUpWindow.h"
#include "game/meta/profile/PublicProfileViews.h"
#include "game/meta/profile/TowerUnlockReward.h"
#include "game/meta/skins/GachaSkinViews.h"
#include "game/meta/skins/SkinRewards.h"
#include "game/meta/skins/SkinViews.h"
#include "game/meta/skins/heroes/HeroSkins.h"
#include "game/meta/world/StageInfoWindowController.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/challenges/TrialCardModule.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardInstance.h"
#include "liveops/leaderboards/LeaderboardsManager.h"
#include "liveops/luckywheel/LuckyWheelDefinitions.h"
#include "liveops/notifications/NotificationGroups.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/battlepass/BattlePassWindows.h"
#include "liveops/seasons/luckydraw/LuckyDrawModule.h"
#include "liveops/seasons/modules/SeasonCurrencyModules.h"
#include "liveops/shop/MissingMoney.h"
#include "liveops/shop/ShopWindow.h"
#include "liveops/specialoffers/SpecialOffer.h"
#include "liveops/trackoffers/TrackOffers.h"
#include "services/account/IPlayerAccount.h"
#include "services/ads/networks/SimulatedAdNetwork.h"
#include "services/ads/offerwall/SimulatedOfferWall.h"
#include "services/clientupdates/ClientUpdateManager.h"
#include "services/cloud/CloudCopy.h"
#include "services/cloud/EGSErrorWindow.h"
#include "services/cloud/EGSResponse.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"
#include "services/packs/PlayAssetDeliveryManager.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/offers/BaseOfferManager.h"
#include "services/purchasing/stores/WebShop.h"

namespace Orvo::Debugging {

using namespace Entities;
using Core::AGame;
using Core::Param;
using Currencies::CurrencyAmount;
using Engine::Assets;

namespace {

// The compiler joins the two literals into one text. It ends with an empty line, so copies that
// Longer puts one after the other read as separate paragraphs.
constexpr const char* LongText =
    "The night was long, and the watch held. Take what the frontier has left for you, rest a little, and come back before the lanterns go out. "
    "Whoever reads this far knows that a letter may be longer than a phone is high.\n\n";

// The two saves between which the player must choose: one on this device, and one in the cloud.
Param TwoSaves() {
    // Now is set first because both play times below are counted back from it. The save on this
    // device is 9 hours old and the one in the cloud 75 minutes, so the cloud has the newer one.
    CloudSave::TwoSaves saves{.Now = DateTime::UtcNow()};
    // Neither save is ahead in everything, so the choice isn't obvious: this one has more coins
    // (77123 against 1330), while the one in the cloud has more gems (1085 against 5), more games
    // played and a higher CurrentLevel.
    saves.Here.Texts = {
        {"world", R"({"hcWI":33})"}, {"wallets", R"({"coins":77123,"gems":5})"}, {"gamesPlayed", "61"}, {"loadout", R"({"CurrentLevel":88})"}};
    saves.InCloud.Texts = {
        {"world", R"({"hcWI":35})"}, {"wallets", R"({"coins":1330,"gems":1085})"}, {"gamesPlayed", "64"}, {"loadout", R"({"CurrentLevel":97})"}};
    saves.Here.Played = saves.Now - std::chrono::hours(9);
    saves.InCloud.Played = saves.Now - std::chrono::minutes(75);
    // The sender and the key in Devices are the same string, which connects the save with the
    // readable name of its device. Change both together.
    saves.InCloud.SentBy = "tablet";
    saves.InCloud.Devices["tablet"].Name = "Anna's tablet";
    return saves;
}

// Repeats LongText the given number of times. Zero or a negative number skips the loop and gives
// an empty string, which the letter with only a picture relies on.
std::string Longer(int times) {
    std::string text;
    while (times-- > 0) text += LongText;
    return text;
}

// Takes the file name of a currency below data/currencies, such as "coins", not a full path. The
// cast is written out because a braced initializer doesn't accept an int variable where a double
// is expected.
CurrencyAmount Money(const std::string& currency, int amount) {
    return {Assets::Load<Currencies::ABaseCurrencyDefinition>("data/currencies/" + currency), static_cast<double>(amount)};
}

// Turns an amount of money into a reward, for the windows that take a Reward and not a
// CurrencyAmount.
Rewards::Reward Gift(const std::string& currency, int amount) {
    return Rewards::CurrencyRewardsExtensionMethods::ToRewardInstance(Money(currency, amount));
}

// Returns more rewards than fit into the window.
Rewards::Reward ManyThings() {
    Rewards::RewardList rewards;
    // Walks through all currency definitions, so the length of the list follows the game's data
    // and grows with each new currency.
    for (const auto& currency : Currencies::CurrencyDefinitionsTranslator::Instance()->GetDefinitions()) {
        // The size is read before the new reward is added, so the amounts rise in steps of 12: the
        // first currency gets 12 * 1 = 12, the second 24, the third 36. Different amounts make it
        // easy to tell the rewards apart in the window.
        rewards.push_back(
            Rewards::CurrencyRewardsExtensionMethods::ToRewardInstance({currency.Get(), 12.0 * static_cast<double>(rewards.size() + 1)}));
    }
    return Rewards::RewardUtils::FromList(std::move(rewards));
}

// Builds one list with a skin, a tower, materials for the same tower, a chest and, as its last
// element, the whole result of ManyThings. That last element is itself made from a list, so the
// claim window also gets a nested reward.
Rewards::Reward OneOfEachKind() {
    auto* trident = Assets::Load<Level::ATowerDefinition>("data/towers/trident");
    auto* chest = Assets::Load<Rewards::ChestDefinition>("data/world/chests/fineEarly");
    auto* scout = Assets::Load<Skins::ABaseSkinDefinition>("data/skins/heroes/scout");
    return Rewards::RewardUtils::FromList({std::make_shared<Skins::SkinRewardInstance>(scout), std::make_shared<Profile::TowerUnlockReward>(trident),
                                           std::make_shared<Loadout::TowerMaterialRewardInstance>(trident, 5),
                                           std::make_shared<Rewards::ChestRewardInstance>(chest), ManyThings()});
}

// Wraps a reward in the context that claim windows take. Each call makes a new result object and
// new metadata, so two samples never share the state of a claim. Callers that don't name a
// behavior get ShowOnlySummary.
Param Claim(Rewards::Reward reward, Rewards::ClaimWindowBehavior behavior = Rewards::ClaimWindowBehavior::ShowOnlySummary) {
    return Rewards::ClaimWindowContext{std::move(reward), std::make_shared<Rewards::ClaimResultContext>(),
                                       std::make_shared<Rewards::OpenWindowClaimMetaData>(behavior)};
}

// Returns the data for a short summary of claimed rewards, whose window closes automatically.
Param SmallClaim() {
    return Claim(Rewards::RewardUtils::FromList({Gift("coins", 500), Gift("gems", 20)}), Rewards::ClaimWindowBehavior::ShowSimpleClaimSummary);
}

Param Cores() {
    Rewards::RewardList runes;
    // Asks a new, default-constructed preset for a reward in each of the four rounds, so the list
    // gets four separate entries instead of one reward with an amount of four.
    for (int i = 0; i < 4; ++i) runes.push_back(Equipment::GemRewardPreset().TryGenerateReward(true, nullptr));
    return Claim(Rewards::RewardUtils::FromList(std::move(runes)), Rewards::ClaimWindowBehavior::ShowOnlyPopup);
}

// Loads an asset and returns it as window data. The caller must name T, because it can't be
// deduced from the path, and it has to be the type that the window expects.
template <class T>
Param Asset(const std::string& id) {
    return Assets::Load<T>(id);
}

// Returns the module T of a running season, or null if no running season has such a module.
template <class T>
T* OfSeason() {
    // The manager is checked before it is asked, so callers have one case to handle: null stands
    // both for a missing service and for a season without the module.
    auto* seasons = AGame::Service<Seasonality::SeasonalityManager>();
    return seasons ? seasons->TryGetModule<T>() : nullptr;
}
// Returns the season that contains the module T, not the module itself; T only serves to find the
// right season. Without such a season the result is an empty Param.
template <class T>
Param SeasonWith() {
    T* module = OfSeason<T>();
    return module ? Param(module->ParentSeason()) : Param();
}

// Builds a letter whose text is LongText repeated length times. Both attachments are optional, and
// the gift comes before the other component if both are given. With a length of 0 the body is
// empty, so only the title and the attachments remain.
Param Letter(int length, Rewards::Reward gift = nullptr, std::shared_ptr<News::ANewsComponent> other = nullptr) {
    News::NewsEntry letter{.ID = "sample", .Text = News::NewsTextConfig::Plain("The watch held", Longer(length), "")};
    if (gift) letter.Components.push_back(std::make_shared<News::RewardInstanceNewsComponent>(std::move(gift)));
    if (other) letter.Components.push_back(std::move(other));
    return News::NewsDetailWindowContext{false, "sample", std::make_shared<News::NewsInstance>(letter)};
}

// Returns up to count skill cards, at most one for each skill. It can return fewer, or none, if
// too few skills fit the unlocked towers. Samples that take the first card therefore need at least
// one unlocked tower with a matching skill.
Level::SkillInstances Cards(std::size_t count = 3) {
    Level::SkillInstances cards;
    for (const auto& skill : Level::SkillDefinitionsTranslator::Instance()->GetDefinitions()) {
        for (const auto& tower : Level::GetUnlockedTowers()) {
            // Once the list is full, no more cards are generated: card stays null and the
            // remaining rounds pass without effect. With a count of 3, the fourth skill still
            // walks through the towers but adds nothing.
            auto card = cards.size() < count ? skill->TryGenerateSkillInstance(tower.Get()) : nullptr;
            if (!card) continue;
            cards.push_back(std::move(card));
            // Leaves only the loop over the towers. The first tower that fits supplies the card
            // for this skill, and the search goes on with the next skill, so the cards show
            // different skills.
            break;
        }
    }
    return cards;
}

Param SpecialOffer() {
    static std::unique_ptr<Economy::SpecialOfferInstance> offer;  // static, because the window doesn't own it
    // Replaces the offer of the previous call and thereby destroys it. A context from an earlier
    // call must not be used after this line, so only one sample offer exists at a time.
    offer = std::make_unique<Economy::SpecialOfferInstance>(*Assets::Load<Economy::SpecialOfferDefinition>("data/specialOffers/coins"), false);
    return offer->GetOfferWindowContext(true);
}

// Shows the first tower on the grid of the current battle. Outside a battle, or before a tower has
// been placed, the result is empty. The run keeps ownership of the tower, and the context only
// gets a plain pointer.
Param TowerOfTheNight() {
    auto* run = Level::CurrentLevel::Run();
    return run && !run->GridTowers().empty() ? Param(Level::TowerInfoWindowContext{run->GridTowers().front().get()}) : Param();
}

// Takes the first talent of the school. The window needs the module as well as the talent, so both
// go into the context. If the building has no talent module, the result is empty; a module is
// expected to have at least one entry.
Param Talent() {
    auto* talents = Assets::Load<Buildings::BuildingDefinition>("data/buildings/school")->TryGetBuildingModule<Buildings::TalentModule>();
    return talents ? Param(Buildings::TalentUpgradeWindowContext{talents->TalentEntries().front().TalentDefinition, talents}) : Param();
}

Param Item() {
    return Equipment::EquipmentItemDetailsWindowContext{Assets::Load<Equipment::EquipmentItemTypeDefinition>("data/equipment/items/hat")};
}

// Prefers a gem that the player owns, so that the window works with real data. Only without the
// service or without gems does it make one up: a rare force gem for a hat.
Param Rune() {
    auto* equipment = AGame::Service<Equipment::SocketedEquipmentManager>();
    if (equipment && !equipment->AllGems().empty()) return equipment->AllGems().front();
    return std::make_shared<Equipment::GemInstance>(*Assets::Load<Equipment::GemBonusDefinition>("data/equipment/gems/force"),
                                                    *Assets::Load<Equipment::EquipmentItemTypeDefinition>("data/equipment/items/hat"),
                                                    *Assets::Load<Rewards::RarityDefinition>("data/rarities/rare"));
}

// The offer wall is a component in a scene rather than an asset, so all scenes are searched and
// the first match is returned. If no scene has one, the result is empty.
Param OfferWall() {
    for (const auto& scene : Engine::Scene::All()) {
        if (auto* wall = scene->FindComponent<Adverts::SimulatedOfferWall>()) return wall;
    }
    return {};
}

// Reads the gem preset from the first record of a bundle. The cast gives null if that record holds
// another kind of preset, so step4 has to begin with a gem for this sample to have content.
Param RuneToWin() {
    const auto& step = Assets::Load<Rewards::BundleDefinition>("data/luckyDraw/step4")->Records().front();
    return Equipment::GemInfoWindowContext{std::dynamic_pointer_cast<Equipment::GemRewardPreset>(step.RewardPreset())};
}

// Serves two windows. With a track, the context names the last track of the pass; without one, it
// carries only the ID of the pass. Both need a running season with a battle pass and are empty
// otherwise.
Param Pass(bool hasTrack) {
    auto* pass = OfSeason<Seasonality::BattlePassSeasonModule>();
    if (!pass) return {};
    if (!hasTrack) return Seasonality::BattlePassWindowContext{pass->ID()};
    return Seasonality::BattlePassTrackContext{pass->ID(), pass->Tracks().back().TrackDefinition};
}

// Offers four relics for the choice. Each name is the file name of an asset below
// data/skins/relics, so a renamed asset must be changed here too.
Param Relics() {
    Skins::SkinSelectionWindowContext context;
    for (const char* relic : {"bolt", "ember", "feather", "lens"})
        context.Candidates.emplace_back(Assets::Load<Skins::ABaseSkinDefinition>(std::string("data/skins/relics/") + relic));
    return context;
}

// Uses the player's own ID if the account service exists and an empty ID otherwise. The displayed
// name is fixed in both cases and doesn't come from the account.
Param Profile() {
    auto* account = AGame::Service<Accounts::IPlayerAccount>();
    return PublicProfile::PublicProfileWindowContext{account ? account->PlayerId() : "", "Leofric of the Long Watch", {}};
}

// The rewards are generated by the same wheel and for the same count type that the context names,
// so the result matches the wheel on display. Change the count type in both places.
Param Wheel() {
    auto* wheel = Assets::Load<LuckyWheel::ALuckyWheelTypeDefinition>("data/luckyWheel/coins");
    return LuckyWheel::LuckyWheelContext{wheel, LuckyWheel::LuckyWheelCountType::Single,
                                         wheel->GenerateRewards(LuckyWheel::LuckyWheelCountType::Single), Money("coins", 500)};
}

Param Product() {
    auto* store = AGame::Service<Purchasing::IPurchasingManager>();
    // A missing store is treated like a store without products. The check for an empty list below
    // then covers both cases, and store is only used again when it isn't null.
    auto products = store ? store->GetProductIDs() : std::vector<std::string>();
    auto product = products.empty() ? nullptr : store->GetProduct(products.front());
    return product ? Param(*product) : Param();
}

// Asks the offer manager for an offer for 70 gems and passes on the same amount together with the
// offer found. Without the service or a matching offer, the result is empty.
Param MissingGems() {
    auto* offers = AGame::Service<Offers::BaseOfferManager>();
    CurrencyAmount gems = Money("gems", 70);
    const auto* offer = offers ? offers->TryGetCurrencyOffer(gems) : nullptr;
    return offer ? Param(Offers::NeededOffers{{gems}, {offer}}) : Param();
}

// Unlike MissingGems, this sample asks no service: the offer is a fixed asset, so the window
// always gets an amount and an offer path.
Param MissingCoins() {
    return Entities::Shop::MissingMoney{Money("coins", 250), Assets::Load<UniversalOffers::ABaseOfferDefinitionProvider>("data/shop/coins/bag")};
}

// Shows 37 fireflies being exchanged for 370 coins, so ten coins for each. The amounts are written
// out and not calculated, so change them together. Without a lucky draw season only the last field
// is null, and the rest of the context is still filled.
Param SeasonsEnd() {
    auto* draw = OfSeason<Entities::Seasonality::LuckyDrawModule>();
    return Seasonality::SeasonCompensationWindowContext{{Money("fireflies", 37)},
                                                        Rewards::CurrencyRewardsExtensionMethods::ToRewardInstance(Money("coins", 370)),
                                                        std::make_shared<Rewards::ClaimResultContext>(),
                                                        draw ? draw->ParentSeason() : nullptr};
}

// Returns the data for the end of a leaderboard in which the player was second.
Param RanksEnd() {
    auto* ranks = Assets::Load<Leaderboards::LeaderboardDefinition>("data/leaderboards/season");
    auto* manager = AGame::Service<Leaderboards::LeaderboardsManager>();
    // A reward that can already be claimed is left as it is. Otherwise the player is entered as a
    // participant of the current cycle with rank 2. This goes through the manager because the
    // window receives only the definition and has to find the rank by itself.
    if (manager && !ranks->Board().Past().IsRewardClaimable()) {
        manager->DataOf(*ranks).SetLastParticipatedVersion(ranks->Board().Cycle());
        manager->DataOf(*ranks).SetLastRank(2, 10);
    }
    return ranks;
}

// Passes two sets of cards, one with up to three and one with up to six. Both walk through the
// skills in the same order, so they can overlap. Without a running trial season the module in the
// context is null.
Param TrialCards() {
    auto* trial = OfSeason<Entities::Seasonality::TrialCardModule>();
    return Entities::Seasonality::TrialCardChoiceContext{trial, Cards(), Cards(6)};
}

Param Version() { return ClientUpdates::ClientUpdateContext{Core::Version(1, 0), Core::Version(1, 0), Core::Version(1, 4), nullptr}; }

// Maps the ID of a window to the function that makes its data. To give another window a sample,
// add an entry under the ID that its WindowDefinition returns.
const auto& Samples() {
    using namespace Level;
    // Built once, at the first call. The entries are functions, so no asset is loaded until its
    // sample is asked for. Builders without arguments stand here by name; the others need a
    // lambda, and std::function converts their different results to Param. The entries that take
    // the first unlocked tower need at least one. For "towerStep", a tower at loadout level 4
    // gives step 5.
    static const std::map<std::string, std::function<Param()>, std::less<>> samples{
        {"accounts", TwoSaves},
        {"backendError", [] { return EngineGameServices::EGSError{"The server takes a nap. Nothing is lost: try again in a moment."}; }},
        {"buildingBonuses", [] { return Asset<Buildings::BuildingDefinition>("data/buildings/forge"); }},
        {"buildingEarnings", [] { return Asset<Buildings::BuildingDefinition>("data/buildings/granary"); }},
        {"buildingStorage", [] { return Asset<Buildings::BuildingDefinition>("data/buildings/mine"); }},
        {"buildingTalents", [] { return Asset<Buildings::BuildingDefinition>("data/buildings/school"); }},
        {"challenge", [] { return SeasonWith<Entities::Seasonality::CheckpointChallengeModule>(); }},
        {"challengeAttempts", [] { return SeasonWith<Entities::Seasonality::CheckpointChallengeModule>(); }},
        {"challengeInfo", [] { return SeasonWith<Entities::Seasonality::CheckpointChallengeModule>(); }},
        {"chances", [] { return Rewards::DropChanceWindowContext{Assets::Load<Rewards::RollTableDefinition>("data/luckyDraw/rewards"), {}}; }},
        {"claim", [] { return Claim(OneOfEachKind()); }},
        {"confirmation", [] { return Asset<View::ConfirmationWindowSetup>("data/windows/quitQuestion"); }},
        {"deleteSubscriber", [] { return Asset<View::ConfirmationWindowSetup>("data/account/deleteQuestion"); }},
        {"dialog", [] { return Asset<View::DialogSetup>("data/store/dialogs/failed"); }},
        {"enemyDetail", [] { return EnemyDetailContext::InBiome(Assets::Load<EnemyDefinition>("data/enemies/elderOgre"), nullptr); }},
        {"equipmentItem", Item},
        {"error", [] { return View::BaseErrorWindowContext{.errorMessage = Longer(1)}; }},
        {"gatehouse", [] { return Asset<Buildings::BuildingDefinition>("data/buildings/wall"); }},
        {"letter", [] { return Letter(6, ManyThings()); }},
        {"levelUp", [] { return Profile::ProfileLevelUpWindowContext{7}; }},
        {"luckyWheel", Wheel},
        {"magicButton", [] { return MagicButtonWindowContext{Assets::Load<MagicButtonConfig>("data/level/magicButton"), Cards().front()}; }},
        {"makersWord", [] { return EngineGameServices::BackendNotification{.Message = Longer(1), .Type = "info"}; }},
        {"missingMoney", MissingCoins},
        {"missingPacks", [] { return FetchableAssets::PADConnectionErrorContext{{"season4", "voices"}, 48'000'000, Longer(1), {}}; }},
        {"offerWall", OfferWall},
        {"pass", [] { return Pass(true); }},
        {"passTier", [] { return Pass(false); }},
        {"paymentOptions", [] { return Purchasing::PaymentOptions{"4,99 €", {"Card", "Wallet", "Phone bill"}, "4,49 €"}; }},
        {"pictureLetter",
         [] { return Letter(0, Gift("gems", 20), std::make_shared<News::NewsImageOnlyWindowComponent>("https://example.com/night.png")); }},
        {"publicProfile", Profile},
        {"question", [] { return Asset<View::DialogSetup>("data/level/unfinishedDialog"); }},
        {"ranksEnd", RanksEnd},
        {"relic", [] { return Asset<Skins::ABaseSkinDefinition>("data/skins/relics/lens"); }},
        {"relicChoice", Relics},
        {"remindersOn", [] { return Asset<Entities::Notifications::NotificationGroupDefinition>("data/notifications/groups/gifts"); }},
        {"revive", [] { return Asset<ReviveConfig>("data/level/revive"); }},
        {"runeCores", Cores},
        {"runeInfo", RuneToWin},
        {"runeReroll", Rune},
        {"seasonEnd", SeasonsEnd},
        {"shards", [] { return Param(Skins::GachaSkinCurrencyData(Assets::Load<Skins::AGachaSkinDefinition>("data/skins/heroes/scout"), 15)); }},
        {"simpleClaim", SmallClaim},
        {"singleOffer", MissingGems},
        {"skillChoice", [] { return SkillChoiceWindowContext(); }},
        {"skillChoiceElite", [] { return SkillChoiceWindowContext{.SkillChoiceType = SkillChoiceType::EliteReveal}; }},
        {"skillChoiceMulti", [] { return SkillChoiceWindowContext{.RoundCount = 3}; }},
        {"skillTierUnlocked", [] { return SkillTierUnlockedWindowContext{Cards().front()->Definition(), GetUnlockedTowers().front()}; }},
        {"skinUnlocked", [] { return Asset<Skins::AGachaSkinDefinition>("data/skins/heroes/scout"); }},
        {"relicUnlocked", [] { return Asset<Skins::AGachaSkinDefinition>("data/skins/relics/feather"); }},
        {"sources", [] { return Asset<Currencies::ABaseCurrencyDefinition>("data/currencies/blueprints"); }},
        {"specialOffer", SpecialOffer},
        {"spend", [] { return Entities::Shop::PurchaseConfirmationContext{{Money("gems", 350)}, {"", ManyThings()}}; }},
        {"stageInfo", [] { return WorldProgress::StageInfoWindowContext{AGame::Service<WorldProgress::WorldManager>()->GetCurrentStage()}; }},
        {"starUp", [] { return Asset<Skins::AGachaSkinDefinition>("data/skins/heroes/lamplighter"); }},
        {"starter", [] { return Economy::StarterPackWindowContext{Assets::Load<Economy::Track>("data/trackOffers/starter"), true}; }},
        {"store", Product},
        {"talent", Talent},
        {"tower", [] { return GetUnlockedTowers().front(); }},
        {"towerInfo", TowerOfTheNight},
        {"towerSkills", [] { return GetUnlockedTowers().front(); }},
        {"towerSkillsByLevel", [] { return GetUnlockedTowers().front(); }},
        {"towerStats", [] { return GetUnlockedTowers().front(); }},
        {"towerStep",
         [] { return TowerUpgradeStepWindowContext{GetUnlockedTowers().front(), GetUnlockedTowers().front()->CurrentLoadoutLevel() + 1}; }},
        {"towerTrack", [] { return TowerUpgradeTrackWindowContext{GetUnlockedTowers().front()}; }},
        {"trialCardChoice", TrialCards},
        {"trialCards", [] { return SeasonWith<Entities::Seasonality::TrialCardModule>(); }},
        {"twoSaves", TwoSaves},
        {"update", Version},
        {"video", [] { return Adverts::VideoAd(); }},
        {"waitingForWifi", [] { return FetchableAssets::PADWaitingForWifiContext{{"season4"}, 48'000'000, {}}; }},
    };
    // The table is static, so the returned reference stays valid after the function ends.
    return samples;
}

}  // namespace

// Makes new data at each call, because the stored function runs here and not when the table is
// built. Some samples also change state, such as ranksEnd and specialOffer, so call this only when
// the window is about to open.
Param WindowSamples::For(const std::string& windowID) {
    auto sample = Samples().find(windowID);
    return sample == Samples().end() ? Param() : sample->second();
}

// Accepts three kinds of assets: a window, a dialog or a confirmation question. The last two
// aren't windows themselves and are shown in a shared one. For example, data/windows/quitQuestion
// is a confirmation setup, so data/windows/confirmation opens with that setup as its data.
void WindowSamples::Open(const std::string& id) {
    auto* asset = Assets::Load<Engine::DataSheet>(id);
    bool isDialog = Engine::Is<View::DialogSetup>(asset), isQuestion = Engine::Is<View::ConfirmationWindowSetup>(asset);
    // A dialog opens in the window named question, and a confirmation setup in the one named
    // confirmation. For other assets the cast decides, and the later checks for null cover an
    // asset that is no window.
    auto* window = isDialog || isQuestion ? Assets::Load<View::WindowDefinition>(isDialog ? "data/windows/question" : "data/windows/confirmation")
                                          : Engine::As<View::WindowDefinition>(asset);
    // The window after a level only opens when the level ends, so the player surrenders here.
    if (auto* run = Level::CurrentLevel::Run(); run && window && window->ID() == "afterLevel") return run->Surrender();
    // The question that is asked before runes are merged contains the chance of success, so it needs a sample value.
    if (isQuestion) Engine::As<View::ConfirmationWindowSetup>(asset)->MainTextTerm().SetParameterValue("CHANCE", "60%");
    // Dialogs and questions carry their own content, so the asset itself is the data and the table
    // isn't asked. For a plain window the table is searched by the window's ID, not by the path
    // that was passed in.
    if (window) window->OpenWindow(isDialog || isQuestion ? Param(asset) : For(window->ID()));
}

}  // namespace Orvo::Debugging
