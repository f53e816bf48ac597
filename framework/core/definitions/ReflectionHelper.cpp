#include "framework/core/definitions/ReflectionHelper.h"

namespace Orvo::Core {

using Engine::Type;

const Type* ReflectionHelper::GetCommonBaseType(const Types& types) {
    const Type* common = types.empty() ? nullptr : types.front();
    for (const Type* type : types) {
        if (!type) return nullptr;
        while (common && !type->DerivesFrom(*common)) common = common->Base();
    }
    return common;
}

const Type* ReflectionHelper::GetMostSpecificType(const Types& types) {
    const Type* narrowest = types.empty() ? nullptr : types.front();
    for (const Type* type : types) {
        if (!type || !narrowest) return nullptr;
        if (type->DerivesFrom(*narrowest)) narrowest = type;
        else if (!narrowest->DerivesFrom(*type)) return nullptr;
    }
    return narrowest;
}

}  // namespace Orvo::Core
