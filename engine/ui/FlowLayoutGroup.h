#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Engine {

// Puts its children side by side like words, each as large as it wants to be, and begins a new row where the last one is full.
class FlowLayoutGroup : public LayoutGroup {
public:
    static void Describe(TypeBuilder<FlowLayoutGroup>& type);

    const Vector2& Spacing() const { return _spacing; }
    void SetSpacing(const Vector2& spacing) { Set(_spacing, spacing); }

    void PrepareLayout(Axis axis) override;
    void SetLayout(Axis axis) override;

private:
    struct Row {
        std::size_t end;  // behind its last child
        Vector2 size;
    };
    std::vector<Row> Rows() const;
    float HeightOf(const std::vector<Row>& rows) const;

    Vector2 _spacing{0, 0};
};

}  // namespace Engine
