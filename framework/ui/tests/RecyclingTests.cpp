/*
 * Checks a scrolling list that keeps objects only for the rows in view, and a carousel that comes
 * to rest on whole items. The fixture builds the list from JSON, and small sources write the index
 * into each row or cell, so that a test can read back as text what is displayed. JumpTo and Reload
 * are checked at once, while smooth scrolling, dragging and snapping advance only through the
 * frames that a test runs with chosen time steps. The expected rows and positions follow from the
 * sizes in the JSON, so a change to a size means working them out again.
 */
#include "engine/input/Input.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Text.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/scrolling/Carousel.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"

namespace Orvo::CustomUI {
namespace {

using Engine::StageObject;

// Rows that show their index. Every tenth row has the double height.
class Numbers : public Engine::Component, public IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<Numbers>&) {}
    int RowCount() const override { return count; }
    // No value means that the row keeps the height of its template, here 90. Rows 9, 19, 29 and so
    // on are 200 high, which makes the list add up different heights to place a row.
    std::optional<float> RowSize(int index) const override { return index % 10 == 9 ? std::optional(200.0f) : std::nullopt; }
    void ShowRow(int index, StageObject& row) override {
        row.GetComponent<Engine::Text>()->SetText(std::to_string(index));
        ++shown;
        EXPECT_LT(index, count);
        // Shortens the source from inside the list's own call. endsAt is cleared first, because
        // Reload shows this row again and would otherwise come back here without end. With endsAt
        // = 2 the count becomes 3, and the check above then fails if the list goes on to ask for
        // row 3.
        if (index == endsAt) {
            endsAt = -1;
            count = index + 1;
            GetComponent<RecyclingList>()->Reload();
        }
    }
    int count = 10000, shown = 0, endsAt = -1;
};
const Engine::Described<Numbers> numbers;

class RecyclingLists : public TemplateTest {
protected:
    // Creates a view with a height of 500, with rows of 90 and a spacing of 10.
    RecyclingLists() {
        // The list refers to this template by name, so it is written before the object that uses
        // it is made.
        content.Write("templates/row.json", R"({"name": "Row", "components": [{"$type": "RectTransform", "size": [300, 90]}, "Text"]})");
        root = &Make(
            R"({"name": "List", "components": [{"$type": "RectTransform", "size": [300, 500]}, {"$type": "ScrollRect", "content": "#List/Content"},
            {"$type": "RecyclingList", "template": "templates/row", "spacing": 10}, "Numbers"], "children": [{"name": "Content", "components": ["RectTransform"]}]})");
        list = root->GetComponent<RecyclingList>();
        source = root->GetComponent<Numbers>();
        // The rows appear during this call: the first test reads them without running a frame.
        list->SetSource(source);
    }
    // Lists the texts of the active rows from top to bottom. Positions become more negative
    // further down, so the sign is turned to sort them, and the order of the children doesn't
    // matter. Every text is followed by a space, also the last one.
    std::string Seen() {
        std::vector<std::pair<float, std::string>> rows;
        for (const auto& row : root->FindChild("Content")->Children()) {
            if (row->IsActive()) rows.emplace_back(-row->GetTransform().Position().y, row->GetComponent<Engine::Text>()->GetText());
        }
        std::ranges::sort(rows);
        std::string text;
        for (const auto& row : rows) text += row.second + " ";
        return text;
    }
    // Counts inactive rows too, unlike Seen(), and so shows how many objects the list has created
    // altogether.
    std::size_t Made() const { return root->FindChild("Content")->Children().size(); }

    StageObject* root;
    RecyclingList* list;
    Numbers* source;
};

TEST_F(RecyclingLists, CreateOnlyVisibleRows) {
    // Rows start every 100 units, so row 4 covers 400 to 490 and row 5 would start at 500, just
    // outside the view.
    EXPECT_EQ(Seen(), "0 1 2 3 4 ");
    list->JumpTo(9999);
    // The last row can't move to the top, as the list stops at its end. The view is filled exactly
    // by 200 for row 9999, three rows of 90 and three gaps of 10, which is 500.
    EXPECT_EQ(Seen(), "9996 9997 9998 9999 ");
    list->JumpTo(8);
    // Row 9 has a height of 200, so row 11 ends at 90 + 10 + 200 + 10 + 90 + 10 + 90 = 500 and
    // there is room for four rows only.
    EXPECT_EQ(Seen(), "8 9 10 11 ");
    EXPECT_EQ(list->ActiveRow(7), nullptr);
    EXPECT_EQ(list->ActiveRow<Engine::Text>(9)->GetText(), "9");

    auto& scroll = *root->GetComponent<Engine::ScrollRect>();
    for (int i = 0; i < 1000; ++i) {
        // The velocity is set again for each frame so that the list doesn't slow down. At 3000
        // units per second a frame covers about 50 units, so rows leave and enter the view
        // throughout the loop.
        scroll.SetVelocity({0, 3000});
        application.Frame(1.0 / 60);
    }
    EXPECT_LE(Made(), 8u) << "They are used again";

    source->count = 2;
    list->Reload();
    EXPECT_EQ(Seen(), "0 1 ");
    source->count = 0;
    list->Reload();
    EXPECT_EQ(Seen(), "");
}

TEST_F(RecyclingLists, CanBecomeShorterWhileARowIsShown) {
    source->endsAt = 2;
    list->Reload();
    EXPECT_EQ(Seen(), "0 1 2 ");
}

TEST_F(RecyclingLists, ScrollSmoothlyToARow) {
    list->JumpTo(50, 0.5f);
    application.Frame(0.25);
    application.Frame(0.25);
    application.Frame(0.25);
    // The space after the number matters, since "500 " would also start with "50". Three frames of
    // 0.25 s are more than the 0.5 s that the movement takes.
    EXPECT_TRUE(Seen().starts_with("50 ")) << Seen();
    source->shown = 0;
    list->RefreshRows();
    // Rows 50 to 54 are in view, and a refresh calls ShowRow once for each of them.
    EXPECT_EQ(source->shown, 5);
}

TEST_F(RecyclingLists, ReportWhetherScrollingWasInterrupted) {
    Engine::Task<bool> first = list->ScrollTo(1000, 0.5f);
    application.Frame(0.25);
    EXPECT_FALSE(first.IsDone());
    Engine::Task<bool> second = list->ScrollTo(2000, 0.5f);
    // The second request ends the first task at once, with no frame in between, and false tells
    // its caller that the target wasn't reached.
    EXPECT_FALSE(first.Result());
    for (int i = 0; i < 3; ++i) application.Frame(0.25);
    EXPECT_TRUE(second.Result());
    EXPECT_NEAR(list->Offset(), 2000, 0.1f);
}

class Letters : public ACarouselView {
public:
    static void Describe(Engine::TypeBuilder<Letters>& type) { type.Base<ACarouselView>(); }
    // Makes the protected CellOf available to the test. The result is null for an item without a
    // cell, as for item 3 when the carousel stands at item 1.
    StageObject* Cell(int index) { return CellOf(index); }

protected:
    int ItemCount() const override { return 5; }
    void ShowItem(int index, StageObject& cell) override {
        cell.GetComponent<Engine::Text>()->SetText(std::string(1, static_cast<char>('A' + index)));
    }
};
class Place : public Engine::Component, public ICarouselCell {
public:
    static void Describe(Engine::TypeBuilder<Place>&) {}
    void UpdatePosition(float position) override { place = position; }
    // Starts outside the values that the test expects, so a cell that never got its position is
    // noticed.
    float place = -1;
};
const Engine::Described<Letters> letters;
const Engine::Described<Place> place;

TEST_F(RecyclingLists, CarouselsSnapToAnItem) {
    content.Write("templates/cell.json", R"({"name": "Cell", "components": ["RectTransform", "Text", "Place"]})");
    StageObject& object = Make(
        R"({"name": "Turn", "components": [{"$type": "RectTransform", "size": [1000, 500]}, {"$type": "CarouselScroller", "itemDistance": 400}, "CanvasGroup",
        {"$type": "Letters", "scroller": "#Turn", "cellTemplate": "templates/cell", "cellContainer": "#Turn"}]})");
    auto& view = *object.GetComponent<Letters>();
    CarouselScroller& scroller = view.Scroller();
    // The scroller has its own count, which has to agree with ItemCount() of the view. It makes 4
    // the last position.
    scroller.SetTotalCount(5);
    scroller.SetPosition(1);
    EXPECT_EQ(view.Cell(1)->GetComponent<Engine::Text>()->GetText(), "B");
    // Positions are fractions of the width of 1000. The current item is in the middle at 0.5, and
    // the next one is 400 / 1000 further, at 0.9. Item 3 would be at 1.3, outside the view, and
    // has no cell.
    EXPECT_FLOAT_EQ(view.Cell(1)->GetComponent<Place>()->place, 0.5f);
    EXPECT_FLOAT_EQ(view.Cell(2)->GetComponent<Place>()->place, 0.9f);
    EXPECT_EQ(view.Cell(3), nullptr);

    Engine::PointerEvent finger;
    auto drag = [&](float distance) {
        scroller.OnBeginDrag(finger);
        for (int i = 0; i < 10; ++i) {
            application.Frame(0.05);
            finger.delta = {distance / 10, 0};
            finger.position += finger.delta;
            scroller.OnDrag(finger);
        }
        // The finger rests for 0.3 s before it is lifted, so the distance alone decides where the
        // carousel stops, and not the speed as in flick below.
        for (int i = 0; i < 3; ++i) application.Frame(0.1);
        scroller.OnEndDrag(finger);
        for (int i = 0; i < 5; ++i) application.Frame(0.1);
        return scroller.Position();
    };
    // 260 / 400 moves the position from 1 to 1.65, which is nearer to 2. The next drag goes back
    // by 150 / 400 to 1.625 and returns to 2.
    EXPECT_EQ(drag(-260), 2) << "More than half the way";
    EXPECT_EQ(drag(150), 2);
    EXPECT_EQ(drag(-2000), 4) << "No further than the last one";

    // Moves the finger within 0.1 s and lifts it without a rest. The drag begins at item 1 before
    // the position is set to draggedTo, so the scroller still knows 1 as the start of the drag.
    auto flick = [&](float distance, int frames, int eventsPerFrame, float draggedTo = 1) {
        scroller.SetPosition(1);
        scroller.OnBeginDrag(finger);
        scroller.SetPosition(draggedTo);
        finger.delta = {distance / static_cast<float>(frames * eventsPerFrame), 0};
        for (int i = 0; i < frames; ++i) {
            application.Frame(0.1 / frames);
            for (int j = 0; j < eventsPerFrame; ++j) {
                finger.position += finger.delta;
                scroller.OnDrag(finger);
            }
        }
        scroller.OnEndDrag(finger);
        for (int i = 0; i < 5; ++i) application.Frame(0.1);
        return scroller.Position();
    };
    // The distance and the time are the same in each case, only the number of events differs: 6,
    // 96 and 6. The result must not depend on how many events share a frame.
    for (auto [frames, eventsPerFrame] : {std::pair(6, 1), std::pair(6, 16), std::pair(1, 6)}) {
        // 80 / 400 is only a fifth of the way, so it is the speed that carries the carousel to the
        // next item.
        EXPECT_EQ(flick(-80, frames, eventsPerFrame), 2) << eventsPerFrame << " events in each of " << frames << " frames";
        EXPECT_EQ(flick(-390, frames, eventsPerFrame), 2) << "No further than the next one";
    }
    // The finger moves back by 200 / 400, from 1.75 to 1.25. The speed would carry it beyond 1,
    // but the item where the drag began is the limit.
    EXPECT_EQ(flick(200, 6, 1, 1.75f), 1) << "Back to where the drag began, and not further";

    scroller.OnBeginDrag(finger);
    scroller.SetPosition(2.3f);
    object.SetActive(false);  // the end of this drag isn't reported
    object.SetActive(true);
    EXPECT_FALSE(scroller.IsDragged());
    for (int i = 0; i < 5; ++i) application.Frame(0.1);
    // The drag left the carousel between two items at 2.3, and it still has to settle on the
    // nearest one.
    EXPECT_EQ(scroller.Position(), 2);

    auto& touches = *object.GetComponent<Engine::CanvasGroup>();
    scroller.ScrollTo(0, 0.6f, Engine::Ease::OutQuad);
    application.Frame(0.2);
    EXPECT_FALSE(touches.BlocksRaycasts()) << "Another item may arrive under the finger";
    application.Frame(0.5);
    EXPECT_TRUE(touches.BlocksRaycasts());
}

}  // namespace
}  // namespace Orvo::CustomUI
