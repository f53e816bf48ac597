/*
 * Compares angles across the wrap at 360 degrees and turns angles into unit vectors in the XY or
 * XZ plane.
 */
#include "framework/core/scene/AngleUtils.h"

#include "framework/core/numbers/MathHelper.h"

namespace Entities::Utils {

using Engine::Vector2;
using Engine::Vector3;
namespace MathHelper = Orvo::Utils::MathHelper;

int AngleUtils::Compare(float angle1, float angle2) {
    // For 10 and 350 the difference of -340 wraps to 20, so the result is 1. Swapped, it is 340,
    // which is over half a turn and gives -1.
    float between = MathHelper::PositiveModulo(MathHelper::PositiveModulo(angle1, 360) - MathHelper::PositiveModulo(angle2, 360), 360);
    return between == 0 ? 0 : between <= 180 ? 1 : -1;
}

Vector2 AngleUtils::GetVectorFromAngle(float rotation) {
    float radians = glm::radians(rotation);
    return glm::normalize(Vector2(std::cos(radians), std::sin(radians)));
}

Vector3 AngleUtils::GetVectorFromAngle3D_XY(float rotation) { return Vector3(GetVectorFromAngle(rotation), 0); }

Vector3 AngleUtils::GetVectorFromAngle3D_XZ(float rotation) {
    Vector2 direction = GetVectorFromAngle(rotation);
    return {direction.x, 0, direction.y};
}

}  // namespace Entities::Utils
