#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Engine {

// Arranges its children in a row or a column. Each child gets its minimum size, then up to its preferred size. The remaining space is divided among
// the flexible children.
class LinearLayoutGroup : public LayoutGroup {
public:
    static void Describe(TypeBuilder<LinearLayoutGroup>& type);

    float Spacing() const { return _spacing; }
    void SetSpacing(float spacing) { Set(_spacing, spacing); }
    bool IsReversed() const { return _reversed; }
    void SetReversed(bool reversed) { Set(_reversed, reversed); }

    // Returns true if the group sets the size of its children along the axis.
    bool ControlsChildren(Axis axis) const { return axis == Axis::Horizontal ? _controlWidth : _controlHeight; }
    // Returns true if all children share the remaining space, even if they aren't flexible.
    bool ForcesExpand(Axis axis) const { return axis == Axis::Horizontal ? _expandWidth : _expandHeight; }
    void SetForceExpand(Axis axis, bool expand) { Set(axis == Axis::Horizontal ? _expandWidth : _expandHeight, expand); }

    void PrepareLayout(Axis axis) override;
    void SetLayout(Axis axis) override;

private:
    virtual Axis Direction() const = 0;
    LayoutSizes SizesOfChild(const RectTransform& child, Axis axis) const;
    void PlaceAlong(Axis axis) const;
    void PlaceAcross(Axis axis) const;

    float _spacing = 0;
    bool _reversed = false;
    bool _controlWidth = true, _controlHeight = true;
    bool _expandWidth = false, _expandHeight = false;
};

class HorizontalLayoutGroup : public LinearLayoutGroup {
public:
    static void Describe(TypeBuilder<HorizontalLayoutGroup>& type);

private:
    Axis Direction() const override { return Axis::Horizontal; }
};

class VerticalLayoutGroup : public LinearLayoutGroup {
public:
    static void Describe(TypeBuilder<VerticalLayoutGroup>& type);

private:
    Axis Direction() const override { return Axis::Vertical; }
};

}  // namespace Engine
