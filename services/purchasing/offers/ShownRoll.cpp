/*
 * Puts the game's random numbers into a seeded state while an object lives and restores the
 * previous state afterwards, while a seed of 0 leaves them untouched.
 */
#include "services/purchasing/offers/ShownRoll.h"

#include <random>

#include "framework/core/game/AGame.h"
#include "services/purchasing/PurchasingHistory.h"

namespace Orvo::Offers {

using Purchasing::IPurchasingHistoryTracker;

int ShownRoll::SeedOf(const std::string& offerID) {
    auto* history = Core::AGame::Service<IPurchasingHistoryTracker>();
    return history && !offerID.empty() ? history->RewardSeed(offerID) : 0;
}

ShownRoll::ShownRoll(const std::string& offerID, int unit) {
    int seed = SeedOf(offerID);
    if (seed == 0) return;
    _before = Engine::Random::GetState();
    Engine::Random::State state;
    // The same seed and unit always give the same state, while units 0 and 1 of one purchase are
    // seeded differently.
    std::seed_seq{seed, unit}.generate(state.begin(), state.end());
    Engine::Random::SetState(state);
}

ShownRoll::~ShownRoll() {
    if (_before) Engine::Random::SetState(*_before);
}

void ShownRoll::End(const std::string& offerID) {
    if (auto* history = Core::AGame::Service<IPurchasingHistoryTracker>()) history->CountReward(offerID);
}

}  // namespace Orvo::Offers
