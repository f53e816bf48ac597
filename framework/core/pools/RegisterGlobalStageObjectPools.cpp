/*
 * Provides one shared StageObjectPools as a service when the component starts, unless one is
 * registered already.
 */
#include "framework/core/pools/RegisterGlobalStageObjectPools.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/pools/StageObjectPools.h"

namespace Orvo::Utils {

namespace {
const Engine::Described<RegisterGlobalStageObjectPools> described;
}

void RegisterGlobalStageObjectPools::OnStart() {
    // Static, because the pools must outlive this component, which destroys itself below.
    static std::unique_ptr<StageObjectPools> global;
    if (!Core::AGame::IsServiceRegistered<StageObjectPools>()) {
        global = std::make_unique<StageObjectPools>();
        Core::AGame::RegisterService(global.get());
    }
    Engine::Destroy(this);
}

}  // namespace Orvo::Utils
