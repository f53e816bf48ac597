#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"

namespace Entities::Utils {

// Fits the size of a UI element to its content, up to a maximum, and reports that size to the surrounding layout. The content is the first
// child, unless another one is set.
class MaxSizeFitter : public Engine::Component,
                      public Engine::ILayoutElement,
                      public Engine::ILayoutGroup,  // to be notified of changes in the content
                      public Engine::IDimensionsListener {
public:
    static void Describe(Engine::TypeBuilder<MaxSizeFitter>& type);

    float MaxWidth() const { return _maxWidth; }
    void SetMaxWidth(float width);
    float MaxHeight() const { return _maxHeight; }
    void SetMaxHeight(float height);

    Engine::LayoutSizes GetLayoutSizes(Engine::Axis axis) const override;
    int LayoutPriority() const override { return 1; }
    void SetLayout(Engine::Axis axis) override;
    void OnDimensionsChanged() override { Engine::Layout::MarkDirty(GetObject()); }

protected:
    void OnCreate() override { Engine::RectTransform::Of(GetObject()); }
    void OnEnable() override { Engine::Layout::MarkDirty(GetObject()); }
    void OnDisable() override;

private:
    const Engine::StageObject* Measured() const;

    Engine::Ref<Engine::RectTransform> _content;
    bool _fitWidth = false;
    float _maxWidth = 600;
    bool _fitHeight = true;
    float _maxHeight = 600;
};

}  // namespace Entities::Utils
