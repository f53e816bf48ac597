#include "services/platform/PlatformManagers.h"

#include "engine/types/Type.h"

namespace Entities::WebGL {
void WebGLManager::Describe(Engine::TypeBuilder<WebGLManager>& type) { type.Base<ABaseServiceManager>(); }
static const Engine::Described<WebGLManager> described;
}  // namespace Entities::WebGL

namespace Orvo::GooglePlay {
void PerformanceTunerManager::Describe(Engine::TypeBuilder<PerformanceTunerManager>& type) { type.Base<ABaseServiceManager>(); }
static const Engine::Described<PerformanceTunerManager> described;
}  // namespace Orvo::GooglePlay
