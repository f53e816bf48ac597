#pragma once

#include <optional>
#include <string>

#include "engine/math/Random.h"

namespace Orvo::Offers {

// While an instance exists, rewards are rolled from the seed of the offer or product with this ID. The seed comes from the purchase history and stays
// the same until the offer is bought. So the player gets the random reward that was shown, also after a restart.
class ShownRoll {
public:
    explicit ShownRoll(const std::string& offerID, int unit = 0);
    ~ShownRoll();
    ShownRoll(const ShownRoll&) = delete;
    ShownRoll& operator=(const ShownRoll&) = delete;

    // Returns the seed for the next random reward of this offer. Each purchase changes it. Returns 0 if there is no purchase history.
    static int SeedOf(const std::string& offerID);
    // Changes the seed of the offer. Must be called after the reward was granted, because the next purchase would contain the same reward otherwise.
    static void End(const std::string& offerID);

private:
    std::optional<Engine::Random::State> _before;  // the previous state of the game's random numbers, which is restored at the end
};

}  // namespace Orvo::Offers
