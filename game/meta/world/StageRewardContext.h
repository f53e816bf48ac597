#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"

namespace Entities::WorldProgress {

// For rewards that grow with the number of the stage that the player has reached.
class StageRewardContext : public Engine::Tracked, public Orvo::Rewards::IRewardGeneratorContextProvider {
public:
    static void Describe(Engine::TypeBuilder<StageRewardContext>&) {}
    const Orvo::Rewards::IRewardGeneratorContext* GetContext() override;

private:
    Orvo::Rewards::TieredBundleGeneratorContext _context{1};
};

}  // namespace Entities::WorldProgress
