/*
 * Logs an error when RegisterAs or UnregisterAs finds that the component cannot be cast to the
 * requested type.
 */
#include "framework/core/game/AService.h"

#include "engine/objects/Names.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Core {

void ABaseService::ReportMisfit(std::string_view action, const std::type_info& key) const {
    Debug::LogError(fmt::format("Service cannot be {} as '{}'", action, Engine::ReadableName(key)), this);
}

}  // namespace Orvo::Core
