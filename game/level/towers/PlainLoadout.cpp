/*
 * Answers questions about the player's towers from their definitions alone: what is unlocked
 * counts as equipped, and the hero's tower is looked for among the unlocked ones. LoadRoutine
 * initializes the definitions, but not before the ModifierManager is there.
 */
#include "game/level/towers/PlainLoadout.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/towers/TowerKinds.h"

namespace Entities::Level {

Engine::Task<> PlainLoadout::LoadRoutine(Orvo::Loader::ProgressCallback) {
    co_await Orvo::Core::AGame::WaitForService<Orvo::Modifiers::ModifierManager>();
    auto* towers = TowerDefinitionsTranslator::Instance();
    if (!towers) co_return;
    for (const auto& tower : towers->GetDefinitions()) {
        if (tower) tower->Initialize(nullptr);
    }
}

std::vector<ATowerDefinition*> PlainLoadout::AllUnlockedTowers() const {
    auto* towers = TowerDefinitionsTranslator::Instance();
    return towers ? towers->GetDefinitions([](const ATowerDefinition& tower) { return tower.IsUnlocked(); }) : std::vector<ATowerDefinition*>();
}

bool PlainLoadout::IsEquipped(const ATowerDefinition& tower) const { return tower.IsUnlocked(); }

ATowerDefinition* PlainLoadout::HeroTower() const {
    auto* categories = TowerCategoryDefinitionTranslator::Instance();
    TowerCategoryDefinition* own = categories ? categories->HeroTower() : nullptr;
    for (ATowerDefinition* tower : AllUnlockedTowers()) {
        // Without the test of own, a tower that has no category would match when no hero category
        // is found, as both would be null.
        if (own && tower->Category() == own) return tower;
    }
    return nullptr;
}

void PlainLoadout::Describe(Engine::TypeBuilder<PlainLoadout>& type) { type.Base<ABaseServiceManager>(); }
static const Engine::Described<PlainLoadout> described;

}  // namespace Entities::Level
