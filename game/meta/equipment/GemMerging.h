#pragma once

#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

struct EventGemsMerged : Orvo::Core::IEvent {
    int RewardCount = 0;
    Engine::Ref<Orvo::Rewards::RarityDefinition> BestRarity;
};

enum class CannotMergeReason { Undefined = 0, DifferentType = 1, Equipped = 2, IsMaxRarity = 3, Locked = 4 };

// Gems of one rarity for one item become a rarer one. Those in sockets, and those that the player has locked, stay out.
class GemMerging {
public:
    static constexpr int NumberOfGemsNeeded = 5;
    using Gems = SocketedEquipmentManager::Gems;

    // For sure: each group has at least five; the most common come first.
    static std::vector<Gems> FindMergeableGems(const SocketedEquipmentManager& equipment);
    // All groups. Of each the odd ones stay, whichever luck chooses.
    static void MergeAll(SocketedEquipmentManager& equipment);

    // With some luck: a few that the player has chosen, as MergeChances say. Undefined for one that may join them.
    static CannotMergeReason GetCannotMergeReason(const SocketedEquipmentManager& equipment, const GemInstance& gem, const GemInstance* chosen);
    // True when luck gave him a new one. The chosen ones are gone either way, unless they can't be merged at all.
    static bool TryMergeGems(SocketedEquipmentManager& equipment, const Gems& chosen);
};

}  // namespace Entities::Equipment
