/*
 * Keeps the type-independent work of Ref out of its template: errors and ids.
 */
#include "engine/objects/Ref.h"

#include <fmt/format.h>

#include "engine/objects/Names.h"

namespace Engine {

void ThrowMissing(const std::type_info& type, bool wasSet) {
    throw std::runtime_error(fmt::format("The {} asked for {}", ReadableName(type), wasSet ? "is gone" : "was never set"));
}

ObjectId IdOf(const Tracked* object, const std::type_info& type) {
    // Ref only calls this for a non-null object, so null means that its cast to Tracked failed.
    if (!object) {
        throw std::logic_error(fmt::format("This {} can't be remembered: it doesn't derive from Tracked", ReadableName(type)));
    }
    return object->Id();
}

}  // namespace Engine
