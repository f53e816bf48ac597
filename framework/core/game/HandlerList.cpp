/*
 * Logs what a handler threw, labelled with its type and hook.
 */
#include "framework/core/game/HandlerList.h"

#include <fmt/format.h>

#include "engine/Log.h"
#include "engine/objects/Names.h"

namespace Orvo::Core {

// Call this only while handling an exception, otherwise std::current_exception returns null.
void ReportHandler(const std::type_info& handler, std::string_view hook) {
    Engine::ReportGuarded(fmt::format("[{}] {}", Engine::ShortName(handler), hook), std::current_exception());
}

}  // namespace Orvo::Core
