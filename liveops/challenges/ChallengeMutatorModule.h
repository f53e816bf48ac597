#pragma once

#include "game/level/fight/Fwd.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Entities::Seasonality {

using Mutators = std::vector<Engine::Ref<Level::ALevelMutator>>;

struct MutatorGroup {
    static void Describe(Engine::TypeBuilder<MutatorGroup>& type);
    std::string Name;  // only shown to designers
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

    // Whether the mutators are drawn from the pool, or the next group is used.
    MutatorRotationStrategy _rotationStrategy = MutatorRotationStrategy::RandomFromPool;
    Mutators _mutatorPool;                     // the mutators for RandomFromPool
    int _randomPickCount = 1;                  // the number of different mutators that are drawn from the pool
    std::vector<MutatorGroup> _mutatorGroups;  // the groups for SequentialGroups
};

}  // namespace Entities::Seasonality
