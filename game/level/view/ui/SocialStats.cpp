/*
 * Invents a random fraction that tends to grow with the world index.
 */
#include "game/level/view/ui/SocialStats.h"

#include <algorithm>
#include <cmath>

#include "engine/math/Random.h"

namespace Entities::Social {

// With a random value of 0, index 0 gives about 0.30. The result never exceeds 0.9999.
float FakeSocialStatsProvider::GetBetterThanPercentageOfPlayersForWorld(int worldIndex) {
    return 1 - std::max(std::exp(Engine::Random::Value() / 10 - 0.35f * static_cast<float>(worldIndex + 1)), 0.0001f);
}

}  // namespace Entities::Social
