/*
 * Converts in one pass that is planned for the end of a frame once the building or the news
 * service becomes available. Talents need just the building and are copied first. Skins and the
 * castle also need the news service, because their refunds are merged into one reward that a popup
 * news entry hands out. The converters remove the old data that they have handled, so a repeated
 * pass doesn't convert or refund it twice.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/skins/walls/WallSkins.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

// Converts the walls of older saves: their talents, a list of unlocked walls, and a castle that no longer exists.
namespace Entities::Skins {

using Orvo::Core::AGame;
using Orvo::News::INewsFeed;
namespace CurrencyRewardsExtensionMethods = Orvo::Rewards::CurrencyRewardsExtensionMethods;

namespace {

class WallSkinSaveData : public ASkinModuleSaveDataOf<SkinSaveData> {
public:
    // ConvertOldTalents finds and removes the old module by this key. With another value, the
    // talents in older saves would not be found.
    static constexpr const char* ModuleID = "SkinWithTalents";
    static void Describe(Engine::TypeBuilder<WallSkinSaveData>& type) {
        type.Name("Entities.BuildingSkins.Modules.WallModule.Data.WallSkinSaveData").Base<ASkinModuleSaveDataOf<SkinSaveData>>();
        type.Saved<&WallSkinSaveData::TalentLevels>();
    }
    std::map<Engine::Ref<Buildings::ASkinTalentDefinition>, int> TalentLevels;
};

}  // namespace

void WallSkinModule::ConvertWhenReady() {
    // Waits for the end of the frame, because a new save may be replacing all variables one after another.
    auto plan = [this](const auto&) { AGame::AddEOFCallback({this, &WallSkinModule::ConvertOldWalls}); };
    // Either of the two may become ready last, so both plan the conversion. It can therefore run
    // twice, and a step whose requirements are missing in the first pass leaves its data for the
    // second.
    AGame::WhenService<INewsFeed>().Then({this, plan});
    if (_associatedBuilding) _associatedBuilding->IsAllInitialized.Then({this, plan});
}

void WallSkinModule::ConvertOldWalls() {
    if (!_skins || !TypedData()) return;
    // Runs before the check for the news service, because talents are transferred without a
    // refund.
    ConvertOldTalents();
    auto* news = AGame::Service<INewsFeed>();
    // Must stay before MoveOldSkins and RemoveCastle. They delete the old data, and without a news
    // entry their refunds would be lost.
    if (!news) return;
    Orvo::Rewards::RewardList refunds;
    // Both functions finish, skins first, before the loop body starts, since the list is built
    // completely beforehand.
    for (const auto& amounts : {MoveOldSkins(), RemoveCastle()}) {
        for (const CurrencyAmount& amount : amounts) refunds.push_back(CurrencyRewardsExtensionMethods::ToRewardInstance(amount));
    }
    // Nothing is announced if there is nothing to pay, for example when all old skins still exist
    // and there was no castle.
    if (refunds.empty()) return;
    auto reward = CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(std::make_shared<Orvo::Rewards::MultiRewardInstance>(refunds));
    Orvo::DateTime now = Orvo::Timer::TimerUtils::UtcNow();
    news->AddPersistentNewsEntry({.ID = "wall_skin_migration",
                                  .Text = _refunds.NewsText,
                                  .Time = {.DisplayInterval = {{now, now + _refunds.NewsDuration}}},
                                  .IsPopup = true,
                                  .Components = {std::make_shared<Orvo::News::RewardInstanceNewsComponent>(reward)}});
}

void WallSkinModule::ConvertOldTalents() {
    auto* old = _skins->TryGetModuleData<WallSkinSaveData>(WallSkinSaveData::ModuleID);
    auto* talents = TalentModule();
    // An early return keeps the old module in the save, so that the talents can be converted in a
    // later pass.
    if (!old || !talents || !talents->OwnerBuilding()) return;
    // The levels are copied before RemoveModuleData, which drops the module that old points to.
    for (const auto& [talent, level] : old->TalentLevels) talents->SetTalentLevel(talent.Get(), level);
    _skins->RemoveModuleData(WallSkinSaveData::ModuleID);
}

std::vector<CurrencyAmount> WallSkinModule::MoveOldSkins() {
    std::vector<CurrencyAmount> refunds;
    // Takes the list out of the save data, so a second call gets nullopt and can't refund the same
    // skins again.
    auto unlocked = TypedData()->TakeOldUnlockedSkins();
    if (!unlocked) return refunds;
    std::vector<std::string> obsoleteNames;
    for (const auto& skin : *unlocked) {
        if (!skin) continue;
        // A skin that the module still accepts is unlocked here unless it already is. Any other
        // skin is looked up in the configured refunds.
        if (IsValidSkin(skin.Get())) {
            if (!skin->IsUnlocked()) UnlockSkin(skin.Get());
            continue;
        }
        obsoleteNames.push_back(skin->Name());
        auto refund = std::ranges::find(_refunds.Skins, skin.Get(), [](const auto& candidate) { return candidate.Skin.Get(); });
        // A skin without a configured refund, or with an undefined one, gives the player nothing.
        if (refund != _refunds.Skins.end() && refund->Refund.IsDefined()) refunds.push_back(refund->Refund);
    }
    Debug::LogError(fmt::format("Found obsolete unlocked skins: {}", fmt::join(obsoleteNames, ", ")), this);
    return refunds;
}

std::vector<CurrencyAmount> WallSkinModule::RemoveCastle() {
    std::vector<CurrencyAmount> refunds;
    auto buildings = _refunds.BuildingData ? _refunds.BuildingData->GetValue() : nullptr;
    // A missing variable, value, castle definition or saved castle all end in null here, which
    // means no refund.
    auto castle = buildings && _refunds.Castle ? buildings->TryGetData(*_refunds.Castle) : nullptr;
    if (!castle) return refunds;
    // The level has to be read before RemoveData deletes the castle's record.
    int level = castle->GetOrCreateDataModule<Buildings::BuildingUpgradeData>().Level();
    buildings->RemoveData(*_refunds.Castle);
    for (const auto& [currency, values] : _refunds.CastleLevels) {
        // The values are totals, so one entry is paid and the lower levels aren't added up. With
        // the values 0, 100 and 250, a castle at level 3 refunds values[2], which is 250, and one
        // at level 2 refunds 100. Level 1, a level beyond the list and an amount below 1 refund
        // nothing.
        if (currency && level >= 2 && level <= std::ssize(values) && values[level - 1] >= 1) refunds.emplace_back(currency.Get(), values[level - 1]);
    }
    return refunds;
}

std::optional<std::vector<Engine::Ref<ABaseSkinDefinition>>> WallSkinModuleSaveData::TakeOldUnlockedSkins() {
    // Has to be tested before the exchange empties the list. Without an old list nothing changes,
    // so the data isn't marked for saving.
    if (_unlockedSkins) SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    return std::exchange(_unlockedSkins, std::nullopt);
}

void WallSkinModuleSaveData::Describe(Engine::TypeBuilder<WallSkinModuleSaveData>& type) {
    type.SaveName("WallSkinModuleSaveData").FormerName("MechSkinModuleSaveData").Base<AGachaSkinModuleSaveData>();
    type.Saved<&WallSkinModuleSaveData::_unlockedSkins>().SkipNone();
}
void WallRefunds::OfSkin::Describe(Engine::TypeBuilder<OfSkin>& type) { type.Fields<&OfSkin::Skin, &OfSkin::Refund>(); }
void WallRefunds::CurrencyLevelRefundValues::Describe(Engine::TypeBuilder<CurrencyLevelRefundValues>& type) {
    type.Fields<&CurrencyLevelRefundValues::Currency, &CurrencyLevelRefundValues::ValuesPerLevel>();
}
void WallRefunds::Describe(Engine::TypeBuilder<WallRefunds>& type) {
    using Self = WallRefunds;
    type.Fields<&Self::Skins, &Self::CastleLevels, &Self::Castle>();
    type.Field("buildings", &Self::BuildingData);
    type.Fields<&Self::NewsText, &Self::NewsDuration>();
}

}  // namespace Entities::Skins
