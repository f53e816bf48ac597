/*
 * Checks how features are presented when they are unlocked, and how views follow an unlock
 * requirement. The fixture writes a switchable requirement and two features as content, builds
 * objects from templates and advances time in small steps. The overlay tests queue features, wait
 * until the continue button takes effect, click it and let the fly-in end. At that point the
 * feature is unlocked, the overlay reports it, and the next one in the queue follows.
 */
#include "engine/Application.h"
#include "engine/animation/Animator.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Text.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/LockedDisplayView.h"
#include "framework/stats/unlockables/ManualToggleRequirement.h"
#include "framework/stats/unlockables/SharedRequirement.h"
#include "framework/ui/features/FeatureDisplay.h"
#include "framework/ui/features/FeatureTutorials.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"
#include "framework/ui/features/UnlockableViews.h"

namespace Entities::Features {
namespace {

class Flag : public Engine::DataSheet, public ITutorialFlag {
public:
    static void Describe(Engine::TypeBuilder<Flag>&) {}
    bool IsCompleted() const override { return _isCompleted; }
    void SetIsCompleted(bool completed) override { _isCompleted = completed; }

private:
    bool _isCompleted = false;
};
const Engine::Described<Flag> flag;

// Holds a tutorial action and a wait condition as fields, so that both can be created from a
// template by their type names.
struct Step : Engine::Component {
    static void Describe(Engine::TypeBuilder<Step>& type) { type.Fields<&Step::action, &Step::wait>(); }
    std::unique_ptr<Orvo::Tutorials::ATutorialAction> action;
    std::unique_ptr<Orvo::Tutorials::ATutorialWaitUntil> wait;
};
const Engine::Described<Step> step;

class FeatureViews : public testing::Test {
protected:
    FeatureViews() {
        Engine::StageObject::Create("Game").AddComponent<Orvo::Core::DefaultGame>();
        // The requirement lies in an asset of its own, so a test can load the same asset and
        // switch it for all views that refer to it.
        content.Write("data/toggle.json", R"({"$type": "SharedRequirementDefinition", "requirement": {"$type": "ManualToggleRequirement"}})");
        for (std::string id : {"map", "shop"}) {
            content.Write(fmt::format("data/{}.json", id),
                          fmt::format(R"({{"$type": "FeatureDefinition", "uniqueID": "{0}", "name": {{"fallback": "{0}"}}}})", id));
        }
    }
    Engine::StageObject& Make(std::string_view json) {
        // The counter gives each template its own path, so a later call can't receive an earlier
        // template.
        std::string id = fmt::format("templates/{}", ++made);
        content.Write(id + ".json", json);
        return Engine::Instantiate(Engine::Assets::GetTemplate(id));
    }
    FeatureDefinition& Feature(std::string_view id) { return *Engine::Assets::Load<FeatureDefinition>(fmt::format("data/{}", id)); }
    void Frames(double seconds) {
        // Runs whole steps of 0.05 seconds. The repeated subtraction can leave a tiny remainder
        // that adds one more step, so treat the waiting times in the tests as approximate.
        for (double step = 0.05; seconds > 0; seconds -= step) application.Frame(step);
    }

    Engine::ContentFolder content;
    Engine::Application application;
    int made = 0;
};

class UnlockOverlay : public FeatureViews {
protected:
    UnlockOverlay() {
        content.Write(
            "overlay.json",
            R"({"$type": "AnimatorController", "states": [{"name": "FeatureUnlocking"}, {"name": "FeatureIdle"}, {"name": "FeatureFlyIn"}]})");
        // The tween that fades in the target for one second is used as the fly-in. The animator
        // states carry nothing but their names, which the tests read to see the current phase.
        object = &Make(R"({"name": "Overlay", "components": ["Canvas", "CanvasGroup", {"$type": "Animator", "controller": "overlay"},
            {"$type": "TweenAnimationController", "segments": [
                {"$type": "ObjectTweenSegment", "target": "#shown", "action": {"$type": "CanvasGroupFadeTweenAction", "to": 1, "duration": 1}}]},
            {"$type": "FeatureUnlockOverlay", "canvasGroup": "#Overlay", "nameText": "#Overlay/Name", "continueButton": "#Overlay/Continue",
             "animator": "#Overlay", "featureTargetTransform": "#Overlay/Shown", "featureTargetFlyinTween": "#Overlay"}],
            "children": [{"name": "Name", "components": ["Text"]}, {"name": "Continue", "components": ["Button"]},
                         {"name": "Shown", "components": ["RectTransform", {"$type": "CanvasGroup", "$id": "shown"}]}]})");
        overlay = object->GetComponent<FeatureUnlockOverlay>();
        overlay->FeatureUnlockOverlayFinished.AddListener([this](FeatureDefinition* feature) {
            // This runs inside the event, so it proves that the feature is unlocked before the
            // overlay reports it as finished.
            EXPECT_TRUE(feature->IsUnlocked());
            finished += feature->UniqueID() + " ";
        });
        button = object->FindChild("Continue")->GetComponent<Engine::Button>();
    }
    // Disabling the overlay can finish the current feature, which calls the listener above. That
    // listener writes to finished, so the object has to go while this fixture's members still
    // exist.
    ~UnlockOverlay() override { Engine::DestroyNow(object); }
    std::string_view State() const { return object->GetComponent<Engine::Animator>()->CurrentState(); }
    float Alpha() const { return object->GetComponent<Engine::CanvasGroup>()->Alpha(); }

    Engine::StageObject* object;
    FeatureUnlockOverlay* overlay;
    Engine::Button* button;
    std::string finished;
};

TEST_F(UnlockOverlay, PresentsUnlockedFeaturesInSequence) {
    EXPECT_EQ(Alpha(), 0);
    overlay->DisplayFeatureUnlock(Feature("map"));
    overlay->DisplayFeatureUnlock(Feature("shop"));
    // The second call must not replace the feature on display, so shop waits in the queue.
    EXPECT_EQ(object->FindChild("Name")->GetComponent<Engine::Text>()->GetText(), "map");
    Frames(0.45);
    // This click comes too early and is ignored, as the state below shows. The same click about
    // 0.1 seconds later is accepted.
    button->Click();
    EXPECT_EQ(State(), "FeatureUnlocking");
    EXPECT_EQ(Alpha(), 1);
    Frames(0.1);
    button->Click();
    Frames(1.1);
    // The tween of one second is over and the overlay is already fading, but the feature stays
    // locked until the presentation has ended completely.
    EXPECT_EQ(State(), "FeatureFlyIn");
    EXPECT_FALSE(Feature("map").IsUnlocked());
    EXPECT_LT(Alpha(), 1);
    Frames(0.3);
    EXPECT_EQ(finished, "map ");
    EXPECT_EQ(object->FindChild("Name")->GetComponent<Engine::Text>()->GetText(), "shop");
    Frames(0.6);
    button->Click();
    Frames(1.5);
    EXPECT_EQ(finished, "map shop ");
    EXPECT_FALSE(overlay->IsVisible());
}

// If the overlay is disabled, it finishes the current feature. Otherwise, the queue would wait forever for an animation that can't end.
TEST_F(UnlockOverlay, FinishesTheCurrentFeatureWhenDeactivated) {
    overlay->DisplayFeatureUnlock(Feature("map"));
    overlay->DisplayFeatureUnlock(Feature("shop"));
    Frames(0.6);
    button->Click();
    Frames(0.2);
    // The fly-in has run for about 0.2 seconds. The feature must be finished within this call, as
    // no frame follows before the check.
    object->SetActive(false);
    EXPECT_EQ(finished, "map ");
    // Time that passes while the overlay is inactive must not use up the next feature. Shop is
    // presented after the overlay is active again, and needs its own wait and click.
    Frames(0.2);
    object->SetActive(true);
    EXPECT_EQ(object->FindChild("Name")->GetComponent<Engine::Text>()->GetText(), "shop");
    Frames(0.6);
    button->Click();
    Frames(1.5);
    EXPECT_EQ(finished, "map shop ");
}

// While the game ends, nothing is saved any more. So the feature must stay locked, and be presented at the next start.
TEST_F(UnlockOverlay, UnlocksNothingWhileTheGameQuits) {
    overlay->DisplayFeatureUnlock(Feature("map"));
    Engine::Application::Quit();
    Frames(0.05);
    // Without the call to Quit, this would finish and unlock the current feature, as in the test
    // above.
    object->SetActive(false);
    EXPECT_EQ(finished, "");
    EXPECT_FALSE(Feature("map").IsUnlocked());
}

TEST_F(UnlockOverlay, CoversItsTargetOnAnotherCanvas) {
    auto& other = Make(R"({"name": "Hud", "components": ["Canvas"], "children": [{"name": "Tab", "components": ["RectTransform"]}]})");
    other.GetComponent<Engine::Canvas>()->SetRenderMode(Engine::RenderMode::World);
    // The scale of 2 makes the world size of the tab differ from its size on the canvas, so values
    // can't simply be taken over from world space. Pivot, size and position are set to distinct
    // values to show that each of them is matched.
    other.GetTransform().SetLocalScale(Engine::Vector3(2));
    auto& tab = *other.FindChild("Tab")->GetComponent<Engine::RectTransform>();
    tab.SetPivot({0, 1});
    tab.SetSizeDelta({80, 30});
    tab.SetAnchoredPosition({-40, 25});
    overlay->DisplayFeatureUnlock(Feature("map"), &tab);
    auto& shown = *object->FindChild("Shown")->GetComponent<Engine::RectTransform>();
    EXPECT_EQ(shown.Pivot(), tab.Pivot());
    EXPECT_NEAR(glm::length(shown.SizeDelta() - Engine::Vector2(80, 30)), 0, 1e-3);
    // The canvases differ in scale, so both positions are converted to the units of their own
    // canvas before they are compared.
    Engine::Vector3 position = object->GetTransform().InverseTransformPoint(shown.Position());
    EXPECT_NEAR(glm::length(position - other.GetTransform().InverseTransformPoint(tab.Position())), 0, 1e-3);
}

TEST_F(UnlockOverlay, TutorialUnlocksAFeatureAndWaitsForTheOverlay) {
    content.Write("data/flag.json", R"({"$type": "Flag"})");
    content.Write("data/arena.json", R"({"$type": "FeatureDefinition", "uniqueID": "arena", "unlockTutorialFlag": "data/flag"})");
    auto& step = *Make(
                      R"({"components": [{"$type": "Step", "action": {"$type": "FeatureEvaluateUnlockedTutorialAction", "feature": "data/arena"},
        "wait": {"$type": "TutorialWaitUntilFeatureUnlockOverlayFinished", "feature": "data/arena"}}]})")
                      .GetComponent<Step>();
    int done = 0;
    step.wait->RegisterCallback({&step, [&] { ++done; }});
    // Registering for the same owner again replaces the first callback. With both in place, done
    // would be 2 at the end.
    step.wait->RegisterCallback({&step, [&] { ++done; }});
    // The overlay is busy with map when the tutorial unlocks arena, so arena has to queue behind
    // it.
    overlay->DisplayFeatureUnlock(Feature("map"));
    // Evaluating the feature completes its tutorial flag, which unlocks it and hands it to the
    // overlay without a direct call from the test.
    step.action->Execute();
    EXPECT_TRUE(Engine::Assets::Load<Flag>("data/flag")->IsCompleted());
    // The first round ends the presentation of map, which the wait must ignore. The second ends
    // that of arena and calls back once.
    for (int expected : {0, 1}) {
        Frames(0.6);
        button->Click();
        Frames(1.5);
        EXPECT_EQ(done, expected);
    }
    EXPECT_EQ(finished, "map arena ");
}

TEST_F(FeatureViews, FeatureDisplayIsAnimatedWhenTheFeatureIsUnlocked) {
    content.Write("data/feature.json", R"({"$type": "FeatureDefinition",
        "unlockCondition": {"$type": "SharedRequirement", "definition": "data/toggle"}})");
    auto& view = Make(
        R"({"name": "View", "components": [{"$type": "CanvasGroup", "$id": "group"}, {"$type": "FeatureDisplay", "feature": "data/feature",
        "showAnim": {"segments": [
            {"$type": "ObjectTweenSegment", "target": "#group", "action": {"$type": "CanvasGroupFadeTweenAction", "to": 0, "duration": 1}}]}}]})");
    auto& group = *view.GetComponent<Engine::CanvasGroup>();
    // The template has no parent view that would show it, so the test calls the view methods
    // itself.
    view.GetComponent<FeatureDisplay>()->OnShowView(nullptr);
    // The feature is still locked, so showing the display must not start the fade.
    EXPECT_EQ(group.Alpha(), 1);
    auto& requirement = *Engine::Assets::Load<Orvo::Unlockables::SharedRequirementDefinition>("data/toggle")->Requirement();
    // The cast relies on the type that the fixture has written to data/toggle.
    static_cast<Utils::ManualToggleRequirement&>(requirement).SetEnabledValue(true);
    Engine::Assets::Load<FeatureDefinition>("data/feature")->EvaluateUnlocked();
    Frames(0.5);
    // Half of the one-second fade from 1 to 0 has passed. The tolerance allows for one step of
    // 0.05 seconds.
    EXPECT_NEAR(group.Alpha(), 0.5, 0.06);
    view.GetComponent<FeatureDisplay>()->OnHideView(nullptr);
    // Undoes the fade, so that the 0 below must come from showing the display again. For a feature
    // that is already unlocked, the end state appears at once, without a frame.
    group.SetAlpha(1);
    view.GetComponent<FeatureDisplay>()->OnShowView(nullptr);
    EXPECT_EQ(group.Alpha(), 0);
}

}  // namespace
}  // namespace Entities::Features

namespace Entities::Unlockables {
namespace {

using UnlockableViews = Features::FeatureViews;

TEST_F(UnlockableViews, FollowTheirRequirementsWhileShown) {
    // Both views depend on the same requirement, one directly and the other through an unlocker
    // with a list, so they have to agree.
    auto& view = Make(R"({"name": "View", "components": ["LockedDisplayView", "ToggleStageObject",
        {"$type": "LockedDisplayViewController", "lockedDisplayView": "#View", "requirement": {"$type": "SharedRequirement", "definition": "data/toggle"}},
        {"$type": "UnlockableToggle", "unlockedToggle": "#View",
         "unlocker": {"requirements": [{"requirement": {"$type": "SharedRequirement", "definition": "data/toggle"}}]}}]})");
    auto& requirement = static_cast<Utils::ManualToggleRequirement&>(
        *Engine::Assets::Load<Orvo::Unlockables::SharedRequirementDefinition>("data/toggle")->Requirement());
    std::vector<Orvo::View::ABaseViewBehaviour*> views = {view.GetComponent<LockedDisplayViewController>(), view.GetComponent<UnlockableToggle>()};
    // Besides returning the state of the toggle, this checks that the locked display is hidden
    // exactly when the toggle is on.
    auto isOpen = [&] {
        bool isToggled = view.GetComponent<Orvo::StateControls::AToggleableBehaviour>()->State();
        EXPECT_EQ(view.GetComponent<LockedDisplayView>()->CurrentState() == LockedDisplayState::Hidden, isToggled);
        return isToggled;
    };
    for (auto* behaviour : views) behaviour->OnShowView(nullptr);
    EXPECT_FALSE(isOpen());
    requirement.SetEnabledValue(true);
    EXPECT_TRUE(isOpen());
    for (auto* behaviour : views) behaviour->OnHideView(nullptr);
    // Hidden views no longer follow the requirement, so they stay open although it isn't met any
    // more.
    requirement.SetEnabledValue(false);
    EXPECT_TRUE(isOpen());
}

}  // namespace
}  // namespace Entities::Unlockables
