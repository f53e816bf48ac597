/*
 * Holds size requests for one object, which Layout::SizesOf combines with those of its other
 * components. Setters, enabling and disabling mark the layout dirty, so the groups around the
 * object pick up the change in the next rebuild.
 */
#pragma once

#include "engine/objects/StageObject.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

// Overrides the sizes that an element requests from its layout, or excludes the element from the layout.
class LayoutElement : public Component, public ILayoutElement, public ILayoutIgnorer {
public:
    static void Describe(TypeBuilder<LayoutElement>& type);

    bool IgnoresLayout() const override { return _ignoreLayout; }
    void SetIgnoreLayout(bool ignore);
    LayoutSizes GetLayoutSizes(Axis axis) const override { return axis == Axis::Horizontal ? _width : _height; }
    void SetLayoutSizes(Axis axis, const LayoutSizes& sizes);
    void SetMinSize(Axis axis, float size) { Set(axis, &LayoutSizes::min, size); }
    void SetPreferredSize(Axis axis, float size) { Set(axis, &LayoutSizes::preferred, size); }
    void SetFlexibleSize(Axis axis, float size) { Set(axis, &LayoutSizes::flexible, size); }
    int LayoutPriority() const override { return _priority; }
    void SetLayoutPriority(int priority);

protected:
    void OnCreate() override { RectTransform::Of(GetObject()); }
    void OnEnable() override { Layout::MarkDirty(GetObject()); }
    void OnDisable() override { Layout::MarkDirty(GetObject()); }

private:
    void Set(Axis axis, float LayoutSizes::* kind, float size);

    // Sizes that stay at -1 are no request, so other components still decide them.
    LayoutSizes _width;
    LayoutSizes _height;
    // Higher than the default of 0 in ILayoutElement, so a size set here wins over components that
    // keep that default.
    int _priority = 1;
    bool _ignoreLayout = false;
};

}  // namespace Engine
