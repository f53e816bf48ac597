#pragma once

#include "framework/core/definitions/ReflectionHelper.h"

namespace Orvo::Utils {

class GenericTypeUtils {
public:
    // A new object of the only class that is a TBundle. None, or several, are an error in the log.
    template <class TBundle>
    static std::unique_ptr<TBundle> TryGetGenericMethodBundle() {
        const Engine::Type* type = OnlyOne(Core::ReflectionHelper::GetAssignableSubtypes<TBundle>(), typeid(TBundle));
        return type ? type->New<TBundle>() : nullptr;
    }

private:
    static const Engine::Type* OnlyOne(const Core::ReflectionHelper::Types& types, const std::type_info& bundle);
};

}  // namespace Orvo::Utils
