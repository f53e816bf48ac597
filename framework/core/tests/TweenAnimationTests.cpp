/*
 * Checks animations that a controller builds from a list of segments, each pairing a target with
 * an action read from JSON. Play builds a sequence from the segments and applies its start at
 * once, after which the calls to Frame advance it. Further tests cover presets shared through
 * references, animations coded in a subclass, copies of segments and toggles driven by two
 * animations. All of them use one application and stage object per test, and running tweens are
 * killed before these go away.
 */
#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "framework/core/json/JsonUtils.h"
#include "framework/core/presentation/Toggles.h"

namespace Orvo::Tweening {
namespace {

using Engine::StageObject;

template <class T>
T FromData(std::string_view json) {
    // Unknown members are errors, so a misspelt name in the test data fails instead of leaving a
    // default value in place.
    return Engine::JsonSerializer({.form = Engine::DataForm::Fields, .failOnUnknownMembers = true}).Read<T>(json);
}

class TweenAnimations : public testing::Test {
protected:
    // A destructor's body runs before the members are destroyed, so the tweens are killed while
    // the application still exists.
    ~TweenAnimations() override { Engine::Tweens::KillAll(); }
    // The "$type" in the JSON selects the class of the action. The caller owns the returned
    // segment, which merely points to its target.
    std::unique_ptr<ATweenSegment> Segment(Engine::Object* target, std::string_view action) {
        auto segment = std::make_unique<ObjectTweenSegment>();
        segment->Target = target;
        segment->ObjectAction = FromData<std::unique_ptr<ATweenAction>>(action);
        return segment;
    }

    Engine::Application application;
    // The order matters: the components below are added to this object during initialisation.
    StageObject& object = StageObject::Create("object");
    Engine::CanvasGroup& group = object.AddComponent<Engine::CanvasGroup>();
    TweenAnimationController& controller = object.AddComponent<TweenAnimationController>();
};

constexpr std::string_view FadeIn = R"({"$type": "CanvasGroupFadeTweenAction", "from": 0, "to": 1, "duration": 1})";

TEST_F(TweenAnimations, PlayAppliesTheStartImmediatelyAndEndsThePreviousRun) {
    controller.Segments.Segments.push_back(Segment(&object, FadeIn));      // applied to its CanvasGroup
    controller.Segments.Segments.push_back(Segment(&controller, FadeIn));  // skipped, because there is no CanvasGroup
    int ended = 0;
    // The callback counts how often a run ends, so that the restart below can be told from a
    // second run beside the first.
    controller.Play().OnKill({&controller, [&] { ++ended; }});
    EXPECT_EQ(group.Alpha(), 0);
    application.Frame(0.5);
    EXPECT_FLOAT_EQ(group.Alpha(), 0.5f);
    EXPECT_TRUE(controller.IsPlaying());
    // Starting again ends the first run, which raises the counter to 1, and puts the alpha back to
    // the start value of 0.
    auto task = controller.PlayAsync();
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(group.Alpha(), 0);
    // With true, the animation jumps to its end values before it is killed, and the waiting task
    // completes.
    controller.Kill(true);
    EXPECT_EQ(group.Alpha(), 1);
    EXPECT_TRUE(task.IsDone());

    std::stop_source stop;
    auto stopped = controller.PlayAsync(stop.get_token());
    // Stopping cancels the task and the animation right here, with no frame in between.
    stop.request_stop();
    EXPECT_EQ(stopped.Status(), Engine::TaskStatus::Cancelled);
    EXPECT_FALSE(controller.IsActive());
}

TEST_F(TweenAnimations, AnimateShaderValuesOfARenderer) {
    auto& renderer = object.AddComponent<Engine::SpriteRenderer>();
    controller.Segments.Segments.push_back(
        Segment(&object, R"({"$type": "ShaderValueTweenAction", "property": "_GlowAmount", "from": 1, "to": 3, "duration": 1})"));
    controller.Play();
    application.Frame(0.5);
    // The target is the stage object, so the action finds the renderer on it. Half of the way from
    // 1 to 3 is 2, stored among the renderer's own values.
    EXPECT_FLOAT_EQ(renderer.OwnValues.GetFloat("_GlowAmount"), 2);
}

TEST_F(TweenAnimations, ShowTheFramesOfASpriteSheetInOrder) {
    // The files have to be written before the template is instantiated, because its sheet and
    // sprites are loaded from them.
    Engine::ContentFolder content;
    for (const char* frame : {"a", "b"}) content.Write(fmt::format("data/{}.json", frame), R"({"$type": "Sprite"})");
    content.Write("data/sheet.json", R"({"$type": "SpriteSheetDefinition", "sprites": ["data/a", "data/b"]})");
    content.Write("templates/box.json", R"({"name": "Box", "components": ["RectTransform", "Image", {"$type": "TweenAnimationController",
        "segments": [{"$type": "ObjectTweenSegment", "target": "#Box:Image",
            "action": {"$type": "SpriteSheetTweenAction", "sheet": "data/sheet", "duration": 1, "ease": {"ease": "Linear"}}}]}]})");
    StageObject& box = Engine::Instantiate(Engine::Assets::GetTemplate("templates/box"));
    auto& image = *box.GetComponent<Engine::Image>();
    box.GetComponent<TweenAnimationController>()->Play();
    // Two sprites share one second, so each is shown for half of it: a at 0.25 and b at 0.75. At
    // 1.25 the animation is over and the last sprite stays.
    application.Frame(0.25);
    EXPECT_EQ(image.GetSprite(), Engine::Assets::Load<Engine::Sprite>("data/a"));
    application.Frame(0.5);
    EXPECT_EQ(image.GetSprite(), Engine::Assets::Load<Engine::Sprite>("data/b"));
    application.Frame(0.5);
    EXPECT_EQ(image.GetSprite(), Engine::Assets::Load<Engine::Sprite>("data/b"));
}

TEST_F(TweenAnimations, SharedPresetsResolveReferencesOfTheirController) {
    auto& reference = Engine::DataSheet::Create<TweenObjectReference>("panel");
    auto& preset = Engine::DataSheet::Create<TweenAnimationPreset>("fade in");
    auto segment = std::make_unique<ObjectTweenSegment>();
    segment->Reference = &reference;
    segment->ObjectAction = FromData<std::unique_ptr<ATweenAction>>(FadeIn);
    preset.Sequence.Segments.push_back(std::move(segment));
    auto shared = std::make_unique<PresetTweenSegment>();
    shared->Preset = &preset;
    controller.Segments.Segments.push_back(std::move(shared));
    // The preset names no target itself; this controller's list maps the reference to the group,
    // so other controllers could map it differently.
    controller.References.Items = {{&reference, &group}};
    controller.Play();
    // The reference holds no value after Play, yet the fade below still reaches the group, so the
    // target was resolved while the sequence was built.
    EXPECT_FALSE(reference.TempValue);
    application.Frame(0.25);
    EXPECT_FLOAT_EQ(group.Alpha(), 0.25f);
}

TEST_F(TweenAnimations, InvalidEaseThrowsAndChangesNothing) {
    // The text stops before the duration, which each use adds together with the closing brace; in
    // a format string, }} stands for one brace.
    constexpr std::string_view withoutEase = R"({"$type": "CanvasGroupFadeTweenAction", "to": 0, "ease": {"type": "None"}, "duration": )";
    controller.Segments.Segments.push_back(Segment(&group, fmt::format("{}0}}", withoutEase)));
    // A duration of zero needs no easing, so the missing ease does no harm here.
    controller.SetToEnd();
    EXPECT_EQ(group.Alpha(), 0);
    group.SetAlpha(1);
    controller.Segments.Segments.push_back(Segment(&group, fmt::format("{}0.5}}", withoutEase)));
    // The first segment is still valid and would set the alpha to 0. Since the second one throws,
    // not even that may be applied, and no half-built sequence may stay active.
    EXPECT_THROW(controller.Play(), std::out_of_range);
    application.Frame(1);
    EXPECT_EQ(group.Alpha(), 1);
    EXPECT_FALSE(controller.IsActive());

    EaseBundle flash(Engine::Ease::Flash);
    flash.Count = 3;
    flash.Power = 0.5f;
    // Count and power must reach the ease function along with the time and duration.
    EXPECT_EQ(flash.Function()(0.3f, 1), Engine::Evaluate(Engine::Ease::Flash, 0.3f, 1, 3, 0.5f));
}

// An animation written in code, with an interval as long as its parent's alpha, so that the total
// duration reveals which alpha was read when the sequence was built.
struct Spin : AParentedTweenAnimationField<Engine::CanvasGroup> {
    void PopulateSequenceDynamic(Engine::Sequence& sequence) override { sequence.AppendInterval(Parent().Alpha()); }
};

TEST_F(TweenAnimations, AdditiveSequencesExtendTheCodedAnimation) {
    Spin spin;
    spin.Initialize(group);
    spin.AdditiveSequences.emplace_back().Sequence.Segments.push_back(
        Segment(&object.GetTransform(), R"({"$type": "ScaleTweenAction", "to": [2, 2, 2]})"));
    // The alpha of 1 gives one second, and the scale animation adds its default second after it.
    // With an alpha of 0.5 the total becomes 1.5, which shows that each Play builds the sequence
    // anew.
    EXPECT_EQ(spin.Play().FullDuration(), 2);
    group.SetAlpha(0.5f);
    EXPECT_EQ(spin.Play().FullDuration(), 1.5f);
    spin.Kill(true);
    EXPECT_EQ(object.GetTransform().LocalScale().x, 2);
}

TEST_F(TweenAnimations, CopiedSegmentIsIndependent) {
    std::unique_ptr<ATweenSegment> original = Segment(&group, FadeIn);
    std::unique_ptr<ATweenSegment> copy = Utils::JsonUtils::JsonCopy(*original);
    // The cast is unchecked and relies on the copy having the same class as the original.
    auto& action = *static_cast<ObjectTweenSegment&>(*copy).ObjectAction;
    EXPECT_EQ(action.Duration, 1);
    action.Duration = 5;
    EXPECT_EQ(static_cast<ObjectTweenSegment&>(*original).ObjectAction->Duration, 1);
    // The action is duplicated, but the target is still the same object, not a copy of it.
    EXPECT_EQ(static_cast<ObjectTweenSegment&>(*copy).Target, &group);
}

TEST_F(TweenAnimations, ToggleAnimatesOnlyIfItsStateChanges) {
    auto& toggle = object.AddComponent<StateControls::TweenToggleState>();
    toggle.OnAnimation.Segments.Segments.push_back(Segment(&group, FadeIn));
    toggle.OffAnimation.Segments.Segments.push_back(Segment(&group, R"({"$type": "CanvasGroupFadeTweenAction", "to": 0, "duration": 1})"));
    toggle.SetState(true);
    application.Frame(0.5);
    // The state is already on, so the running fade must not restart, which would put the alpha
    // back to 0.
    toggle.SetState(true);
    EXPECT_FLOAT_EQ(group.Alpha(), 0.5f);
    EXPECT_TRUE(toggle.IsAnimating());
    // An unchanged state still has an effect when set immediately: it finishes the fade.
    toggle.SetState(true, true);
    EXPECT_EQ(group.Alpha(), 1);
    toggle.SetState(false, true);
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_FALSE(toggle.IsAnimating());
}

}  // namespace
}  // namespace Orvo::Tweening
