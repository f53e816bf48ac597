#pragma once

#include "framework/core/game/AService.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/run/ALevelMutator.h"

namespace Entities::Level {

// Stores the mutators of the run and provides their bonuses. A mutator changes the rules of a run, for example the offered cards. Must be placed in
// the level's scene.
class LevelMutatorManager : public Orvo::Core::AService<LevelMutatorManager>, public Orvo::Modifiers::IModifierProvider {
public:
    using Mutators = std::vector<Engine::Ref<ALevelMutator>>;

    void AddMutator(ALevelMutator& mutator) { AddMutators({&mutator}); }
    void AddMutators(const Mutators& mutators);
    void ClearMutators();
    const Mutators& ActiveMutators() const { return _activeMutators; }
    // Returns the factor by which the active mutators change the damage of the tower's damage type. Returns 1 outside of levels.
    static float DamageFactorOf(const ATowerDefinition& tower);

    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Mutators _activeMutators;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Level
