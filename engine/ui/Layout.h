#pragma once

#include "engine/math/Vector.h"
#include "engine/types/TypeFwd.h"

namespace Engine {

class RectTransform;
class StageObject;

// The sizes that an element requests from its layout along one axis. Negative values mean no request.
struct LayoutSizes {
    float min = -1;
    float preferred = -1;
    float flexible = -1;  // its share of the room that is left

    static void Describe(TypeBuilder<LayoutSizes>& type);
};

// A component with a say in how large its object should be. Of several, the one with the highest priority is heard, and
// the largest wish among equals.
class ILayoutElement {
public:
    virtual ~ILayoutElement() = default;
    // Measures; everything below has done so already, and widths are settled by the time heights are asked for.
    virtual void PrepareLayout(Axis) {}
    virtual LayoutSizes GetLayoutSizes(Axis axis) const = 0;
    virtual int LayoutPriority() const { return 0; }
};

// Sets rectangles along one axis, from the top of the tree down: widths first, then heights.
class ILayoutController {
public:
    virtual ~ILayoutController() = default;
    virtual void SetLayout(Axis axis) = 0;
};
// Places the children of its object.
class ILayoutGroup : public ILayoutController {};
// Sizes its own object, before any group there has its turn.
class ILayoutSelfController : public ILayoutController {};

class ILayoutIgnorer {
public:
    virtual ~ILayoutIgnorer() = default;
    virtual bool IgnoresLayout() const = 0;
};

class Layout {
public:
    // Combines the requests of all components of an object. All results are at least 0, and preferred is at least min.
    static LayoutSizes SizesOf(const StageObject& object, Axis axis);
    static float MinSize(const StageObject& object, Axis axis) { return SizesOf(object, axis).min; }
    static float PreferredSize(const StageObject& object, Axis axis) { return SizesOf(object, axis).preferred; }
    static float FlexibleSize(const StageObject& object, Axis axis) { return SizesOf(object, axis).flexible; }

    // Has the object and the groups around it laid out anew before the next drawing.
    static void MarkDirty(StageObject& object);
    static void RebuildNow(StageObject& object);
    static void RebuildDirty();
};

}  // namespace Engine
