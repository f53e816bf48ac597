/*
 * Keeps the list of enabled cameras and converts points between the world, the viewport and the
 * screen. World points pass through View and Projection to viewport coordinates from 0 to 1, and
 * PixelRect scales these to pixels. The way back computes the visible height at the given distance
 * instead of inverting the projection, so both directions must change together.
 */
#include "engine/draw/Camera.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Screen.h"
#include "engine/draw/RenderTexture.h"
#include "engine/objects/Scene.h"
#include "engine/types/Type.h"

namespace Engine {

static std::vector<Camera*> cameras;

const std::vector<Camera*>& Camera::Active() {
    // Depths can change while cameras are enabled, so the order is checked at each call. The
    // stable sort leaves cameras of equal depth in their present order.
    if (!std::ranges::is_sorted(cameras, {}, &Camera::_depth)) std::ranges::stable_sort(cameras, {}, &Camera::_depth);
    return cameras;
}

void Camera::OnEnable() { cameras.push_back(this); }
void Camera::OnDisable() { std::erase(cameras, this); }

std::vector<Camera*> Camera::Overlays() const {
    std::vector<Camera*> overlays;
    for (const Ref<Camera>& camera : _overlays) {
        if (camera) overlays.push_back(camera.Get());
    }
    return overlays;
}

bool Camera::HasOverlay(const Camera& camera) const {
    return std::ranges::any_of(_overlays, [&](const Ref<Camera>& overlay) { return overlay == &camera; });
}

void Camera::AddOverlay(Camera& camera) {
    // Drops references to cameras that no longer exist, so that they don't pile up.
    std::erase_if(_overlays, [](const Ref<Camera>& overlay) { return !overlay; });
    if (!HasOverlay(camera)) _overlays.emplace_back(&camera);
}

void Camera::RemoveOverlay(const Camera& camera) {
    std::erase_if(_overlays, [&](const Ref<Camera>& overlay) { return overlay == &camera; });
}

RenderTexture* Camera::Target() const { return _target.Get(); }

void Camera::SetOnlyScene(Scene* scene) { _onlyScene = scene; }

void Camera::SetTarget(RenderTexture* target) { _target = target; }

Rect Camera::PixelRect() const {
    Vector2 size = _target ? _target->Size() : Screen::Size();
    return {_viewport.min * size, _viewport.size * size};
}

float Camera::Aspect() const {
    Vector2 size = PixelRect().size;
    // An area without height would cause a division by zero.
    return size.y > 0 ? size.x / size.y : 1;
}

Matrix4 Camera::View() const { return _view ? *_view : ViewFrom(GetTransform().Position(), GetTransform().Rotation()); }

Matrix4 Camera::ViewFrom(const Vector3& position, const Quaternion& rotation) {
    Matrix4 pose = glm::translate(Matrix4(1), position) * glm::mat4_cast(rotation);
    // The inverse pose leaves a point 5 units ahead at z = 5; the scaling flips it to -5, as the
    // projection expects.
    return glm::scale(Matrix4(1), Vector3(1, 1, -1)) * glm::inverse(pose);
}

Matrix4 Camera::Projection() const {
    if (!_orthographic) return glm::perspective(glm::radians(_fieldOfView), Aspect(), _nearPlane, _farPlane);
    // Both are half extents: size 5 and aspect 2 show 20 by 10 units.
    float height = _orthographicSize, width = height * Aspect();
    return glm::ortho(-width, width, -height, height, _nearPlane, _farPlane);
}

Vector3 Camera::WorldToViewport(const Vector3& world) const {
    Vector4 inView = View() * Vector4(world, 1);
    Vector4 clip = Projection() * inView;
    // Maps -1 to 1 onto 0 to 1. A point in the plane of a perspective camera has w = 0, hence the
    // tiny divisor.
    Vector2 part = Vector2(clip) / (clip.w == 0 ? 1e-6f : clip.w) * 0.5f + 0.5f;
    return {part, -inView.z};
}

Vector3 Camera::ViewportToWorld(const Vector3& viewport) const {
    // Half the visible height at this distance. With 60 degrees and z = 10 it is about 5.77; an
    // orthographic view has the same height everywhere.
    float height = _orthographic ? _orthographicSize : std::tan(glm::radians(_fieldOfView) / 2) * viewport.z;
    Vector2 inView = (Vector2(viewport) * 2.f - 1.f) * Vector2(height * Aspect(), height);
    return Vector3(glm::inverse(View()) * Vector4(inView, -viewport.z, 1));
}

Vector3 Camera::ViewportToScreen(const Vector3& viewport) const { return {PixelRect().At(Vector2(viewport)), viewport.z}; }

Vector3 Camera::ScreenToViewport(const Vector3& screen) const {
    Rect pixels = PixelRect();
    // The minimum of one pixel prevents a division by zero if the area is empty.
    return {(Vector2(screen) - pixels.min) / glm::max(pixels.size, Vector2(1)), screen.z};
}

Ray Camera::ScreenToRay(const Vector2& screen) const {
    Vector3 near = ScreenToWorld({screen, _nearPlane});
    // Two points under the same pixel, one unit apart in depth, give the direction for both kinds
    // of projection.
    return {near, glm::normalize(ScreenToWorld({screen, _nearPlane + 1}) - near)};
}

void Camera::Describe(TypeBuilder<Camera>& type) {
    type.Fields<&Camera::_orthographic, &Camera::_orthographicSize, &Camera::_fieldOfView, &Camera::_nearPlane, &Camera::_farPlane, &Camera::_depth,
                &Camera::_cullingMask, &Camera::_clear, &Camera::_background, &Camera::_viewport>();
}

}  // namespace Engine
