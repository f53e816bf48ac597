/*
 * Computes curves that are configured as data, and describes their fields to the type system. Each
 * Evaluate only reads fields, so the order of calls doesn't matter. PiecewiseFunction passes x on
 * to another function, which may be piecewise itself.
 */
#include "framework/core/numbers/AFunction.h"

#include <cmath>

#include "engine/types/Type.h"

namespace Entities::Utils {

// A positive xShift moves the curve to the left. With a = 1, b = 2, c = 4 and xShift = 2, x = 1
// gives u = 3 and the result 4 + (9 + 6) = 19.
float QuadraticFunction::Evaluate(float x) const {
    float u = x + _xShift;
    return _c + (_a * u * u + _b * u);
}

float PowerFunction::Evaluate(float x) const {
    // A negative x with a fractional power gives NaN.
    auto power = static_cast<float>(std::pow(double(x), double(_power)));
    return power * _multiplier + _shift;
}

float PiecewiseContinuousLinearFunction::Evaluate(float x) const {
    if (_segments.empty()) return _yShift;
    float result = _yShift, start = 0;
    std::size_t i = 0;
    // Adds the full rise of each segment that x has passed, counting from x = 0, where the first
    // line has the value yShift. With yShift 3, increments 2 and 5, and the second segment from
    // 10, x = 12 gives 3 + 10 * 2 = 23, then 23 + 2 * 5 = 33.
    for (; i + 1 < _segments.size() && !(x < _segments[i + 1].FromValue); ++i) {
        result += (_segments[i + 1].FromValue - start) * _segments[i].Increment;
        start = _segments[i + 1].FromValue;
    }
    return result + (x - start) * _segments[i].Increment;
}

float PiecewiseFunction::Evaluate(float x) const {
    if (_functions.empty()) return 0;
    // The search leaves out the last entry, which is therefore the result if no earlier RangeTo
    // reaches x. The first match wins, so the entries must be in ascending order.
    auto entry = std::find_if(_functions.begin(), _functions.end() - 1, [x](const FunctionEntry& range) { return range.RangeTo >= x; });
    return entry->Function ? entry->Function->Evaluate(x) : 0;
}

void LinearFunction::Describe(Engine::TypeBuilder<LinearFunction>& type) {
    type.SaveName("LinearFunction").Base<AFunction>();
    type.BothCapitalized<&LinearFunction::_increment, &LinearFunction::_yShift>();
}

void QuadraticFunction::Describe(Engine::TypeBuilder<QuadraticFunction>& type) {
    type.SaveName("QuadraticFunction").Base<AFunction>();
    type.Both<&QuadraticFunction::_a, &QuadraticFunction::_b, &QuadraticFunction::_c>();
    type.Both("XShift", &QuadraticFunction::_xShift);
}

void PowerFunction::Describe(Engine::TypeBuilder<PowerFunction>& type) {
    type.SaveName("PowerFunction").Base<AFunction>();
    type.BothCapitalized<&PowerFunction::_power, &PowerFunction::_multiplier, &PowerFunction::_shift>();
}

void PiecewiseContinuousLinearFunction::SegmentEntry::Describe(Engine::TypeBuilder<SegmentEntry>& type) {
    type.BothCapitalized<&SegmentEntry::FromValue, &SegmentEntry::Increment>();
}
void PiecewiseContinuousLinearFunction::Describe(Engine::TypeBuilder<PiecewiseContinuousLinearFunction>& type) {
    type.SaveName("PiecewiseContinuousLinearFunction").Base<AFunction>();
    // The former name is attached only to the field, so Field and Saved are separate calls here
    // instead of Both.
    type.Field("Segments", &PiecewiseContinuousLinearFunction::_segments).FormerName("_ChangesData");
    type.Saved("Segments", &PiecewiseContinuousLinearFunction::_segments);
    type.Both("YShift", &PiecewiseContinuousLinearFunction::_yShift);
}

void PiecewiseFunction::FunctionEntry::Describe(Engine::TypeBuilder<FunctionEntry>& type) {
    type.Base<ARangeListElement>();
    type.Both("Function", &FunctionEntry::Function);
}
void PiecewiseFunction::Describe(Engine::TypeBuilder<PiecewiseFunction>& type) {
    type.SaveName("PiecewiseFunction").Base<AFunction>();
    type.Both("Functions", &PiecewiseFunction::_functions);
}

}  // namespace Entities::Utils
