#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/ui/Fwd.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

struct EventGemsMerged : Orvo::Core::IEvent {
    int RewardCount = 0;
    Engine::Ref<Orvo::Rewards::RarityDefinition> BestRarity;
};

enum class CannotMergeReason { Undefined = 0, DifferentType = 1, Equipped = 2, IsMaxRarity = 3, Locked = 4 };

// Merges gems of the same rarity and item into a rarer one. Equipped and locked gems can't be merged.
class GemMergeManager : public Orvo::Core::AServiceManager<GemMergeManager> {
public:
    static constexpr int NumberOfGemsNeeded = 5;
    using Gems = SocketedEquipmentManager::Gems;
    static void Describe(Engine::TypeBuilder<GemMergeManager>& type);

    // Returns all groups of at least NumberOfGemsNeeded gems with the same rarity and item, the lowest rarity first. Merging that many gems always
    // succeeds.
    std::vector<Gems> FindMergeableGems() const;
    // Merges the gems of all groups that FindMergeableGems returns, NumberOfGemsNeeded at a time. The gems that are left over in a group are chosen
    // randomly.
    void MergeAll();

    // Returns the chance (0 to 1) that merging this number of chosen gems succeeds. More than MaxMergeableGems gems don't raise the chance.
    float GetSuccessChance(int gems) const;
    // Returns the chance (0 to 1) that merging chosen gems creates a gem for a random item, instead of one for the same item.
    float OtherItemChance() const { return _otherItemChance; }
    int MaxMergeableGems() const { return static_cast<int>(_successChances.size()); }
    // Returns Undefined if gem can be merged with chosen. If chosen is null, checks only the gem itself.
    CannotMergeReason GetCannotMergeReason(const GemInstance& gem, const GemInstance* chosen) const;
    // Merges the chosen gems and returns true if that succeeds. Merging can fail by chance. Then the gems are lost. Gems that aren't allowed to be
    // merged are kept.
    bool TryMergeGems(const Gems& chosen);

protected:
    void OnCreate() override;

private:
    void ListenTo(SocketedEquipmentManager& equipment);
    void RefreshNotification();
    Orvo::Rewards::RarityDefinition* NextRarity(const Orvo::Rewards::RarityDefinition& rarity) const;
    std::shared_ptr<GemInstance> GenerateRarerGem(const Orvo::Rewards::RarityDefinition& rarity, EquipmentItemTypeDefinition& item) const;
    void Exchange(const Gems& mergedGems, const Orvo::Rewards::RewardList& rewards);

    Engine::Ref<SocketedEquipmentManager> _equipment;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _mergeAvailableNotification;
    Engine::Ref<Orvo::Rewards::RarityDefinition> _highestRarity;  // the highest result of a merge; null: no limit
    std::vector<float> _successChances;                           // the chances (0 to 1) that merging one gem, two gems and so on succeeds
    float _otherItemChance = 0.1f;                                // chance (0 to 1) that merging chosen gems creates a gem for a random item
};

}  // namespace Entities::Equipment
