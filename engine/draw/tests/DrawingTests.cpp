/*
 * Tests drawing from end to end: most cases build a small scene, play a frame and compare single
 * pixels of a screenshot with expected colours. The Drawing fixture supplies a screen of 100 x 100
 * pixels with one canvas, so that canvas units can be read as pixels. StillScreen adds a display
 * of its own and checks which frames are left out. The remaining tests need no scene and check
 * text layout, markup and PNG files directly.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/content/Assets.h"
#include "engine/content/DataReader.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Font.h"
#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/Markup.h"
#include "engine/draw/Material.h"
#include "engine/draw/Png.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Shape.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/TextLayout.h"
#include "engine/draw/gpu/ReadBack.h"
#include "engine/draw/world/WorldText.h"
#include "engine/input/EventSystem.h"
#include "engine/tests/ContentFolder.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Mask.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/ScreenDrawing.h"
#include "engine/ui/Text.h"

namespace Engine {
namespace {

class Drawing : public testing::Test {
protected:
    Drawing() {
        Screen::SetSize(100, 100);
        canvas.AddComponent<Canvas>();
    }
    // The screen size outlives the fixture, so it is set again for the tests that follow.
    ~Drawing() override { Screen::SetSize(1080, 1920); }

    // Adds an image whose lower left corner lies at area.min, measured from the lower left corner
    // of the parent. The second part of the area is its size and not its other corner: {{10, 10},
    // {50, 50}} covers 10 to 60 on both axes.
    Image& Add(StageObject& parent, const Rect& area, const Color& color) {
        auto& image = StageObject::Create("image", &parent).AddComponent<Image>();
        image.SetColor(color);
        RectTransform& rect = image.GetRectTransform();
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0, 0});
        rect.SetAnchoredPosition(area.min);
        rect.SetSizeDelta(area.size);
        return image;
    }
    // Returns the colours of points of the screen. The y axis points up.
    std::vector<std::string> Colors(const std::vector<Vector2>& points) {
        // Changes of the scene are played for one frame first, so that the screenshot shows them.
        application.Frame(0.02);
        Surface surface = TakeScreenshot();
        std::vector<std::string> colors;
        for (const Vector2& point : points) {
            // Row 0 of a surface is the highest one, so a point with y = 5 is found in row 99 - 5
            // = 94. Points must lie between 0 and 99.
            colors.push_back(ToColor(surface.Row(99 - static_cast<int>(point.y))[static_cast<int>(point.x)]).ToHex());
        }
        return colors;
    }
    using Expected = std::vector<std::string>;

    // Members are created in this order, so the application exists before the canvas object is
    // created in it.
    Application application;
    StageObject& canvas = StageObject::Create("canvas");
};

TEST_F(Drawing, DrawsElementsInSiblingOrder) {
    Image& red = Add(canvas, {{10, 10}, {50, 50}}, {1, 0, 0, 1});
    Image& green = Add(canvas, {{40, 40}, {50, 50}}, {0, 1, 0, 1});
    // Red covers 10 to 60 and green 40 to 90, so (50, 50) lies in both and shows which of them is
    // drawn last.
    EXPECT_EQ(Colors({{5, 5}, {20, 20}, {50, 50}, {80, 80}}), (Expected{"#000000", "#ff0000", "#00ff00", "#00ff00"}));
    red.GetObject().SetAsLastSibling();
    EXPECT_EQ(Colors({{50, 50}}), Expected{"#ff0000"});
    red.GetObject().AddComponent<CanvasGroup>().SetAlpha(0);
    green.SetSprite(&Shape::Create(25));  // a circle
    // The circle has its centre at (65, 65) and a radius of 25. (42, 42) is about 32.5 away and
    // stays black, (50, 50) is about 21.2 away and is green. Red is hidden by its group's opacity
    // of 0.
    EXPECT_EQ(Colors({{20, 20}, {42, 42}, {50, 50}}), (Expected{"#000000", "#000000", "#00ff00"}));
}

TEST_F(Drawing, MasksClipTheirChildren) {
    Image& box = Add(canvas, {{20, 20}, {40, 40}}, {0, 0, 1, 1});
    Add(box.GetObject(), {{-20, -20}, {200, 200}}, {1, 0, 0, 1});
    auto& rectMask = box.GetObject().AddComponent<RectMask>();
    rectMask.SetPadding({10, 0, 0, 0});
    // The box covers 20 to 60. The padding moves the left edge of the mask to 30, so at x = 25 the
    // red child is cut off and the blue box itself, which its own mask doesn't clip, is seen. At
    // 35 the child covers it.
    EXPECT_EQ(Colors({{10, 40}, {25, 40}, {35, 40}, {70, 40}}), (Expected{"#000000", "#0000ff", "#ff0000", "#000000"}));
    rectMask.SetEnabled(false);
    box.SetSprite(&Shape::Create(20));
    auto& mask = box.GetObject().AddComponent<Mask>();
    // The mask is now a circle around (40, 40) with a radius of 20. The corner point (22, 22) is
    // about 25.5 away from the centre and is cut off, although it lies inside the box.
    EXPECT_EQ(Colors({{40, 40}, {22, 22}}), (Expected{"#ff0000", "#000000"}));
    box.GetObject().Children().front()->SetActive(false);
    EXPECT_EQ(Colors({{40, 40}, {22, 22}}), (Expected{"#0000ff", "#000000"}));
    mask.SetShowGraphic(false);
    // Without its graphic, the mask leaves nothing to see here, because its child is still
    // inactive.
    EXPECT_EQ(Colors({{40, 40}, {22, 22}}), (Expected{"#000000", "#000000"}));
    box.GetObject().Children().front()->SetActive(true);

    // Tests a mask whose shape consists of several parts, and then a second mask around it.
    box.SetSprite(&Shape::Create(20).SetEdge(4, Color::White));
    EXPECT_EQ(Colors({{40, 40}, {22, 22}, {40, 24}}), (Expected{"#ff0000", "#000000", "#ff0000"}));
    // The fourth padding value belongs to the top: of 100 units, 60 are cut off there, so the
    // content ends at y = 40, between the points at 37 and 43.
    canvas.AddComponent<RectMask>().SetPadding({0, 0, 0, 60});
    EXPECT_EQ(Colors({{40, 37}, {40, 43}, {22, 22}}), (Expected{"#ff0000", "#000000", "#000000"}));
    // A quarter turn about the centre moves (x, y) to (100 - y, x). The points (40, 37) and (40,
    // 43) from above are therefore found at (63, 40) and (57, 40), which shows that the masks turn
    // with the canvas.
    canvas.GetTransform().SetLocalRotation(glm::angleAxis(glm::half_pi<float>(), Vector3(0, 0, 1)));
    EXPECT_EQ(Colors({{63, 40}, {57, 40}}), (Expected{"#ff0000", "#000000"}));
}

// The second mask only fades out at its top.
TEST_F(Drawing, MasksCanFadeOutAtTheirEdges) {
    // The box is transparent and covers y = 30 to 70. Its white child reaches from -10 to 190, so
    // any dark pixel in this column of the screen is the work of the mask.
    Image& box = Add(canvas, {{20, 30}, {40, 40}}, Color::Clear);
    Add(box.GetObject(), {{0, -40}, {40, 200}}, Color::White);
    auto& mask = box.GetObject().AddComponent<RectMask>();
    for (bool fadesBelow : {true, false}) {
        DataReader("mask").Read({{"fade", 20}, {"fadesBelow", fadesBelow}}, mask);
        mask.SetPadding({0, 0, 0, fadesBelow ? 0.f : 1.f});  // shows the change
        // The fade of 20 lies outside the box and ends at 90 above and at 10 below. So 95 and 5
        // are black, 50 is white, and 80 is in between. The point at 20 is in between as well if
        // the mask fades below, and plain white if not.
        auto colors = Colors({{40, 95}, {40, 80}, {40, 50}, {40, 20}, {40, 5}});
        EXPECT_NE(colors[1], "#ffffff");
        EXPECT_NE(colors[1], "#000000");
        EXPECT_EQ(colors[3] == "#ffffff", !fadesBelow);
        EXPECT_EQ((Expected{colors[0], colors[2], colors[4]}), (Expected{"#000000", "#ffffff", "#000000"}));
    }
}

TEST_F(Drawing, RepaintsOnlyChangedElements) {
    // Counts the calls of Paint, which is const and therefore needs a mutable counter.
    struct Counter : Graphic {
        void Paint(Painter& painter) const override {
            ++paintings;
            painter.Fill(GetRectTransform().GetRect(), GetColor());
        }
        mutable int paintings = 0;
    };
    auto add = [&](StageObject& parent) -> Counter& { return StageObject::Create("counter", &parent).AddComponent<Counter>(); };
    Counter &first = add(canvas), &second = add(canvas), &child = add(first.GetObject());
    // Draws twice and returns the counts since the last call, which it sets back to 0. An element
    // that is needlessly painted again in the second frame would count 2.
    auto paintings = [&] {
        Colors({});
        Colors({});
        return std::tuple(std::exchange(first.paintings, 0), std::exchange(second.paintings, 0), std::exchange(child.paintings, 0));
    };
    EXPECT_EQ(paintings(), std::tuple(1, 1, 1));
    EXPECT_EQ(paintings(), std::tuple(0, 0, 0));
    second.SetColor({1, 0, 0, 1});
    EXPECT_EQ(paintings(), std::tuple(0, 1, 0));
    first.GetRectTransform().SetAnchoredPosition({5, 0});
    // The child is painted again together with its parent, because it moves with it.
    EXPECT_EQ(paintings(), std::tuple(1, 0, 1));
    // The new element changes the order of its siblings, but none of them has to be painted again.
    // Its own paintings aren't counted.
    add(canvas).GetObject().SetAsFirstSibling();
    EXPECT_EQ(paintings(), std::tuple(0, 0, 0));
    first.GetObject().AddComponent<CanvasGroup>().SetAlpha(0.5f);
    // The opacity of a group also applies to the child, so both are painted.
    EXPECT_EQ(paintings(), std::tuple(1, 0, 1));
    child.GetObject().SetActive(false);
    Screen::SetSize(90, 100);
    EXPECT_EQ(paintings(), std::tuple(0, 0, 0)) << "The elements are anchored to the centre of the canvas";
    // Once it is stretched, the element depends on the size of the canvas, so the next change of
    // the screen size must repaint it.
    second.GetRectTransform().Stretch();
    EXPECT_EQ(paintings(), std::tuple(0, 1, 0));
    Screen::SetSize(100, 100);
    EXPECT_EQ(paintings(), std::tuple(0, 1, 0));
}

TEST_F(Drawing, InactiveImageShowsItsNewTextureWhenActivated) {
    // Creates a texture of one pixel, so that the whole image has this colour.
    auto grey = [](Pixel pixel) -> Texture& {
        Surface surface(1, 1);
        surface.Row(0)[0] = pixel;
        return Texture::Create(std::move(surface));
    };
    auto& sprite = DataSheet::Create<Sprite>();
    sprite.SetTexture(&grey(0xff404040));
    Image& image = Add(canvas, {{0, 0}, {100, 100}}, Color::White);
    image.SetSprite(&sprite);
    EXPECT_EQ(Colors({{50, 50}}), Expected{"#404040"});
    image.GetObject().SetActive(false);
    // The texture is replaced while the image is inactive, so the image must pick up the change
    // when it is activated again.
    sprite.SetTexture(&grey(0xff808080));
    EXPECT_EQ(Colors({{50, 50}}), Expected{"#000000"});
    image.GetObject().SetActive(true);
    EXPECT_EQ(Colors({{50, 50}}), Expected{"#808080"});
}

TEST_F(Drawing, TextStaysCorrectAfterTheGlyphAtlasOverflows) {
    auto& text = StageObject::Create("text", &canvas).AddComponent<Text>();
    text.SetText("Hexwatch");
    text.SetFontSize(20);
    text.GetRectTransform().Stretch();
    Surface before = TakeScreenshot();
    const FontFace& face = *Font::Default().FaceFor(U'x', false);
    int generation = GlyphAtlas::Generation();
    // Each size needs a new picture of the same glyph. They fill the atlas until its generation
    // number changes, which means that the places of the letters painted before are no longer
    // valid.
    for (float size = 50; GlyphAtlas::Generation() == generation; size += 0.125f) GlyphAtlas::Find(face, 40, {{size, 0}, {0, -size}});
    EXPECT_EQ(TakeScreenshot().Pixels(), before.Pixels());
}

TEST_F(Drawing, AutoSizeFindsTheLargestFontSizeThatFits) {
    auto& text = StageObject::Create("text", &canvas).AddComponent<Text>();
    text.SetText("Hexwatch");
    text.SetFontSize(10.6f);
    // The area is exactly large enough for size 10.6. Auto size nevertheless ends at 10, the same
    // picture as with a fixed size of 10, because it doesn't choose sizes between whole steps.
    text.GetRectTransform().SetSizeDelta(text.PreferredSize());
    text.SetAutoSize(true);
    text.SetFontSizeRange(10, 11.5f);
    Surface shrunk = TakeScreenshot();
    text.SetAutoSize(false);
    text.SetFontSize(10);
    EXPECT_EQ(TakeScreenshot().Pixels(), shrunk.Pixels());
    text.SetFontSize(11);
    // Makes sure that one step of the size can be seen at all. Otherwise the comparison above
    // would prove nothing.
    EXPECT_NE(TakeScreenshot().Pixels(), shrunk.Pixels());
}

// Damage numbers in a battle can fill the glyph texture after the UI was painted. The letters of the UI must stay visible.
TEST_F(Drawing, TextStaysCorrectIfWorldTextOverflowsTheGlyphAtlas) {
    auto& text = StageObject::Create("text", &canvas).AddComponent<Text>();
    text.SetText("Hexwatch");
    text.SetFontSize(20);
    text.GetRectTransform().Stretch();
    auto& camera = StageObject::Create("eye").AddComponent<Camera>();
    camera.SetOrthographic(true);
    camera.SetBackground(Color::Black);
    Surface before = TakeScreenshot();

    auto& numbers = StageObject::Create("numbers").AddComponent<WorldText>();
    numbers.GetTransform().SetLocalPosition({0, 0, 5});
    // The numbers must be drawn to use the atlas, but must not change the picture. An opacity of
    // 0.001 is less than half of one of the 255 steps of a colour.
    numbers.Fill = numbers.Outline = {1, 1, 1, 0.001f};
    for (char32_t letter = 0x100; letter < 0x600; ++letter) {
        // Writes the letter as UTF-8 with two bytes, which suffice below 0x800. For 0x100 they are
        // 0xc0 | 4 = 0xc4 and 0x80.
        numbers.Text += {static_cast<char>(0xc0 | letter >> 6), static_cast<char>(0x80 | (letter & 63))};
    }
    application.Frame(0.02);
    // Adds glyphs until the texture has its maximum size and is nearly full.
    const FontFace& face = *Font::Default().FaceFor(U'x', false);
    // Requests up to the given number of different glyphs and stops early when the atlas
    // overflows. Returns the number of requests.
    auto fill = [&](int most) {
        int generation = GlyphAtlas::Generation(), count = 0;
        for (; count < most && GlyphAtlas::Generation() == generation; ++count) {
            // Runs through 400 glyphs and then starts again one size larger: request 401 is glyph
            // 41 with size 61. No request is repeated within one call.
            GlyphAtlas::Find(face, 40 + count % 400, {{60 + count / 400, 0}, {0, -60 - count / 400}});
        }
        return count;
    };
    constexpr int Any = 100000;
    for (int i = 0; i < 3; ++i) fill(Any);
    // The inner call counts the requests until an overflow. The outer one repeats them in the new
    // atlas but stops 400 earlier, so that it is nearly full without overflowing.
    fill(fill(Any) - 400);
    int generation = GlyphAtlas::Generation();
    EXPECT_EQ(TakeScreenshot().Pixels(), before.Pixels());
    // Makes sure that the overflow took place while the screenshot was drawn and not before, since
    // this is the case to be tested.
    EXPECT_NE(GlyphAtlas::Generation(), generation) << "The world text must overflow the glyph atlas";
}

// A display that leaves out frames which look like the last one. The world is covered by an opaque element.
class StillScreen : public Drawing {
protected:
    StillScreen() {
        Add(canvas, {{0, 0}, {100, 100}}, Color::Black);
        display.SetSize(100, 100);
        // The first frames are drawn because everything is new. The tests start when a frame is
        // left out for the first time.
        while (DrawsNext()) {
        }
    }
    // Plays one frame. Returns true if it was drawn. In any case, the display must show the current screen.
    bool DrawsNext(double seconds = 0.001) {
        application.Frame(seconds);
        bool isDrawn = DrawScreen(display, ~0u, PictureUse::Video, &shown);
        // Compares the display with a complete drawing of the same moment. A frame that was left
        // out although something had changed is found here, even if a test ignores the returned
        // value.
        EXPECT_EQ(display.Read().Pixels(), TakeScreenshot().Pixels());
        return isDrawn;
    }

    Gpu::Target display;
    ScreenState shown;
};

TEST_F(StillScreen, DrawsEachChangeInItsOwnFrame) {
    Image& box = Add(canvas, {{20, 20}, {40, 40}}, {0, 0, 1, 1});
    auto& mask = box.GetObject().AddComponent<RectMask>();
    Image& content = Add(box.GetObject(), {{-20, -20}, {200, 200}}, {1, 0, 0, 1});
    Texture& picture = Texture::Create(1, 1);
    Image& film = Add(canvas, {{70, 70}, {20, 20}}, Color::White);
    film.SetSprite(&picture);
    StageObject& window = StageObject::Create("window");
    window.AddComponent<Canvas>();
    Add(window, {{0, 0}, {10, 10}}, {0, 1, 0, 1});
    auto& drawing = RenderTexture::Create(10, 10);
    drawing.OnGpu();
    Add(window, {{0, 80}, {20, 20}}, Color::White).SetSprite(&drawing);

    // The changes are made one after the other in the same scene, so their order matters: the
    // picture is edited before it is destroyed, and the render texture is drawn before its window
    // is hidden.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"a new colour", [&] { content.SetColor({1, 1, 0, 1}); }},
        {"a new colour before a screenshot",
         [&] {
             content.SetColor({0, 1, 1, 1});
             // The screenshot draws the new colour first. The display must still notice the change
             // afterwards, because it hasn't shown it yet.
             TakeScreenshot();
         }},
        {"a smaller mask", [&] { mask.SetPadding({10, 0, 0, 0}); }},
        {"a moved mask with still content",
         [&] {
             // The box moves by 10 to the right and its content by 10 to the left within it. The
             // content stays at 20 - 20 = 30 - 30 = 0 on the screen, and only the edges of the
             // mask move.
             box.GetRectTransform().SetAnchoredPosition({30, 20});
             content.GetRectTransform().SetAnchoredPosition({-30, -20});
         }},
        {"an edited image", [&] { picture.EditSurface().Pixels() = {0xff00ff00}; }},
        {"a texture that code has drawn",
         [&] {
             // Draws to the texture directly, so no element or property of the scene changes.
             drawing.Target().Begin();
             drawing.Target().Clear({0, 0, 1, 1});
         }},
        {"a destroyed image", [&] { DestroyNow(&picture); }},
        {"a moved canvas", [&] { canvas.GetTransform().SetLocalRotation(glm::angleAxis(glm::pi<float>(), Vector3(0, 0, 1))); }},
        {"a hidden canvas", [&] { window.SetActive(false); }},
        {"a lost picture", [&] { shown.clear(); }},
        {"a lost graphics context", [&] { Gpu::Device::Close(); }},
    };
    while (DrawsNext()) {
    }
    for (const auto& [name, change] : changes) {
        SCOPED_TRACE(name);
        change();
        // The change must appear in the very next frame. The second frame may be drawn or not, but
        // the third must be left out, or the next change could not be told from a late effect of
        // this one.
        EXPECT_TRUE(DrawsNext());
        DrawsNext();  // may be drawn, for example because a texture was created by the last frame
        EXPECT_FALSE(DrawsNext());
    }
    // The other frames last a thousandth of a second, so that this rule doesn't disturb their
    // results.
    EXPECT_TRUE(DrawsNext(0.5)) << "Two frames per second are always drawn";
}

TEST_F(StillScreen, IgnoresWhatIsInvisible) {
    Image& invisible = Add(canvas, {{20, 20}, {40, 40}}, Color::Clear);
    DrawsNext();
    // Asks for a repaint of an image with an opacity of 0, which can't change a pixel.
    invisible.Repaint();
    EXPECT_FALSE(DrawsNext());

    Image& hidden = Add(canvas, {{20, 20}, {40, 40}}, Color::White);
    // Is added last and covers the whole screen with an opaque colour, so the white image below it
    // can change unseen.
    Image& cover = Add(canvas, {{0, 0}, {100, 100}}, Color::Black);
    DrawsNext();
    hidden.SetColor({1, 0, 0, 1});
    EXPECT_FALSE(DrawsNext());
    // The same image is visible from now on, so its next change of colour must be drawn.
    cover.SetColor(Color::Clear);
    EXPECT_TRUE(DrawsNext());
    hidden.SetColor({0, 1, 0, 1});
    EXPECT_TRUE(DrawsNext());
    DestroyNow(&hidden.GetObject());
    DestroyNow(&cover.GetObject());
    DrawsNext();

    auto& camera = StageObject::Create("eye").AddComponent<Camera>();
    camera.SetBackground({0, 0, 1, 1});
    auto& picture = RenderTexture::Create(20, 20);
    camera.SetTarget(&picture);
    EXPECT_FALSE(DrawsNext()) << "The camera's texture isn't visible";
    // Shows the camera's texture in an element of the canvas. Nothing about the camera itself
    // changes, but its picture now counts.
    invisible.SetSprite(&picture);
    invisible.SetColor(Color::White);
    EXPECT_TRUE(DrawsNext());
    EXPECT_EQ(Colors({{40, 40}}), Expected{"#0000ff"});
    EXPECT_TRUE(DrawsNext()) << "The camera draws in every frame";

    // The first image of the canvas is the black background of the fixture. With an opacity of 0.9
    // it no longer hides the world behind the canvas.
    canvas.GetComponentInChildren<Image>()->SetColor({0, 0, 0, 0.9f});
    DrawsNext();
    // Without a target, the camera draws to the screen again.
    camera.SetTarget(nullptr);
    DrawsNext();
    EXPECT_TRUE(DrawsNext()) << "The world is visible";
}

TEST_F(StillScreen, ShowsAnImageWhenItIsDecoded) {
    ContentFolder content;
    Surface surface(500, 500);
    std::ranges::fill(surface.Pixels(), 0xffff0000);
    content.Write("red.png", WritePng(surface));
    Texture* red = Assets::Load<Texture>("red");
    Add(canvas, {{0, 0}, {100, 100}}, Color::White).SetSprite(red);
    bool isDrawn = true;
    // Plays a frame without the comparison of DrawsNext, because the picture may change at any
    // time while the image is being decoded. The frames are very short, so that many of them fit
    // into half a second.
    auto draw = [&] {
        application.Frame(0.0001);
        isDrawn = DrawScreen(display, ~0u, PictureUse::Video, &shown);
    };
    draw();
    while (!red->Prepare()) draw();
    // The image became ready after the last frame was drawn, so one more frame is needed to show
    // it.
    draw();
    EXPECT_EQ(ToColor(display.Read().Row(50)[50]).ToHex(), "#ff0000");
    draw();
    draw();
    // Once the decoded image has been shown, the display comes to rest again. The frame before may
    // still be drawn.
    EXPECT_FALSE(isDrawn);
}

TEST_F(Drawing, DrawsWorldSpritesByDistance) {
    StageObject& eye = StageObject::Create("eye");
    auto& camera = eye.AddComponent<Camera>();
    camera.SetOrthographic(true);
    camera.SetBackground({0, 0, 1, 1});
    auto add = [](float x, float z, const Color& color) -> SpriteRenderer& {
        StageObject& object = StageObject::Create("sprite");
        object.GetTransform().SetLocalPosition({x, 0, z});
        auto& renderer = object.AddComponent<SpriteRenderer>();
        renderer.SetSprite(&Shape::Create(0));
        renderer.SetColor(color);
        renderer.SetSize({4, 4});
        return renderer;
    };
    SpriteRenderer& red = add(0, 5, {1, 0, 0, 1});
    add(2, 8, {0, 1, 0, 1});
    std::vector<Vector2> points{{20, 50}, {35, 50}, {65, 50}, {85, 50}, {95, 50}};
    // The colours fit ten pixels per unit: red covers -2 to 2, which is 30 to 70 on the screen,
    // and green 0 to 4, which is 50 to 90. At 65 both overlap, and red wins because it is nearer,
    // although green was added later.
    EXPECT_EQ(Colors(points), (Expected{"#0000ff", "#ff0000", "#ff0000", "#00ff00", "#0000ff"}));
    red.OwnValues.SetFloat("_StartX", 0.5f);
    // The left half of the red sprite is gone, so the background is seen at 35. Its right half at
    // 65 is unchanged.
    EXPECT_EQ(Colors(points), (Expected{"#0000ff", "#0000ff", "#ff0000", "#00ff00", "#0000ff"}));
    red.OwnValues.SetFloat("_StartX", 0);
    red.OwnValues.SetFloat("_Arc1", 180);  // cuts off half of the sprite, clockwise from the top
    // Now the right half is missing, and the green sprite behind it appears at 65.
    EXPECT_EQ(Colors(points), (Expected{"#0000ff", "#ff0000", "#00ff00", "#00ff00", "#0000ff"}));
    red.GetObject().SetLayer(3);
    // Clears bit 3 of the mask, so the camera leaves out the layer that the red sprite was just
    // moved to.
    camera.SetCullingMask(~(1u << 3));
    EXPECT_EQ(Colors({{35, 50}}), Expected{"#0000ff"});
}

TEST_F(Drawing, SpriteMasksShowOrHideWorldSprites) {
    auto& camera = StageObject::Create("eye").AddComponent<Camera>();
    camera.SetOrthographic(true);
    camera.SetBackground({0, 0, 1, 1});
    auto& renderer = StageObject::Create("sprite").AddComponent<SpriteRenderer>();
    renderer.GetTransform().SetLocalPosition({0, 0, 5});
    renderer.SetSprite(&Shape::Create(0));
    renderer.SetSize({6, 6});
    // Returns an x for each of three points, from left to right, where the white sprite is seen,
    // and a dot where it isn't.
    auto seen = [&](SpriteMaskInteraction interaction) {
        renderer.SetMaskInteraction(interaction);
        std::string text;
        for (const std::string& color : Colors({{30, 50}, {50, 50}, {70, 50}})) text += color == "#ffffff" ? 'x' : '.';
        return text;
    };
    // Without any mask in the scene, everything counts as outside.
    EXPECT_EQ(seen(SpriteMaskInteraction::VisibleInsideMask), "...");
    EXPECT_EQ(seen(SpriteMaskInteraction::VisibleOutsideMask), "xxx");
    auto& mask = StageObject::Create("mask").AddComponent<SpriteMask>();
    mask.SetSprite(&Shape::Create(0));
    // The mask lies behind the sprite, at 9 instead of 5, and works all the same. It reaches the
    // right point but not the middle one.
    mask.GetTransform().SetLocalPosition({2, 0, 9});
    mask.GetTransform().SetLocalScale(Vector3(2));
    EXPECT_EQ(seen(SpriteMaskInteraction::None), "xxx");
    EXPECT_EQ(seen(SpriteMaskInteraction::VisibleInsideMask), "..x");
    EXPECT_EQ(seen(SpriteMaskInteraction::VisibleOutsideMask), "xx.");
}

TEST_F(Drawing, SpritesPulseOnlyWhereTheyAreOpaque) {
    auto& camera = StageObject::Create("eye").AddComponent<Camera>();
    camera.SetOrthographic(true);
    camera.SetBackground({0, 0, 1, 1});
    Surface halfEmpty(4, 1);
    // The left two of the four pixels are opaque and the right two stay empty, so the background
    // is seen through the right half.
    halfEmpty.Row(0)[0] = halfEmpty.Row(0)[1] = ToPixel({1, 0.5f, 0.5f, 1});
    auto& renderer = StageObject::Create("sprite").AddComponent<SpriteRenderer>();
    renderer.GetTransform().SetLocalPosition({0, 0, 5});
    renderer.SetSprite(&Sprite::Create(Texture::Create(std::move(halfEmpty))));
    renderer.SetSize({6, 6});
    EXPECT_EQ(Colors({{35, 50}, {65, 50}}), (Expected{"#ff8080", "#0000ff"}));
    renderer.OwnValues.SetFloat("_GlowAmount", 1);
    // With a speed of 0 the pulse stands still, so the expected colour doesn't depend on the time
    // of the frame. The phase makes the glow strong enough to turn the pixel white.
    renderer.OwnValues.SetFloat("_PulseSpeed", 0);
    renderer.OwnValues.SetFloat("_PulsePhase", glm::pi<float>() / 2);
    // The glow must not light up the empty half, where the background stays blue.
    EXPECT_EQ(Colors({{35, 50}, {65, 50}}), (Expected{"#ffffff", "#0000ff"}));
}

TEST_F(Drawing, PaintAndColorizeShadersChangeAnImage) {
    auto paint = [](std::initializer_list<Pixel> pixels) -> Texture& {
        Surface surface(static_cast<int>(pixels.size()), 1);
        std::ranges::copy(pixels, surface.Row(0));
        return Texture::Create(std::move(surface));
    };
    Image& image = Add(canvas, {{0, 0}, {100, 100}}, {1, 0, 0, 1});
    std::vector<Vector2> points{{10, 50}, {90, 50}};
    auto& material = DataSheet::Create<Material>();
    image.SetMaterial(&material);
    material.SetShader("Paint");
    // The map has a dark pixel on the left, 0x20 / 255 = 0.13, and a bright one on the right, 0xe0
    // / 255 = 0.88. A parameter of 0.5 lies between them, so it paints the left half only; 0
    // paints nothing and 1 both halves.
    material.Values.SetTexture("_BlendMap", &paint({0xff202020, 0xffe0e0e0}));
    for (auto [part, expected] :
         {std::pair(0.f, Expected{"#000000", "#000000"}), {0.5f, Expected{"#ff0000", "#000000"}}, {1.f, Expected{"#ff0000", "#ff0000"}}}) {
        material.SetFloat("_BlendParam", part);
        image.SetMaterial(&material);
        EXPECT_EQ(Colors(points), expected) << part;
    }
    material.SetShader("Colorize");
    material.SetFloat("_Shininess", 1);
    material.SetFloat("_Glossiness", 1);
    image.SetSprite(&paint({0xff808080, 0xffffffff}));
    // The grey pixel is multiplied by the red of the image, 0x80 * 1 = 0x80. The white one would
    // become plain red without the shine.
    EXPECT_EQ(Colors(points), (Expected{"#800000", "#ffffff"})) << "Bright pixels shine";
}

TEST_F(Drawing, RawImageShowsTheRenderTextureOfACamera) {
    auto& camera = StageObject::Create("eye").AddComponent<Camera>();
    camera.SetBackground({0, 0, 1, 1});
    auto& picture = RenderTexture::Create(20, 20);
    camera.SetTarget(&picture);
    StageObject& sheet = StageObject::Create("sheet");
    auto& before = sheet.AddComponent<Canvas>();
    before.SetRenderMode(RenderMode::ScreenCamera);
    before.SetCamera(&camera);
    Add(sheet, {{0, 0}, {10, 10}}, {1, 0, 0, 1});
    auto& image = StageObject::Create("image", &canvas).AddComponent<RawImage>();
    image.SetTexture(&picture);
    image.GetRectTransform().Stretch();
    const std::vector<Vector2> points{{10, 10}, {10, 90}, {90, 10}};
    // The red element of the camera's own canvas is seen in the lower left corner, and the
    // camera's background in the two others. This also shows that the texture isn't upside down.
    const Expected expected{"#ff0000", "#0000ff", "#0000ff"};
    EXPECT_EQ(Colors(points), expected);
    // The content of the texture is lost with the context, so the camera must draw it again before
    // the image can show it.
    Gpu::Device::Close();
    EXPECT_EQ(Colors(points), expected) << "The context was lost";
    Destroy(&picture);
    EXPECT_EQ(Colors(points), (Expected{"#000000", "#000000", "#000000"}));
}

TEST_F(Drawing, ScreenCameraCanvasLooksLikeAnOverlay) {
    Image& red = Add(canvas, {{10, 10}, {50, 50}}, {1, 0, 0, 1});
    StageObject& eye = StageObject::Create("eye");
    // The camera stands at an arbitrary place and is turned. The canvas must follow it, so that
    // the picture is the same as without a camera.
    eye.GetTransform().SetWorldPose({3, 4, 5}, glm::angleAxis(1.f, glm::normalize(Vector3(1, 2, 3))), Vector3(1));
    auto& camera = eye.AddComponent<Camera>();
    camera.SetBackground({0, 0, 1, 1});
    auto* sheet = canvas.GetComponent<Canvas>();
    sheet->SetRenderMode(RenderMode::ScreenCamera);
    sheet->SetCamera(&camera);
    for (bool orthographic : {false, true}) {
        camera.SetOrthographic(orthographic);
        // The element covers 10 to 60. The points lie 2 pixels on either side of its edges, so
        // even a small error of the position or scale is noticed, with both kinds of projection.
        EXPECT_EQ(Colors({{8, 20}, {12, 20}, {58, 58}, {62, 58}}), (Expected{"#0000ff", "#ff0000", "#ff0000", "#0000ff"}));
        // Input must find the element at the same places where it is seen.
        EXPECT_EQ(EventSystem::RaycastAll({12, 20}), std::vector<StageObject*>{&red.GetObject()});
        EXPECT_TRUE(EventSystem::RaycastAll({62, 58}).empty());
    }
}

TEST_F(Drawing, FilledImageShowsItsFillAmount) {
    Image& image = Add(canvas, {{0, 0}, {100, 100}}, Color::White);
    image.SetType(ImageType::Filled);
    image.SetFillAmount(0.25f);
    struct Case {
        FillMethod method;
        int origin;
        bool clockwise;
        Expected colors;  // expected colours at the lower left, upper left, upper right and lower right
    };
    const std::string on = "#ffffff", off = "#000000";
    for (const Case& testCase : std::vector<Case>{
             {FillMethod::Horizontal, 0, true, {on, on, off, off}},
             {FillMethod::Horizontal, 1, true, {off, off, on, on}},
             {FillMethod::Vertical, 0, true, {on, off, off, on}},
             {FillMethod::Radial360, 0, true, {on, off, off, off}},
             {FillMethod::Radial360, 2, true, {off, off, on, off}},
             {FillMethod::Radial360, 2, false, {off, on, off, off}},
             {FillMethod::Radial90, 0, true, {off, on, off, off}},
         }) {
        image.SetFillMethod(testCase.method);
        image.SetFillOrigin(testCase.origin);
        image.SetFillClockwise(testCase.clockwise);
        // The points avoid the diagonals, which matters for Radial90. It turns around the lower
        // left corner, and a quarter of 90 degrees is 22.5, counted from the left edge. (10, 85)
        // is about 7 degrees away from that edge and filled, but (10, 15) is about 34 degrees away
        // and isn't.
        EXPECT_EQ(Colors({{10, 15}, {10, 85}, {90, 85}, {90, 15}}), testCase.colors) << static_cast<int>(testCase.method) << testCase.origin;
    }
}

// The sprite has a red frame of 2 pixels around a white middle of 4 x 4 pixels.
TEST_F(Drawing, FilledImageCanLeaveOutItsMiddleOrStretchItsBorders) {
    constexpr Pixel Red = 0xffff0000, White = 0xffffffff;
    Surface surface(8, 8);
    for (int y = 0; y < 8; ++y) {
        // Rows and columns 0, 1, 6 and 7 are red: (1, 4) has a minimum of 1 and (6, 4) a maximum
        // of 6, while (5, 3) is white.
        for (int x = 0; x < 8; ++x) surface.Row(y)[x] = std::min(x, y) < 2 || std::max(x, y) > 5 ? Red : White;
    }
    Image& image = Add(canvas, {{0, 0}, {80, 80}}, Color::White);
    image.SetSprite(&Sprite::Create(Texture::Create(std::move(surface)), {2, 2, 2, 2}));
    image.SetType(ImageType::Filled);
    image.SetFillMethod(FillMethod::Horizontal);
    image.SetFillAmount(0.75f);
    const std::string red = "#ff0000", white = "#ffffff", none = "#000000";
    for (const auto& [fillCenter, preserveBorder, colors] : {
             std::tuple{true, true, Expected{red, white, white, none}},
             {false, true, Expected{red, none, none, none}},
             {true, false, Expected{red, red, white, none}},
             {false, false, Expected{red, red, none, none}},
         }) {
        image.SetFillCenter(fillCenter);
        image.SetPreserveBorder(preserveBorder);
        // Three quarters of 80 units are filled, so 70 is empty in each case. Preserved borders
        // are narrow, and x = 12 already belongs to the middle. Otherwise the 8 pixels are
        // stretched to 80 units, the border becomes 20 wide, and x = 12 is red. Without the
        // middle, x = 40 is empty.
        EXPECT_EQ(Colors({{0, 40}, {12, 40}, {40, 40}, {70, 40}}), colors) << fillCenter << preserveBorder;
    }
}

TEST_F(Drawing, FindsTheLinkAtAPointOfAText) {
    auto& text = StageObject::Create("text", &canvas).AddComponent<Text>();
    text.SetText("a <link=shop>████</link>");
    text.SetFontSize(20);
    text.GetRectTransform().Stretch();
    // The link consists of solid blocks, so the point surely hits a letter and not a gap. This
    // proves that the text is where LinkAt is asked for it.
    EXPECT_EQ(Colors({{40, 90}}), Expected{"#ffffff"});
    EXPECT_EQ(text.LinkAt({40, 90}), "shop");
    // This point lies on the text before the link, and the next one far below the line.
    EXPECT_EQ(text.LinkAt({3, 90}), "");
    EXPECT_EQ(text.LinkAt({40, 10}), "");
}

TEST(TextLayouts, BreakLinesAndCutOverflow) {
    // Returns the number of characters in each line, including a space or hyphen at its end.
    auto lengths = [](std::string_view text, TextStyle style) {
        TextLayout layout(text, style);
        std::vector<std::size_t> found;
        for (const TextLayout::Line& line : layout.Lines()) found.push_back(line.last - line.first);
        return found;
    };
    using Lengths = std::vector<std::size_t>;
    // Widths are measured instead of written as numbers, so that the tests don't depend on the
    // letters of the font.
    float word = TextLayout("word", {.size = 10}).Size().x;
    // The space at the end of the first line counts as a character but needs no room, so the word
    // fits exactly.
    EXPECT_EQ(lengths("word word", {.size = 10, .area = {word, 100}}), (Lengths{5, 4}));
    // Without a place to break, a word is split where the area ends.
    EXPECT_EQ(lengths("wordword", {.size = 10, .area = {word, 100}}), (Lengths{4, 4}));
    EXPECT_EQ(lengths("word\n\nword", {.size = 10}), (Lengths{4, 0, 4}));
    // Three words would fit into the first line, 15 characters, and leave 4 for the second. The
    // lines are balanced instead.
    EXPECT_EQ(lengths("word word word word", {.size = 10, .area = {word * 4, 100}}), (Lengths{10, 9})) << "The last line isn't a single word";
    float hyphen = TextLayout("word-", {.size = 10}).Size().x;
    EXPECT_EQ(lengths("word-word", {.size = 10, .area = {hyphen, 100}}), (Lengths{5, 4}));
    // The area has room for the minus but not for the number, and yet the line isn't broken
    // between them.
    EXPECT_EQ(lengths("word -4", {.size = 10, .area = {hyphen + 3, 100}}), (Lengths{5, 2})) << "A minus stays with its number";
    std::string soft = "word\u00adword";
    // The soft hyphen is a character of its own, so the first line has 5, although the word has 4
    // letters.
    EXPECT_EQ(lengths(soft, {.size = 10, .area = {hyphen, 100}}), (Lengths{5, 4}));
    EXPECT_EQ(lengths("wordword\u00adword", {.size = 10, .area = {hyphen * 2, 100}}), (Lengths{9, 4})) << "The hyphen doesn't move";
    EXPECT_EQ(TextLayout(soft, {.size = 10, .area = {hyphen, 100}}).Lines().front().width, hyphen) << "A soft hyphen is seen at the end of a line";
    EXPECT_EQ(TextLayout(soft, {.size = 10}).Size().x, TextLayout("wordword", {.size = 10}).Size().x) << "and nowhere else";
    // The height of 16 leaves room for a single line, so the others are dropped.
    EXPECT_EQ(lengths("word word word", {.size = 10, .area = {word * 1.5f, 16}, .cuts = true, .ellipsis = true}), (Lengths{5}));
}

TEST(TextLayouts, OrderRightToLeftText) {
    auto asSeen = [](std::string_view text) {  // the indices of the letters, from left to right
        TextLayout layout(text, {.size = 10});
        std::vector<TextLayout::Glyph> glyphs = layout.Glyphs();
        std::ranges::sort(glyphs, {}, [](const TextLayout::Glyph& glyph) { return glyph.place.x; });
        std::string seen;
        // Indices are written as single digits, so the text may have at most ten characters.
        for (const TextLayout::Glyph& glyph : glyphs) seen += static_cast<char>('0' + glyph.character);
        return seen;
    };
    EXPECT_EQ(asSeen("abcd"), "0123");
    // The Hebrew letters have the indices 2, 3, 5 and 6. Together with the space between them they
    // appear as 65432, while the Latin letters keep their places at both sides.
    EXPECT_EQ(asSeen("a אב גד b"), "016543278") << "Words stand from right to left as well";
    // Tags aren't counted, so the letters are 0 and 1 and the digits 3 and 4. The number stands to
    // the left of the letters but is itself read from left to right.
    EXPECT_EQ(asSeen("<b>א</b>ב 12"), "34210") << "Numbers don't";
}

TEST(MarkupText, IsParsedIntoStyledRuns) {
    // Writes each run in brackets, with its text first and then those properties that differ from
    // plain text. Sizes are relative to a font size of 20.
    auto text = [](std::string_view marked) {
        std::string parts;
        for (const MarkupRun& run : ParseMarkup(marked, 20)) {
            const MarkupStyle& style = run.style;
            parts += fmt::format("[{}{}{}{}{}{}]", run.text, style.bold ? " bold" : "", style.color ? " " + style.color->ToHex() : "",
                                 style.marked ? " on " + style.marked->ToHex() : "", style.size != 1 ? fmt::format(" x{}", style.size) : "",
                                 style.link.empty() ? "" : " >" + style.link);
        }
        return parts;
    };
    // The tags needn't be closed in the reverse order: after the end of the bold part, d is still
    // red.
    EXPECT_EQ(text("a<b>b<color=red>c</b>d</color>e"), "[a][b bold][c bold #ff0000][d #ff0000][e]");
    // A percentage is used as it is, +5 gives (20 + 5) / 20 = 1.25, and 10 gives 10 / 20 = 0.5.
    EXPECT_EQ(text("<size=150%>a</size><size=+5>b</size><size=10>c"), "[a x1.5][b x1.25][c x0.5]");
    // A link or mark that closes at the end of the text leaves an empty run behind it.
    EXPECT_EQ(text("<link=\"a b\"><#00f>a</color></link>"), "[a #0000ff >a b][]");
    // A sprite takes the place of one character, U+FFFC, so that it can be laid out like a letter.
    EXPECT_EQ(text("a <sprite name=\"coin\" color=#f00> b"), "[a ][\uFFFC #ff0000][ b]");
    EXPECT_EQ(text("<mark>a</mark><mark=#f00>b</mark>"), "[a on #ffff0040][b on #ff0000][]");
    // Whatever isn't a known tag stays visible as text, and so does a closing tag without an
    // opening one.
    EXPECT_EQ(text("1 < 2 <3 <unknown> </b>"), "[1 < 2 <3 <unknown> </b>]");
}

TEST(Png, ReadsBackTheWrittenPixels) {
    Surface surface(3, 2);
    // Includes an empty and a half transparent pixel, so that the alpha channel is tested too.
    surface.Pixels() = {0xffff0000, 0xff00ff00, 0xff0000ff, 0, 0x80800000, 0xffffffff};
    std::string data = WritePng(surface);
    EXPECT_EQ(ReadPng(data).Pixels(), surface.Pixels());
    // Data that ends too early must be reported, and not give a partly filled picture.
    EXPECT_THROW(ReadPng(data.substr(0, data.size() / 2)), std::runtime_error);
    EXPECT_THROW(ReadPng("no picture"), std::runtime_error);
}

TEST(Png, TextureKnowsItsSizeBeforeDecoding) {
    ContentFolder content;
    std::string data = WritePng(Surface(3, 2));
    content.Write("whole.png", data);
    content.Write("cut.png", data.substr(0, data.size() / 2));
    auto &whole = *Assets::Load<Texture>("whole"), &cut = *Assets::Load<Texture>("cut");
    EXPECT_EQ(whole.Size(), Vector2(3, 2));
    EXPECT_EQ(whole.GetSurface().Width(), 3);
    // The size of a PNG file stands at its beginning, so the cut file still reports 3 x 2. Its
    // missing pixels are noticed when it is decoded.
    EXPECT_EQ(cut.Size(), Vector2(3, 2));
    EXPECT_EQ(cut.GetSurface().Width(), 1) << "An incomplete image has a single pixel";
}

TEST(Png, TextureIsUploadedAgainAfterContextLoss) {
    ContentFolder content;
    Surface surface(1, 1);
    surface.Pixels() = {0xffff0000};
    content.Write("dot.png", WritePng(surface));
    auto& dot = *Assets::Load<Texture>("dot");
    // The second round starts without a context, so OnGpu must create the texture anew and upload
    // the same pixels.
    for (int context = 0; context < 2; ++context) {
        EXPECT_EQ(Gpu::ReadBack(dot.OnGpu()).Pixels(), surface.Pixels()) << context;
        Gpu::Device::Close();
    }
    // The new colour isn't in the file. After the next loss of the context it must come from the
    // edited surface, and loading the file again would bring back red.
    dot.EditSurface().Pixels() = {0xff00ff00};
    EXPECT_EQ(Gpu::ReadBack(dot.OnGpu()).Pixels(), (std::vector<Pixel>{0xff00ff00}));
    Gpu::Device::Close();
    EXPECT_EQ(Gpu::ReadBack(dot.OnGpu()).Pixels(), (std::vector<Pixel>{0xff00ff00})) << "The edited pixels are kept";
}

TEST(Png, ReadsInterlacedImagesWith16BitChannels) {
    constexpr std::string_view Hex = "89504e470d0a1a0a0000000d4948445200000002000000021002000001da4376a60000001149444154789c63f8ff9f0102901810000077"
                                     "a30bf500d0fc8b0000000049454e44ae426082";
    std::string data;
    // Two digits make one byte, so the loop moves on by two.
    for (std::size_t i = 0; i < Hex.size(); i += 2) data += static_cast<char>(std::stoi(std::string(Hex.substr(i, 2)), nullptr, 16));
    EXPECT_EQ(ReadPng(data).Pixels(), (std::vector<Pixel>{0xffff0000, 0xff00ff00, 0xff0000ff, 0xffffffff}));
}

}  // namespace
}  // namespace Engine
