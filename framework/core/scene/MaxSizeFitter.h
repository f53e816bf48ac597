#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"

namespace Entities::Utils {

// Makes its element as large as what it shows, up to a limit, and asks the layout around it for that much. What counts is
// the first child, unless another content is set.
class MaxSizeFitter : public Engine::Component,
                      public Engine::ILayoutElement,
                      public Engine::ILayoutGroup,  // so that it hears of changes in its content
                      public Engine::IDimensionsListener {
public:
    static void Describe(Engine::TypeBuilder<MaxSizeFitter>& type);

    void SetContent(Engine::RectTransform* content);
    float MaxWidth() const { return _maxWidth; }
    void SetMaxWidth(float width);
    float MaxHeight() const { return _maxHeight; }
    void SetMaxHeight(float height);
    void SetFit(bool width, bool height);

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
