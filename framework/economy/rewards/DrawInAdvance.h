#pragma once

#include <map>

#include "engine/math/Random.h"
#include "framework/core/game/AService.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Rewards {

class RewardSeedsSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<RewardSeedsSO>& type);
    int PlayerSeed = 0;                 // 0 before the first draw
    std::map<std::string, int> Counts;  // how often Advance was called, by name
};
class RewardSeedsVariable : public Saving::APersistentVariableDirty<RewardSeedsSO> {};

// Provides the seeds of random rewards that players see in advance. Each player has other seeds.
class RewardSeeds : public Core::AService<RewardSeeds> {
public:
    static void Describe(Engine::TypeBuilder<RewardSeeds>& type);
    static int Of(const std::string& name);
    // Changes the seed. Must be called after a reward was granted that can be granted again, because the next one would be the same otherwise.
    static void Advance(const std::string& name);

private:
    Engine::Ref<RewardSeedsVariable> _save;
};

// Draws a random reward that players see in advance. The same name always draws the same reward, until RewardSeeds::Advance is called.
// The state of the game's random generator doesn't change. If several units of a reward are granted together, `unit` is the number of each.
//
//     return DrawInAdvance(fmt::format("level {}", level), [&] { return GenerateRewards(level); });
template <class F>
auto DrawInAdvance(const std::string& name, F draw, int unit = 0) {
    struct Restoring {
        Engine::Random::State previousState = Engine::Random::GetState();
        ~Restoring() { Engine::Random::SetState(previousState); }
    } restoring;
    Engine::Random::SetState(Engine::Random::StateOf(RewardSeeds::Of(name) + unit));
    return draw();
}

}  // namespace Orvo::Rewards
