#include "devtools/cheats/CheatList.h"
#include "docs/examples/Example.h"
#include "engine/Time.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/ui/widgets/images/DynamicSpriteDisplay.h"
#include "game/level/draft/mod_behaviours/AttackBehaviours.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/attachments/TargetingWeapon.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ILevelableProfileManager.h"
#include "game/level/fight/towers/configs/BeamWeaponConfigs.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModuleInstance.h"
#include "game/level/view/ui/LevelView.h"
#include "game/meta/bestiary/BestiaryManager.h"
#include "game/meta/buildings/MapBuildingManager.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/QuickUpgradeOrder.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/profile/PublicProfileManager.h"
#include "game/meta/profile/PublicProfileSections.h"
#include "game/meta/skins/SkinManager.h"
#include "game/meta/skins/heroes/HeroSkins.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/board/BoardEventModule.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardInstance.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/OfferWindow.h"
#include "liveops/quests/QuestCounters.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/ActiveBattlePass.h"
#include "liveops/seasons/luckydraw/LuckyDrawLayoutController.h"
#include "liveops/seasons/luckydraw/LuckyDrawModule.h"
#include "services/ads/WatchVideo.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/cloud/ASyncTrigger.h"
#include "services/consent/IConsentManager.h"
#include "services/deeplinks/BaseDeepLinkManager.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"
#include "services/purchasing/APurchaseListener.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/offers/BaseOfferManager.h"
#include "services/remotedata/RemoteConfigField.h"
#include "services/remotedata/RemoteDataManager.h"
#include "services/web/WebAssetManager.h"
#include "services/web/WebRequest.h"

using namespace Engine;
using namespace Orvo;
using namespace Entities;
using Core::AGame;

struct Screen : Component {
    void Refresh();
};
void Celebrate();
void Celebrate(Any);

namespace AdsPage {
void DealAgain();
Task<> Example() {
#define ads_1
#include "examples.inc"
}
}  // namespace AdsPage

namespace AnalyticsPage {
using namespace Analytics;
struct ItemBoughtEvent : Core::IEvent {
    std::string Item;
    std::vector<Currencies::CurrencyAmount> Price;
};
#define analytics_1
#include "examples.inc"
}  // namespace AnalyticsPage

namespace AssetsPage {
using namespace Orvo::Utils;
struct News {
    std::string imageUrl;
};
Task<> Example(WebAssetManager& web, DynamicSprites::DynamicSpriteDisplay* _display, const News& news, const std::string& url) {
#define assets_1
#include "examples.inc"
}
}  // namespace AssetsPage

namespace BattleContentPage {
using namespace Level;
#define battle_content_1
#include "examples.inc"
}  // namespace BattleContentPage

namespace BattleContentMore {
using namespace Level;
#define battle_content_2
#include "examples.inc"
};
}  // namespace BattleContentMore

namespace BattlepassPage {
using namespace Orvo::Seasonality;
void Example(Ref<SeasonModuleID> _passID, int tier, BattlePassTrackDefinition* track, Transform& button) {
#define battlepass_1
#include "examples.inc"
}
}  // namespace BattlepassPage

namespace BestiaryPage {
using namespace Bestiary;
struct Hud : Component {
    void OnNewEnemy(Any);
    void Example(Level::EnemyDefinition* enemy) {
#define bestiary_1
#include "examples.inc"
    }
};
}  // namespace BestiaryPage

namespace BuildingsPage {
using namespace Buildings;
struct Hud : Component {
    void OnForge();
    Task<> Example(BuildingDefinition* building) {
#define buildings_1
#include "examples.inc"
    }
};
}  // namespace BuildingsPage

namespace CampaignPage {
using namespace WorldProgress;
void Example() {
#define campaign_1
#include "examples.inc"
}
}  // namespace CampaignPage

namespace ConsentPage {
struct Network : Component {
    void SetPersonalized(bool);
    void OnConsentChanged(bool);
    Task<> Example(Network& network) {
#define consent_1
#include "examples.inc"
    }
};
}  // namespace ConsentPage

namespace EconomyPage {
using namespace Currencies;
using namespace Rewards;
using Saving::DirtyFlag;
struct Hero {};
struct Unlocking : Component {
    bool IsUnlocked(Hero&);
    bool Unlock(Hero&);
    Task<> Example(const CurrencyAmount& price, Button* _button) {
#define economy_1
#include "examples.inc"
    }
    Hero _hero;
};
struct Chest : Component {
    Task<> PlayOpening();
    Task<> Example(Ref<ARewardGenerator> _generator, IRewardGeneratorContext& context, IGlobalRewardClaimer& claimer,
                   Saving::PersistentIntVariable* _chestsOpened, int opened, StageObject& chest) {
#define economy_2
#include "examples.inc"
    }
};
bool Example(IGlobalRewardClaimer* claimer, const std::string& transaction, const Reward& reward) {
#define economy_3
#include "examples.inc"
}
struct Wardrobe {
    bool Unlock(const std::string& skin);
};
Wardrobe& Skins();
#define economy_4
#include "examples.inc"
}  // namespace EconomyPage

namespace EquipmentPage {
using namespace Entities::Equipment;
struct Gear : Screen {
    void Example(EquipmentItemTypeDefinition& coat, GemInstance& gem) {
        auto AskWhichToReplace = [] {};
#define equipment_1
#include "examples.inc"
    }
};
}  // namespace EquipmentPage

namespace LeaderboardsPage {
using namespace Leaderboards;
Task<> Example(LeaderboardDefinition* leaderboard, double defeated) {
#define leaderboards_1
#include "examples.inc"
}
}  // namespace LeaderboardsPage

namespace LettersPage {
using namespace News;
void Example(INewsFeed& feed, const NewsTextConfig& _text, const Rewards::Reward& prize) {
#define letters_1
#include "examples.inc"
}
}  // namespace LettersPage

namespace LevelUiPage {
using namespace Level;
#define level_ui_1
#include "examples.inc"
void OnWaveStarted(Any);
};
}  // namespace LevelUiPage

namespace LinksPage {
using namespace DeepLinking;
struct Duels : Component {
    Task<> Duel(const std::string& with);
    void Example() {
#define links_1
#include "examples.inc"
    }
};
}  // namespace LinksPage

namespace LoadoutPage {
using namespace Loadout;
struct Towers : Screen {
    void Example(Level::ATowerDefinition& tower) {
#define loadout_1
#include "examples.inc"
    }
};
}  // namespace LoadoutPage

namespace LuckyDrawPage {
Task<> Example(Entities::Seasonality::LuckyDrawModule& module, Entities::Seasonality::LuckyDrawLayoutController& wheel) {
#define luckydraw_1
#include "examples.inc"
}
}  // namespace LuckyDrawPage

namespace ProfilePage {
using namespace Entities::Profile;
using namespace Entities::PublicProfile;
struct Shop : Component {
    void OnLevel(Any);
    void Example(const Rewards::ClaimMetaData& metaData) {
#define profile_1
#include "examples.inc"
    }
};
void Show(int);
Task<> Example(const std::string& playerId) {
#define profile_2
#include "examples.inc"
}
}  // namespace ProfilePage

namespace PurchasingPage {
using namespace Purchasing;
void Example(Text* price) {
#define purchasing_1
#include "examples.inc"
}
void Missing(const Currencies::CurrencyAmount& missingGems) {
#define purchasing_2
#include "examples.inc"
}
}  // namespace PurchasingPage

namespace PurchasingMore {
using namespace Purchasing;
struct Vip {
    bool Prolong(TimeSpan);
};
Vip* _vip;
#define purchasing_3
#include "examples.inc"
}  // namespace PurchasingMore

namespace QuestsPage {
using namespace QuestSystem;
using namespace Entities::Quests;
using Entities::Seasonality::BoardRollEvent;
#define quests_1
#include "examples.inc"
}  // namespace QuestsPage

namespace RemoteDataPage {
using namespace RemoteData;
void Example() {
#define remotedata_1
#include "examples.inc"
}
}  // namespace RemoteDataPage

namespace SavingPage {
using namespace CloudSave;
using Level::RunStartedEvent;
#define saving_3
#include "examples.inc"
}  // namespace SavingPage

namespace SeasonsPage {
using namespace Orvo::Seasonality;
struct LanternData : ASeasonModuleSaveData {
    void AddLight();
};
SeasonalityManager& seasons = *AGame::Service<SeasonalityManager>();
Ref<SeasonModuleID> _lanternID;
#define seasons_1
#include "examples.inc"
}  // namespace SeasonsPage

namespace ShopPage {
using namespace UniversalOffers;
using Currencies::IShopping;
using Currencies::PurchaseConfirmResult;
Task<> Example(ABaseOfferDefinitionProvider* provider, Component& button, const std::vector<Currencies::CurrencyAmount>& prices) {
#define shop_1
#include "examples.inc"
}
}  // namespace ShopPage

namespace SkillsPage {
using namespace Level;
#define skills_2
#include "examples.inc"
void Example() {
#define skills_1
#include "examples.inc"
}
}  // namespace SkillsPage

namespace SkinsPage {
using namespace Skins;
struct Wardrobe : Screen {
    void Example(HeroDefinition& scout) {
#define skins_1
#include "examples.inc"
    }
};
}  // namespace SkinsPage

namespace SpecialOffersPage {
using namespace UniversalOffers;
void Example(Ref<View::WindowDefinition> _window, const OfferViewReference& _view, IOfferControllerData& offer, bool openedByPlayer) {
#define special_offers_1
#include "examples.inc"
}
}  // namespace SpecialOffersPage

namespace WorkshopPage {
using namespace Debugging::Cheats;
using Level::CurrentLevel;
float Speed();
void SetSpeed(float);
#define workshop_1
#include "examples.inc"
}  // namespace WorkshopPage
