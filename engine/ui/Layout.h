#pragma once

#include "engine/Fwd.h"
#include "engine/math/Vector.h"

namespace Engine {

// The sizes that an element requests from its layout along one axis. Negative values mean no request.
struct LayoutSizes {
    float min = -1;
    float preferred = -1;
    float flexible = -1;  // the element's share of the remaining space, compared to the values of the other elements

    static void Describe(TypeBuilder<LayoutSizes>& type);
};

// A component that requests a size for its object. If an object has several, those with the highest priority count, and of these the largest size.
class ILayoutElement {
public:
    virtual ~ILayoutElement() = default;
    // Calculates the sizes along an axis. All descendants have done this before, and the widths are final when heights are calculated.
    virtual void PrepareLayout(Axis) {}
    virtual LayoutSizes GetLayoutSizes(Axis axis) const = 0;
    virtual int LayoutPriority() const { return 0; }
};

// A component that sets rectangles along one axis. Parents come before their children, and widths before heights.
class ILayoutController {
public:
    virtual ~ILayoutController() = default;
    virtual void SetLayout(Axis axis) = 0;
};
// A controller that places the children of its object.
class ILayoutGroup : public ILayoutController {};
// A controller that changes the size of its own object. It runs before the groups on the object.
class ILayoutSelfController : public ILayoutController {};

class ILayoutIgnorer {
public:
    virtual ~ILayoutIgnorer() = default;
    virtual bool IgnoresLayout() const = 0;
};

namespace Layout {

// Combines the requests of all components of an object. All results are at least 0, and preferred is at least min.
LayoutSizes SizesOf(const StageObject& object, Axis axis);
inline float MinSize(const StageObject& object, Axis axis) { return SizesOf(object, axis).min; }
inline float PreferredSize(const StageObject& object, Axis axis) { return SizesOf(object, axis).preferred; }

// Updates the layout of the object and of the groups around it before the next frame is drawn.
void MarkDirty(StageObject& object);
void RebuildNow(StageObject& object);
void RebuildDirty();

}  // namespace Layout

}  // namespace Engine
