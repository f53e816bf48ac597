/*
 * Describes the unique ID as a data field, with UniqueId as its former name.
 */
#include "framework/core/definitions/AUniqueDefinition.h"

#include "engine/types/Type.h"

namespace Orvo::Data {

void AUniqueDefinition::Describe(Engine::TypeBuilder<AUniqueDefinition>& type) { type.Field<&AUniqueDefinition::_uniqueID>().FormerName("UniqueId"); }

}  // namespace Orvo::Data
