/*
 * Checks the layout groups by the rectangles they give to the children of a box 300 wide and 100
 * high. Tests add children with chosen layout sizes, and Places runs a frame so that pending
 * layout is done before it measures. Expected values are left, top, width and height, counted from
 * the box's upper left corner.
 */
#include "engine/ui/Layout.h"

#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/objects/StageObject.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/FlowLayoutGroup.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RadialLayoutGroup.h"

namespace Engine {
namespace {

class Layouts : public testing::Test {
protected:
    Layouts() { RectTransform::Of(box).SetSizeDelta({300, 100}); }

    RectTransform& Add(const LayoutSizes& width, const LayoutSizes& height = {}) {
        StageObject& child = StageObject::Create("child", &box);
        auto& element = child.AddComponent<LayoutElement>();
        element.SetLayoutSizes(Axis::Horizontal, width);
        element.SetLayoutSizes(Axis::Vertical, height);
        return RectTransform::Of(child);
    }
    // Returns the left, top, width and height of each child, relative to the upper left corner of the box.
    std::vector<Vector4> Places() {
        application.Frame(0.02);
        std::vector<Vector4> places;
        Rect outer = RectTransform::Of(box).GetRect();
        for (const auto& child : box.Children()) {
            auto& rect = RectTransform::Of(*child);
            Rect inner = rect.GetRect();
            Vector2 min = Vector2(rect.LocalPosition()) + inner.min;
            // Local y grows upwards, but the tests count from the top. If the box spans -50 to 50,
            // a child 40 high with its lower edge at 5 has its top at 50 - 5 - 40 = 5.
            places.emplace_back(min.x - outer.min.x, outer.Max().y - min.y - inner.size.y, inner.size);
        }
        return places;
    }
    using Expected = std::vector<Vector4>;

    // Must stay above box: members are initialized in the order of declaration, so the application
    // exists before the first object is created.
    Application application;
    StageObject& box = StageObject::Create("box");
};

TEST_F(Layouts, RowDistributesItsWidth) {
    auto& row = box.AddComponent<HorizontalLayoutGroup>();
    row.SetPadding({.left = 10, .right = 10, .top = 5, .bottom = 15});
    row.SetSpacing(10);
    Add({.min = 20, .preferred = 60}, {.preferred = 40});
    RectTransform& second = Add({.preferred = 100}, {.flexible = 1});
    // The padding leaves 280 by 80. The second child starts at 10 + 60 + 10 = 80 and fills the
    // height because it is flexible there.
    EXPECT_EQ(Places(), (Expected{{10, 5, 60, 40}, {80, 5, 100, 80}}));

    row.SetAlignment(ChildAlignment::LowerRight);
    // The children and the gap take 170 of the 280 units, so the row moves right by the other 110.
    // The first child's top is 5 + 80 - 40 = 45.
    EXPECT_EQ(Places(), (Expected{{120, 45, 60, 40}, {190, 5, 100, 80}}));

    second.GetComponent<LayoutElement>()->SetFlexibleSize(Axis::Horizontal, 1);
    // The only child with a flexible width takes all that is left: 280 - 60 - 10 = 210.
    EXPECT_EQ(Places(), (Expected{{10, 45, 60, 40}, {80, 5, 210, 80}}));

    RectTransform::Of(box).SetSizeDelta({120, 100});  // 90 units remain for both children, which prefer 160 units in total and need at least 20
    // Both children get the same share of the way from minimum to preferred width: (90 - 20) /
    // (160 - 20) = 0.5. That is 20 + 0.5 * 40 = 40 and 0.5 * 100 = 50.
    EXPECT_EQ(Places(), (Expected{{10, 45, 40, 40}, {60, 5, 50, 80}}));
}

TEST_F(Layouts, RowUpdatesWhenItsChildrenChange) {
    auto& row = box.AddComponent<HorizontalLayoutGroup>();
    RectTransform& first = Add({.preferred = 50}, {.preferred = 10});
    RectTransform& second = Add({.preferred = 20}, {.preferred = 10});
    Places();
    EXPECT_EQ(first.DrivenProperties(), Driven::PositionX | Driven::PositionY | Driven::SizeX | Driven::SizeY);
    first.GetObject().SetAsLastSibling();
    // Places follows the order of the children, so the second child now comes first in the list.
    EXPECT_EQ(Places(), (Expected{{0, 0, 20, 10}, {20, 0, 50, 10}}));
    row.SetReversed(true);
    EXPECT_EQ(Places(), (Expected{{50, 0, 20, 10}, {0, 0, 50, 10}}));
    first.GetObject().SetActive(false);
    // Only the first entry is compared, because Places also lists children that the row skips.
    EXPECT_EQ(Places()[0], Vector4(0, 0, 20, 10));
    first.GetObject().SetActive(true);
    first.GetComponent<LayoutElement>()->SetIgnoreLayout(true);
    EXPECT_EQ(Places()[0], Vector4(0, 0, 20, 10));
    first.GetObject().SetParent(nullptr);
    second.GetComponent<LayoutElement>()->SetEnabled(false);
    row.SetForceExpand(Axis::Horizontal, true);
    // Without its LayoutElement the child asks for no space. Its width comes from the forced
    // expansion alone, and its height is 0.
    EXPECT_EQ(Places(), (Expected{{0, 0, 300, 0}}));
}

TEST_F(Layouts, BoxGrowsWithNestedColumns) {
    box.AddComponent<VerticalLayoutGroup>().SetSpacing(5);
    auto& fitter = box.AddComponent<ContentSizeFitter>();
    fitter.SetFit(Axis::Vertical, FitMode::PreferredSize);
    Add({}, {.preferred = 30});
    StageObject& inner = StageObject::Create("inner", &box);
    inner.AddComponent<VerticalLayoutGroup>();
    StageObject& leaf = StageObject::Create("leaf", &inner);
    leaf.AddComponent<LayoutElement>().SetPreferredSize(Axis::Vertical, 40);
    Places();
    // 30 + 5 + 40 = 75. The change below happens two levels under the box and must still reach its
    // fitter.
    EXPECT_EQ(RectTransform::Of(box).Size(), Vector2(300, 75));
    leaf.GetComponent<LayoutElement>()->SetPreferredSize(Axis::Vertical, 60);
    Places();
    EXPECT_EQ(RectTransform::Of(box).Size(), Vector2(300, 95));
    StageObject& view = StageObject::Create("view");
    RectTransform::Of(view).SetSizeDelta({300, 200});
    box.SetParent(&view);
    fitter.SetFillsParent(true);
    Places();
    // The content needs only 95, so the parent's height of 200 wins. Later the content needs 30 +
    // 5 + 300 = 335, which is more than the parent has.
    EXPECT_EQ(RectTransform::Of(box).Size().y, 200);
    leaf.GetComponent<LayoutElement>()->SetPreferredSize(Axis::Vertical, 300);
    Places();
    EXPECT_EQ(RectTransform::Of(box).Size().y, 335);
}

TEST_F(Layouts, GridWrapsIntoRows) {
    auto& grid = box.AddComponent<GridLayoutGroup>();
    grid.SetCellSize({90, 20});
    grid.SetSpacing({10, 10});
    grid.SetAlignment(ChildAlignment::UpperCenter);
    for (int i = 0; i < 4; ++i) Add({});
    // Three cells and two gaps take 290, so 5 units remain on each side; a fourth cell would need
    // 390.
    EXPECT_EQ(Places(), (Expected{{5, 0, 90, 20}, {105, 0, 90, 20}, {205, 0, 90, 20}, {5, 30, 90, 20}}));
    grid.SetConstraint(GridConstraint::FixedColumnCount, 2);
    // Two columns take 190, which leaves (300 - 190) / 2 = 55 on the left.
    EXPECT_EQ(Places()[2], Vector4(55, 30, 90, 20));
    grid.SetConstraint(GridConstraint::FixedColumnCount, 3);
    grid.SetAlignsLastRow(true);
    // The last row is now centred by itself: (300 - 90) / 2 = 105.
    EXPECT_EQ(Places()[3], Vector4(105, 30, 90, 20));
    grid.SetStartCorner(GridCorner::LowerRight);
    // Rows fill from the bottom, so the incomplete row is the upper one.
    EXPECT_EQ(Places()[3], Vector4(105, 0, 90, 20));
}

TEST_F(Layouts, FlowLayoutBeginsANewRowWhenARowIsFull) {
    auto& flow = box.AddComponent<FlowLayoutGroup>();
    flow.SetSpacing({10, 5});
    for (float width : {100.f, 190.f, 400.f, 50.f}) Add({.preferred = width}, {.preferred = 20});
    // 100 + 10 + 190 is exactly 300 and still fits. The child of 400 is wider than the box, so it
    // gets a row to itself and keeps its width.
    EXPECT_EQ(Places(), (Expected{{0, 0, 100, 20}, {110, 0, 190, 20}, {0, 25, 400, 20}, {0, 50, 50, 20}}));
    // Three rows of 20 and two gaps of 5.
    EXPECT_EQ(flow.GetLayoutSizes(Axis::Vertical).preferred, 70);
    flow.SetAlignment(ChildAlignment::LowerRight);
    EXPECT_EQ(Places()[3], Vector4(250, 80, 50, 20));
}

TEST_F(Layouts, RadialLayoutClosesGapsOfInactiveChildren) {
    auto& circle = box.AddComponent<RadialLayoutGroup>();
    RectTransform *first = &Add({}), *second = &Add({}), *third = &Add({});
    Add({});
    auto isAt = [](const RectTransform* child, const Vector2& position) { return glm::distance(Vector2(child->LocalPosition()), position) < 0.01f; };
    Places();
    // Four children stand 90 degrees apart, counterclockwise from the right, at a distance of 100.
    EXPECT_TRUE(isAt(first, {100, 0}) && isAt(second, {0, 100}) && isAt(third, {-100, 0}));
    circle.SetStartAngle(90);
    // No frame runs after SetStartAngle, so the new angle must take effect at once.
    EXPECT_TRUE(isAt(first, {0, 100}) && isAt(second, {-100, 0}));

    second->GetObject().SetActive(false);
    first->GetObject().SetActive(false);
    Places();
    // The third child moves up to the start angle. If the gaps stayed, it would be at the bottom,
    // at (0, -100).
    EXPECT_TRUE(isAt(third, {0, 100}));
}

}  // namespace
}  // namespace Engine
