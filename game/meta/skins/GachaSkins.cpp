/*
 * Keeps the shards and stars of each skin in its save data, and turns them into unlocks, upgrades,
 * modifiers and badges. A skin checks its price, takes its own shards first, and asks its owner
 * module for universal currency to cover the rest of an upgrade. Changes to a skin are written to
 * the save first and then sent as signals. The module listens to those signals and to the
 * universal currency pockets, and answers both by telling views, refreshing badges and queuing a
 * modifier update. Load has to run before the module reacts to such changes, because it makes the
 * subscriptions.
 */
#include "game/meta/skins/GachaSkins.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/stats/modifiers/NumberedID.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"

namespace Entities::Skins {

using Orvo::Core::AGame;
using Orvo::Core::Announce;
using Orvo::Currencies::ICurrencyManager;

int AGachaSkinDefinition::StarLevel() const {
    // The saved level is limited on reading and the save stays as it is: with 5 stars at most, a
    // saved 7 reads as 5, and a saved 0 on an unlocked skin reads as 1. The inner max keeps the
    // upper bound from falling below 1 when there is no upgrading config, since std::clamp needs
    // ordered bounds.
    return GachaSaveData() && IsUnlocked() ? std::clamp(GachaSaveData()->StarLevel(), 1, std::max(1, MaxStarLevel())) : 0;
}

void AGachaSkinDefinition::SetGachaCurrency(int amount) {
    // An unchanged amount sends no signals, which spares the module a full refresh through
    // OnSkinChanged.
    if (!GachaSaveData() || GachaCurrency() == amount) return;
    GachaSaveData()->SetGachaCurrency(amount);
    OnCurrencyChanged.Dispatch();
    OnSkinChanged.Dispatch();
}

void AGachaSkinDefinition::AddGachaCurrency(int amount) {
    // A negative amount counts as 0, so this can't take shards. The sum has 64 bits because two
    // large ints could overflow before the limit is applied.
    std::int64_t sum = std::int64_t{GachaCurrency()} + std::max(amount, 0);
    SetGachaCurrency(static_cast<int>(std::min<std::int64_t>(sum, std::numeric_limits<int>::max())));
}

void AGachaSkinDefinition::SetStarLevel(int level) {
    // Compares with the saved level and not with StarLevel(), which is 0 while the skin is locked
    // and limited otherwise.
    if (!GachaSaveData() || GachaSaveData()->StarLevel() == level) return;
    GachaSaveData()->SetStarLevel(level);
    OnStarLevelChanged.Dispatch();
    OnSkinChanged.Dispatch();
}

int AGachaSkinDefinition::GetRemainingUpgradeCost() const {
    std::int64_t cost = 0;
    // With 2 of 4 stars and costs of 30 and 50 for levels 3 and 4, the result is 80. A locked skin
    // starts at level 1, so its unlock cost is included. Without a config the maximum is 0 and the
    // loop never runs, so the config isn't read. Negative costs mean that there is nothing to buy
    // and add nothing.
    for (int level = StarLevel() + 1; level <= MaxStarLevel(); ++level) cost += std::max(0, _upgradingConfig->GetCurrencyCostForLevel(level));
    return static_cast<int>(std::min<std::int64_t>(cost, std::numeric_limits<int>::max()));
}

int AGachaSkinDefinition::GetRemainingCurrencyCapacity() const {
    // If 80 shards are still needed, a skin with 60 has room for 20, and one with 100 has room for
    // 0.
    return IsUnlocked() ? std::max(0, GetRemainingUpgradeCost() - GachaCurrency()) : std::numeric_limits<int>::max();
}

CurrencyAmount AGachaSkinDefinition::UniversalCurrencyAmount() const {
    // The module is reached through the interface, so a skin in a module without universal
    // currency gets an undefined amount.
    auto* provider = Engine::As<IUniversalCurrencyProvider>(OwnerModule());
    return provider && _rarity ? provider->GetUniversalCurrencyAmount(_rarity.Get()) : CurrencyAmount();
}

int AGachaSkinDefinition::GetTotalAvailableCurrency() const {
    std::int64_t total = std::int64_t{GachaCurrency()} + UniversalCurrencyAmount().Value();
    return static_cast<int>(std::min<std::int64_t>(total, std::numeric_limits<int>::max()));
}

// The cost must be tested against 0 first: a cost of -1 would otherwise count as affordable with
// no shards at all. A cost of 0 is valid. Just the skin's own shards count here, while
// CanUpgradeStarLevel also counts universal currency.
bool AGachaSkinDefinition::CanUnlock() const { return !IsUnlocked() && GetUnlockCost() >= 0 && GachaCurrency() >= GetUnlockCost(); }
bool AGachaSkinDefinition::CanUpgradeStarLevel() const {
    return IsUnlocked() && GetNextUpgradeCost() >= 0 && GetTotalAvailableCurrency() >= GetNextUpgradeCost();
}

bool AGachaSkinDefinition::TryUnlockWithCurrency() {
    if (!GachaSaveData() || !CanUnlock()) return false;
    int cost = GetUnlockCost();
    // Writes to the save directly, because SetGachaCurrency would notify listeners while the
    // shards are gone but the skin is still locked.
    GachaSaveData()->SetGachaCurrency(GachaCurrency() - cost);
    SetUnlocked(true);
    // A skin that the player bought gets no badge for being new, unlike one given by
    // UnlockGachaSkin.
    SetNew(false);
    OnCurrencyChanged.Dispatch();
    Announce("A skin was unlocked", EventGachaSkinUnlocked{.Skin = this, .ViaCurrency = true, .GachaCurrencySpent = cost});
    return true;
}

bool AGachaSkinDefinition::TryUpgradeStarLevel() {
    if (!GachaSaveData() || !CanUpgradeStarLevel()) return false;
    // All three values are read before paying, since StarLevel() and GachaCurrency() give
    // different results afterwards. With a cost of 50 and 30 own shards, the event reports 30
    // shards and 20 universal currency.
    int cost = GetNextUpgradeCost(), ownShards = std::min(GachaCurrency(), cost), from = StarLevel();
    // The star is written to the save without a signal, as this runs in the middle of the payment.
    // Listeners are told below, once both the price and the star are settled.
    if (!TrySpendCombinedCurrency(cost, [&] { GachaSaveData()->SetStarLevel(from + 1); })) return false;
    OnStarLevelChanged.Dispatch();
    OnCurrencyChanged.Dispatch();
    OnSkinChanged.Dispatch();
    Announce("A skin was upgraded", EventGachaSkinUpgraded{.Skin = this,
                                                           .FromStarLevel = from,
                                                           .ToStarLevel = from + 1,
                                                           .GachaCurrencySpent = ownShards,
                                                           .UniversalCurrencySpent = cost - ownShards});
    return true;
}

// The caller must have checked that save data exists, and that cost isn't negative.
bool AGachaSkinDefinition::TrySpendCombinedCurrency(int cost, const std::function<void()>& give) {
    int ownShards = std::min(GachaCurrency(), cost);
    // Captures local variables by reference, so a provider has to call it before
    // TrySpendUniversalCurrency returns and must not keep it.
    auto takeShardsAndGive = [&] {
        GachaSaveData()->SetGachaCurrency(GachaCurrency() - ownShards);
        give();
        return true;
    };
    // Own shards that cover the price need no provider. This case can't be passed on either,
    // because AGachaSkinModule refuses to spend an amount of 0.
    if (cost == ownShards) return takeShardsAndGive();
    auto* provider = Engine::As<IUniversalCurrencyProvider>(OwnerModule());
    return provider && provider->TrySpendUniversalCurrency(_rarity.Get(), cost - ownShards, takeShardsAndGive);
}

const ActiveAbilities& AGachaSkinDefinition::ActiveAbilities() const {
    // The list is static because the method returns a reference, which must outlive the call.
    // Overrides have to meet the same condition.
    static const Skins::ActiveAbilities empty;
    return empty;
}

Orvo::Modifiers::ModifierList AGachaSkinDefinition::ModifiersOf(const ModifierTemplates& templates, const char* purpose,
                                                                Orvo::Modifiers::IModifierProvider& provider) const {
    Orvo::Modifiers::ModifierList modifiers;
    // The purpose separates the two lists of one skin, which are both active while an owned skin
    // is equipped. Without it, their modifiers would share ids.
    std::string id = fmt::format("{}_{}_{}", ModifierIdPrefix(), UniqueID(), purpose);
    for (std::size_t i = 0; i < templates.size(); ++i) {
        // Empty entries are skipped but still use up their index, so with a gap at 1 the others
        // keep the numbers 0 and 2.
        if (!templates[i]) continue;
        modifiers.push_back(templates[i]->GetModifier(Orvo::Modifiers::NumberedID(id, i), GetLevelForModifiers(), nullptr, &provider));
    }
    return modifiers;
}
Orvo::Modifiers::ModifierList AGachaSkinDefinition::GetEquippedModifiers(Orvo::Modifiers::IModifierProvider& provider) const {
    return ModifiersOf(_equippedModifierTemplates, "equipped", provider);
}
Orvo::Modifiers::ModifierList AGachaSkinDefinition::GetCollectionModifiers(Orvo::Modifiers::IModifierProvider& provider) const {
    return ModifiersOf(_collectionModifierTemplates, "collection", provider);
}

std::vector<const VisualPresetBundle*> AGachaSkinDefinition::GetVisuals() const {
    auto visuals = ABaseSkinDefinition::GetVisuals();
    // The added pointers refer to visuals that the definitions hold, so the caller doesn't own
    // them.
    if (_damageType) visuals.push_back(&_damageType->Visual());
    if (_rarity) visuals.push_back(&_rarity->GetVisuals());
    return visuals;
}
const VisualPresetBundle* AGachaSkinDefinition::GachaCurrencyVisuals() const {
    auto* provider = Engine::As<IGachaSkinModuleVisualsProvider>(OwnerModule());
    return provider ? &provider->GachaCurrencyVisuals() : nullptr;
}

void AGachaSkinModule::Load(SkinSystemSaveData& data) {
    ASkinModuleDefinition::Load(data);
    // Comes before the subscriptions, so unlocking the default skin doesn't trigger OnSkinsChanged
    // here. The call at the end of Load covers it.
    if (DefaultSkin() && !DefaultSkin()->IsUnlocked()) {
        DefaultSkin()->SetUnlocked(true);
        DefaultSkin()->SetNew(false);
    }
    for (auto* skin : GetAllGachaSkins()) _subscriptions.Listen(skin->OnSkinChanged, {this, &AGachaSkinModule::OnSkinsChanged});
    if (auto* currencies = AGame::Service<ICurrencyManager>()) {
        // Universal currency decides whether a skin can be upgraded, so a changed balance can
        // switch badges even if no skin changed.
        for (const auto& entry : _universalCurrencyEntries) {
            if (auto* pocket = currencies->GetCurrencyPocket(entry.Currency.Get())) {
                _subscriptions.Listen(pocket->SignalOnCurrencyChange, {this, &AGachaSkinModule::OnUniversalCurrencyChanged});
            }
        }
    }
    OnSkinsChanged();
}

void AGachaSkinModule::OnAllModulesLoaded() { Orvo::Modifiers::ModifierManager::AddAccountProvider(*this, _subscriptions); }

void AGachaSkinModule::OnSkinsChanged() {
    // The update is just queued here, so the signals below are sent before the one for modifiers.
    AGame::AddEOFCallback({this, &AGachaSkinModule::UpdateModifiers});
    SkinsChangedSignal.Dispatch();
    SkinChangedSignal.Dispatch();
    RefreshNotifications();
}

void AGachaSkinModule::OnUniversalCurrencyChanged() {
    UniversalCurrencyChangedSignal.Dispatch();
    OnSkinsChanged();
}

// An equipped skin that is unlocked adds both of its lists. With three unlocked skins, one of them
// equipped, four lists are joined.
Orvo::Modifiers::ModifierList AGachaSkinModule::GetCurrentModifiers() {
    Orvo::Modifiers::ModifierList modifiers;
    auto add = [&](Orvo::Modifiers::ModifierList added) { std::ranges::move(added, std::back_inserter(modifiers)); };
    if (auto* equippedSkin = Engine::As<AGachaSkinDefinition>(EquippedSkin())) add(equippedSkin->GetEquippedModifiers(*this));
    for (auto* skin : GetAllGachaSkins()) {
        if (skin->IsUnlocked()) add(skin->GetCollectionModifiers(*this));
    }
    return modifiers;
}

std::vector<AGachaSkinDefinition*> AGachaSkinModule::GetAllGachaSkins() const {
    std::vector<AGachaSkinDefinition*> skins;
    for (const auto& skin : AvailableSkins()) {
        if (auto* gacha = Engine::As<AGachaSkinDefinition>(skin.Get())) skins.push_back(gacha);
    }
    return skins;
}

void AGachaSkinModule::UnlockGachaSkin(AGachaSkinDefinition& skin) {
    // A skin that the player already owns isn't marked as new again, and no event is sent.
    if (skin.IsUnlocked()) return;
    // Both states are set before the signal and the event, so that their listeners see the
    // finished unlock. The event keeps its defaults, which say that no shards were spent.
    skin.SetUnlocked(true);
    skin.SetNew(true);
    SkinUnlockedSignal.Dispatch();
    Announce("A skin was unlocked", EventGachaSkinUnlocked{.Skin = &skin});
}

bool AGachaSkinModule::HasUpgradeableOrNewSkin() const { return std::ranges::any_of(GetAllGachaSkins(), &AGachaSkinDefinition::IsMarked); }

void AGachaSkinModule::RefreshNotifications() {
    bool hasSkin = HasUpgradeableOrNewSkin();
    // This holder reflects skins alone, while the module's own notification also includes what a
    // derived module adds through HasAdditionalNotifications.
    if (_upgradeNotificationHolder) _upgradeNotificationHolder->SetOwnNotificationEnabled(hasSkin);
    SetNotificationActive(hasSkin || HasAdditionalNotifications());
}

CurrencyDefinitionInt* AGachaSkinModule::GetCurrencyForRarity(const RarityDefinition* rarity) const {
    // A null rarity matches nothing, not even an entry whose rarity is empty. If a rarity is
    // listed twice, the first entry counts.
    auto found = std::ranges::find_if(_universalCurrencyEntries, [&](const auto& entry) { return rarity && entry.Rarity == rarity; });
    return found == _universalCurrencyEntries.end() ? nullptr : found->Currency.Get();
}

CurrencyAmount AGachaSkinModule::GetUniversalCurrencyAmount(const RarityDefinition* rarity) const {
    auto* currency = GetCurrencyForRarity(rarity);
    if (!currency) return {};
    auto* currencies = AGame::Service<ICurrencyManager>();
    auto* pocket = currencies ? currencies->GetCurrencyPocket(currency) : nullptr;
    // A currency without a pocket gives 0 of that currency, which differs from the undefined
    // amount for a rarity that has none.
    return {currency, pocket ? pocket->ExactValue() : 0};
}

void AGachaSkinModule::AddUniversalCurrency(const RarityDefinition* rarity, int amount) {
    auto* currency = GetCurrencyForRarity(rarity);
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (currency && currencies && amount > 0) currencies->AddCurrency({currency, static_cast<double>(amount)});
}

bool AGachaSkinModule::TrySpendUniversalCurrency(const RarityDefinition* rarity, int amount, std::function<bool()> give) {
    auto* currency = GetCurrencyForRarity(rarity);
    // If the rarity has no currency or the amount isn't positive, this returns false without
    // calling give.
    return currency && amount > 0 && Orvo::Currencies::TryBuy({CurrencyAmount(currency, amount)}, std::move(give));
}

void GachaSkinSaveData::Describe(Engine::TypeBuilder<GachaSkinSaveData>& type) {
    type.Base<SkinSaveData>();
    type.Saved("currency", &GachaSkinSaveData::_gachaCurrency).AtLeast(0);
    // Just the lower bound is set here. The upper one depends on the skin's config, so StarLevel()
    // applies it.
    type.Saved<&GachaSkinSaveData::_starLevel>().AtLeast(0);
}
void AGachaSkinDefinition::Describe(Engine::TypeBuilder<AGachaSkinDefinition>& type) {
    using Self = AGachaSkinDefinition;
    type.Base<ABaseSkinDefinition>();
    type.Field("upgrading", &Self::_upgradingConfig).Needed();
    type.Field<&Self::_rarity>().Needed();
    // The damage type may stay empty, and GetVisuals then leaves it out.
    type.Fields<&Self::_damageType, &Self::_onlyUnlockableViaEvent>();
    type.Field("equippedModifiers", &Self::_equippedModifierTemplates);
    type.Field("collectionModifiers", &Self::_collectionModifierTemplates);
}
void AGachaSkinModule::RarityUniversalCurrencyEntry::Describe(Engine::TypeBuilder<RarityUniversalCurrencyEntry>& type) {
    type.Field<&RarityUniversalCurrencyEntry::Rarity>().Needed();
    type.Field<&RarityUniversalCurrencyEntry::Currency>().Needed();
}
void AGachaSkinModule::Describe(Engine::TypeBuilder<AGachaSkinModule>& type) {
    type.Base<ASkinModuleDefinition>();
    // This holder is optional, which is why RefreshNotifications tests it before use.
    type.Field("upgradeNotification", &AGachaSkinModule::_upgradeNotificationHolder);
    type.Field("shardVisuals", &AGachaSkinModule::_gachaCurrencyVisuals);
    type.Field("universalCurrencies", &AGachaSkinModule::_universalCurrencyEntries);
}

}  // namespace Entities::Skins
