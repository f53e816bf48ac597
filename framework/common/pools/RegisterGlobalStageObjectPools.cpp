/*
 * Provides one set of stage object pools as a service unless one is registered already, then
 * destroys its own component.
 */
#include "framework/common/pools/RegisterGlobalStageObjectPools.h"

#include "engine/Type.h"
#include "framework/common/pools/StageObjectPools.h"
#include "framework/core/AGame.h"

namespace Orvo::Utils {

namespace {
const Engine::Described<RegisterGlobalStageObjectPools> described;
}

void RegisterGlobalStageObjectPools::OnStart() {
    // Static, because the pools must outlive this component.
    static std::unique_ptr<StageObjectPools> global;
    if (!Core::AGame::IsServiceRegistered<StageObjectPools>()) {
        global = std::make_unique<StageObjectPools>();
        Core::AGame::RegisterService(global.get());
    }
    Engine::Destroy(this);
}

}  // namespace Orvo::Utils
