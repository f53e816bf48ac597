/*
 * Runs presentation components inside a live engine application and checks what a player would
 * see: texts, star states, positions, camera views and pixels. A test attaches components to stage
 * objects, sets them up through setters, JSON or templates, and then moves time on with
 * application.Frame, whose argument is in seconds. Expected values are therefore worked out from
 * speed times elapsed time or from the end of an animation. Input acceleration, the time scale and
 * the screen size are global to the engine, so tests that change them put them back before they
 * end.
 */
#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Texture.h"
#include "engine/input/Input.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScreenDrawing.h"
#include "engine/ui/Text.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/localization/LocalizedStringModifier.h"
#include "framework/core/localization/OffsetNumberFormatterDefinition.h"
#include "framework/core/localization/UniversalTranslation.h"
#include "framework/core/platform/ShakeDetection.h"
#include "framework/core/presentation/BlurHelper.h"
#include "framework/core/presentation/EaseExtensions.h"
#include "framework/core/presentation/HueSaturationBrightnessShifter.h"
#include "framework/core/presentation/StarDisplay.h"
#include "framework/core/presentation/TransformSnapshot.h"
#include "framework/core/presentation/tweens/TweenSequence.h"
#include "framework/core/scene/CameraCutout.h"
#include "framework/core/scene/CameraService.h"
#include "framework/core/scene/ObjectScrollers.h"
#include "framework/core/scene/TextureScroller.h"
#include "framework/core/scene/TransformPunch.h"

namespace Entities::Utils {
namespace {

using Engine::StageObject;
using Engine::Vector3;

// Members are constructed in the order of their declaration, so the application must stay above
// the object that is created in it. The object is held by reference and isn't deleted by the
// fixture.
class PresentationHelpers : public testing::Test {
protected:
    Engine::Application application;
    StageObject& object = StageObject::Create("object");
};

// The modifier has to remember the bare text: a second refresh would otherwise give "((plain))". A
// term without a translation shows as itself, so setting it on the label replaces the bare text
// and the brackets are put round the new one.
TEST_F(PresentationHelpers, StringModifierAddsItsPrefixAndSuffixOnce) {
    auto& text = object.AddComponent<Engine::Text>();
    text.SetText("plain");
    auto& label = object.AddComponent<Orvo::Localization::LocalizeStringEvent>();
    auto& modifier = object.AddComponent<LocalizedStringModifier>();
    modifier.SetPrefix(LocalizedStringModifier::LocalizedText("("));
    modifier.SetSuffix(LocalizedStringModifier::LocalizedText(")"));
    modifier.RefreshText();
    modifier.RefreshText();
    EXPECT_EQ(text.GetText(), "(plain)");
    label.SetTerm("No/Text");
    EXPECT_EQ(text.GetText(), "(No/Text)");
    // Switching the component off and on must not stack a second pair of brackets either.
    modifier.SetEnabled(false);
    modifier.SetEnabled(true);
    EXPECT_EQ(text.GetText(), "(No/Text)");
    modifier.ClearModifications();
    EXPECT_EQ(text.GetText(), "No/Text");
}

// The text is set after the prefix and without telling the modifier. The prefix must still be
// there once a frame has run.
TEST_F(PresentationHelpers, StringModifierWaitsForATextOfTheSameFrame) {
    auto& text = object.AddComponent<Engine::Text>();
    object.AddComponent<Orvo::Localization::LocalizeStringEvent>();
    object.AddComponent<LocalizedStringModifier>().SetPrefix(LocalizedStringModifier::LocalizedText("("));
    text.SetText("5");
    application.Frame(0.1);
    EXPECT_EQ(text.GetText(), "(5");
}

TEST_F(PresentationHelpers, StarsShowTheLevel) {
    auto& level = object.AddComponent<StarLevelDisplay>();
    for (int i = 0; i < 4; ++i) {
        // Each star is a child with its own state switcher. The preset names are matched by the
        // states that the display can take.
        StageObject& star = StageObject::Create("star", &object);
        auto& states = star.AddComponent<Orvo::StateControls::MultiStateStageObjectBehaviour>();
        states.StatePresets = {{"Full", {}}, {"Next", {}}, {"Empty", {}}};
        auto& display = star.AddComponent<StarDisplay>();
        display.States = &states;
        level.Stars.push_back(&display);
    }
    // Shortens the states to their first letters, so "FFNE" reads as full, full, next, empty.
    auto shown = [&] {
        std::string states;
        for (const auto& star : level.Stars) states += Engine::EnumText(star->State())[0];
        return states;
    };
    level.SetLevel(3);
    EXPECT_EQ(shown(), "FFFE");
    // With this flag the star at the level itself is shown as the next one to earn. Level 3 then
    // gives two full stars and one "Next", where it gave three full ones before.
    level.AllowNextState = true;
    level.SetLevel(3);
    EXPECT_EQ(shown(), "FFNE");
    // The maximum decides which stars are active: with 2, the stars at index 0 and 1 stay and
    // index 2 is hidden. A maximum of -1 hides even the first.
    level.SetMaxLevel(2);
    EXPECT_TRUE(level.Stars[1]->GetObject().IsActive());
    EXPECT_FALSE(level.Stars[2]->GetObject().IsActive());
    level.SetMaxLevel(-1);
    EXPECT_FALSE(level.Stars[0]->GetObject().IsActive());
    // Only four stars were added above, so a maximum of 6 makes the display add two more. Level 5
    // with the next state allowed gives four full stars, one next and one empty.
    level.SetLevel(5, 6);
    EXPECT_EQ(shown(), "FFFFNE");
    EXPECT_TRUE(level.Stars[5]->GetObject().IsActive());
    level.SetLevel(1, 1);
    EXPECT_FALSE(level.Stars[0]->GetObject().IsActive()) << "A single star is hidden";
}

TEST_F(PresentationHelpers, ScrolledObjectsWrapAround) {
    auto& tiles = object.AddComponent<TileScrollController>();
    for (int i = 0; i < 2; ++i) tiles.Tiles.push_back(&StageObject::Create("tile").GetTransform());
    // The direction has a length of 2 but only its heading counts: speed 4 for 2 seconds moves the
    // first tile by 8, from -5 to 3, not by 16. The second tile has wrapped round and follows 10
    // units behind, at -7.
    tiles.MoveDirection = {2, 0, 0};
    tiles.SetSpeed(4);
    tiles.ResetPositions();
    EXPECT_EQ(tiles.Tiles[0]->Position().x, -5);
    application.Frame(2);
    EXPECT_FLOAT_EQ(tiles.Tiles[0]->Position().x, 3);
    EXPECT_FLOAT_EQ(tiles.Tiles[1]->Position().x, -7);

    auto& multiScroller = object.AddComponent<MultiObjectScroller>();
    auto& scroller = object.AddComponent<StageObjectScroller>();
    StageObject& target = StageObject::Create("target");
    // The null entry checks that a missing target is skipped without stopping the others.
    scroller.Targets = {&target.GetTransform(), nullptr};
    multiScroller.Children = {&scroller};
    // At speed 6 for 2 seconds an object that never wrapped would stand at z = 12. The target is
    // expected at 2, one wrap of 10 units earlier.
    multiScroller.SetSpeed(6);
    application.Frame(2);
    EXPECT_FLOAT_EQ(target.GetTransform().Position().z, 2);
}

// The scroll speed of a layer is speed * multiplier + additionalSpeed, here 3 * 2 + 1 = 7. Over 2
// seconds and with the direction (0, 0.5) this moves the offset by 7 * 2 * 0.5 = 7 in y and leaves
// x alone. The tiling (2, 2) and the x offset 0.5 come from the material and must survive.
TEST_F(PresentationHelpers, TextureScrollerRestartsWhenItsPresetIsSet) {
    Engine::ContentFolder content;
    content.Write("data/sky.json",
                  R"({"$type": "TextureScrollerPreset", "layers": [{"multiplier": 2, "additionalSpeed": 1, "direction": [0, 0.5]}]})");
    content.Write("data/paint.json", R"({"$type": "Material", "shader": "Body", "values": {"_MainTex_ST": [2, 2, 0.5, 0]}})");
    content.Write("templates/backdrop.json", R"({"name": "Backdrop", "components": [{"$type": "SpriteRenderer", "material": "data/paint"},
        {"$type": "TextureScroller", "speed": 3, "defaultPreset": "data/sky"}]})");
    StageObject& backdrop = Engine::Instantiate(Engine::Assets::GetTemplate("templates/backdrop"));
    // Reads the renderer's own values, since the scroller writes there and not to the material
    // that others may share.
    auto place = [&] { return backdrop.GetComponent<Engine::Renderer>()->OwnValues.GetVector("_MainTex_ST"); };
    application.Frame(2);
    EXPECT_EQ(place(), Engine::Vector4(2, 2, 0.5f, 7));
    auto& scroller = *backdrop.GetComponent<TextureScroller>();
    // Setting the preset again starts the offset from zero, even though it is the same preset.
    // With speed 0 only the additional speed is left: 1 * 2 * 0.5 = 1. Without the restart the
    // result would be 7 + 1 = 8.
    scroller.SetCurrentPreset(Engine::Assets::Load<TextureScrollerPreset>("data/sky"));
    scroller.SetSpeed(0);
    application.Frame(2);
    EXPECT_EQ(place(), Engine::Vector4(2, 2, 0.5f, 1));
}

// The trigger sits on an object of its own and has no reference to the camera, yet it shakes the
// view. The shake must go into the view matrix alone, because code that reads the transform would
// otherwise see the camera jump.
TEST_F(PresentationHelpers, CameraShakeMovesOnlyTheView) {
    object.AddComponent<Orvo::Core::DefaultGame>();
    StageObject& eye = StageObject::Create("eye");
    auto& camera = eye.AddComponent<Engine::Camera>();
    eye.AddComponent<Engine::CameraRigBrain>();
    eye.AddComponent<Engine::CameraRigCamera>();
    eye.AddComponent<CameraShakeController>();
    Engine::Matrix4 viewAtRest = camera.View();
    StageObject::Create("trigger").AddComponent<CameraShakeTrigger>();
    application.Frame(Engine::Time::FixedDelta());
    EXPECT_NE(camera.View(), viewAtRest);
    EXPECT_EQ(eye.GetTransform().Position(), Vector3(0, 0, 0));
    // Twenty fixed steps are enough for the shake to end. The comparison is exact, so no remainder
    // of the offset may be left in the view.
    for (int i = 0; i < 20; ++i) application.Frame(Engine::Time::FixedDelta());
    EXPECT_EQ(camera.View(), viewAtRest);
}

TEST_F(PresentationHelpers, CameraCutoutKeepsThePerspectiveOfTheWholeView) {
    auto& camera = object.AddComponent<Engine::Camera>();
    auto& cutout = object.AddComponent<Orvo::CameraUtils::CameraCutout>();
    // The point lies off the centre and at a depth, so a wrong scale or a shifted projection would
    // show in its screen position.
    const Vector3 spot(0.6f, -0.4f, 7);
    for (bool isOrthographic : {true, false}) {
        camera.SetOrthographic(isOrthographic);
        // Measured anew in each pass, because the projection differs. This relies on the Restore
        // at the end of the previous pass.
        Vector3 whole = camera.WorldToScreen(spot);
        // Showing a part of the view in the same part of the screen must leave the point on its
        // pixel.
        cutout.CameraCutoutRect = cutout.ViewportCutoutRect = {{0.5f, 0.2f}, {0.4f, 0.7f}};
        cutout.Apply();
        EXPECT_LT(glm::distance(camera.WorldToScreen(spot), whole), 0.1f);
        // Only the target area moves, from x = 0.5 to 0, so the picture must slide left by half
        // the screen width.
        cutout.ViewportCutoutRect.min = {0, 0.2f};
        cutout.Apply();
        EXPECT_LT(glm::distance(camera.WorldToScreen(spot), whole - Vector3(0.5f * static_cast<float>(Engine::Screen::Width()), 0, 0)), 0.1f);
        cutout.Restore();
        EXPECT_EQ(camera.WorldToScreen(spot), whole);
    }
}

TEST_F(PresentationHelpers, AnimationShakesCamerasWithAnActiveEventTrigger) {
    object.AddComponent<Orvo::Core::DefaultGame>();
    StageObject& eye = StageObject::Create("eye");
    auto& camera = eye.AddComponent<Engine::Camera>();
    eye.AddComponent<Engine::CameraRigBrain>();
    eye.AddComponent<Engine::CameraRigCamera>();
    eye.AddComponent<CameraShakeController>();
    auto& listener = eye.AddComponent<CameraShakeEventTrigger>();
    Engine::Matrix4 viewAtRest = camera.View();
    // Unknown members are made an error, so a misspelt field in the segment fails here and isn't
    // silently ignored.
    auto segments = Engine::JsonSerializer({.form = Engine::DataForm::Fields, .failOnUnknownMembers = true})
                        .Read<Orvo::Tweening::TweenSequence>(
                            R"([{"$type": "CameraShakeSegment", "shakePreset": {"numberOfShakes": 2, "shakeAmount": [0, 1], "speed": 10}}])");
    // Builds a new sequence for each call. The first frame starts it and the longer second one
    // carries the shake far enough to be visible.
    auto play = [&] {
        segments.CreateSequence().Play();
        application.Frame(Engine::Time::FixedDelta());
        application.Frame(Engine::Time::FixedDelta() * 2);
    };
    play();
    EXPECT_NE(camera.View(), viewAtRest);
    // The view has to be at rest again before the listener is disabled. Otherwise the last check
    // couldn't tell a new shake from the end of the old one.
    for (int i = 0; i < 20; ++i) application.Frame(Engine::Time::FixedDelta());
    EXPECT_EQ(camera.View(), viewAtRest);
    listener.SetEnabled(false);
    play();
    EXPECT_EQ(camera.View(), viewAtRest) << "The event trigger is disabled";
}

TEST_F(PresentationHelpers, TransformPunchRestoresThePositionWhenDeactivated) {
    StageObject& box = StageObject::Create("box");
    box.GetTransform().SetLocalPosition({1, 2, 3});
    // The object is inactive while the component is added, so that AnimatedTransform is set before
    // the component first becomes active.
    object.SetActive(false);
    auto& punch = object.AddComponent<TransformPunch>();
    punch.AnimatedTransform = &box.GetTransform();
    object.SetActive(true);
    punch.Play();
    application.Frame(0.02);
    EXPECT_NE(box.GetTransform().Position(), Vector3(1, 2, 3));
    // The event arrives while the box is displaced. Deactivation must still restore (1, 2, 3) and
    // not the place where the box was at that moment.
    punch.OnAnimationEvent("Punch");
    object.SetActive(false);
    EXPECT_EQ(box.GetTransform().Position(), Vector3(1, 2, 3));
}

TEST_F(PresentationHelpers, DeviceShakeIsDetectedOnceIfItIsNotInterrupted) {
    object.AddComponent<Orvo::Utils::ShakeDetection>();
    int shakes = 0;
    // The object is passed along with the callback as its owner. The counter is a local variable,
    // so the callback mustn't run after this test.
    Orvo::Utils::ShakeDetection::OnShakeDetected().AddListener({&object, [&] { ++shakes; }});
    // Flips the sideways acceleration every 0.02 seconds, like a device shaken from side to side.
    // A strength of 0 leaves only the steady -1 on y, a device at rest.
    auto run = [&](float strength, float seconds) {
        for (float time = 0; time < seconds; time += 0.02f) {
            strength = -strength;
            Engine::Input::SetAcceleration({strength, -1, 0});
            application.Frame(0.02);
        }
    };
    run(0, 2);
    // Two bursts of 0.2 seconds with a pause of 0.15 between them don't add up to a shake. The
    // following full second continues the last burst without a gap and must count once, not once
    // per frame.
    run(2, 0.2f);
    run(0, 0.15f);
    run(2, 0.2f);
    EXPECT_EQ(shakes, 0);
    run(2, 1);
    EXPECT_EQ(shakes, 1);
    Engine::Input::SetAcceleration({0, 0, 0});
}

TEST_F(PresentationHelpers, TiltingTheDeviceIsNoShakeAtAnyFrameRate) {
    object.AddComponent<Orvo::Utils::ShakeDetection>();
    int shakes = 0;
    Orvo::Utils::ShakeDetection::OnShakeDetected().AddListener({&object, [&] { ++shakes; }});
    // Each tilt is held for 5 seconds, which is 150 frames at 30 per second and 600 at 120. The
    // jump from 0 to 0.74 is a single change of direction and must not count, however short the
    // frames are.
    for (int frameRate : {30, 60, 120}) {
        for (float tilt : {0.0f, 0.74f}) {
            Engine::Input::SetAcceleration({tilt, -1, 0});
            for (int frame = 0; frame < 5 * frameRate; ++frame) application.Frame(1.0 / frameRate);
        }
        // Reading the counter also resets it, so a failure at one frame rate doesn't spill into
        // the next.
        EXPECT_EQ(std::exchange(shakes, 0), 0) << frameRate;
    }
    Engine::Input::SetAcceleration({0, 0, -1});  // the player puts the device down while the game is paused
    // First 5 seconds with time standing still, then 5 at normal speed. The change made during the
    // pause must not be taken for a shake when time resumes. The loop ends with scale 1, which
    // later tests rely on.
    for (double speed : {0, 1}) {
        Engine::Time::SetScale(speed);
        for (int frame = 0; frame < 300; ++frame) application.Frame(1.0 / 60);
    }
    EXPECT_EQ(shakes, 0);
    Engine::Input::SetAcceleration({0, 0, 0});
}

TEST_F(PresentationHelpers, RectTransformMorphEndsAtItsSnapshot) {
    auto& rect = Engine::RectTransform::Of(object);
    Orvo::DataStructures::RectTransformSnapshot snapshot;
    snapshot.anchoredPosition = {10, 20};
    snapshot.sizeDelta = {30, 40};
    snapshot.pivot = {0, 1};
    snapshot.DOMorph(rect, 1);
    application.Frame(0.5);
    // Halfway through the morph the width is still above its target of 30, so the change is
    // gradual. At the full second the snapshot read back must match exactly, including the fields
    // that weren't set here.
    EXPECT_GT(rect.SizeDelta().x, 30);
    application.Frame(0.5);
    EXPECT_EQ(Orvo::DataStructures::RectTransformSnapshot::Of(rect), snapshot);
}

TEST_F(PresentationHelpers, ColourShifterChangesAnImageOnlyWhileEnabled) {
    Engine::Screen::SetSize(100, 100);
    object.AddComponent<Engine::Canvas>();
    object.AddComponent<Engine::Image>().SetColor({1, 0, 0, 1});
    auto& shifter = object.AddComponent<HueSaturationBrightnessShifter>();
    // Takes the middle pixel of a rendered 100 x 100 screenshot, so the test sees the drawn result
    // and not just the stored settings.
    auto color = [] { return Engine::ToColor(Engine::TakeScreenshot().Row(50)[50]).ToHex(); };
    shifter.SetHueShift(120);
    // Values above the limit are clamped to 2. Saturation then goes back to 1, so that the hue
    // alone turns red into green.
    shifter.SetSaturation(3);
    EXPECT_EQ(shifter.Saturation(), 2);
    shifter.SetSaturation(1);
    EXPECT_EQ(color(), "#00ff00");
    shifter.SetBrightness(0);
    EXPECT_EQ(color(), "#000000");
    shifter.SetEnabled(false);
    EXPECT_EQ(color(), "#ff0000");
    Engine::Screen::SetSize(1080, 1920);
}

TEST_F(PresentationHelpers, PlaceholdersAreReplacedByNameThenByIndex) {
    using namespace Orvo::Localization;
    auto& format = object.AddComponent<FormatTranslations>();
    // The colour is written as a tag without its alpha: half transparent red becomes #ff0000.
    format.SetTranslations(
        {{.String = EngineLocalizedString("A/One")}, {.String = EngineLocalizedString("A/Two"), .TextColor = Engine::Color{1, 0, 0, 0.5f}}});
    format.SetParams({{"Gold", ConditionalLocalizedString("{0}")}});
    EXPECT_EQ(format.ApplyLocalizationParams("{1}: {2}"), "A/One: <color=#ff0000>A/Two</color>");
    // Numbers aren't positions in the list. {7} is the lone number here, so it gets the first
    // translation both times. {#Gold} is replaced by name, and the "{0}" it brings in stays as it
    // is, like the single brace and the unknown {x}.
    EXPECT_EQ(format.ApplyLocalizationParams("{7} {7} { {#Gold} {x}"), "A/One A/One { {0} {x}");
    format.SetParams({{"a", ConditionalLocalizedString("{a}{a}")}});
    EXPECT_EQ(format.ApplyLocalizationParams("{a}-{a}"), "{a}{a}-{a}{a}") << "Placeholders in values aren't replaced";
}

// Instantiating the template is enough to fill the text; no frame is run. {1} stays because the
// template gives no translations.
TEST_F(PresentationHelpers, FormatsFromDataAreFilledAtOnce) {
    Engine::ContentFolder content;
    content.Write("templates/label.json", R"({"name": "Label", "components": ["RectTransform", "Text",
        {"$type": "FormatTranslations", "text": "#Label", "format": "{who}: {1}", "params": [{"name": "who", "value": {"value": "Ann"}}]}]})");
    EXPECT_EQ(Engine::Instantiate(Engine::Assets::GetTemplate("templates/label")).GetComponent<Engine::Text>()->GetText(), "Ann: {1}");
}

TEST_F(PresentationHelpers, OffsetFormatterInverseEaseAndBlur) {
    auto& formatter = Engine::DataSheet::Create<OffsetNumberFormatterDefinition>();
    formatter.Offset = 0.5f;
    // The whole number must not cut off the offset: 2 + 0.5 gives "2.5" for int and double alike.
    EXPECT_EQ(formatter.FormatValue(2), "2.5");
    EXPECT_EQ(formatter.FormatValue(2.0), "2.5");

    using Engine::Ease;
    EXPECT_EQ(Orvo::Utils::EaseExtensions::GetInverse(Ease::InBack), Ease::OutBack);
    EXPECT_EQ(Orvo::Utils::EaseExtensions::GetInverse(Ease::OutSine), Ease::InSine);
    // An ease that is symmetric in and out is its own inverse, and one without a counterpart falls
    // back to linear.
    EXPECT_EQ(Orvo::Utils::EaseExtensions::GetInverse(Ease::InOutBounce), Ease::InOutBounce);
    EXPECT_EQ(Orvo::Utils::EaseExtensions::GetInverse(Ease::Flash), Ease::Linear);

    Engine::Surface picture(3, 1);
    picture.Row(0)[0] = Engine::ToPixel({0.6f, 0, 0, 1});
    Engine::Surface blurred = Orvo::Utils::BlurHelper::Blur(picture, 1);
    // Radius 1 averages three pixels, and the border pixel is repeated beyond the edge. The first
    // becomes (0.6 + 0.6 + 0) / 3 = 0.4, the second (0.6 + 0 + 0) / 3 = 0.2, and the third sees
    // only black.
    EXPECT_NEAR(Engine::ToColor(blurred.Row(0)[0]).r, 0.4f, 0.01f);
    EXPECT_NEAR(Engine::ToColor(blurred.Row(0)[1]).r, 0.2f, 0.01f);
    EXPECT_EQ(Engine::ToColor(blurred.Row(0)[2]), Engine::Color::Black);
}

}  // namespace
}  // namespace Entities::Utils
