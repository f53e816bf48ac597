/*
 * Checks the tween shortcuts for moving, typing and resizing. Each test starts a tween on a
 * component, advances time with Frame and compares the result, often after moving or destroying
 * something the tween depends on. The fixture supplies a card to move and a target to move to, and
 * kills remaining tweens at the end.
 */
#include "engine/Application.h"
#include "engine/objects/StageObject.h"
#include "engine/ui/InputField.h"
#include "framework/core/presentation/FluentExtensions.h"

namespace Orvo::Core {
namespace {

using Engine::StageObject;
using Engine::Transform;
using Engine::Vector3;

class TweenExtensions : public testing::Test {
protected:
    ~TweenExtensions() override { Engine::Tweens::KillAll(); }
    // Positions are sums of many small float steps, so they are compared by distance with a small
    // tolerance.
    static void ExpectNear(const Vector3& actual, const Vector3& expected) {
        EXPECT_LT(glm::distance(actual, expected), 1e-4f) << actual.x << " " << actual.y;
    }

    Engine::Application application;
    Transform& card = StageObject::Create("card").GetTransform();
    Transform& target = StageObject::Create("target").GetTransform();
};

TEST_F(TweenExtensions, BlendablePunchesAddUpAndReturnToRest) {
    FluentExtensions::DOBlendablePunchPosition(card, {1, 0, 0}, 1);
    FluentExtensions::DOBlendableShakeLocalPosition(card, 1, {0, 1, 0});
    application.Frame(0.05);
    EXPECT_NE(card.Position().x, 0);
    EXPECT_NE(card.Position().y, 0);
    // Both effects must add their offsets to the current position instead of setting it. The shift
    // of 5 made halfway through then survives, and the card rests at 5 rather than 0.
    card.SetPosition(card.Position() + Vector3(5, 0, 0));
    application.Frame(1);
    ExpectNear(card.Position(), {5, 0, 0});
}

TEST_F(TweenExtensions, MoveFollowsItsMovingTarget) {
    // Without auto-kill the tween outlives its end, so GoTo can be used on it below.
    Engine::Ref<Engine::Tween> move = &FluentExtensions::DOMove(card, target, 1).SetEase(Engine::Ease::Linear).SetAutoKill(false);
    target.SetPosition({10, 0, 0});
    application.Frame(0.5);
    ExpectNear(card.Position(), {5, 0, 0});
    target.SetPosition({20, 4, 0});
    application.Frame(0.5);
    // The end follows the target's current position, not the one it had when the move began.
    ExpectNear(card.Position(), {20, 4, 0});
    target.SetPosition({0, 1, 0});
    move->GoTo(1);
    ExpectNear(card.Position(), {0, 1, 0});
}

TEST_F(TweenExtensions, MoveEndsAtTheLastPositionOfATargetThatWasDestroyedBeforeItBegan) {
    target.SetPosition({10, 0, 0});
    FluentExtensions::DOMove(card, target, 1).SetDelay(1);
    Engine::DestroyNow(&target.GetObject());
    // Two seconds cover the delay and the move. The target is gone before the move begins, so its
    // position must have been remembered earlier.
    application.Frame(2);
    ExpectNear(card.Position(), {10, 0, 0});
}

TEST_F(TweenExtensions, ParabolaMovesInAnArcToTheTarget) {
    target.SetPosition({10, 0, 0});
    FluentExtensions::DOMoveParabola(card, target, {0, 0, -1}, 2, 1, true).SetEase(Engine::Ease::Linear);
    application.Frame(0.5);
    // Halfway along, the card is at the top of the arc, 2 above the straight line.
    ExpectNear(card.Position(), {5, 2, 0});
    Engine::DestroyNow(&target.GetObject());
    application.Frame(0.6);
    ExpectNear(card.Position(), {10, 0, 0});
    // The card faces along its last step, from (5, 2) down to (10, 0), and not along the final
    // slope of the curve.
    ExpectNear(card.Forward(), glm::normalize(Vector3(5, -2, 0)));
    EXPECT_FLOAT_EQ(FluentExtensions::ParabolaEase()(1, 2), 1);
}

TEST_F(TweenExtensions, TextIsTypedIntoAFieldUntilTheFieldIsDestroyed) {
    auto& field = StageObject::Create("name").AddComponent<Engine::InputField>();
    std::vector<std::string> received;
    field.TextChanged.AddListener([&](const std::string& text) { received.push_back(text); });
    FluentExtensions::DOText(field, "Їжак", 1).SetEase(Engine::Ease::Linear);
    application.Frame(0.5);
    application.Frame(0.6);
    // Half of four letters are two, each taking two bytes in UTF-8, and the listener hears one
    // change per frame.
    EXPECT_EQ(received, (std::vector<std::string>{"Їж", "Їжак"}));

    FluentExtensions::DOText(field, "Anna", 1);
    Engine::DestroyNow(&field.GetObject());
    application.Frame(0.5);
    // The tween must end with its field, so no third text arrives.
    EXPECT_EQ(received.size(), 2u);
}

TEST_F(TweenExtensions, SizesCanSnapToWholeNumbers) {
    auto& rect = StageObject::Create("bar").AddComponent<Engine::RectTransform>();
    // A quarter of the way to 10 is 2.5, which snapping rounds to 3. The height of 7 must stay as
    // it is.
    for (auto [snapping, width] : {std::pair{false, 2.5f}, {true, 3}}) {
        rect.SetSizeDelta({0, 7});
        FluentExtensions::DOSizeDeltaX(rect, 10, 1, snapping).SetEase(Engine::Ease::Linear);
        application.Frame(0.25);
        EXPECT_FLOAT_EQ(rect.SizeDelta().x, width);
        EXPECT_EQ(rect.SizeDelta().y, 7);
        // Otherwise the first tween would go on changing the width in the second round.
        Engine::Tweens::KillAll();
    }
}

}  // namespace
}  // namespace Orvo::Core
