/*
 * Decides which gems sit in the sockets of each item in the active equipment set, and which unused
 * gems would improve it. Sockets are stored as lists of gem IDs. GetEquippedGems turns them into a
 * checked list of gems, and the rules for equipping are applied to that list. Methods that change
 * sockets build a new list of IDs from it, write it back with SetSockets and then call
 * NotifyChanged, so listeners find the finished state.
 */
#include "framework/core/events/Announce.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

// The part of SocketedEquipmentManager that handles gems.
namespace Entities::Equipment {

using Manager = SocketedEquipmentManager;

const EquipmentSetDefinition& Manager::ActiveSet() const { return _equipmentSets->ActiveEquipmentSet(); }

// Returns the gems in the item's sockets. Ignores invalid and duplicate gems, and those beyond the number of sockets, because a save may contain
// them.
Manager::Gems Manager::GetEquippedGems(EquipmentItemTypeDefinition& item) const {
    Gems gems;
    for (int id : GetEquipmentByType(item).Sockets(ActiveSet())) {
        auto found = std::ranges::find(AllGems(), id, [](const auto& gem) { return gem->InstanceID(); });
        GemInstance* gem = found == AllGems().end() ? nullptr : found->get();
        // The list closes up when an ID is skipped, so a position in it may differ from the one in
        // the save. Saved IDs 5, 5 and 9 give the gems 5 and 9.
        bool fits = gem && gem->IsValid() && gem->ItemType() == &item && !Engine::Holds(gems, gem);
        if (fits && std::ssize(gems) < _gemSocketCount) gems.push_back(gem);
    }
    return gems;
}

// Null stands for all items. Only the active set counts, so a gem that just another set uses is
// also returned, unlike in GetAllUnequippedGems.
Manager::Gems Manager::GetUnequippedGems(const EquipmentItemTypeDefinition* item) const {
    std::set<const GemInstance*> equippedGems;
    for (EquipmentItemTypeDefinition* type : AllEquipmentTypeDefinitions()) {
        if (!item || type == item) std::ranges::copy(GetEquippedGems(*type), std::inserter(equippedGems, equippedGems.end()));
    }
    Gems gems;
    for (const auto& gem : AllGems()) {
        if (gem->IsValid() && (!item || gem->ItemType() == item) && !equippedGems.contains(gem.get())) gems.push_back(gem.get());
    }
    Sort(gems);
    return gems;
}

void Manager::Sort(Gems& gems) {
    std::vector<EquipmentItemTypeDefinition*> items = AllEquipmentTypeDefinitions();
    // The negative index puts the highest rarity first: 3 becomes -3 and comes before -1. Gems of
    // equal rarity follow the order of their items, and the stable sort keeps the remaining order.
    std::ranges::stable_sort(
        gems, {}, [&](const GemInstance* gem) { return std::pair(-gem->Rarity()->SortIndex(), std::ranges::find(items, gem->ItemType())); });
}

bool Manager::IsInAnySet(const GemInstance& gem) const { return GetEquipmentByType(*gem.ItemType()).IsInSocket(gem.InstanceID()); }

bool Manager::IsInUsableSet(const GemInstance& gem) const {
    auto* sets = EquipmentSetDefinitionsTranslator::Instance();
    auto isUsed = [&](const EquipmentSetDefinition& set) {
        const std::vector<int>& sockets = GetEquipmentByType(*gem.ItemType()).Sockets(set);
        // A locked set only counts while it is the active one.
        return (!set.IsLocked() || &set == &ActiveSet()) && std::ranges::count(sockets, gem.InstanceID()) > 0;
    };
    return sets && !sets->GetDefinitions(isUsed).empty();
}

Manager::Gems Manager::GetAllUnequippedGems() const {
    Gems gems;
    for (const auto& gem : AllGems()) {
        if (gem->IsValid() && !IsInAnySet(*gem)) gems.push_back(gem.get());
    }
    return gems;
}

// Two gems of an item conflict if they have the same bonus definition.
static GemInstance* FindConflicting(const Manager::Gems& equipped, const GemInstance& gem) {
    auto same = std::ranges::find(equipped, gem.BonusDefinition(), &GemInstance::BonusDefinition);
    return same == equipped.end() ? nullptr : *same;
}

GemEquipState Manager::DetermineGemEquipState(const GemInstance& gem) const {
    if (!gem.IsValid()) return GemEquipState::NotCompatible;
    Gems equipped = GetEquippedGems(*gem.ItemType());
    if (Engine::Holds(equipped, &gem)) return GemEquipState::Equipped;
    const GemInstance* conflicting = FindConflicting(equipped, gem);
    // Equippable doesn't promise a free socket, it only means that no gem with the same bonus and
    // at least this rarity is in the way. IsBetter and TryEquipGem look at the number of sockets.
    return conflicting && *conflicting->Rarity() >= *gem.Rarity() ? GemEquipState::SameOrBetterEquipped : GemEquipState::Equippable;
}

bool Manager::IsBetter(const GemInstance& gem, const Gems& equipped) const {
    const GemInstance* conflicting = FindConflicting(equipped, gem);
    // A gem that replaces a weaker one with the same bonus needs no free socket. Any other gem
    // does: if 3 of 3 sockets hold other bonuses, even the rarest gem isn't better.
    return conflicting ? *conflicting->Rarity() < *gem.Rarity() : std::ssize(equipped) < _gemSocketCount;
}

bool Manager::IsRecommendedForEquip(const GemInstance& gem) const {
    return DetermineGemEquipState(gem) == GemEquipState::Equippable && IsBetter(gem, GetEquippedGems(*gem.ItemType()));
}

int Manager::CountBetterGems(EquipmentItemTypeDefinition& item) const {
    Gems equipped = GetEquippedGems(item);
    // Each gem is compared with the current sockets alone, so two gems that compete for the last
    // free socket both count.
    return static_cast<int>(std::ranges::count_if(GetUnequippedGems(&item), [&](const GemInstance* gem) { return IsBetter(*gem, equipped); }));
}

// Returns the IDs of the equipped gems. Removes the IDs that GetEquippedGems has ignored.
static std::vector<int> SocketsOf(const Manager::Gems& equipped) {
    std::vector<int> sockets;
    std::ranges::transform(equipped, std::back_inserter(sockets), &GemInstance::InstanceID);
    return sockets;
}

bool Manager::TryEquipGem(GemInstance& gem, GemInstance* inPlaceOf) {
    if (DetermineGemEquipState(gem) != GemEquipState::Equippable) return false;
    EquipmentItemInstance& item = GetEquipmentByType(*gem.ItemType());
    Gems equipped = GetEquippedGems(*gem.ItemType());
    // The gem with the same bonus has to give way, even if the caller has chosen another, because
    // otherwise both would sit in the item.
    if (GemInstance* worse = FindConflicting(equipped, gem)) inPlaceOf = worse;
    std::vector<int> sockets = SocketsOf(equipped);
    // A gem that isn't in this item's sockets is not found, and the new gem then needs a free
    // socket.
    auto found = inPlaceOf ? std::ranges::find(sockets, inPlaceOf->InstanceID()) : sockets.end();
    if (found != sockets.end()) *found = gem.InstanceID();
    else if (std::ssize(sockets) >= _gemSocketCount) return false;
    else sockets.push_back(gem.InstanceID());
    item.SetSockets(ActiveSet(), std::move(sockets));
    gem.SetNew(false);
    EventGemEquipped event{{}, &gem, &ActiveSet()};
    NotifyChanged();
    Orvo::Core::Announce("A gem was equipped", event);
    return true;
}

int Manager::EquipRecommendedGems() {
    // Searches again after each gem, because equipping one takes a socket or a bonus and so
    // changes what is recommended. The list is sorted, so the rarest recommended gem comes first.
    auto findNext = [this]() -> GemInstance* {
        Gems gems = GetUnequippedGems(nullptr);
        auto next = std::ranges::find_if(gems, [this](const GemInstance* gem) { return IsRecommendedForEquip(*gem); });
        return next == gems.end() ? nullptr : *next;
    };
    int count = 0;
    for (GemInstance* gem = findNext(); gem && TryEquipGem(*gem); gem = findNext()) ++count;
    return count;
}

bool Manager::UnequipGem(GemInstance& gem) {
    // A gem that only another set uses isn't equipped here, so it stays where it is and the result
    // is false.
    if (DetermineGemEquipState(gem) != GemEquipState::Equipped) return false;
    std::vector<int> sockets = SocketsOf(GetEquippedGems(*gem.ItemType()));
    std::erase(sockets, gem.InstanceID());
    GetEquipmentByType(*gem.ItemType()).SetSockets(ActiveSet(), std::move(sockets));
    NotifyChanged();
    return true;
}

void Manager::SetLockedForMerge(GemInstance& gem, bool isLocked) {
    gem.SetLockedForMerge(isLocked);
    NotifyChanged();
}

void Manager::AddGem(std::shared_ptr<GemInstance> gem) {
    _save->GetValue()->AddGem(std::move(gem));
    NotifyChanged();
}

void Manager::RemoveGems(const Gems& gems) {
    _save->GetValue()->RemoveGems(gems);
    NotifyChanged();
}

}  // namespace Entities::Equipment
