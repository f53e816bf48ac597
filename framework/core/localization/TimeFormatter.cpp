#include "framework/core/localization/TimeFormatter.h"

#include "engine/types/Type.h"

namespace Orvo::Localization {

void TimeFormatter::Describe(Engine::TypeBuilder<TimeFormatter>& type) {
    type.Field("format", &TimeFormatter::DisplayFormat);
    type.Field("divider", &TimeFormatter::Divider);
}
static const Engine::Described<TimeFormatter> described;

}  // namespace Orvo::Localization
