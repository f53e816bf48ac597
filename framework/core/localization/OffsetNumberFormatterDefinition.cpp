/*
 * Adds the offset to a whole number in double precision before the base class formats it, because
 * a float sum would round 16,777,217 to 16,777,216.
 */
#include "framework/core/localization/OffsetNumberFormatterDefinition.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

void OffsetNumberFormatterDefinition::Describe(Engine::TypeBuilder<OffsetNumberFormatterDefinition>& type) {
    type.Base<NumberFormatterDefinition>();
    type.Field<&OffsetNumberFormatterDefinition::Offset>();
}

std::string OffsetNumberFormatterDefinition::FormatValue(int value) const {
    return NumberFormatterDefinition::FormatValue(static_cast<double>(Offset) + value);
}

}  // namespace Entities::Utils
