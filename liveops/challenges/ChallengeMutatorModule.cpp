/*
 * Decides which mutators a season has, either by a seeded draw from a pool or by picking a group
 * with the season's index. A draw is saved when the season starts; ActiveMutators reads that save
 * and, while there is none, repeats the draw, which gives the same result as long as its inputs
 * are the same. Groups aren't saved but worked out again on each call.
 */
#include "liveops/challenges/ChallengeMutatorModule.h"

#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/random/StandaloneEngineRandom.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"
#include "game/level/fight/run/ALevelMutator.h"

namespace Entities::Seasonality {

// Saves the chosen mutators, so that they stay the same for the whole season, even if an update changes the pool.
void ChallengeMutatorModule::OnSeasonStarting() {
    bool draws = _rotationStrategy == MutatorRotationStrategy::RandomFromPool;
    if (auto* data = draws ? GetOrCreateSaveData<ChallengeMutatorSaveData>() : nullptr) data->SetActiveMutators(PickFromPool());
}

Mutators ChallengeMutatorModule::PickFromPool() const {
    if (_mutatorPool.empty() || !ParentSeason()) return {};
    // The module's ID is part of the seed, so that two modules in one season don't share a seed.
    // Changing that ID, or the order of the pool, changes draws that aren't saved yet.
    std::uint32_t seed = Orvo::Core::StringExtensions::StableHash(UniqueID() + ParentSeason()->IDText());
    Orvo::Utils::StandaloneEngineRandom random(static_cast<int>(seed));  // the seed is the same for all players, so that they get the same mutators
    Mutators shuffled = _mutatorPool, picked;
    Orvo::Utils::RandomHelper::Shuffle(shuffled, &random);
    for (const auto& mutator : shuffled) {
        // A count below 1 still draws one mutator. Empty entries and repeats don't use up a pick:
        // a count of 3 with the pool A, B, B gives only A and B, so the result can be shorter than
        // the count.
        bool isMissing = std::ssize(picked) < std::max(_randomPickCount, 1);
        if (isMissing && mutator && !std::ranges::count(picked, mutator)) picked.push_back(mutator);
    }
    return picked;
}

Mutators ChallengeMutatorModule::CurrentGroup() const {
    auto* cycle = ParentSeason() ? Engine::As<Orvo::Seasonality::IndexedSeasonIdentifier>(ParentSeason()->ID()) : nullptr;
    if (!cycle) {
        Debug::LogError(fmt::format("[ChallengeMutatorModule] Season '{}' on module '{}' is not indexed. Sequential group rotation will diverge "
                                    "across players — use an indexed season preset.",
                                    ParentSeason() ? ParentSeason()->IDText() : "", UniqueID()));
        return {};
    }
    auto groups = static_cast<std::int64_t>(_mutatorGroups.size());
    // The remainder of a negative number is negative in C++, so groups is added before the second
    // remainder. With 3 groups, index 4 gives group 1, and index -1 gives -1, then 2, the last
    // group. The list must not be empty, which ActiveMutators checks before the call.
    return _mutatorGroups[(cycle->Index() % groups + groups) % groups].Mutators;
}

Mutators ChallengeMutatorModule::ActiveMutators() const {
    if (_rotationStrategy == MutatorRotationStrategy::SequentialGroups) return _mutatorGroups.empty() ? Mutators() : CurrentGroup();
    auto* data = TryGetSaveData<ChallengeMutatorSaveData>();
    // This is a copy, so the filter below shortens only the returned list and leaves the save as
    // it was.
    Mutators active = data ? data->ActiveMutators() : PickFromPool();  // an announced season shows the mutators that it will have
    // The save may contain mutators that this version doesn't know.
    std::erase_if(active, [](const auto& mutator) { return !mutator || !mutator->IsValid(); });
    return active;
}

void MutatorGroup::Describe(Engine::TypeBuilder<MutatorGroup>& type) { type.Fields<&MutatorGroup::Name, &MutatorGroup::Mutators>(); }
void ChallengeMutatorSaveData::Describe(Engine::TypeBuilder<ChallengeMutatorSaveData>& type) {
    type.SaveName("ChallengeMutatorSaveData").Base<ASeasonModuleSaveData>();
    type.Saved("activeIDs", &ChallengeMutatorSaveData::_activeMutators);
}
void ChallengeMutatorModule::Describe(Engine::TypeBuilder<ChallengeMutatorModule>& type) {
    type.SaveName("ChallengeMutatorModule").Base<UniqueSeasonModule>();
    type.Fields<&ChallengeMutatorModule::_rotationStrategy, &ChallengeMutatorModule::_mutatorPool, &ChallengeMutatorModule::_randomPickCount,
                &ChallengeMutatorModule::_mutatorGroups>();
    type.Check([](const ChallengeMutatorModule& module) -> std::string {
        for (const auto& mutator : module._mutatorPool) {
            // Empty entries may repeat, because PickFromPool skips them.
            if (mutator && std::ranges::count(module._mutatorPool, mutator) > 1)
                return fmt::format("Duplicate mutator ID in pool: {}", mutator->UniqueID());
        }
        return "";
    });
}

}  // namespace Entities::Seasonality
