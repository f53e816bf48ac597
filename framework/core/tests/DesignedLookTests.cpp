/*
 * Builds a card from JSON alone and checks that states, animations and visual presets all reach
 * it. The content is written first, then the application runs until the scene has loaded. After
 * that the preset colours the image, a state sets its alpha, and the animation scales the card and
 * fades the image. The steps build on each other, since the fade has no start value of its own and
 * begins at the alpha left by the Sold state.
 */
#include "engine/Application.h"
#include "engine/objects/Scene.h"
#include "engine/tests/ContentFolder.h"
#include "engine/ui/Image.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"

namespace Orvo {
namespace {

using Engine::Color;

// Uses states, animations and visuals as designers write them in data.
TEST(DesignedLook, SceneDataDefinesStatesAnimationsAndVisualPresets) {
    Engine::ContentFolder content;
    content.Write("ids/rarity.json", R"({"$type": "ColorVisualID", "uniqueID": "Rarity"})");
    content.Write("data/rare.json", R"({"$type": "VisualPresetDefinition", "uniqueID": "rare", "bundle": {"presets": [
        {"$type": "ColorVisualPreset", "elements": [{"id": "ids/rarity", "value": "#0000ff"}]}]}})");
    content.Write("scenes/Shop.json", R"({"objects": [
        {"name": "Card", "components": [
            "RectTransform", "Image",
            {"$type": "MultiStatePresetBehaviour", "currentState": "Open", "states": [
                {"state": "Open", "objects": [{"target": "#Card:Image", "values": [{"$type": "GraphicAlphaPreset", "value": 1}]}]},
                {"state": "Sold", "objects": [{"target": "#Card:Image", "values": [{"$type": "GraphicAlphaPreset", "value": 0.5}]}]}]},
            {"$type": "TweenAnimationController", "timeScale": 2, "segments": [
                {"$type": "ObjectTweenSegment", "target": "#Card:RectTransform", "action": {
                    "$type": "ScaleTweenAction", "from": [0, 0, 0], "to": [1, 1, 1], "duration": 1, "ease": {"ease": "Linear"}}},
                {"$type": "ObjectTweenSegment", "target": "#Card:Graphic", "operation": "Join", "action": {
                    "$type": "GraphicFadeTweenAction", "to": 0, "duration": 1}}]},
            {"$type": "VisualPresetDisplay", "switchers": [
                {"$type": "ColorVisualSwitcher", "elements": [{"target": "#Card:Image", "id": "ids/rarity"}]}]}]}]})");
    Engine::Application application;
    auto scene = Engine::Scene::Load("Shop");
    // Loading takes frames but no game time, so the frames have length 0. The limit of ten keeps a
    // load that never ends from hanging the test.
    for (int i = 0; i < 10 && !scene.IsDone(); ++i) application.Frame(0);
    Engine::StageObject& card = *scene.Result()->Roots().front();
    auto& image = *card.GetComponent<Engine::Image>();

    // The preset and the card's switcher do not name each other; they meet through the id
    // ids/rarity.
    card.GetComponent<VisualPresets::VisualPresetDisplay>()->ApplyPresets(Engine::Assets::Load<VisualPresets::VisualPresetDefinition>("data/rare"));
    EXPECT_EQ(image.GetColor(), (Color{0, 0, 1, 1}));
    EXPECT_TRUE(card.GetComponent<StateControls::AMultiStateBehaviour>()->ApplyState("Sold"));
    EXPECT_EQ(image.Alpha(), 0.5f);

    card.GetComponent<Tweening::TweenAnimationController>()->Play();
    // Play applies the start value at once, before a frame has run.
    EXPECT_EQ(card.GetTransform().LocalScale().x, 0);
    // At timeScale 2, 0.25 seconds are half of each one-second tween. Join runs the fade beside
    // the scaling, so the scale goes from 0 to 0.5 and alpha from 0.5 to 0.25.
    application.Frame(0.25);
    EXPECT_EQ(card.GetTransform().LocalScale().x, 0.5f);
    EXPECT_EQ(image.Alpha(), 0.25f);
}

}  // namespace
}  // namespace Orvo
