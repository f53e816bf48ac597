/*
 * Keeps a number within a range and mirrors it in the anchors of a fill and a handle. Setters and
 * drags lead to SetValueWithoutNotify, which fits the value and calls Show; SetValue adds the
 * signal if the stored value really changed.
 */
#include "engine/ui/Slider.h"

#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"

namespace Engine {

float Slider::Fitting(float value) const {
    value = std::min(std::max(value, _minValue), _maxValue);
    return _wholeNumbers ? std::round(value) : value;
}

void Slider::SetValue(float value) {
    float previousValue = _value;
    // The comparison below uses the fitted value: in a range from 0 to 10, setting 12 while the
    // value is 10 dispatches nothing.
    SetValueWithoutNotify(value);
    if (_value != previousValue) ValueChanged.Dispatch(_value);
}

void Slider::SetValueWithoutNotify(float value) {
    _value = Fitting(value);
    Show();
}

float Slider::NormalizedValue() const { return _maxValue == _minValue ? 0 : (_value - _minValue) / (_maxValue - _minValue); }

void Slider::SetNormalizedValue(float part) { SetValue(glm::mix(_minValue, _maxValue, part)); }

void Slider::SetRange(float min, float max) {
    _minValue = min;
    _maxValue = max;
    // Fits the old value into the new range, which dispatches ValueChanged if that moves it.
    SetValue(_value);
}

void Slider::SetWholeNumbers(bool areWhole) {
    _wholeNumbers = areWhole;
    SetValue(_value);
}

void Slider::SetFill(RectTransform* fill) {
    _fill = fill;
    Show();
}

void Slider::Show() const {
    int axis = AlongAxis();
    bool reversed = IsReversed();
    float fraction = NormalizedValue();
    // At a fraction of 0.25, a reversed slider gets the position 0.75, and its fill spans 0.75 to
    // 1 instead of 0 to 0.25.
    float position = reversed ? 1 - fraction : fraction;
    if (_fill) {
        Vector2 min(0), max(1);
        (reversed ? min : max)[axis] = position;
        _fill->SetAnchors(min, max);
    }
    if (_handle) {
        Vector2 min(0), max(1);
        min[axis] = max[axis] = position;
        _handle->SetAnchors(min, max);
    }
}

void Slider::OnEnable() {
    Selectable::OnEnable();
    Show();
}

void Slider::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    MoveHandleTo(event);
}

void Slider::OnDrag(PointerEvent& event) { MoveHandleTo(event); }

void Slider::MoveHandleTo(const PointerEvent& event) {
    if (!CanAct() || event.button != PointerButton::Left) return;
    // The pointer is measured against the parent of the moved element, because anchors are
    // fractions of the parent's rectangle.
    const RectTransform* movedElement = _handle ? _handle.Get() : _fill.Get();
    const auto* track = As<const RectTransform>(movedElement ? movedElement->Parent() : &GetTransform());
    std::optional<Vector2> point = track ? track->ScreenToLocal(event.position, Canvas::CameraOf(GetObject())) : std::nullopt;
    if (!point) return;
    Rect area = track->GetRect();
    // The lower bound avoids a division by zero on an empty track. Fractions outside 0 to 1 are
    // clamped later by Fitting.
    float fraction = (*point - area.min)[AlongAxis()] / std::max(area.size[AlongAxis()], 1e-6f);
    SetNormalizedValue(IsReversed() ? 1 - fraction : fraction);
}

void Slider::Describe(TypeBuilder<Slider>& type) {
    type.Base<Selectable>();
    type.Field("min", &Slider::_minValue);
    type.Field("max", &Slider::_maxValue);
    type.Fields<&Slider::_wholeNumbers, &Slider::_value, &Slider::_direction, &Slider::_fill, &Slider::_handle>();
    type.AfterLoad(&Slider::Fix);
}

}  // namespace Engine
