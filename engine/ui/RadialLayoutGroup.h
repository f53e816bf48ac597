#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Engine {

// Arranges its children at equal distances on a circle or an arc, like the segments of a wheel. Angles are in degrees, counter-clockwise from the
// right.
class RadialLayoutGroup : public LayoutGroup {
public:
    static void Describe(TypeBuilder<RadialLayoutGroup>& type);

    float Radius() const { return _radius; }
    void SetRadius(float radius) { Set(_radius, radius); }
    // The angle of the arc on which the children are placed.
    float Arc() const { return _maxAngle - _minAngle; }
    // The angle of the first child. The children are moved immediately, so that a wheel can turn in every frame.
    float StartAngle() const { return _startAngle; }
    void SetStartAngle(float degrees);

    void SetLayout(Axis axis) override;

private:
    void Place() const;

    float _radius = 100;
    float _minAngle = 0;
    float _maxAngle = 360;
    float _startAngle = 0;
    bool _turnsChildren = false;  // rotates the children so that their tops point outwards
};

}  // namespace Engine
