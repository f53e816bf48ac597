/*
 * Computes repeatable seeds from a name, a saved random number of the player and a saved count per
 * name. Of reads these values and creates the player's number on first use, and Advance raises the
 * count so that the next seed differs. Without the service, Of depends on the name alone and
 * Advance does nothing.
 */
#include "framework/economy/rewards/DrawInAdvance.h"

#include "engine/types/Type.h"

namespace Orvo::Rewards {

using Saving::DirtyFlag;

int RewardSeeds::Of(const std::string& name) {
    std::uint32_t seed = 0;
    if (auto* seeds = Core::AGame::Service<RewardSeeds>()) {
        RewardSeedsSO& saved = *seeds->_save->GetValue();
        if (saved.PlayerSeed == 0) {
            // The range starts at 1 because 0 means that no number has been drawn yet. The number
            // must be saved, or the rewards already shown would change in the next session.
            saved.PlayerSeed = Engine::Random::Separately([] { return Engine::Random::Range(1, std::numeric_limits<int>::max()); });
            saved.SetDirty(DirtyFlag::OnEndOfFrame);
        }
        auto count = saved.Counts.find(name);
        // Unsigned arithmetic wraps around on overflow, whereas signed overflow would be
        // undefined.
        seed = static_cast<std::uint32_t>(saved.PlayerSeed) + (count == saved.Counts.end() ? 0 : static_cast<std::uint32_t>(count->second));
    }
    // FNV-1a; unlike std::hash, it has the same result in all builds of the game.
    for (char letter : name) seed = (seed ^ static_cast<unsigned char>(letter)) * 16777619u;
    return static_cast<int>(seed);
}

void RewardSeeds::Advance(const std::string& name) {
    auto* seeds = Core::AGame::Service<RewardSeeds>();
    if (!seeds) return;
    ++seeds->_save->GetValue()->Counts[name];
    seeds->_save->SetDirty(DirtyFlag::OnEndOfFrame);
}

void RewardSeedsSO::Describe(Engine::TypeBuilder<RewardSeedsSO>& type) {
    type.Saved("player", &RewardSeedsSO::PlayerSeed);
    type.Saved<&RewardSeedsSO::Counts>().Replace();
}
void RewardSeeds::Describe(Engine::TypeBuilder<RewardSeeds>& type) { type.Field<&RewardSeeds::_save>().Needed(); }
static const Engine::Described<RewardSeedsVariable> described;

}  // namespace Orvo::Rewards
