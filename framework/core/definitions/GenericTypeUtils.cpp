/*
 * Accepts a list of candidate classes only if it has exactly one entry. Otherwise the logged error
 * names the requested base, and null makes TryGetGenericMethodBundle create nothing.
 */
#include "framework/core/definitions/GenericTypeUtils.h"

#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

const Engine::Type* GenericTypeUtils::FindOnlyOne(const Core::ReflectionHelper::Types& types, const std::type_info& bundle) {
    if (types.size() == 1) return types.front();
    std::string name = Engine::Type::NameOf(bundle);
    if (types.empty()) Debug::LogError(fmt::format("No implementation of {} found!", name));
    else Debug::LogError(fmt::format("There are multiple implementations of {}, this is not allowed!", name));
    return nullptr;
}

}  // namespace Orvo::Utils
