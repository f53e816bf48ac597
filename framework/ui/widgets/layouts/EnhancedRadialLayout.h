#pragma once

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/tweens/EaseBundle.h"

namespace Orvo::CustomUI {

// The part that one child has in a radial layout. Children get one by themselves.
class RadialLayoutElement : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RadialLayoutElement>& type);

    bool IgnoreLayout() const { return _ignoreLayout; }
    float ElementWeight() const { return _elementWeight; }  // its share of the arc, measured against the others'
    // What the layout made of it, in degrees: how wide it is, and where its middle is, counter-clockwise from straight up.
    float CurrentArc() const { return _currentArc; }
    float CurrentAngle() const { return _currentAngle; }

private:
    friend class EnhancedRadialLayout;
    bool _ignoreLayout = false;
    float _elementWeight = 1;
    float _currentArc = 0;
    float _currentAngle = 0;
};

// Places its children along an arc, such as the prizes of a wheel. Inactive ones leave a gap.
class EnhancedRadialLayout : public Engine::LayoutGroup {
public:
    static void Describe(Engine::TypeBuilder<EnhancedRadialLayout>& type);

    float Radius() const { return _radius; }
    void SetRadius(float radius) { Change(_radius, radius); }
    float ArcLength() const { return _arcLength; }  // that all of them share
    void SetArcLength(float degrees) { Change(_arcLength, degrees); }
    bool ReverseOrder() const { return _reverseOrder; }

    std::vector<RadialLayoutElement*> Elements() const;
    // The first that covers this angle, from straight up in the direction in which they follow each other. None in a gap.
    RadialLayoutElement* GetElementAtAngle(float angle) const;

    void SetLayout(Engine::Axis axis) override;

private:
    void Change(float& setting, float value);
    void CalculateRadial();
    float StartAngle(float firstArc) const;
    void Place(RadialLayoutElement& element, float angle) const;

    Engine::HorizontalAlignment _radialAlignment = Engine::HorizontalAlignment::Center;  // what of the row is at the top
    float _radius = 0;
    bool _reverseOrder = false;  // clockwise
    float _angleOffset = 0;
    bool _rotateElements = false;  // they face outwards
    float _elementAngleOffset = 0;
    float _arcLength = 360;
};

// Spins a wheel until one of its segments is at the top.
class RadialLayoutRotator : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RadialLayoutRotator>& type);

    // Stops anywhere in the segment. The layout must turn its elements.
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
    float _angleSafeZone = 2;  // degrees kept clear at both ends of a segment
    bool _ignoreTimeScale = true;
};

}  // namespace Orvo::CustomUI
