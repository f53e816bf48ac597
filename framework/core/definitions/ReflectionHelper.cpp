/*
 * Both searches pass through the list once with a running candidate, which moves towards base
 * classes in one and derived classes in the other. A null entry ends either with null.
 */
#include "framework/core/definitions/ReflectionHelper.h"

namespace Orvo::Core {

using Engine::Type;

const Type* ReflectionHelper::GetCommonBaseType(const Types& types) {
    const Type* common = types.empty() ? nullptr : types.front();
    // If B and C derive from A, the list B, C starts with B, and C moves it up to A.
    for (const Type* type : types) {
        if (!type) return nullptr;
        while (common && !type->DerivesFrom(*common)) common = common->Base();
    }
    return common;
}

const Type* ReflectionHelper::GetMostSpecificType(const Types& types) {
    const Type* mostSpecific = types.empty() ? nullptr : types.front();
    for (const Type* type : types) {
        if (!type || !mostSpecific) return nullptr;
        if (type->DerivesFrom(*mostSpecific)) mostSpecific = type;
        else if (!mostSpecific->DerivesFrom(*type)) return nullptr;
    }
    return mostSpecific;
}

}  // namespace Orvo::Core
