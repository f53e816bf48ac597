#pragma once

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/tweens/EaseBundle.h"

namespace Orvo::CustomUI {

// The settings of a child in a radial layout. It is added to the children automatically.
class RadialLayoutElement : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RadialLayoutElement>& type);

    bool IgnoreLayout() const { return _ignoreLayout; }
    float ElementWeight() const { return _elementWeight; }  // the share of the arc, relative to the other elements
    // The calculated arc and the angle of its middle, in degrees. Angles are counter-clockwise from the top.
    float CurrentArc() const { return _currentArc; }
    float CurrentAngle() const { return _currentAngle; }

private:
    friend class EnhancedRadialLayout;
    bool _ignoreLayout = false;
    float _elementWeight = 1;
    float _currentArc = 0;
    float _currentAngle = 0;
};

// Arranges its children along an arc, such as the prizes of a wheel. Inactive children leave a gap.
class EnhancedRadialLayout : public Engine::LayoutGroup {
public:
    static void Describe(Engine::TypeBuilder<EnhancedRadialLayout>& type);

    float Radius() const { return _radius; }
    void SetRadius(float radius) { Change(_radius, radius); }
    float ArcLength() const { return _arcLength; }  // degrees, shared by all children
    void SetArcLength(float degrees) { Change(_arcLength, degrees); }
    bool ReverseOrder() const { return _reverseOrder; }

    std::vector<RadialLayoutElement*> Elements() const;
    // Returns the first element at this angle, measured from the top in the direction of the elements. Returns null for a gap.
    RadialLayoutElement* GetElementAtAngle(float angle) const;

    void SetLayout(Engine::Axis axis) override;

private:
    void Change(float& setting, float value);
    void CalculateRadial();
    float StartAngle(float firstArc) const;
    void Place(RadialLayoutElement& element, float angle) const;

    // Selects whether the left end, the middle or the right end of the row is at the top.
    Engine::HorizontalAlignment _radialAlignment = Engine::HorizontalAlignment::Center;
    float _radius = 0;
    bool _reverseOrder = false;  // if true, the elements are arranged clockwise instead of counter-clockwise
    float _angleOffset = 0;
    bool _rotateElements = false;  // if true, the elements are turned outwards
    float _elementAngleOffset = 0;
    float _arcLength = 360;
};

// Rotates a wheel until the chosen segment is at the top.
class RadialLayoutRotator : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RadialLayoutRotator>& type);

    // Rotates the wheel to a random position within the segment. _rotateElements must be set in the layout.
    void RotateToSegment(int index);
    void RotateToSegment(const Engine::Component& segment);
    void RotateToAngle(float angle);
    void ResetRotation();

private:
    Engine::Ref<Engine::RectTransform> _rotatingPart;
    Engine::Ref<EnhancedRadialLayout> _radialLayout;
    Tweening::EaseBundle _rotationEase = Engine::Ease::OutQuad;
    bool _clockwise = false;
    float _spinDuration = 2;
    float _spinRotations = 3;
    float _angleSafeZone = 2;  // the minimum distance to both ends of a segment, in degrees
    bool _ignoreTimeScale = true;
};

}  // namespace Orvo::CustomUI
