#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

enum class FitMode { Unconstrained = 0, MinSize = 1, PreferredSize = 2 };

// Changes the size of its object to the preferred size of its content.
class ContentSizeFitter : public Component, public ILayoutSelfController, public IDimensionsListener {
public:
    static void Describe(TypeBuilder<ContentSizeFitter>& type);

    FitMode Fit(Axis axis) const { return axis == Axis::Horizontal ? _horizontal : _vertical; }
    void SetFit(Axis axis, FitMode mode);
    // If true, the size is at least that of the parent, for example to centre a short list in its visible area.
    void SetFillsParent(bool fillsParent);

    void SetLayout(Axis axis) override;
    void OnDimensionsChanged() override { Layout::MarkDirty(GetObject()); }

protected:
    void OnCreate() override { RectTransform::Of(GetObject()); }
    void OnEnable() override { Layout::MarkDirty(GetObject()); }
    void OnDisable() override;

private:
    FitMode _horizontal = FitMode::Unconstrained;
    FitMode _vertical = FitMode::Unconstrained;
    bool _fillsParent = false;
};

}  // namespace Engine
