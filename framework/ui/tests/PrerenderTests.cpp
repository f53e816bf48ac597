/*
 * Checks how figures are rendered into textures for use in the user interface. Prerendered sprites
 * get their texture from the manager in the scene after they were first drawn or prepared, figure
 * pictures share such sprites, and live renderers draw their content only while their view is
 * shown. Rendering takes frames, so the tests alternate between running frames, taking a
 * screenshot, which draws the scene, and reading pixels. The cameras have a transparent
 * background, so a pixel's alpha tells whether the figure covers it.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Surface.h"
#include "engine/draw/Texture.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/tests/ContentFolder.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/ScreenDrawing.h"
#include "framework/ui/prerendering/FigurePicture.h"
#include "framework/ui/prerendering/LiveOffscreenRenderer.h"
#include "framework/ui/prerendering/PrerenderManager.h"
#include "framework/ui/prerendering/PrerenderParts.h"

namespace Orvo::Render {
namespace {

TEST(PrerenderedSprites, AreRenderedOnDemandAndFilledByTheirFigure) {
    Engine::ContentFolder content;
    // The inactive child is far larger than the body. If it counted towards the bounds, the body
    // would shrink to a small spot in the middle and the checks near the edges would fail.
    content.Write("templates/figure.json", R"({"name": "Figure", "position": [50, 0, 0], "children": [
        {"name": "Body", "scale": 3, "components": [{"$type": "MeshRenderer", "shape": [{"form": "Box", "size": [1, 4, 1], "color": "#ff0000"}]}]},
        {"name": "Hidden", "active": false, "components": [{"$type": "MeshRenderer", "shape": [{"form": "Box", "size": [90, 90, 90]}]}]}]})");
    content.Write("data/picture.json", R"({"$type": "PrerenderedSprite", "figure": "templates/figure"})");
    // The provider's box of 2 units stands in for the bounds of the body, which is 1 unit wide.
    // Shadow is switched off for the picture; with its 9 units it would cover the point that has
    // to stay empty below.
    content.Write("templates/wide.json", R"({"name": "Wide", "components": [{"$type": "BoundsProvider", "center": [0, 0.5, 0], "size": [2, 2, 2]}],
        "children": [{"name": "Body", "components": [{"$type": "ObjectPrerenderDisabler", "objectsToDisablePrerendering": ["#Wide/Shadow"]}, {"$type": "MeshRenderer", "shape": [{"form": "Box", "size": [1, 1, 1], "color": "#ff0000"}]}]},
            {"name": "Shadow", "components": [{"$type": "MeshRenderer", "shape": [{"form": "Box", "size": [9, 9, 9]}]}]}]})");
    content.Write("data/wide.json", R"({"$type": "PrerenderedSprite", "figure": "templates/wide"})");
    content.Write("scenes/Card.json", R"({"objects": [
        {"name": "Pictures", "components": [{"$type": "PrerenderManager", "renderingCamera": "#Pictures/Camera"}],
            "children": [{"name": "Camera", "components": [{"$type": "Camera", "$enabled": false, "background": "#00000000"}]}]},
        {"name": "Card", "components": ["Canvas", {"$type": "Image", "sprite": "data/picture"}],
            "children": [{"name": "Wide", "components": ["RectTransform", {"$type": "Image", "sprite": "data/wide"}]}]}]})");
    Engine::Application application;
    Engine::Scene::Load("Card", true);
    // Loading, rendering and destruction take effect during frames, so each step of the test is
    // followed by a few of them.
    auto play = [&] {
        for (int i = 0; i < 10; ++i) application.Frame(0.1);
    };
    play();
    auto* sprite = Engine::Assets::Load<PrerenderedSprite>("data/picture");
    EXPECT_EQ(sprite->GetTexture(), nullptr) << "The sprite is rendered when it is first drawn";
    // Drawing the scene is what requests the picture, and the frames after it do the rendering.
    Engine::TakeScreenshot();
    play();
    ASSERT_NE(sprite->GetTexture(), nullptr);

    // Takes fractions of the width and height, which must stay below 1 to hit a pixel. The sprite
    // is captured by reference, so the lambda reads whichever sprite the variable points to when
    // it is called.
    auto opacity = [&](float x, float y) {
        const Engine::Surface& picture = sprite->GetTexture()->GetSurface();
        return Engine::ToColor(picture.Row(static_cast<int>(y * picture.Height()))[static_cast<int>(x * picture.Width())]).a;
    };
    // The body is four times as high as it is wide, so it reaches almost from the bottom to the
    // top, with a thin margin at 0.01, and leaves the sides empty.
    EXPECT_EQ(opacity(0.5f, 0.1f), 1);
    EXPECT_EQ(opacity(0.5f, 0.9f), 1);
    EXPECT_EQ(opacity(0.5f, 0.01f), 0);
    EXPECT_EQ(opacity(0.1f, 0.5f), 0);
    EXPECT_EQ(Engine::Scene::Find("Card")->FindComponent<PrerenderManager>()->GetObject().Children().size(), 1u) << "Only the camera is left";

    // The reference turns false as soon as the texture is destroyed, which makes it possible to
    // see that the memory was released.
    Engine::Ref<Engine::Texture> first = sprite->GetTexture();
    PrerenderManager::ClearAll();
    play();
    EXPECT_FALSE(first) << "The memory is free";
    Engine::TakeScreenshot();
    play();
    EXPECT_EQ(opacity(0.5f, 0.1f), 1) << "The sprite is rendered again when it is drawn";
    // Closing the device stands for the loss of the graphics context, after which the sprite has
    // to notice that its picture is gone.
    Engine::Gpu::Device::Close();
    play();
    Engine::TakeScreenshot();
    play();
    EXPECT_EQ(opacity(0.5f, 0.1f), 1) << "The sprite is rendered again after a context loss";
    PrerenderManager::ClearAll();
    // The last root is the card, whose image uses the sprite. No screenshot is taken before the
    // check, so the texture can only come from Prepare.
    PrerenderManager::Prepare(*Engine::Scene::Find("Card")->Roots().back());
    play();
    EXPECT_NE(sprite->GetTexture(), nullptr) << "Prepare renders the sprite before it is drawn";
    first = sprite->GetTexture();

    // The image with this sprite is a child of the card and was covered by the same Prepare call,
    // so its texture is there although nothing was drawn since ClearAll.
    sprite = Engine::Assets::Load<PrerenderedSprite>("data/wide");
    EXPECT_EQ(opacity(0.5f, 0.5f), 1);
    EXPECT_EQ(opacity(0.5f, 0.15f), 0) << "It fills only what its bounds leave it";
    // The sprite is destroyed during the following frames, and its texture has to go with it.
    Engine::Destroy(Engine::Assets::Load<PrerenderedSprite>("data/picture"));
    play();
    EXPECT_FALSE(first) << "A picture goes with its sprite";
}

// Renders all figures from a position that is two units further to the left.
class ShiftedPictures : public PrerenderManager {
protected:
    Engine::Vector3 GetPrerenderOffsets(const Engine::StageObject&) const override { return {-2, 0, 0}; }
};
// Makes the class known by name, so that the scene JSON below can use it as a "$type".
const Engine::Described<ShiftedPictures> shiftedPictures;

TEST(PrerenderedSprites, RespectTheBoundsOfTheManager) {
    // The last two values are the opacity expected near the left and right edge. Alone, the figure
    // of 4 units fills the picture. A room of 12 units leaves it the middle third, about 0.33 to
    // 0.67, so both samples are empty. Seen from 2 units further left, half its width, it moves
    // into the right half of the picture.
    for (auto [manager, bounds, left, right] : {std::tuple("PrerenderManager", "", 1, 1),
                                                {"PrerenderManager", R"(, "additiveBounds": "#Pictures/Room")", 0, 0},
                                                {"ShiftedPictures", "", 0, 1}}) {
        SCOPED_TRACE(std::string(manager) + bounds);
        Engine::ContentFolder content;
        content.Write(
            "templates/figure.json",
            R"({"name": "Figure", "components": [{"$type": "MeshRenderer", "shape": [{"form": "Box", "size": [4, 4, 0.1], "color": "#ff0000"}]}]})");
        content.Write("data/picture.json", R"({"$type": "PrerenderedSprite", "figure": "templates/figure"})");
        content.Write("scenes/Card.json", fmt::format(R"({{"objects": [
            {{"name": "Pictures", "components": [{{"$type": "{}", "renderingCamera": "#Pictures/Camera"{}}}],
                "children": [{{"name": "Camera", "components": [{{"$type": "Camera", "$enabled": false, "background": "#00000000"}}]}},
                    {{"name": "Room", "components": [{{"$type": "BoundsProvider", "size": [12, 12, 0.1]}}]}}]}},
            {{"name": "Card", "components": ["Canvas", {{"$type": "Image", "sprite": "data/picture"}}]}}]}})",
                                                      manager, bounds));
        Engine::Application application;
        Engine::Scene::Load("Card", true);
        // The first eleven frames load the scene, the screenshot requests the picture, and the
        // nine frames left render it.
        for (int i = 0; i < 20; ++i) {
            application.Frame(0.1);
            if (i == 10) Engine::TakeScreenshot();
        }
        auto* picture = Engine::Assets::Load<PrerenderedSprite>("data/picture")->GetTexture();
        ASSERT_NE(picture, nullptr);
        auto opacity = [&](float x) {
            const Engine::Surface& surface = picture->GetSurface();
            return Engine::ToColor(surface.Row(surface.Height() / 2)[static_cast<int>(x * surface.Width())]).a;
        };
        EXPECT_EQ(opacity(0.15f), left);
        EXPECT_EQ(opacity(0.85f), right);
    }
}

TEST(FigurePictures, ShareSpritesAndCacheReleasedSprites) {
    Engine::ContentFolder content;
    content.Write("templates/figure.json",
                  R"({"name": "Figure", "components": [{"$type": "MeshRenderer", "shape": [{"form": "Box", "color": "#ff0000"}]}]})");
    // A and B use the same template, C a figure that stands in the scene, and D has none yet. The
    // queue keeps a single released sprite, which decides what survives at the end of the test.
    content.Write("scenes/Cards.json", R"({"objects": [
        {"name": "Game", "components": ["DefaultGame"]},
        {"name": "Pictures", "components": [{"$type": "PrerenderManager", "renderingCamera": "#Pictures/Camera", "releaseQueueSize": 1}],
            "children": [{"name": "Camera", "components": [{"$type": "Camera", "$enabled": false, "background": "#00000000"}]}]},
        {"name": "Stands here", "components": [{"$type": "MeshRenderer", "shape": [{"form": "Ball"}]}]},
        {"name": "Cards", "components": ["Canvas"], "children": [
            {"name": "A", "components": ["RectTransform", "Image", {"$type": "FigurePicture", "figure": "templates/figure"}]},
            {"name": "B", "components": ["RectTransform", "Image", {"$type": "FigurePicture", "figure": "templates/figure"}]},
            {"name": "C", "components": ["RectTransform", "Image", {"$type": "FigurePicture", "figure": "#Stands here"}]},
            {"name": "D", "components": ["RectTransform", "Image", "FigurePicture"]}]}]})");
    Engine::Application application;
    Engine::Task<Engine::Ref<Engine::Scene>> loading = Engine::Scene::Load("Cards", true);
    while (!loading.IsDone()) application.Frame(0.1);
    const auto& cards = Engine::Scene::Find("Cards")->Roots().back()->Children();
    // Cards is the last root of the scene, so an index of 0 to 3 stands for A to D.
    auto shown = [&](int card) { return cards[card]->GetComponent<Engine::Image>()->GetSprite(); };
    Engine::Ref<Engine::Sprite> sprite = shown(0);
    ASSERT_TRUE(sprite);
    // The same figure gives the very same sprite and not just an equal one, so it is rendered once
    // for both cards.
    EXPECT_EQ(shown(1), sprite.Get());
    Engine::TakeScreenshot();
    for (int i = 0; i < 5; ++i) application.Frame(0.1);
    ASSERT_NE(sprite->GetTexture(), nullptr);
    EXPECT_NE(shown(2)->GetTexture(), nullptr) << "Whatever stands in the scene has its picture, too";

    auto* late = cards[3]->GetComponent<Engine::Image>();
    EXPECT_FALSE(late->IsEnabled()) << "There is nothing to be seen yet";
    cards[3]->GetComponent<FigurePicture>()->SetFigure(Engine::AssetReference<Engine::StageObject>("templates/figure"));
    // The limit of 100 frames makes a picture that never appears fail the test instead of hanging
    // it.
    for (int i = 0; i < 100 && !late->IsEnabled(); ++i) application.Frame(0.1);
    EXPECT_EQ(late->GetSprite(), sprite.Get());

    // These are all the users of the shared sprite. Hiding them releases it into the queue, where
    // card A finds it again.
    for (int card : {0, 1, 3}) cards[card]->SetActive(false);
    application.Frame(0.1);
    cards[0]->SetActive(true);
    EXPECT_EQ(shown(0), sprite.Get()) << "It was still there";
    // The shared sprite is released first and that of C after it. With room for one, the queue
    // drops the older, so the reference turns false.
    cards[0]->SetActive(false);
    cards[2]->SetActive(false);
    application.Frame(0.1);
    EXPECT_FALSE(sprite) << "The cache keeps only the last released sprite";
}

TEST(LiveOffscreenRenderer, RendersItsContentOnlyWhileShown) {
    Engine::ContentFolder content;
    content.Write("scenes/Card.json", R"({"objects": [{"name": "Card", "components": ["Canvas"], "children": [{"name": "Picture",
        "components": ["RectTransform", "RawImage", {"$type": "LiveOffscreenRenderer", "outputImage": "#Card/Picture", "renderCamera": "#Card/Picture/Stage/Camera",
            "contentRoot": "#Card/Picture/Stage"}],
        "children": [{"name": "Stage", "active": false, "children": [
            {"name": "Body", "components": [{"$type": "MeshRenderer", "shape": [{"form": "Ball", "size": [7, 7, 7]}]}]},
            {"name": "Camera", "components": [{"$type": "Camera", "$enabled": false, "background": "#00000000"}]}]}]}]}]})");
    Engine::Application application;
    Engine::Scene::Load("Card", true);
    for (int i = 0; i < 10; ++i) application.Frame(0.1);
    Engine::Scene& scene = *Engine::Scene::Find("Card");
    auto& view = *scene.FindComponent<LiveOffscreenRenderer>();
    auto& image = *scene.FindComponent<Engine::RawImage>();
    auto& rect = Engine::RectTransform::Of(view.GetObject());
    // The view is shown while it still has no size, so no texture of a useful size can be made
    // yet. The renderer has to catch up when the size changes in the next frame.
    rect.SetSizeDelta({0, 0});
    view.OnShowView(nullptr);
    rect.SetSizeDelta({100, 100});  // as a layout does after the view was shown
    application.Frame(0.1);
    for (int time = 0; time < 2; ++time) {
        // In the first round the view is already shown, so this checks that showing it twice does
        // no harm. In the second round it follows a hide.
        view.OnShowView(nullptr);
        Engine::TakeScreenshot();
        ASSERT_NE(image.GetTexture(), nullptr);
        const Engine::Surface& picture = image.GetTexture()->GetSurface();
        // The ball covers the middle of the picture, while the corner shows the transparent
        // background.
        EXPECT_EQ(Engine::ToColor(picture.Row(picture.Height() / 2)[picture.Width() / 2]).a, 1);
        EXPECT_EQ(Engine::ToColor(picture.Row(1)[1]).a, 0);
        // The height depends on the round, 40 and then 41, so that the size really changes in the
        // second round too and the texture must be replaced.
        rect.SetSizeDelta({60.f, 40.f + time});
        application.Frame(0.1);
        EXPECT_EQ(image.GetTexture()->Size(), Engine::Vector2(60, 40 + time));
        view.OnHideView(nullptr);
        EXPECT_EQ(image.GetTexture(), nullptr);
        EXPECT_EQ(scene.FindComponent<Engine::Camera>(), nullptr) << "Nothing is drawn any more";
    }
    Engine::DestroyNow(&view.GetObject());
    application.Frame(0.1);
    // The card is the only root left, so the renderer hasn't left its content behind in the scene.
    EXPECT_EQ(scene.Roots().size(), 1u);
}

TEST(LiveOffscreenRenderer, DoesNotRenderTheContentOfOtherRenderers) {
    Engine::ContentFolder content;
    content.Write("templates/picture.json",
                  R"({"name": "Picture", "components": ["RawImage", {"$type": "LiveOffscreenRenderer", "outputImage": "#Picture",
        "renderCamera": "#Picture/Stage/Camera", "contentRoot": "#Picture/Stage"}],
        "children": [{"name": "Stage", "active": false, "children": [{"name": "Camera", "components": ["Camera"]}]}]})");
    Engine::Application application;
    auto& canvas = Engine::StageObject::Create("canvas");
    canvas.AddComponent<Engine::Canvas>();
    std::vector<Engine::StageObject*> stages;
    std::vector<LiveOffscreenRenderer*> views;
    for (int i = 0; i < 3; ++i) {
        auto& picture = Engine::Instantiate(Engine::Assets::GetTemplate("templates/picture"), &canvas);
        // Stage is the only child in the template, so the front child is the content whose
        // position is compared below.
        stages.push_back(picture.Children().front().get());
        views.push_back(picture.GetComponent<LiveOffscreenRenderer>());
    }
    auto height = [&](int i) { return stages[i]->GetTransform().Position().y; };
    views[0]->OnShowView(nullptr);
    views[1]->OnShowView(nullptr);
    // Renderers shown at the same time put their content far apart, so that no camera sees the
    // content of another.
    EXPECT_GT(std::abs(height(0) - height(1)), 100);
    float first = height(0);
    views[0]->OnHideView(nullptr);
    // The third renderer is shown after the first was hidden and takes over its place, while the
    // second keeps its own.
    views[2]->OnShowView(nullptr);
    EXPECT_EQ(height(2), first) << "It is free again";
}

TEST(BoundsProvider, ReturnsTheBoundsThatWereSetEvenIfRotated) {
    Engine::Application application;
    auto& provider = Engine::StageObject::Create("figure").AddComponent<BoundsProvider>();
    // Turned by 45 degrees, a box with sides of 1 needs an axis-aligned box with sides of about
    // 1.41 around it. Bounds converted to local space and back that way would grow, but the
    // provider has to return exactly what was set.
    provider.GetTransform().SetRotation(glm::angleAxis(glm::radians(45.0f), Engine::Vector3(0, 1, 0)));
    Engine::Bounds box = Engine::Bounds::Around({1, 2, 3}, {1, 1, 1});
    provider.SetBounds(box);
    EXPECT_EQ(provider.GetBounds(), box);
    provider.GetTransform().SetPosition({5, 0, 0});
    // The bounds follow the object after they were set: the centre moves from 1 to 1 + 5 = 6.
    EXPECT_NEAR(provider.GetBounds().Center().x, 6, 1e-4);
}

}  // namespace
}  // namespace Orvo::Render
