#pragma once

#include "framework/core/game/AService.h"
#include "framework/economy/rewards/ARewardGenerator.h"

namespace Entities::WorldProgress {

// For rewards that grow with the number of the stage that the player has reached.
class StageRewardContext : public Engine::Tracked, public Orvo::Rewards::IRewardGeneratorContextProvider {
public:
    const Orvo::Rewards::IRewardGeneratorContext* GetContext() override;

private:
    Orvo::Rewards::TieredBundleGeneratorContext _context{1};
};

// The same for whoever asks the game, such as the week's pass.
class StageRewardContextService : public Orvo::Core::ServiceAs<Orvo::Core::ABaseService, Orvo::Rewards::IRewardGeneratorContextProvider>,
                                  public Orvo::Rewards::IRewardGeneratorContextProvider {
public:
    const Orvo::Rewards::IRewardGeneratorContext* GetContext() override { return _ofStage.GetContext(); }

protected:
    void OnCreate() override { RegisterService(); }
    void OnDestroy() override { UnregisterService(); }

private:
    StageRewardContext _ofStage;
};

}  // namespace Entities::WorldProgress
