#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Engine {

// A row or a column. Each child gets at least its minimum, then up to what it prefers, and what is left over goes to the
// flexible ones.
class LinearLayoutGroup : public LayoutGroup {
public:
    float Spacing() const { return _spacing; }
    void SetSpacing(float spacing) { Set(_spacing, spacing); }
    bool IsReversed() const { return _reversed; }
    void SetReversed(bool reversed) { Set(_reversed, reversed); }

    // Whether it sizes its children, or leaves each the size that it has.
    bool ControlsChildren(Axis axis) const { return _control[static_cast<int>(axis)]; }
    void SetControlChildren(Axis axis, bool control) { Set(_control[static_cast<int>(axis)], control); }
    // Whether room that nobody asked for is shared by all.
    bool ForcesExpand(Axis axis) const { return _forceExpand[static_cast<int>(axis)]; }
    void SetForceExpand(Axis axis, bool expand) { Set(_forceExpand[static_cast<int>(axis)], expand); }

    void PrepareLayout(Axis axis) override;
    void SetLayout(Axis axis) override;

protected:
    explicit LinearLayoutGroup(Axis direction) : _direction(direction) {}

private:
    LayoutSizes SizesOfChild(const RectTransform& child, Axis axis) const;
    void PlaceAlong(Axis axis) const;
    void PlaceAcross(Axis axis) const;

    Axis _direction;
    float _spacing = 0;
    bool _reversed = false;
    bool _control[2] = {true, true};
    bool _forceExpand[2] = {false, false};
};

class HorizontalLayoutGroup : public LinearLayoutGroup {
public:
    HorizontalLayoutGroup() : LinearLayoutGroup(Axis::Horizontal) {}
};

class VerticalLayoutGroup : public LinearLayoutGroup {
public:
    VerticalLayoutGroup() : LinearLayoutGroup(Axis::Vertical) {}
};

}  // namespace Engine
