#pragma once

#include "framework/core/definitions/ReflectionHelper.h"

namespace Orvo::Utils {

class GenericTypeUtils {
public:
    // Creates an object of the only class that derives from TBundle. If there are none or several, logs an error and returns null.
    template <class TBundle>
    static std::unique_ptr<TBundle> TryGetGenericMethodBundle() {
        const Engine::Type* type = FindOnlyOne(Core::ReflectionHelper::GetAssignableSubtypes<TBundle>(), typeid(TBundle));
        return type ? type->New<TBundle>() : nullptr;
    }

private:
    static const Engine::Type* FindOnlyOne(const Core::ReflectionHelper::Types& types, const std::type_info& bundle);
};

}  // namespace Orvo::Utils
