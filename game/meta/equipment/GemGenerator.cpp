/*
 * Builds a random gem within optional limits. TryGenerate fixes the bonus first, then the item,
 * then the rarity, because the bonus narrows the random choice of the other two.
 * GetSupportedGemBonuses is a separate query for callers that already know the rarity and the
 * item.
 */
#include "game/meta/equipment/GemGenerator.h"

#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

using Orvo::Rewards::RarityDefinition;
using Orvo::Utils::RandomHelper;

// Lets a missing rarity act as an open bound: callers pass 0 for a lower bound and INT_MAX for an
// upper one.
static int IndexOf(const RarityDefinition* rarity, int defaultIndex) { return rarity ? rarity->SortIndex() : defaultIndex; }

std::vector<GemBonusDefinition*> GemGenerator::GetSupportedGemBonuses(const RarityDefinition& rarity, const EquipmentItemTypeDefinition& item) {
    auto* bonuses = GemDefinitionsTranslator::Instance();
    auto fits = [&](const GemBonusDefinition& bonus) {
        return bonus.Supports(item) && (!bonus.StartingRarity() || *bonus.StartingRarity() <= rarity);
    };
    return bonuses ? bonuses->GetDefinitions(fits) : std::vector<GemBonusDefinition*>();
}

GemBonusDefinition* GemGenerator::ChooseBonus() const {
    auto* bonuses = GemDefinitionsTranslator::Instance();
    // A given Bonus is returned without the checks for unlocking, rarity and item below.
    if (Bonus || !bonuses) return Bonus;
    return RandomHelper::RandomItem(bonuses->GetDefinitions([&](const GemBonusDefinition& bonus) {
        // MinRarity plays no part here, because a bonus that starts at a lower rarity can also
        // appear on a rarer gem.
        return bonus.IsUnlocked() && IndexOf(bonus.StartingRarity(), 0) <= IndexOf(MaxRarity, INT_MAX) && (!ItemType || bonus.Supports(*ItemType));
    }));
}

std::shared_ptr<GemInstance> GemGenerator::TryGenerate() const {
    GemBonusDefinition* bonus = ChooseBonus();
    if (!bonus) return Debug::LogError("No GemBonusDefinition compatible with the given rarity and/or equipment type."), nullptr;
    std::vector<EquipmentItemTypeDefinition*> items = SocketedEquipmentManager::AllEquipmentTypeDefinitions();
    std::erase_if(items, [&](const auto* item) { return !bonus->Supports(*item); });
    EquipmentItemTypeDefinition* item = ItemType ? ItemType : RandomHelper::RandomItem(items);

    // If MinRarity has index 1, the bonus starts at 3 and MaxRarity has index 4, only rarities
    // with index 3 or 4 remain.
    int lowest = std::max(IndexOf(MinRarity, 0), IndexOf(bonus->StartingRarity(), 0)), highest = IndexOf(MaxRarity, INT_MAX);
    auto* rarities = Orvo::Rewards::RarityDefinitionsTranslator::Instance();
    RarityDefinition* rarity = !rarities ? nullptr : RandomHelper::RandomItem(rarities->GetDefinitions([&](const RarityDefinition& candidate) {
        return candidate.SortIndex() >= lowest && candidate.SortIndex() <= highest;
    }));
    if (!rarity || !item) return Debug::LogError("No suitable rarity found for the gem reward."), nullptr;
    return std::make_shared<GemInstance>(*bonus, *item, *rarity);
}

}  // namespace Entities::Equipment
