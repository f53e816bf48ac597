/*
 * Finds out how a type relates to a base by letting the catcher throw a pointer and try to catch
 * it as the base. Exceptions are slow, so each result is kept in a CastTable.
 */
#include "engine/objects/ClassInfo.h"

namespace Engine {

bool ClassInfo::IsInstanceOf(const std::type_info& base, CastTable& cache, Catcher catcher) const {
    if (*_info == base) return true;
    // Without a thrower, only the exact type matches.
    if (!_throw) return false;
    std::ptrdiff_t distance = cache.Find(_info);
    if (distance == CastTable::Unknown) {
        void* none = nullptr;
        // Only the pointer's type matters here, so it can be null. Passing _info as both object
        // and part stores a yes as distance 0.
        distance = cache.Remember(_info, _info, catcher(_throw, none) ? _info : nullptr);
    }
    return distance != CastTable::NotOne;
}

void* ClassInfo::PartOf(void* object, const std::type_info& base, CastTable& cache, Catcher catcher) const {
    if (*_info == base) return object;
    std::ptrdiff_t distance = cache.Find(_info);
    if (distance == CastTable::Unknown) {
        void* part = object;
        catcher(_throw, part);
        distance = cache.Remember(_info, object, part);
    }
    return static_cast<std::byte*>(object) + distance;
}

}  // namespace Engine
