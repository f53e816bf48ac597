#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/ui/Selectable.h"

namespace Engine {

enum class SliderDirection { LeftToRight = 0, RightToLeft = 1, BottomToTop = 2, TopToBottom = 3 };

// A value in a range, shown by a filled rectangle and a handle that the player can drag.
class Slider : public Selectable, public IPointerClickHandler, public IDragHandler {
public:
    static void Describe(TypeBuilder<Slider>& type);

    Signal<float> ValueChanged;

    float Value() const { return _value; }
    void SetValue(float value);
    void SetValueWithoutNotify(float value);
    float NormalizedValue() const;  // 0 at the lowest value, 1 at the highest one
    void SetNormalizedValue(float part);

    float MinValue() const { return _minValue; }
    float MaxValue() const { return _maxValue; }
    void SetRange(float min, float max);
    bool WholeNumbers() const { return _wholeNumbers; }
    void SetWholeNumbers(bool areWhole);

    SliderDirection Direction() const { return _direction; }
    // Sets the rectangle whose anchors are changed with the value.
    void SetFill(RectTransform* fill);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent&) override {}  // overridden so that the click isn't sent to a parent
    void OnDrag(PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    void Fix() { _value = Fitting(_value); }
    float Fitting(float value) const;
    void MoveHandleTo(const PointerEvent& event);
    void Show() const;
    int AlongAxis() const { return _direction >= SliderDirection::BottomToTop; }
    bool IsReversed() const { return _direction == SliderDirection::RightToLeft || _direction == SliderDirection::TopToBottom; }

    float _value = 0;
    float _minValue = 0;
    float _maxValue = 1;
    bool _wholeNumbers = false;
    SliderDirection _direction = SliderDirection::LeftToRight;
    Ref<RectTransform> _fill;
    Ref<RectTransform> _handle;
};

}  // namespace Engine
