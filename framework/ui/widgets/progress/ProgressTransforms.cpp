/*
 * Computes the values that are displayed in place of the real progress; the transforms hold no
 * state that changes while they work.
 */
#include "framework/ui/widgets/progress/ProgressTransforms.h"

#include "engine/types/Type.h"
#include "framework/core/numbers/MathHelper.h"

namespace Orvo::CustomUI {

float ClampProgressTransform::ApplyTransform(float progress) const { return Utils::MathHelper::Limit(progress, MinValue, MaxValue); }

// Rises to 1 at 0.5 and falls again: 0.25 and 0.75 both give 0.5. Above 1 it rises once more, so
// 1.2 gives about 0.4.
float HalvedMirroredProgressTransform::ApplyTransform(float progress) const { return 2 * (progress > 0.5f ? std::abs(1 - progress) : progress); }

void ClampProgressTransform::Describe(Engine::TypeBuilder<ClampProgressTransform>& type) {
    type.Field("min", &ClampProgressTransform::MinValue).FormerName("minValue");
    type.Field("max", &ClampProgressTransform::MaxValue).FormerName("maxValue");
}
static const Engine::Described<MirroredProgressTransform, HalvedMirroredProgressTransform> described;

}  // namespace Orvo::CustomUI
