/*
 * Holds the active mutators of a run and connects them to the modifier system. AddMutators starts
 * mutators and ClearMutators ends them, and both then signal that the modifiers changed.
 * GetCurrentModifiers collects the bonuses from the list on each call, so nothing has to be kept
 * in step with it. DamageFactorOf reads the same list directly.
 */
#include "game/level/draft/mutators/LevelMutatorManager.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/draft/mod_behaviours/AttackBehaviours.h"
#include "game/level/draft/mutators/LevelMutators.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Modifiers::ModifierManager;

void LevelMutatorManager::OnCreate() {
    AService::OnCreate();
    if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->AddProvider(this);
}

void LevelMutatorManager::OnDestroy() {
    if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->RemoveProvider(this);
    AService::OnDestroy();
}

void LevelMutatorManager::AddMutators(const Mutators& mutators) {
    for (const auto& mutator : mutators) {
        if (!mutator) continue;
        // Added before Initialize runs, so code called from there already finds the mutator in
        // ActiveMutators.
        _activeMutators.push_back(mutator);
        Engine::Guarded(mutator->Name(), [&] { mutator->Initialize(); });
    }
    _modifiersUpdated.Dispatch(*this);
}

void LevelMutatorManager::ClearMutators() {
    // The member is emptied first, so the loop runs over its own list and a query made during a
    // Terminate call gets no bonuses from the ended mutators.
    for (const auto& mutator : std::exchange(_activeMutators, {})) {
        if (mutator) Engine::Guarded(mutator->Name(), [&] { mutator->Terminate(); });
    }
    _modifiersUpdated.Dispatch(*this);
}

// Reads the rules' templates, not their running instances. Matching factors are multiplied, so
// rules with 1.5 and 2 give 3. A tower without a damage type gets 1.
float LevelMutatorManager::DamageFactorOf(const ATowerDefinition& tower) {
    float factor = 1;
    auto* manager = tower.DamageType() ? AGame::Service<LevelMutatorManager>() : nullptr;
    if (!manager) return factor;
    for (const auto& mutator : manager->_activeMutators) {
        auto* special = Engine::As<const LevelModBehaviourMutator>(mutator.Get());
        auto* rule = special ? Engine::As<const DamageMultiplierBehaviourTemplate>(special->Template()) : nullptr;
        if (rule && rule->IsForDamageType(*tower.DamageType())) factor *= rule->Multiplier;
    }
    return factor;
}

Orvo::Modifiers::ModifierList LevelMutatorManager::GetCurrentModifiers() {
    Orvo::Modifiers::ModifierList modifiers;
    for (const auto& mutator : _activeMutators) {
        if (auto* granting = Engine::As<const ModifierMutator>(mutator.Get()))
            std::ranges::copy(granting->GetModifiers(*this), std::back_inserter(modifiers));
    }
    return modifiers;
}

static const Engine::Described<LevelMutatorManager> described;

}  // namespace Entities::Level
