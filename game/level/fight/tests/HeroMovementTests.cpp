/*
 * Tests how touches move the hero sideways and engage manual aiming, how a drone recoils and
 * follows the hero, and where the shots of a weapon start. The touch tests share a fixture with a
 * ground, a camera looking down and an aim control across the whole canvas. They press with
 * TouchDown, move the finger in world units through Drag, and then compare the hero's x or the
 * state of the aim control. The fixture keeps the finger position between drags, so movements add
 * up until a test resets it. The drone and muzzle tests build their own objects in the plain
 * HeroTest scene.
 */
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "game/level/fight/attachments/RangedWeaponController.h"
#include "game/level/fight/hero/DroneShootReaction.h"
#include "game/level/fight/hero/HeroUnit.h"
#include "game/level/fight/hero/HeroUnitHorizontalMovement.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/targeting/ManualAimInputDetection.h"
#include "game/level/fight/targeting/ManualAimTargetResolver.h"
#include "game/level/fight/tests/HeroTest.h"

namespace Entities::Level {
namespace {

// A weapon without a target of its own, which counts the calls of ClearTarget, so that a test can
// see how often aiming made it drop its target.
class Gun : public AAttachmentController, public IWeaponWithManualAim {
public:
    void ResetCooldown() override {}
    Engine::Transform* RotationObject() override { return &GetTransform(); }
    IUnit* Target() override { return nullptr; }
    Engine::Transform* ShootOrigin() override { return &GetTransform(); }
    void ClearTarget() override { ++searches; }
    bool IsReadyToShowAimPreview() override { return true; }
    int searches = 0;
};

// A field that the camera shows from above, with 10 pixels per unit, so that tests can touch any position.
class FingerOnTheField : public HeroTest {
protected:
    FingerOnTheField() {
        // The settings written by HeroTest name "aimTarget" as the prefab for manual aiming, so
        // the file has to exist before a weapon starts to load it.
        content.Write("aimTarget.json", R"({"components": ["ManualAimTarget"]})");
        // The ground is on layer 9, and the layerMask of the aim control is 512 = 1 << 9, so
        // touches are projected onto the ground and nothing else. With a smoothTime of 0 the hero
        // follows within the frame of the drag, which lets the tests compare positions right after
        // it.
        StartScene(R"(, "manualAimInputDetection": "#Level/Canvas/Aim")", R"(, {"name": "Time", "components": ["TimeScaleManager"]},
            {"name": "Arrow", "components": ["SpriteRenderer", "FollowTargetPosition"]},
            {"name": "Ground", "layer": 9, "components": [{"$type": "BoxCollider", "size": [400, 0.1, 400]}]},
            {"name": "Camera", "position": [0, 50, 0], "rotation": [90, 0, 0], "components": [{"$type": "Camera", "orthographic": true, "orthographicSize": 50}, "CameraService"]},
            {"name": "Canvas", "components": ["RectTransform", "Canvas", "ParentViewBehaviourEnable"], "children": [
                {"name": "Aim", "components": [{"$type": "RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]}, "Image",
                    {"$type": "ManualAimInputDetection", "layerMask": 512, "unlockRequirement": {"$type": "CompoundRequirement"}}]}]})",
                   R"(, {"$type": "HeroUnitHorizontalMovement", "smoothTime": 0,
                       "indicators": [{"boneName": "", "follower": "#Level/Arrow", "renderer": "#Level/Arrow", "fadeAlpha": true}]})");
        aim = level->GetComponent<LevelScene>()->Get<ManualAimInputDetection>();
    }
    void Drag(float units) {
        // An orthographicSize of 50 is half the visible height, so the screen height covers 100
        // units. At a height of 1000 pixels, a drag of 2 units moves the finger by 2 * 1000 / 100
        // = 20 pixels.
        finger.x += units * static_cast<float>(Engine::Screen::Size().y) / 100;
        Engine::Input::TouchMove(0, finger);
        Run(0.02);
    }
    float HeroX() const { return hero->GetTransform().Position().x; }

    ManualAimInputDetection* aim = nullptr;
    Engine::Vector2 finger = Engine::Vector2(Engine::Screen::Size()) * 0.5f;
};

TEST_F(FingerOnTheField, MovesTheHeroWithinItsLimits) {
    hero->GetTransform().SetPosition({1, 0, -5});
    Engine::Input::TouchDown(0, finger);
    Drag(1);
    EXPECT_NEAR(HeroX(), 2, 0.05f);
    // The hero would reach 2 + 9 = 11, but stops at the limit of 4.
    Drag(9);
    EXPECT_NEAR(HeroX(), 4, 0.05f);

    TimeScaleManager::Pause pause(Find<TimeScaleManager>("Time"));
    Drag(-5);
    EXPECT_NEAR(HeroX(), 4, 0.05f);
    // Assigning an empty Pause ends the pause. The next drag still leaves the hero at 4, because
    // the touch starts afresh from where the finger is now. The drag after it counts from there: 4
    // - 2 = 2. Neither the way made during the pause nor the distance dragged beyond the limit is
    // made up for.
    pause = {};
    Drag(-5);
    EXPECT_NEAR(HeroX(), 4, 0.05f) << "Finger movement during the pause is ignored";
    Drag(-2);
    EXPECT_NEAR(HeroX(), 2, 0.05f);
    Engine::Input::TouchUp(0);
    // The touch starts 100 pixels further to the right. The hero stays at 2, since he follows the
    // movement of a finger and not its position.
    Engine::Input::TouchDown(0, finger + Engine::Vector2(100, 0));
    Run(0.1);
    EXPECT_NEAR(HeroX(), 2, 0.05f) << "A new touch doesn't move the hero";
    Engine::Input::TouchUp(0);
}

TEST_F(FingerOnTheField, MovesTheHeroIfTheTouchedElementHasDisappeared) {
    // The button becomes a later sibling of the aim control on the same canvas, so it lies in
    // front and receives the touch at the centre of the screen.
    Engine::StageObject& button = Engine::StageObject::Create("Button", aim->GetObject().Parent());
    button.AddComponent<Engine::Image>();
    button.AddComponent<Engine::Button>();
    auto& group = button.AddComponent<Engine::CanvasGroup>();
    hero->GetTransform().SetPosition({0, 0, -5});
    // In the first pass the button keeps the touch and the hero stays at 0. In the second the
    // button stops blocking after it was pressed, and the aim control takes over the touch. The
    // drag of 20 is used up by this handover, so that just the last drag counts and the hero ends
    // at 1, not at his limit of 4.
    for (bool disappears : {false, true}) {
        Engine::Input::TouchDown(0, finger);
        group.SetBlocksRaycasts(!disappears);
        Drag(20);
        Drag(1);
        EXPECT_NEAR(HeroX(), disappears ? 1 : 0, 0.05f);
        EXPECT_EQ(aim->IsPointerDown(), disappears);
        Engine::Input::TouchUp(0);
        EXPECT_FALSE(aim->IsPointerDown());
        EXPECT_NE(button.GetComponent<Engine::Button>()->State(), Engine::SelectionState::Pressed);
        // Drag has moved the finger by 21 units, so it must return to the centre to hit the button
        // in the next pass.
        finger = Engine::Vector2(Engine::Screen::Size()) * 0.5f;
    }
}

TEST_F(FingerOnTheField, NoLongerMovesTheHeroAfterThePlayerWasAway) {
    hero->GetTransform().SetPosition({0, 0, -5});
    Engine::Input::TouchDown(0, finger);
    Drag(1);
    // The application is paused and resumed without a TouchUp. The touch must be forgotten all the
    // same, so that the second drag leaves the hero at 1 instead of taking him to 2.
    for (bool isAway : {true, false}) Engine::Application::Pause(isAway);
    EXPECT_FALSE(aim->IsPointerDown());
    EXPECT_FALSE(aim->IsAimEngaged());
    Drag(1);
    EXPECT_NEAR(HeroX(), 1, 0.05f);
}

TEST_F(FingerOnTheField, ShowsTheMovementArrowWhileTouching) {
    auto& arrow = Find<Engine::SpriteRenderer>("Arrow");
    EXPECT_EQ(arrow.GetColor().a, 0);
    Engine::Input::TouchDown(0, finger);
    // Half a second is enough for the arrow to fade completely, so its alpha can be compared with
    // exactly 1, and with exactly 0 after the release.
    Run(0.5);
    EXPECT_EQ(arrow.GetColor().a, 1);
    Engine::Input::TouchUp(0);
    Run(0.5);
    EXPECT_EQ(arrow.GetColor().a, 0);
}

TEST_F(FingerOnTheField, AimsWeaponsStraightAhead) {
    Gun& gun = Engine::StageObject::Create("Gun").AddComponent<Gun>();
    gun.GetTransform().SetPosition({2, 1, 0});
    RunInstance run(nullptr);
    auto accepted = [](IUnit&) { return true; };
    auto refused = [](IUnit&) { return false; };
    TargetFilter all = accepted, none = refused;
    std::shared_ptr<ITargetResolver> resolver = ManualAimTargetResolver().GetCopy();
    resolver->Initialize(run, gun);
    // The aim target needs time to load. After these frames, a lookup that finds nothing does so
    // because no finger is down.
    Run(0.1);
    EXPECT_EQ(resolver->GetTargetByFilter(run, gun, &all), nullptr);

    Engine::Input::TouchDown(0, finger);
    IUnit* target = resolver->GetTargetByFilter(run, gun, &all);
    ASSERT_TRUE(target);
    // The target lies 30 units ahead of the gun on the z axis: (2, 1, 0) becomes (2, 1, 30). For a
    // muzzle at (-1, 0, 3) the same distance gives (-1, 0, 33), so shots from several muzzles stay
    // parallel instead of meeting in one point.
    EXPECT_EQ(target->Position(), Engine::Vector3(2, 1, 30));
    EXPECT_EQ(target->GetRandomTargetPosition(Engine::Vector3(-1, 0, 3)), Engine::Vector3(-1, 0, 33)) << "Each muzzle shoots straight ahead";
    EXPECT_EQ(resolver->GetTargetByFilter(run, gun, &none), nullptr);
    EXPECT_TRUE(resolver->ShouldRotateTowardsTargetInstantly());
    Engine::Input::TouchUp(0);
    EXPECT_EQ(resolver->GetTargetByFilter(run, gun, &all), nullptr);
    // There were four lookups but just one press and one release, so the count of 2 shows that the
    // gun's target isn't cleared by each lookup.
    EXPECT_EQ(gun.searches, 2);

    // A target that is still loading when its weapon is terminated must be released.
    std::shared_ptr<ITargetResolver> late = resolver->GetCopy();
    resolver->Terminate();
    late->Initialize(run, gun);
    late->Terminate();
    // Lets the load that was begun by late finish after its Terminate. A target left behind would
    // show up as a listener or a child of the aim control.
    Run(0.2);
    EXPECT_FALSE(aim->SignalAimEngagedChanged.HasListeners());
    EXPECT_TRUE(aim->GetObject().Children().empty());
}

TEST_F(FingerOnTheField, StopsAimingIfTheAimControlIsDisabled) {
    std::string received;
    aim->SignalAimEngagedChanged.AddListener([&](bool engaged) { received += engaged ? '+' : '-'; });
    Engine::Input::TouchDown(0, finger);
    EXPECT_TRUE(aim->IsAimEngaged());
    // Disabling the control has to end the aiming by itself, with a single '-' and before the
    // finger is lifted.
    aim->GetObject().SetActive(false);
    EXPECT_FALSE(aim->IsPointerDown());
    EXPECT_EQ(received, "+-");
    Engine::Input::TouchUp(0);
}

TEST_F(HeroTest, ADroneReturnsToItsPositionAfterEachShot) {
    StartScene("", R"(, {"name": "Drone", "position": [1, 2, 3], "components": ["DroneShootReaction"], "children": [{"name": "Gun"}]})");
    Engine::Transform& drone = level->FindChild("Drone")->GetTransform();
    Gun& gun = level->FindChild("Drone")->FindChild("Gun")->AddComponent<Gun>();
    // The gun was added after the scene had started, so the drone has to find it and listen to its
    // signal during these frames. A "Shoot" sent earlier could be missed.
    Run(1.1);
    gun.AnimationSignal().Dispatch("Cooldown");
    Run(0.1);
    EXPECT_EQ(drone.LocalPosition(), Engine::Vector3(1, 2, 3));
    gun.AnimationSignal().Dispatch("Shoot");
    Run(0.1);
    // The shot pushes the drone back from z = 3 and squashes it. Afterwards it must be back at its
    // place in the scene, (1, 2, 3), and not at the origin.
    EXPECT_LT(drone.LocalPosition().z, 2.9f);
    EXPECT_LT(drone.LocalScale().y, 1);
    Run(4);
    EXPECT_EQ(drone.LocalPosition(), Engine::Vector3(1, 2, 3));
    EXPECT_EQ(drone.LocalRotation(), Engine::Quaternion(1, 0, 0, 0));
    EXPECT_EQ(drone.LocalScale(), Engine::Vector3(1));
}

TEST_F(HeroTest, ADroneChangesSidesAtTheEdgeOfTheField) {
    StartScene(
        "",
        R"(, {"name": "Drone", "position": [2, 1, 0], "components": [{"$type": "PlayerDroneFollower", "target": "#Level/Hero", "maxSpeed": 0}]})");
    Engine::Transform& drone = level->FindChild("Drone")->GetTransform();
    Run(0.1);
    hero->GetTransform().SetPosition({0.4f, 0, 0});
    Run(2);
    EXPECT_NEAR(drone.Position().x, 2, 0.01f) << "Small steps don't matter";
    // On its old side the drone would go to 5 + 2 = 7. It has to end up on the other side of the
    // hero instead, at about 2.5.
    hero->GetTransform().SetPosition({5, 0, 0});
    Run(8);
    EXPECT_LT(drone.Position().x, 5);
    EXPECT_NEAR(drone.Position().x, 2.5f, 0.1f);
}

TEST_F(HeroTest, AWeaponShootsFromTheMuzzleOfTheModel) {
    StartScene("", R"(, {"name": "Bow", "components": [{"$type": "RangedWeaponController", "shootOriginList": ["#Level/Bow/Tip"]}], "children": [
        {"name": "Tip"}, {"name": "Figure", "components": ["HeroUnitController"], "children": [
            {"name": "Model", "components": [{"$type": "HeroUnit", "shootOrigin": "#Level/Bow/Figure/Model/Hand"}], "children": [{"name": "Hand"}]}]}]})");
    auto& bow = Find<RangedWeaponController>("Bow");
    EXPECT_EQ(bow.ShootOrigin()->GetObject().Name(), "Hand");
    // The object disappears with the next frame, hence the Run before the second check.
    // ShootOrigin must then fall back to the weapon's own list and not hold on to the Hand of the
    // destroyed model.
    Engine::Destroy(&bow.GetObject().GetComponentInChildren<HeroUnit>()->GetObject());
    Run(0.02);
    EXPECT_EQ(bow.ShootOrigin()->GetObject().Name(), "Tip") << "The next model has no muzzle";
}

}  // namespace
}  // namespace Entities::Level
