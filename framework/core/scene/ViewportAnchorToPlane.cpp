/*
 * Projects the anchor's world position to the screen through its canvas camera, and from there
 * onto the world plane, in each frame.
 */
#include "framework/core/scene/ViewportAnchorToPlane.h"

#include "engine/draw/Camera.h"
#include "engine/types/Type.h"
#include "framework/core/scene/TransformExtensions.h"
#include "framework/core/text/Debug.h"

namespace Entities::Utils {

namespace {
const Engine::Described<ViewportAnchorToPlane> described;
}

void ViewportAnchorToPlane::Describe(Engine::TypeBuilder<ViewportAnchorToPlane>& type) {
    type.Field<&ViewportAnchorToPlane::Anchor>().Needed();
    type.Field<&ViewportAnchorToPlane::WorldPlane>().Needed();
}

void ViewportAnchorToPlane::OnStart() {
    // OnFrame needs the anchor, so the component turns itself off without one.
    if (!Anchor) SetEnabled(false);
}

void ViewportAnchorToPlane::OnFrame() {
    // Keeps the camera once it is found; until then, each frame looks it up again.
    if (!_anchorCamera) _anchorCamera = Orvo::Core::TransformExtensions::TryGetCanvasCamera(Anchor.Get());
    if (!_anchorCamera) {
        Debug::LogError("Cannot calculate position", this);
        return;
    }
    Engine::Vector3 screen = _anchorCamera->WorldToScreen(Anchor->Position());
    GetTransform().SetPosition(WorldPlane->ScreenToWorld(screen.x, screen.y));
}

}  // namespace Entities::Utils
