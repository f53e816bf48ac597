#pragma once

#include "framework/core/game/AServiceManager.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}

namespace Entities::Equipment {

struct EventGemsMerged : Orvo::Core::IEvent {
    int RewardCount = 0;
    Engine::Ref<Orvo::Rewards::RarityDefinition> BestRarity;
};

enum class CannotMergeReason { Undefined = 0, DifferentType = 1, Equipped = 2, IsMaxRarity = 3, Locked = 4 };

// Gems of one rarity for one item become a rarer one. Those in sockets, and those that the player has locked, stay out.
class GemMergeManager : public Orvo::Core::AServiceManager<GemMergeManager> {
public:
    static constexpr int NumberOfGemsNeeded = 5;
    using Gems = SocketedEquipmentManager::Gems;
    static void Describe(Engine::TypeBuilder<GemMergeManager>& type);

    // For sure: each group has at least five; the most common come first.
    std::vector<Gems> FindMergeableGems() const;
    // All groups. Of each the odd ones stay, whichever luck chooses.
    void MergeAll();

    // With some luck: a few that the player has chosen. More than the most have the same chance.
    float GetSuccessChance(int gems) const;
    int MaxMergeableGems() const { return static_cast<int>(_successChances.size()); }
    // Undefined for one that may join the chosen one.
    CannotMergeReason GetCannotMergeReason(const GemInstance& gem, const GemInstance* chosen) const;
    // True when luck gave him a new one. The chosen ones are gone either way, unless they can't be merged at all.
    bool TryMergeGems(const Gems& chosen);

protected:
    void OnCreate() override;

private:
    void Follow(SocketedEquipmentManager& equipment);
    void RefreshNotification();
    Orvo::Rewards::RarityDefinition* NextRarity(const Orvo::Rewards::RarityDefinition& rarity) const;
    std::shared_ptr<GemInstance> MakeRarerOne(const Orvo::Rewards::RarityDefinition& rarity, EquipmentItemTypeDefinition& item) const;
    void Exchange(const Gems& used, const Orvo::Rewards::RewardList& made);

    Engine::Ref<SocketedEquipmentManager> _equipment;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _mergeAvailableNotification;
    Engine::Ref<Orvo::Rewards::RarityDefinition> _highestRarity;  // that gems can become; none for the rarest of all
    std::vector<float> _successChances;  // with one gem, with two, and so on
    float _otherItemChance = 0.1f;       // that the new one is for any item
};

}  // namespace Entities::Equipment
