#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

enum class ChildAlignment {
    // clang-format off
    UpperLeft = 0, UpperCenter = 1, UpperRight = 2,
    MiddleLeft = 3, MiddleCenter = 4, MiddleRight = 5,
    LowerLeft = 6, LowerCenter = 7, LowerRight = 8,
    // clang-format on
};

struct Padding {
    float left = 0, right = 0, top = 0, bottom = 0;

    float Before(Axis axis) const { return axis == Axis::Horizontal ? left : top; }
    float Along(Axis axis) const { return axis == Axis::Horizontal ? left + right : top + bottom; }
    bool operator==(const Padding&) const = default;

    static void Describe(TypeBuilder<Padding>& type);
};

// The base of layouts that place the children of their object. They are updated when the size of the group or the requested size of a child changes.
class LayoutGroup : public Component, public ILayoutElement, public ILayoutGroup, public IDimensionsListener {
public:
    static void Describe(TypeBuilder<LayoutGroup>& type);

    const Padding& GetPadding() const { return _padding; }
    void SetPadding(const Padding& padding) { Set(_padding, padding); }
    ChildAlignment Alignment() const { return _alignment; }
    void SetAlignment(ChildAlignment alignment) { Set(_alignment, alignment); }

    // Collects the children of the layout. Subclasses must call it first.
    void PrepareLayout(Axis axis) override;
    LayoutSizes GetLayoutSizes(Axis axis) const override { return _sizes[static_cast<int>(axis)]; }
    void OnDimensionsChanged() override { MarkDirty(); }

protected:
    void OnCreate() override;
    void OnEnable() override { MarkDirty(); }
    void OnDisable() override;

    void MarkDirty() { Layout::MarkDirty(GetObject()); }
    template <class T>
    void Set(T& setting, const T& value) {
        if (setting == value) return;
        setting = value;
        MarkDirty();
    }
    RectTransform& GetRectTransform() const { return *As<RectTransform>(&GetTransform()); }
    const std::vector<RectTransform*>& LayoutChildren() const { return _children; }  // only valid during one layout update
    void SetSizes(Axis axis, const LayoutSizes& sizes) { _sizes[static_cast<int>(axis)] = sizes; }

    // Returns 0 for left or top, 0.5 for the middle and 1 for right or bottom.
    float AlignmentAlong(Axis axis) const;
    // Returns where an element of the given size begins, measured from the left or top.
    float StartOf(Axis axis, float size) const;
    // Places a child. start is measured from the left or top edge of the group. If size is nullopt, the child keeps its size.
    void PlaceChild(RectTransform& child, Axis axis, float start, std::optional<float> size = std::nullopt) const;

private:
    Padding _padding;
    ChildAlignment _alignment = ChildAlignment::UpperLeft;
    LayoutSizes _sizes[2];
    std::vector<RectTransform*> _children;
};

}  // namespace Engine
