/*
 * Turns the touches on a view element into signals for manual aiming. A press, drag or release is
 * projected from the camera into the level and sent as an aim point, while separate signals tell
 * when the finger goes down or up and when aiming starts or ends. The press and the aiming are
 * tracked apart, because a finger can be down while aiming isn't ready. Each way to end a press
 * goes through EndPress, so listeners get one release per press.
 */
#include "game/level/fight/targeting/ManualAimInputDetection.h"

#include "engine/Log.h"
#include "engine/input/EventSystem.h"
#include "engine/physics/Physics.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/scene/CameraService.h"
#include "framework/scheduling/taskqueue/ITutorialsManager.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void ManualAimInputDetection::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_unlockRequirement) {
        _unlockRequirement->AddFollower({this, &ManualAimInputDetection::RefreshRequirementState});
        // Followers are told about changes, so the current state must be read once here.
        RefreshRequirementState();
    }
}

// Ends the press here, because OnPointerUp isn't called on a disabled object.
void ManualAimInputDetection::OnDisable() {
    AViewBehaviour::OnDisable();
    EndPress();
}

void ManualAimInputDetection::RefreshRequirementState() {
    _isRequirementSatisfied = _unlockRequirement->Evaluate();
    // Ends only the aiming. The press goes on, so SignalAimReleased still follows when the finger
    // is lifted.
    if (!_isRequirementSatisfied) SetAimEngaged(false);
}

// Takes over a finger that was put down on an element that has disappeared since, such as a window that was closing.
void ManualAimInputDetection::OnPointerEnter(Engine::PointerEvent& event) {
    using Engine::EventSystem;
    // The finger must not be dragging anything, and this object must now be at the point where the
    // press began. A finger that slid in from elsewhere is therefore ignored.
    bool isFree = event.canClick && !event.dragged && EventSystem::ObjectAt(event.pressPosition) == &GetObject();
    if (!isFree) return;
    // The previous element gets its release first, because the event forgets it on the next line.
    if (event.pressed) EventSystem::Send<Engine::IPointerUpHandler>(*event.pressed, [&](auto& handler) { handler.OnPointerUp(event); });
    // From here on the event belongs to this object, so that the drags and the release arrive
    // here.
    event.pressed = event.dragged = &GetObject();
    event.canClick = false;
    OnPointerDown(event);
}

void ManualAimInputDetection::OnPointerDown(Engine::PointerEvent& event) {
    SignalAimPressed.Dispatch();
    if (IsReady()) {
        // The point is sent before aiming starts, so listeners don't begin with the point of an
        // earlier press.
        UpdateAimPoint(event);
        SetAimEngaged(true);
    }
    _isPointerDown = true;
}

void ManualAimInputDetection::OnDrag(Engine::PointerEvent& event) {
    if (_isPointerDown && IsReady()) UpdateAimPoint(event);
}

void ManualAimInputDetection::OnPointerUp(Engine::PointerEvent& event) {
    if (IsReady()) {
        // Must come before EndPress, so that the last point arrives while aiming is still engaged.
        UpdateAimPoint(event);
        TryStartTutorial();
    }
    EndPress();
}

void ManualAimInputDetection::EndPress() {
    // Clears the flag before sending signals. A second call, such as OnDisable after a release,
    // finds it false and sends nothing.
    bool wasDown = std::exchange(_isPointerDown, false);
    SetAimEngaged(false);
    if (wasDown) SignalAimReleased.Dispatch();
}

void ManualAimInputDetection::UpdateAimPoint(const Engine::PointerEvent& event) {
    constexpr float Reach = 1000;
    auto* view = AGame::Service<Utils::CameraService>();
    if (!view || !view->Camera()) return;
    Engine::Ray ray = view->Camera()->ScreenToRay(event.position);
    auto hit = Engine::Physics::RaycastNearest(ray.origin, ray.direction, Reach, _layerMask);
    if (!hit) return;
    const Battlefield* field = CurrentLevel::Battlefield();
    // Keeps the aim point from coming too close: with a minimum of 3, a hit at z = 1 is moved to
    // 3, and one at z = 8 stays.
    if (field) hit->Point.z = std::max(hit->Point.z, field->ManualAimMinZ);
    SignalAimPointUpdated.Dispatch(hit->Point);
}

void ManualAimInputDetection::SetAimEngaged(bool engaged) {
    // Sends the signal only if the value changes, so callers can set the same state repeatedly.
    if (std::exchange(_isAimEngaged, engaged) != engaged) SignalAimEngagedChanged.Dispatch(engaged);
}

bool ManualAimInputDetection::TryStartTutorial() {
    auto* tutorials = AGame::Service<Orvo::Tutorials::ITutorialsManager>();
    return tutorials && tutorials->TryStartTutorialIfReady(_tutorial.Get());
}

void ManualAimInputDetection::Describe(Engine::TypeBuilder<ManualAimInputDetection>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&ManualAimInputDetection::_layerMask, &ManualAimInputDetection::_unlockRequirement, &ManualAimInputDetection::_tutorial>();
}

}  // namespace Entities::Level
