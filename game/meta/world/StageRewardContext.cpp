#include "game/meta/world/StageRewardContext.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::WorldProgress {

const Orvo::Rewards::IRewardGeneratorContext* StageRewardContext::GetContext() {
    auto* world = Orvo::Core::AGame::Service<WorldManager>();
    _context.Tier = world ? world->HighestStageIndexCompleted() + 2 : 1;
    return &_context;
}
static const Engine::Described<StageRewardContext> described;
static const Engine::Described<StageRewardContextService> service;

}  // namespace Entities::WorldProgress
