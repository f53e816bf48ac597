/*
 * Holds one static object for each manager type, which describes it to the engine without an
 * explicit call.
 */
#include "services/platform/PlatformManagers.h"

#include "engine/types/Type.h"

namespace Entities::WebGL {
static const Engine::Described<WebGLManager> described;
}  // namespace Entities::WebGL

namespace Orvo::GooglePlay {
static const Engine::Described<PerformanceTunerManager> described;
}  // namespace Orvo::GooglePlay
