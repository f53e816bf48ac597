#include "game/level/draft/mutators/LevelMutatorManager.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/draft/mutators/LevelMutators.h"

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
        _activeMutators.push_back(mutator);
        Engine::Guarded(mutator->Name(), [&] { mutator->Initialize(); });
    }
    _modifiersUpdated.Dispatch(*this);
}

void LevelMutatorManager::ClearMutators() {
    for (const auto& mutator : std::exchange(_activeMutators, {})) {
        if (mutator) Engine::Guarded(mutator->Name(), [&] { mutator->Terminate(); });
    }
    _modifiersUpdated.Dispatch(*this);
}

Orvo::Modifiers::ModifierList LevelMutatorManager::GetCurrentModifiers() {
    Orvo::Modifiers::ModifierList all;
    for (const auto& mutator : _activeMutators) {
        if (auto* granting = Engine::As<const ModifierMutator>(mutator.Get()))
            std::ranges::copy(granting->GetModifiers(*this), std::back_inserter(all));
    }
    return all;
}

static const Engine::Described<LevelMutatorManager> described;

}  // namespace Entities::Level
