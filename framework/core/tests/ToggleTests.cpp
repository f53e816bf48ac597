/*
 * Checks that switching a toggle updates the objects, colours or canvas group assigned to it,
 * either over time or at once. SetState takes the new state and an optional flag for an immediate
 * change; without the flag, fades advance as the test calls Frame. CombinedToggleReceiver sits in
 * front of other toggles and derives their state from the requests of several sources.
 */
#include "engine/Application.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "framework/core/presentation/Toggles.h"

namespace Orvo::StateControls {
namespace {

using Engine::Color;
using Engine::StageObject;

class Toggles : public testing::Test {
protected:
    // Declared before the object, because members are initialised in this order and the object is
    // created while the application exists.
    Engine::Application application;
    StageObject& object = StageObject::Create("object");
};

TEST_F(Toggles, ObjectsOfBothStatesStayActive) {
    StageObject& only = StageObject::Create("only");
    StageObject& both = StageObject::Create("both");
    auto& toggle = object.AddComponent<ToggleStageObject>();
    toggle.OnObjects = {&both};
    // An object in both lists must end up active in either state, so switching one list off may
    // not have the last word. Null entries are skipped.
    toggle.OffObjects = {&only, &both, nullptr};
    toggle.SetState(true);
    EXPECT_FALSE(only.IsActive());
    EXPECT_TRUE(both.IsActive());
    toggle.SetState(false);
    EXPECT_TRUE(only.IsActive());
    EXPECT_TRUE(both.IsActive());
}

TEST_F(Toggles, ColoursFadeUnlessSetImmediately) {
    auto& toggle = object.AddComponent<ToggleColor>();
    auto& image = object.AddComponent<Engine::Image>();
    toggle.Items = {{&image, Color::White, Color::Black}};
    toggle.FadeDuration = 1;
    toggle.SetState(false, true);
    EXPECT_EQ(image.GetColor(), Color::Black);
    toggle.SetState(true);
    application.Frame(0.5);
    EXPECT_GT(image.GetColor().r, 0);
    EXPECT_LT(image.GetColor().r, 1);
    // The two frames add up to 1.1 seconds, past the one-second fade.
    application.Frame(0.6);
    EXPECT_EQ(image.GetColor(), Color::White);
    toggle.SetState(false);
    // The immediate change has to stop the fade to black that has just begun, or the next frame
    // would darken the image again.
    toggle.SetState(true, true);
    application.Frame(2);
    EXPECT_EQ(image.GetColor(), Color::White) << "The fade must have ended";
}

TEST_F(Toggles, HiddenCanvasGroupIsNotInteractable) {
    auto& toggle = object.AddComponent<ToggleCanvasGroup>();
    auto& group = object.AddComponent<Engine::CanvasGroup>();
    toggle.Group = &group;
    toggle.SetState(false);
    // Interaction is switched off before any frame has passed, while the alpha still has to fade.
    EXPECT_FALSE(group.IsInteractable());
    application.Frame(1);
    EXPECT_EQ(group.Alpha(), 0);
    toggle.SetState(true, true);
    EXPECT_EQ(group.Alpha(), 1);
    EXPECT_TRUE(group.BlocksRaycasts());
}

TEST_F(Toggles, ReceiverKeepsOneRequestPerSourceUntilItIsDestroyed) {
    StageObject& target = StageObject::Create("target");
    auto& toggle = target.AddComponent<ToggleStageObject>();
    auto& receiver = object.AddComponent<CombinedToggleReceiver>();
    receiver.Targets = {&toggle};
    Engine::Signal<> first;
    {
        // The inner scope destroys this signal before the receiver, which must then drop its
        // request.
        Engine::Signal<> second;
        receiver.AddRequest(&first, false);
        receiver.AddRequest(&second, true);
        EXPECT_TRUE(toggle.State());
        // By default one true request is enough. The new mode applies to State() without a further
        // request, and first still asks for false.
        receiver.Combine = CombinedToggleReceiver::Mode::All;
        EXPECT_FALSE(receiver.State());
        // A second request from the same source replaces its earlier one.
        receiver.AddRequest(&first, true);
        EXPECT_TRUE(toggle.State());
        receiver.AddRequest(&second, false);
        EXPECT_FALSE(toggle.State());
    }
    // With second gone, the remaining request from first is true, which satisfies All.
    EXPECT_TRUE(receiver.State());
}

}  // namespace
}  // namespace Orvo::StateControls
