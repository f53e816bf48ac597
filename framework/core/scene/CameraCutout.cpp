/*
 * Enlarges a section of the camera's image by changing the view matrix, and moves it to a part of
 * the screen with the viewport. Apply starts from the restored camera, so repeated calls don't add
 * up.
 */
#include "framework/core/scene/CameraCutout.h"

#include "engine/content/AssetReview.h"
#include "engine/draw/Camera.h"
#include "engine/types/Type.h"

namespace Orvo::CameraUtils {

using Engine::Vector2;

void CameraCutout::Apply() {
    Restore();
    auto* camera = GetComponent<Engine::Camera>();
    if (!camera) return;
    Engine::Matrix4 toClipSpace = camera->Projection() * camera->View();
    camera->SetViewport(ViewportCutoutRect);
    // The lower limit prevents a division by zero below.
    Vector2 part = glm::max(CameraCutoutRect.size, Vector2(1e-4f));
    // Converts the center from 0..1 to clip space, -1..1. A section from 0.5 to 1 has its center
    // at 0.5 and is scaled by 2, so it fills -1..1.
    Vector2 middle = (CameraCutoutRect.min + part / 2.f) * 2.f - 1.f;
    Engine::Matrix4 cut = glm::scale(Engine::Matrix4(1), {1 / part.x, 1 / part.y, 1}) * glm::translate(Engine::Matrix4(1), {-middle, 0});
    // The inverse cancels the projection that is applied after the view, which leaves cut *
    // toClipSpace.
    camera->SetView(glm::inverse(camera->Projection()) * cut * toClipSpace);
}

void CameraCutout::Restore() {
    auto* camera = GetComponent<Engine::Camera>();
    if (!camera) return;
    camera->ResetView();
    camera->SetViewport({{0, 0}, {1, 1}});
}

void CameraCutout::OnLateFrame() {
    if (AutoUpdate) Apply();
}

void CameraCutout::OnDisable() {
    Restore();
    Component::OnDisable();
}

void CameraCutout::Describe(Engine::TypeBuilder<CameraCutout>& type) {
    type.Fields<&CameraCutout::CameraCutoutRect, &CameraCutout::ViewportCutoutRect, &CameraCutout::AutoUpdate>();
}

static const Engine::NeedsComponent<CameraCutout, Engine::Camera> cutoutNeedsCamera;

}  // namespace Orvo::CameraUtils
