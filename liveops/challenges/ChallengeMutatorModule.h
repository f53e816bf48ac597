#pragma once

#include "game/level/fight/Fwd.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Entities::Seasonality {

using Mutators = std::vector<Engine::Ref<Level::ALevelMutator>>;

struct MutatorGroup {
    static void Describe(Engine::TypeBuilder<MutatorGroup>& type);
    std::string Name;  // for designers
    Seasonality::Mutators Mutators;
};

enum class MutatorRotationStrategy { RandomFromPool = 0, SequentialGroups = 1 };

class ChallengeMutatorSaveData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<ChallengeMutatorSaveData>& type);
    const Mutators& ActiveMutators() const { return _activeMutators; }
    void SetActiveMutators(Mutators mutators) { Change(_activeMutators, std::move(mutators)); }

private:
    Mutators _activeMutators;
};

// The mutators of one season: chosen at random from a pool, or the next group of a list. They are the same for all players.
class ChallengeMutatorModule : public Orvo::Seasonality::UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<ChallengeMutatorModule>& type);
    Mutators ActiveMutators() const;
    void OnSeasonStarting() override;

private:
    Mutators PickFromPool() const;
    Mutators CurrentGroup() const;

    MutatorRotationStrategy _rotationStrategy = MutatorRotationStrategy::RandomFromPool;  // whether random rules or the next group of rules is used
    Mutators _mutatorPool;                                                                // the rules for RandomFromPool
    int _randomPickCount = 1;                                                             // the number of rules from the pool
    std::vector<MutatorGroup> _mutatorGroups;                                             // the groups for SequentialGroups
};

}  // namespace Entities::Seasonality
