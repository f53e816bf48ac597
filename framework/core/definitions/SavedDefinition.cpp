#include "framework/core/definitions/SavedDefinition.h"

#include "engine/types/Type.h"

namespace Orvo::Saving {

void SavedDefinition::Describe(Engine::TypeBuilder<SavedDefinition>& type) {
    type.Field("uniqueID", &SavedDefinition::_uniqueID).FormerName("UniqueId");
    type.Field("analyticsID", &SavedDefinition::_analyticsID);
}

}  // namespace Orvo::Saving
