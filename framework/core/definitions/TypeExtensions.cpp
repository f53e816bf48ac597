/*
 * Gets readable type names by delegating to the engine's type information.
 */
#include "framework/core/definitions/TypeExtensions.h"

#include "engine/types/Type.h"

namespace Orvo::Core {

std::string TypeExtensions::GetFriendlyName(const std::type_info& type) { return Engine::Type::NameOf(type); }

}  // namespace Orvo::Core
