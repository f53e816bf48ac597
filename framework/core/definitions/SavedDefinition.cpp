/*
 * Describes the two ID fields of a saved definition to the engine's type system, with UniqueId as
 * a former field name.
 */
#include "framework/core/definitions/SavedDefinition.h"

#include "engine/types/Type.h"

namespace Orvo::Saving {

void SavedDefinition::Describe(Engine::TypeBuilder<SavedDefinition>& type) {
    type.Field<&SavedDefinition::_uniqueID>().FormerName("UniqueId");
    type.Field<&SavedDefinition::_analyticsID>();
}

}  // namespace Orvo::Saving
