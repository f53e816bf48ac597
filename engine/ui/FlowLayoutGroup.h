#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Engine {

// Arranges its children like words in a text: side by side with their preferred sizes, in as many rows as necessary.
class FlowLayoutGroup : public LayoutGroup {
public:
    static void Describe(TypeBuilder<FlowLayoutGroup>& type);

    const Vector2& Spacing() const { return _spacing; }
    void SetSpacing(const Vector2& spacing) { Set(_spacing, spacing); }

    void PrepareLayout(Axis axis) override;
    void SetLayout(Axis axis) override;

private:
    struct Row {
        std::size_t end;  // the index after the last child in this row
        Vector2 size;
    };
    std::vector<Row> Rows() const;
    float HeightOf(const std::vector<Row>& rows) const;

    Vector2 _spacing{0, 0};
};

}  // namespace Engine
