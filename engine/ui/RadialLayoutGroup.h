#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Engine {

// Spreads its children over a circle or a part of one, each as far from the next, such as the segments of a wheel. Angles are in degrees and
// run counter-clockwise from the right.
class RadialLayoutGroup : public LayoutGroup {
public:
    static void Describe(TypeBuilder<RadialLayoutGroup>& type);

    float Radius() const { return _radius; }
    void SetRadius(float radius) { Set(_radius, radius); }
    // How much of the circle they share.
    float Arc() const { return _maxAngle - _minAngle; }
    // Where the first one stands. They follow at once, so that a wheel can turn with every frame.
    float StartAngle() const { return _startAngle; }
    void SetStartAngle(float degrees);

    void SetLayout(Axis axis) override;

private:
    void Place() const;

    float _radius = 100;
    float _minAngle = 0;
    float _maxAngle = 360;
    float _startAngle = 0;
    bool _turnsChildren = false;  // so that their upper side faces outwards
};

}  // namespace Engine
