#include "engine/Log.h"
#include "framework/core/events/Announce.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/equipment/GemMerging.h"

// What the equipment service does with gems.
namespace Entities::Equipment {

using Orvo::Core::AGame;
using Orvo::Rewards::RarityDefinition;
using Orvo::Utils::RandomHelper;
using Manager = SocketedEquipmentManager;

const EquipmentSetDefinition& Manager::ActiveSet() const { return _equipmentSets->ActiveEquipmentSet(); }

Manager::Gems Manager::GetEquippedGems(EquipmentItemTypeDefinition& item) const {
    Gems gems;
    for (int id : GetEquipmentByType(item).Sockets(ActiveSet())) {
        auto gem = std::ranges::find(AllGems(), id, [](const auto& one) { return one->InstanceID(); });
        if (gem != AllGems().end() && (*gem)->IsValid()) gems.push_back(gem->get());
    }
    return gems;
}

Manager::Gems Manager::GetUnequippedGems(const EquipmentItemTypeDefinition* item) const {
    Gems gems;
    for (const auto& gem : AllGems()) {
        if (!gem->IsValid() || (item && gem->ItemType() != item)) continue;
        const std::vector<int>& sockets = GetEquipmentByType(*gem->ItemType()).Sockets(ActiveSet());
        if (std::ranges::find(sockets, gem->InstanceID()) == sockets.end()) gems.push_back(gem.get());
    }
    Sort(gems);
    return gems;
}

void Manager::Sort(Gems& gems) {
    std::vector<EquipmentItemTypeDefinition*> items = AllEquipmentTypeDefinitions();
    std::ranges::stable_sort(
        gems, {}, [&](const GemInstance* gem) { return std::pair(-gem->Rarity()->SortIndex(), std::ranges::find(items, gem->ItemType())); });
}

Manager::Gems Manager::GetAllUnequippedGems() const {
    Gems gems;
    for (const auto& gem : AllGems()) {
        if (gem->IsValid() && !IsInAnySet(*gem)) gems.push_back(gem.get());
    }
    return gems;
}

static GemInstance* FindConflicting(const Manager::Gems& equipped, const GemInstance& gem) {
    auto same = std::ranges::find(equipped, gem.BonusDefinition(), &GemInstance::BonusDefinition);
    return same == equipped.end() ? nullptr : *same;
}

GemEquipState Manager::DetermineGemEquipState(const GemInstance& gem) const {
    if (!gem.IsValid()) return GemEquipState::NotCompatible;
    Gems equipped = GetEquippedGems(*gem.ItemType());
    if (std::ranges::find(equipped, &gem) != equipped.end()) return GemEquipState::Equipped;
    const GemInstance* conflicting = FindConflicting(equipped, gem);
    return conflicting && *conflicting->Rarity() >= *gem.Rarity() ? GemEquipState::SameOrBetterEquipped : GemEquipState::Equippable;
}

bool Manager::IsBetter(const GemInstance& gem, const Gems& equipped) const {
    const GemInstance* conflicting = FindConflicting(equipped, gem);
    return conflicting ? *conflicting->Rarity() < *gem.Rarity() : std::ssize(equipped) < _gemSocketCount;
}

bool Manager::IsRecommendedForEquip(const GemInstance& gem) const {
    return DetermineGemEquipState(gem) == GemEquipState::Equippable && IsBetter(gem, GetEquippedGems(*gem.ItemType()));
}

bool Manager::HasBetterGem(EquipmentItemTypeDefinition& item) const {
    Gems equipped = GetEquippedGems(item);
    return std::ranges::any_of(GetUnequippedGems(&item), [&](const GemInstance* gem) { return IsBetter(*gem, equipped); });
}

void Manager::RefreshGemNotifications() {
    auto items = AllEquipmentTypeDefinitions();
    auto better = std::ranges::count_if(items, [this](auto* item) { return HasBetterGem(*item); });
    if (_betterGemNotification) _betterGemNotification->SetOwnNotificationsCount(static_cast<int>(better));
    if (_mergeAvailableNotification)
        _mergeAvailableNotification->SetOwnNotificationsCount(static_cast<int>(GemMerging::FindMergeableGems(*this).size()));
}

bool Manager::TryEquipGem(GemInstance& gem, GemInstance* inPlaceOf) {
    if (DetermineGemEquipState(gem) != GemEquipState::Equippable) return false;
    EquipmentItemInstance& item = GetEquipmentByType(*gem.ItemType());
    Gems equipped = GetEquippedGems(*gem.ItemType());
    if (GemInstance* worse = FindConflicting(equipped, gem)) inPlaceOf = worse;
    std::vector<int> sockets;  // without those of gems that have left the game
    std::ranges::transform(equipped, std::back_inserter(sockets), &GemInstance::InstanceID);
    auto place = inPlaceOf ? std::ranges::find(sockets, inPlaceOf->InstanceID()) : sockets.end();
    if (place != sockets.end()) *place = gem.InstanceID();
    else if (std::ssize(sockets) >= _gemSocketCount) return false;
    else sockets.push_back(gem.InstanceID());
    item.SetSockets(ActiveSet(), std::move(sockets));
    gem.SetNew(false);
    EventGemEquipped event{{}, &gem, &ActiveSet()};
    OnEquipmentChanged();
    Orvo::Core::Announce("A gem was equipped", event);
    return true;
}

bool Manager::UnequipGem(GemInstance& gem) {
    if (DetermineGemEquipState(gem) != GemEquipState::Equipped) return false;
    EquipmentItemInstance& item = GetEquipmentByType(*gem.ItemType());
    std::vector<int> sockets = item.Sockets(ActiveSet());
    std::erase(sockets, gem.InstanceID());
    item.SetSockets(ActiveSet(), std::move(sockets));
    OnEquipmentChanged();
    return true;
}

void Manager::SetLockedForMerge(GemInstance& gem, bool isLocked) {
    gem.SetLockedForMerge(isLocked);
    OnEquipmentChanged();
}

std::vector<GemBonusDefinition*> Manager::GetSupportedGemBonuses(const RarityDefinition& rarity, const EquipmentItemTypeDefinition& item) {
    auto* bonuses = GemDefinitionsTranslator::Instance();
    auto fits = [&](const GemBonusDefinition& one) { return one.Supports(item) && (!one.StartingRarity() || *one.StartingRarity() <= rarity); };
    return bonuses ? bonuses->GetDefinitions(fits) : std::vector<GemBonusDefinition*>();
}

bool Manager::TryRerollGem(GemInstance& gem) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    if (!gem.IsValid() || !CanReroll(gem)) return false;
    std::vector<GemBonusDefinition*> bonuses = GetSupportedGemBonuses(*gem.Rarity(), *gem.ItemType());
    std::erase(bonuses, gem.BonusDefinition());
    if (bonuses.empty() || !currencies || !currencies->TrySpendCurrency(_rerollCost)) return false;
    gem.SetBonusDefinition(*RandomHelper::RandomItem(bonuses));
    OnEquipmentChanged();
    return true;
}

void Manager::AddGem(std::shared_ptr<GemInstance> gem) {
    _save->GetValue()->AddGem(std::move(gem));
    OnEquipmentChanged();
}

void Manager::RemoveGems(const Gems& gems) {
    _save->GetValue()->RemoveGems(gems);
    OnEquipmentChanged();
}

// New ones

std::shared_ptr<GemInstance> Manager::TryGenerateGemInstance(const GemWish& wish) {
    auto index = [](const RarityDefinition* rarity, int otherwise) { return rarity ? rarity->SortIndex() : otherwise; };
    auto* bonuses = GemDefinitionsTranslator::Instance();
    auto* rarities = Orvo::Rewards::RarityDefinitionsTranslator::Instance();
    int highest = index(wish.MaxRarity, INT_MAX);
    GemBonusDefinition* bonus = wish.Bonus;
    if (!bonus && bonuses) {
        bonus = RandomHelper::RandomItem(bonuses->GetDefinitions([&](const GemBonusDefinition& one) {
            return one.IsUnlocked() && index(one.StartingRarity(), 0) <= highest && (!wish.ItemType || one.Supports(*wish.ItemType));
        }));
    }
    if (!bonus) return Engine::Log::Error("No GemBonusDefinition compatible with the given rarity and/or equipment type."), nullptr;
    std::vector<EquipmentItemTypeDefinition*> items = AllEquipmentTypeDefinitions();
    std::erase_if(items, [&](const auto* item) { return !bonus->Supports(*item); });
    EquipmentItemTypeDefinition* item = wish.ItemType ? wish.ItemType : RandomHelper::RandomItem(items);
    int lowest = std::max(index(wish.MinRarity, 0), index(bonus->StartingRarity(), 0));
    RarityDefinition* rarity = !rarities ? nullptr : RandomHelper::RandomItem(rarities->GetDefinitions([&](const RarityDefinition& one) {
        return one.SortIndex() >= lowest && one.SortIndex() <= highest;
    }));
    if (!rarity || !item) return Engine::Log::Error("No suitable rarity found for the gem reward."), nullptr;
    return std::make_shared<GemInstance>(*bonus, *item, *rarity);
}

}  // namespace Entities::Equipment
