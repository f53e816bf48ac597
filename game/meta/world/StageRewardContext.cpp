#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/AService.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::WorldProgress {

// Provides the number of the highest unlocked stage as the tier of rewards.
class StageRewardContext : public Engine::Tracked, public Orvo::Rewards::IRewardGeneratorContextProvider {
public:
    const Orvo::Rewards::IRewardGeneratorContext* GetContext() override {
        auto* world = Orvo::Core::AGame::Service<WorldManager>();
        _context.Tier = world ? world->HighestStageIndexCompleted() + 2 : 1;
        return &_context;
    }

private:
    Orvo::Rewards::TieredBundleGeneratorContext _context{1};
};

// Provides the same context as a service, for example for the weekly pass.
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

static const Engine::Described<StageRewardContext, StageRewardContextService> described;

}  // namespace Entities::WorldProgress
