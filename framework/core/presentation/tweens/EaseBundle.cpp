/*
 * Turns the configured ease into the function that a tween runs on, and passes on just the
 * parameters that the chosen kind of ease uses.
 */
#include "framework/core/presentation/tweens/EaseBundle.h"

#include "engine/types/Type.h"

namespace Orvo::Tweening {

void EaseBundle::Describe(Engine::TypeBuilder<EaseBundle>& type) {
    using Self = EaseBundle;
    type.Field<&Self::Type>().FormerName("easeType");
    type.Fields<&Self::Ease, &Self::Curve, &Self::Amplitude, &Self::Period, &Self::Overshoot, &Self::Count>();
    type.Field<&Self::Power>().Between(-1, 1);
}

Engine::EaseFunction EaseBundle::Function() const {
    using enum Engine::Ease;
    if (Type == EaseType::Curve) return Curve;
    // Reached with None. Callers that allow None must check before, as ATweenAction::Build does by
    // testing the duration.
    if (Type != EaseType::Ease) throw std::out_of_range("A tween needs an ease or a curve");
    switch (Ease) {
        case Unset: return Linear;
        case InElastic:
        case OutElastic:
        case InOutElastic: return {Ease, Amplitude, Period};
        case InBack:
        case OutBack:
        case InOutBack: return {Ease, Overshoot};
        case Flash:
        case InFlash:
        case OutFlash:
        // The count is passed as a float: InFlash with Count 3 and Power 0.5 becomes {InFlash,
        // 3.0, 0.5}.
        case InOutFlash: return {Ease, static_cast<float>(Count), Power};
        default: return Ease;
    }
}

}  // namespace Orvo::Tweening
