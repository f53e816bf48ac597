/*
 * Drives scroll views and input fields the way a player does, through simulated touches, keys and
 * typed text, and checks where the content ends up or what the label shows. Touches and keys take
 * effect at once, while springing back and gliding on need calls of Application::Frame, which
 * takes the seconds that pass. Each test places its elements under a fresh canvas.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/draw/TextLayout.h"
#include "engine/input/EventSystem.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Text.h"

namespace Engine {
namespace {

class Fields : public testing::Test {
protected:
    Fields() { canvas.AddComponent<Canvas>(); }

    // Anchors and pivot lie at the lower left, so an anchored position is simply the distance
    // between the lower left corners of element and parent. Every element starts at the same
    // place, so several on one canvas overlap.
    RectTransform& Add(StageObject& parent, const Vector2& size) {
        auto& rect = StageObject::Create("element", &parent).AddComponent<Image>().GetRectTransform();
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0, 0});
        rect.SetSizeDelta(size);
        return rect;
    }

    Application application;
    StageObject& canvas = StageObject::Create("canvas");
};

TEST_F(Fields, ScrollRectFollowsTheFingerAndSpringsBack) {
    RectTransform& view = Add(canvas, {200, 200});
    auto& scroll = view.GetObject().AddComponent<ScrollRect>();
    RectTransform& content = Add(view.GetObject(), {200, 1000});
    scroll.SetContent(&content);
    scroll.SetNormalizedPosition({0, 1});
    // A normalized height of 1 shows the top of the content: 200 - 1000 = -800. The bottom end
    // would be 0.
    EXPECT_EQ(content.AnchoredPosition(), Vector2(0, -800));

    Input::TouchDown(0, {100, 50});
    Input::TouchMove(0, {100, 80});  // this movement is long enough to begin a drag
    Input::TouchMove(0, {180, 180});
    // The drag counts from where it began, at 80 and not at 50: 180 - 80 = 100, and -800 + 100 =
    // -700. The sideways movement changes nothing, as the content is just as wide as the view.
    EXPECT_EQ(content.AnchoredPosition(), Vector2(0, -700));
    Input::TouchMove(0, {100, 1000});
    EXPECT_GT(content.AnchoredPosition().y, 0);
    Input::TouchMove(0, {100, -120});
    // The finger is now 200 below the start of the drag, which would put the content at -1000.
    // Beyond its end the content follows only part of the way.
    EXPECT_LT(content.AnchoredPosition().y, -800);
    EXPECT_GT(content.AnchoredPosition().y, -1000);
    Input::TouchUp(0);
    for (int i = 0; i < 120; ++i) application.Frame(1.0 / 60);
    EXPECT_NEAR(content.AnchoredPosition().y, -800, 0.5);
    EXPECT_NEAR(scroll.NormalizedPosition(Axis::Vertical), 1, 0.001);

    content.SetSizeDelta({200, 100});  // all of the content is visible, and stays at the top
    for (int i = 0; i < 120; ++i) application.Frame(1.0 / 60);
    EXPECT_NEAR(content.AnchoredPosition().y, 100, 0.5);
}

TEST_F(Fields, ScrollRectShowsNoGapAfterItsSizeHasChanged) {
    RectTransform& view = Add(canvas, {200, 200});
    auto& scroll = view.GetObject().AddComponent<ScrollRect>();
    RectTransform& content = Add(view.GetObject(), {200, 100});
    scroll.SetContent(&content);
    auto place = [&] { return content.AnchoredPosition().y; };
    scroll.SetNormalizedPosition({0, 0});
    EXPECT_EQ(place(), 100) << "Short content is always at the top";
    struct Case {
        float contentSize, placeAtTop, placeInLargerView;
    };
    // At the top the place is the height of the view minus that of the content, as in 200 - 500 =
    // -300 and, in the larger view, 300 - 500 = -200. It must be right as soon as the size
    // changes, and the next frame must not move it again.
    for (auto [contentSize, placeAtTop, placeInLargerView] : {Case{100, 100, 200}, Case{200, 0, 100}, Case{500, -300, -200}}) {
        view.SetSizeDelta({200, 200});
        content.SetSizeDelta({200, contentSize});
        scroll.SetNormalizedPosition({0, 1});
        EXPECT_EQ(place(), placeAtTop);
        view.SetSizeDelta({200, 300});
        EXPECT_EQ(place(), placeInLargerView);
        application.Frame(1.0 / 60);
        EXPECT_EQ(place(), placeInLargerView);
    }

    Input::TouchDown(0, {100, 50});
    Input::TouchMove(0, {100, 150});
    float held = place();
    // The finger is still down. Without it, the larger view would move the content to keep its end
    // in place.
    view.SetSizeDelta({200, 450});
    EXPECT_EQ(place(), held) << "The content stays under the finger";
}

TEST_F(Fields, ScrollRectKeepsMovingAfterRelease) {
    RectTransform& view = Add(canvas, {200, 200});
    auto& scroll = view.GetObject().AddComponent<ScrollRect>();
    RectTransform& content = Add(view.GetObject(), {200, 5000});
    scroll.SetContent(&content);
    scroll.SetNormalizedPosition({0, 1});
    Input::TouchDown(0, {100, 20});
    // One frame for each movement gives the scroll view a speed to measure: 20 units in 1/60 of a
    // second.
    for (int y = 40; y <= 180; y += 20) {
        Input::TouchMove(0, {100, y});
        application.Frame(1.0 / 60);
    }
    Input::TouchUp(0);
    float place = content.AnchoredPosition().y;
    application.Frame(1.0 / 60);
    EXPECT_GT(content.AnchoredPosition().y, place + 5);
    for (int i = 0; i < 600; ++i) application.Frame(1.0 / 60);
    // Ten seconds are enough for the glide to end at exactly zero, so the swipe below starts from
    // rest.
    EXPECT_EQ(scroll.Velocity(), Vector2(0));

    place = content.AnchoredPosition().y;
    Input::Swipe({100, 20}, {100, 80});  // within one frame
    application.Frame(0.3);
    // The finger covers only 60 units, so anything beyond that comes from gliding on after the
    // release, even though no frame passed during the swipe.
    EXPECT_GT(content.AnchoredPosition().y, place + 100);
}

TEST_F(Fields, InputFieldAcceptsTextOnlyWhileSelected) {
    std::vector<std::string> received;
    RectTransform& box = Add(canvas, {200, 50});
    auto& field = box.GetObject().AddComponent<InputField>();
    auto& label = StageObject::Create("label", &box.GetObject()).AddComponent<Text>();
    field.SetLabel(&label);
    field.SetCharacterLimit(4);
    field.Submitted.AddListener([&](const std::string& text) { received.push_back("submitted " + text); });
    field.TextChanged.AddListener([&](const std::string& text) { received.push_back(text); });
    Input::Type("lost");
    Input::Tap({20, 20});
    Input::Type("aé");
    Input::KeyDown(Key::Left);
    Input::Type("x\n");
    // The line break adds nothing to the text and submits nothing. The label shows the caret as a
    // bar, here between x and é.
    EXPECT_EQ(label.GetText(), "ax|é");
    Input::KeyDown(Key::Delete);
    Input::Type("more");
    Input::KeyDown(Key::Enter);
    // Typing several letters at once reports one change. Of "more" only "mo" fits, since "ax"
    // already takes two of the four characters.
    EXPECT_EQ(received, (std::vector<std::string>{"aé", "axé", "ax", "axmo", "submitted axmo"}));
    Input::Tap({500, 500});
    Input::Type("lost");
    EXPECT_EQ(label.GetText(), "axmo");
}

TEST_F(Fields, TabSelectsTheNextFieldThatCanBeEdited) {
    InputField* fields[3];
    // The fields cover each other, so the test selects the first by a call instead of a tap.
    for (InputField*& field : fields) field = &Add(canvas, {200, 50}).GetObject().AddComponent<InputField>();
    fields[1]->SetInteractable(false);
    fields[0]->Select();
    // Tab goes from the first field past the locked one to the third, and from there round to the
    // first, where "2" is added behind "name".
    for (std::string text : {"name", "password", "2"}) {
        Input::Type(text);
        Input::KeyDown(Key::Tab);
    }
    EXPECT_EQ(fields[0]->GetText(), "name2");
    EXPECT_EQ(fields[2]->GetText(), "password");
}

TEST_F(Fields, CaretFollowsTheTextDirection) {
    auto& field = Add(canvas, {200, 50}).GetObject().AddComponent<InputField>();
    auto& label = StageObject::Create("label", &field.GetObject()).AddComponent<Text>();
    field.SetLabel(&label);
    Input::Tap({20, 20});
    auto isLeftmost = [&](int caret) {  // caret is the number of letters before it in the label
        TextLayout layout(label.GetText(), {.size = 10});
        // Glyphs without an advance take up no room, so they are placed far to the right where
        // they can't be the leftmost.
        auto place = [&](const TextLayout::Glyph& glyph) { return glyph.advance > 0 ? glyph.place.x : 1000; };
        return std::ranges::min_element(layout.Glyphs(), {}, place)->character == caret;
    };
    Input::Type("אבג");
    EXPECT_TRUE(isLeftmost(3)) << "The caret is where the next letter is inserted";
    Input::Type("12");
    // Digits run left to right even within Hebrew, yet the caret behind them belongs at the left
    // end of the whole line.
    EXPECT_TRUE(isLeftmost(5));
    Input::KeyDown(Key::Home);
    EXPECT_FALSE(isLeftmost(1)) << "The caret is at the right end";
    field.SetText("abc");
    Input::KeyDown(Key::Home);
    EXPECT_TRUE(isLeftmost(0));
    Input::KeyDown(Key::End);
    EXPECT_FALSE(isLeftmost(3));
}

}  // namespace
}  // namespace Engine
