#pragma once

#include "engine/math/Color.h"
#include "engine/math/Rect.h"
#include "engine/objects/Transform.h"

namespace Engine {

struct Ray {
    Vector3 origin;
    Vector3 direction;
};

enum class CameraClear { Nothing = 0, SolidColor = 1 };

// A camera at the position of its object, which looks along the object's forward axis. Points on the screen are in pixels from the lower left corner.
// Their z is the distance from the camera.
class Camera : public Component {
public:
    static void Describe(TypeBuilder<Camera>& type);

    // Returns the active and enabled cameras in drawing order, lowest depth first. Copy the list if cameras may be added or removed while you
    // iterate over it.
    static const std::vector<Camera*>& Active();

    bool IsOrthographic() const { return _orthographic; }
    void SetOrthographic(bool orthographic) { _orthographic = orthographic; }
    float OrthographicSize() const { return _orthographicSize; }  // half the visible height, in world units
    void SetOrthographicSize(float size) { _orthographicSize = size; }
    float FieldOfView() const { return _fieldOfView; }  // the vertical angle, in degrees
    void SetFieldOfView(float degrees) { _fieldOfView = degrees; }
    float NearPlane() const { return _nearPlane; }
    float FarPlane() const { return _farPlane; }
    float Depth() const { return _depth; }
    void SetDepth(float depth) { _depth = depth; }

    // The visible layers, one bit for each.
    std::uint32_t CullingMask() const { return _cullingMask; }
    void SetCullingMask(std::uint32_t mask) { _cullingMask = mask; }
    // The scene whose objects the camera draws. If null, it draws those of all scenes.
    Scene* OnlyScene() const { return _onlyScene.Get(); }
    void SetOnlyScene(Scene* scene);
    CameraClear Clear() const { return _clear; }
    void SetClear(CameraClear clear) { _clear = clear; }
    const Color& Background() const { return _background; }
    void SetBackground(const Color& color) { _background = color; }

    // The texture to which the camera draws, or null if it draws to the screen. If the texture is destroyed, the camera draws nothing.
    RenderTexture* Target() const;
    bool DrawsOnScreen() const { return !_target.WasSet(); }
    void SetTarget(RenderTexture* target);

    // The part of the screen, or of the target, that the camera fills. (0, 0) to (1, 1) is all of it.
    const Rect& Viewport() const { return _viewport; }
    void SetViewport(const Rect& viewport) { _viewport = viewport; }

    // Returns the other cameras that are drawn on top of this camera's picture, in drawing order.
    std::vector<Camera*> Overlays() const;
    bool HasOverlay(const Camera& camera) const;
    void AddOverlay(Camera& camera);  // has no effect if it was already added
    void RemoveOverlay(const Camera& camera);
    // If true, the camera is drawn separately and with its own background, even if it was added to another camera as an overlay.
    bool IsAlwaysBase() const { return _isAlwaysBase; }
    void SetAlwaysBase(bool isAlwaysBase) { _isAlwaysBase = isAlwaysBase; }
    Rect PixelRect() const;
    float Aspect() const;

    // Returns the view matrix. A view looks along its negative z axis, unlike transforms.
    Matrix4 View() const;
    static Matrix4 ViewFrom(const Vector3& position, const Quaternion& rotation);
    void SetView(const Matrix4& view) { _view = view; }
    void ResetView() { _view.reset(); }
    Matrix4 Projection() const;

    Vector3 WorldToViewport(const Vector3& world) const;
    Vector3 ViewportToWorld(const Vector3& viewport) const;
    Vector3 WorldToScreen(const Vector3& world) const { return ViewportToScreen(WorldToViewport(world)); }
    Vector3 ScreenToWorld(const Vector3& screen) const { return ViewportToWorld(ScreenToViewport(screen)); }
    Vector3 ViewportToScreen(const Vector3& viewport) const;
    Vector3 ScreenToViewport(const Vector3& screen) const;
    Ray ScreenToRay(const Vector2& screen) const;  // starts at the near plane

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    bool _orthographic = false;
    float _orthographicSize = 5;
    float _fieldOfView = 60;
    float _nearPlane = 0.3f;
    float _farPlane = 1000;
    float _depth = 0;
    std::uint32_t _cullingMask = ~0u;
    Ref<Scene> _onlyScene;
    CameraClear _clear = CameraClear::SolidColor;
    Color _background{0.1f, 0.12f, 0.18f, 1};
    Rect _viewport{{0, 0}, {1, 1}};
    Ref<RenderTexture> _target;
    std::optional<Matrix4> _view;
    std::vector<Ref<Camera>> _overlays;
    bool _isAlwaysBase = false;
};

}  // namespace Engine
