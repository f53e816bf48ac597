/*
 * Describes the uniqueID field and names UniqueId as what it was called before.
 */
#include "framework/core/SavedDefinition.h"

#include "engine/Type.h"

namespace Orvo::Saving {

void SavedDefinition::Describe(Engine::TypeBuilder<SavedDefinition>& type) {
    type.Field("uniqueID", &SavedDefinition::_uniqueID).FormerName("UniqueId");
}

}  // namespace Orvo::Saving
