/*
 * Divides an arc among the children by weight, places them along it, and can spin a wheel so that
 * a chosen segment stops at the top. CalculateRadial leaves its results in the elements, where
 * GetElementAtAngle and the rotator read them, so the layout must have run before either is used.
 * Placement angles have the top at 90, while the stored _currentAngle has it at 0.
 */
#include "framework/ui/widgets/layouts/EnhancedRadialLayout.h"

#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/objects/StageObject.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/numbers/MathExtensions.h"
#include "framework/core/scene/AngleUtils.h"
#include "framework/core/text/Debug.h"

namespace Orvo::CustomUI {

using Engine::Transform;

void EnhancedRadialLayout::Change(float& setting, float value) {
    if (Core::MathExtensions::Approximately(setting, value)) return;
    setting = value;
    CalculateRadial();
}

void EnhancedRadialLayout::SetLayout(Engine::Axis axis) {
    // One calculation sets both coordinates, so the other axis needs no second one.
    if (axis == Engine::Axis::Horizontal) CalculateRadial();
}

std::vector<RadialLayoutElement*> EnhancedRadialLayout::Elements() const {
    std::vector<RadialLayoutElement*> elements;
    for (const auto& child : GetObject().Children()) {
        auto* element = child->GetComponent<RadialLayoutElement>();
        if (element && !element->_ignoreLayout) elements.push_back(element);
    }
    return elements;
}

void EnhancedRadialLayout::CalculateRadial() {
    for (const auto& child : GetObject().Children()) {
        // Elements skips children without this component, so new ones must get it first.
        if (Engine::Is<Engine::RectTransform>(&child->GetTransform())) child->GetOrAddComponent<RadialLayoutElement>();
    }
    std::vector<RadialLayoutElement*> elements = Elements();
    float weight = 0;
    for (const RadialLayoutElement* element : elements) weight += element->_elementWeight;
    // Also covers an empty list, for which elements.front() below would be invalid.
    if (weight <= 0) return;
    for (RadialLayoutElement* element : elements) element->_currentArc = element->_elementWeight / weight * _arcLength;

    // The sum starts at minus half the first arc, so that the first middle is 0 and falls on
    // start. Weights of 1, 1 and 2 on an arc of 360 give arcs of 90, 90 and 180, with middles at
    // 0, 90 and 225.
    float firstArc = elements.front()->_currentArc, start = StartAngle(firstArc), usedArc = -firstArc / 2;
    for (RadialLayoutElement* element : elements) {
        float middle = usedArc + element->_currentArc / 2;
        usedArc += element->_currentArc;
        if (element->GetObject().IsActive()) Place(*element, start + (_reverseOrder ? -middle : middle));
    }
}

// Returns the angle of the middle of the first element. _radialAlignment defines which part of the row is at the top.
float EnhancedRadialLayout::StartAngle(float firstArc) const {
    float toTheRight = static_cast<float>(_radialAlignment) / 2;
    // With an arc of 360, a first arc of 90 and toTheRight 0.5, the offset is 270 * -0.5 = -135.
    // Without _angleOffset, four equal elements then go from -45 to 225, with the top halfway
    // between.
    float alignmentOffset = (_arcLength - firstArc) * (_reverseOrder ? toTheRight : toTheRight - 1);
    return 90 + _angleOffset + alignmentOffset;
}

void EnhancedRadialLayout::Place(RadialLayoutElement& element, float angle) const {
    Transform& transform = element.GetTransform();
    // Apart from _elementAngleOffset, an element at the top (90) isn't turned and one at 180 is
    // turned by 90. Without _rotateElements, the element keeps its own z rotation.
    float elementAngle = _rotateElements ? angle + _elementAngleOffset - 90 : Engine::ToEuler(transform.LocalRotation()).z;
    transform.SetLocalPosition(Entities::Utils::AngleUtils::GetVectorFromAngle3D_XY(angle) * _radius);
    transform.SetLocalRotation(Engine::FromEuler({0, 0, elementAngle}));
    element._currentAngle = angle - 90;
}

RadialLayoutElement* EnhancedRadialLayout::GetElementAtAngle(float angle) const {
    constexpr float Tolerance = 0.001f;  // prevents gaps between neighbours that are caused by rounding
    for (RadialLayoutElement* element : Elements()) {
        // The remainder is the shortest way around the circle: from 10 to 350 it is -20, not 340.
        float fromMiddle = std::remainder((_reverseOrder ? -angle : angle) - element->_currentAngle, 360.f);
        if (std::abs(fromMiddle) <= std::abs(element->_currentArc) / 2 + Tolerance) return element;
    }
    return nullptr;
}

void RadialLayoutRotator::RotateToSegment(int index) {
    std::vector<RadialLayoutElement*> elements = _radialLayout->Elements();
    if (index >= 0 && index < std::ssize(elements)) RotateToSegment(*elements[index]);
    else Debug::LogError("Element index out of range!", this);
}

void RadialLayoutRotator::RotateToSegment(const Engine::Component& segment) {
    auto* element = segment.GetComponent<RadialLayoutElement>();
    if (!element) return;
    // The wheel must turn back by the segment's own rotation: a segment at 90 needs 270.
    float centerAngle = std::fmod(360 - Engine::ToEuler(element->GetTransform().LocalRotation()).z, 360.f);
    // An arc of 90 and a safe zone of 2 allow 43 degrees to either side.
    float maxDeviation = element->CurrentArc() / 2 - _angleSafeZone;
    RotateToAngle(Engine::Random::Range(centerAngle - maxDeviation, centerAngle + maxDeviation));
}

void RadialLayoutRotator::RotateToAngle(float angle) {
    // Whole turns don't change where the wheel stops: 3 turns and an angle of 270 give 1350 or,
    // clockwise, -810, which is the same orientation. A fraction in _spinRotations shifts the
    // stop.
    float rotations = _clockwise ? -_spinRotations : _spinRotations;
    Engine::Rotate(*_rotatingPart, {0, 0, rotations * 360 + angle}, _spinDuration).SetEase(_rotationEase.Function()).SetUnscaled(_ignoreTimeScale);
}

void RadialLayoutRotator::ResetRotation() { _rotatingPart->SetRotation({1, 0, 0, 0}); }

void RadialLayoutElement::Describe(Engine::TypeBuilder<RadialLayoutElement>& type) {
    type.Fields<&RadialLayoutElement::_ignoreLayout, &RadialLayoutElement::_elementWeight>();
}

void EnhancedRadialLayout::Describe(Engine::TypeBuilder<EnhancedRadialLayout>& type) {
    using Self = EnhancedRadialLayout;
    type.Fields<&Self::_radialAlignment, &Self::_radius>();
    type.Field<&Self::_reverseOrder>().FormerName("clockwise");
    type.Field<&Self::_angleOffset>().Between(-180, 180);
    type.Field<&Self::_rotateElements>();
    type.Field<&Self::_elementAngleOffset>().Between(-180, 180);
    type.Field<&Self::_arcLength>().Between(0, 360);
}

void RadialLayoutRotator::Describe(Engine::TypeBuilder<RadialLayoutRotator>& type) {
    using Self = RadialLayoutRotator;
    type.Field<&Self::_rotatingPart>().Needed();
    type.Field<&Self::_radialLayout>().Needed();
    type.Fields<&Self::_rotationEase, &Self::_clockwise, &Self::_spinDuration, &Self::_spinRotations, &Self::_ignoreTimeScale>();
    type.Field<&Self::_angleSafeZone>().Between(0, 180);
}

}  // namespace Orvo::CustomUI
