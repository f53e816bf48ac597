/*
 * Turns several gems of one rarity and item into one gem of the next rarity. MergeAll combines
 * full groups without risk, while TryMergeGems takes a chosen list and can lose the gems, with a
 * chance that depends on their number. Both create the rarer gem through GenerateRarerGem before
 * they remove anything, and hand over the result in Exchange. Once the equipment manager is
 * available, ListenTo keeps the notification in step with the groups that FindMergeableGems
 * returns.
 */
#include "game/meta/equipment/GemMergeManager.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/equipment/GemGenerator.h"
#include "game/meta/equipment/GemRewards.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Orvo::Rewards::RarityDefinition;
using Orvo::Utils::RandomHelper;

// Looks for the rarity whose sort index is one higher, so a gap in the indexes ends the chain.
// Returns null from _highestRarity upwards. Without _highestRarity, only the list of rarities sets
// the limit.
RarityDefinition* GemMergeManager::NextRarity(const RarityDefinition& rarity) const {
    if (_highestRarity && *_highestRarity <= rarity) return nullptr;
    auto* rarities = Orvo::Rewards::RarityDefinitionsTranslator::Instance();
    auto next = rarities
                    ? rarities->GetDefinitions([&](const RarityDefinition& candidate) { return candidate.SortIndex() == rarity.SortIndex() + 1; })
                    : std::vector<RarityDefinition*>();
    return next.empty() ? nullptr : next.front();
}

// Creates a gem of the next rarity with a random bonus. If no such gem exists, logs an error and returns null.
std::shared_ptr<GemInstance> GemMergeManager::GenerateRarerGem(const RarityDefinition& rarity, EquipmentItemTypeDefinition& item) const {
    RarityDefinition* next = NextRarity(rarity);
    GemBonusDefinition* bonus = next ? RandomHelper::RandomItem(GemGenerator::GetSupportedGemBonuses(*next, item)) : nullptr;
    if (bonus) return std::make_shared<GemInstance>(*bonus, item, *next);
    return Debug::LogError(fmt::format("No gem for {} is rarer than {}", item.UniqueID(), rarity.UniqueID())), nullptr;
}

// Removes the used gems and adds the new ones. Both happen in the same frame, so that no save contains both or neither.
void GemMergeManager::Exchange(const Gems& mergedGems, const Orvo::Rewards::RewardList& rewards) {
    _equipment->RemoveGems(mergedGems);
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    auto bundle = std::make_shared<Orvo::Rewards::MultiRewardInstance>(rewards);
    bool isGiven = claimer && claimer->TryClaim(bundle, std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>());
    EventGemsMerged event{.RewardCount = static_cast<int>(rewards.size())};
    for (const auto& reward : rewards) {
        GemInstance& gem = *Engine::As<GemRewardInstance>(reward.get())->Gem();
        // If the claimer is missing or refuses, the gems are added directly, because the used gems
        // are already gone.
        if (!isGiven) _equipment->AddGem(gem.GetCopy());
        if (!event.BestRarity || *gem.Rarity() > *event.BestRarity) event.BestRarity = gem.Rarity();
    }
    Orvo::Core::Announce("Gems were merged", event);
}

void GemMergeManager::OnCreate() {
    AServiceManager::OnCreate();
    AGame::WhenService<SocketedEquipmentManager>().Then({this, &GemMergeManager::ListenTo});
}

// Listens to changes of the gems. Refreshes the notification only once per frame, because a merge can change many gems.
void GemMergeManager::ListenTo(SocketedEquipmentManager& equipment) {
    _equipment = &equipment;
    equipment.EquipmentChangedSignal.AddEOFListener({this, &GemMergeManager::RefreshNotification});
    RefreshNotification();
}

void GemMergeManager::RefreshNotification() {
    // Counts groups, not possible merges: a group with enough gems for two merges still counts as
    // one.
    if (_mergeAvailableNotification) _mergeAvailableNotification->SetOwnNotificationsCount(static_cast<int>(FindMergeableGems().size()));
}

std::vector<GemMergeManager::Gems> GemMergeManager::FindMergeableGems() const {
    std::vector<EquipmentItemTypeDefinition*> items = SocketedEquipmentManager::AllEquipmentTypeDefinitions();
    // The iterators serve as keys and sort the groups in the order of items, so items mustn't
    // change while the map is in use.
    std::map<std::pair<int, decltype(items)::iterator>, Gems> gemsByKind;  // by rarity and kind of item
    for (GemInstance* gem : _equipment ? _equipment->GetAllUnequippedGems() : Gems()) {
        if (gem->IsLockedForMerge() || !NextRarity(*gem->Rarity())) continue;
        gemsByKind[{gem->Rarity()->SortIndex(), std::ranges::find(items, gem->ItemType())}].push_back(gem);
    }
    std::vector<Gems> groups;
    for (auto& [kind, gems] : gemsByKind) {
        if (std::ssize(gems) >= NumberOfGemsNeeded) groups.push_back(std::move(gems));
    }
    return groups;
}

void GemMergeManager::MergeAll() {
    Gems usedGems;
    Orvo::Rewards::RewardList rewards;
    for (Gems& group : FindMergeableGems()) {
        // If a merge needed 3 gems, a group of 7 would give two rarer gems and keep one gem. The
        // new gems aren't merged further in the same call, because the groups are already fixed.
        while (std::ssize(group) >= NumberOfGemsNeeded) {
            std::shared_ptr<GemInstance> rarer = GenerateRarerGem(*group.front()->Rarity(), *group.front()->ItemType());
            if (!rarer) break;
            rewards.push_back(std::make_shared<GemRewardInstance>(std::move(rarer)));
            for (int i = 0; i < NumberOfGemsNeeded; ++i) usedGems.push_back(*RandomHelper::TryPopRandomItem(group));
        }
    }
    if (!rewards.empty()) Exchange(usedGems, rewards);
}

// The order of the checks decides which reason is given if several apply: an equipped gem of the
// highest rarity gives Equipped. Undefined means that the gem can be merged. If chosen is null,
// the kind isn't compared.
CannotMergeReason GemMergeManager::GetCannotMergeReason(const GemInstance& gem, const GemInstance* chosen) const {
    if (_equipment->IsInUsableSet(gem)) return CannotMergeReason::Equipped;
    if (!NextRarity(*gem.Rarity())) return CannotMergeReason::IsMaxRarity;
    if (gem.IsLockedForMerge()) return CannotMergeReason::Locked;
    bool isSameKind = !chosen || (gem.Rarity() == chosen->Rarity() && gem.ItemType() == chosen->ItemType());
    return isSameKind ? CannotMergeReason::Undefined : CannotMergeReason::DifferentType;
}

// The list starts with the chance for one gem, so 3 gems read index 2. Numbers above
// MaxMergeableGems get the chance for that maximum.
float GemMergeManager::GetSuccessChance(int gems) const {
    return gems < 1 || _successChances.empty() ? 0 : _successChances[std::min(gems, MaxMergeableGems()) - 1];
}

// False means either that the merge was refused and the gems are kept, or that it failed by chance
// and they are gone.
bool GemMergeManager::TryMergeGems(const Gems& chosen) {
    float chance = GetSuccessChance(static_cast<int>(chosen.size()));
    bool isAnyTwice = std::set(chosen.begin(), chosen.end()).size() < chosen.size();
    auto mayJoin = [&](const GemInstance* gem) { return GetCannotMergeReason(*gem, chosen.front()) == CannotMergeReason::Undefined; };
    // An empty choice has a chance of 0 and ends here, before front() is used.
    if (chance <= 0 || isAnyTwice || !std::ranges::all_of(chosen, mayJoin)) return false;

    EquipmentItemTypeDefinition* item = chosen.front()->ItemType();
    auto draw = [] { return RandomHelper::GlobalRng().NextFloat(); };
    bool isLucky = draw() <= chance;
    // The draw is among all items, so it can also pick the same one again.
    if (draw() < _otherItemChance) item = RandomHelper::RandomItem(SocketedEquipmentManager::AllEquipmentTypeDefinitions());
    std::shared_ptr<GemInstance> rarer = GenerateRarerGem(*chosen.front()->Rarity(), *item);
    // Checked before any gem is removed, even if the draw was unlucky, so a merge without a
    // possible result costs nothing.
    if (!rarer) return false;
    if (isLucky) Exchange(chosen, {std::make_shared<GemRewardInstance>(std::move(rarer))});
    else _equipment->RemoveGems(chosen);
    return isLucky;
}

void GemMergeManager::Describe(Engine::TypeBuilder<GemMergeManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&GemMergeManager::_mergeAvailableNotification>();
    type.Field<&GemMergeManager::_highestRarity>();
    type.Field<&GemMergeManager::_successChances>().Between(0, 1).Needed(
        "No gems can be merged. Set the successChances with one gem, with two, and so on.");
    type.Field<&GemMergeManager::_otherItemChance>().Between(0, 1);
}

}  // namespace Entities::Equipment
