/*
 * Adapts cameras, anchored objects and layouts to the screen. AResponsiveBehaviour calls
 * OnResolutionChanged when a component is enabled and on each change of the screen, and the
 * subclasses derive their result from the stored settings or original values. Because they don't
 * build on their previous result, repeated changes don't add up.
 */
#include "framework/ui/view/ResponsiveBehaviours.h"

#include "engine/Screen.h"
#include "engine/content/AssetReview.h"
#include "engine/draw/Camera.h"
#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/TransformSnapshot.h"
#include "framework/core/scene/CameraService.h"

namespace Orvo::View {

void AResponsiveBehaviour::OnEnable() {
    ListenWhileEnabled(Engine::Screen::Changed(), {this, &AResponsiveBehaviour::Refresh});
    Refresh();
}

void AResponsiveBehaviour::Refresh() { OnResolutionChanged(Engine::Screen::Size()); }

void CameraKeepWidth::OnCreate() {
    // Records the designed angle and position before the first adjustment. OnResolutionChanged
    // starts from them each time.
    if (auto* camera = GetComponent<Engine::Camera>()) _fieldOfView = camera->FieldOfView();
    _originalPosition = GetTransform().Position();
}

void CameraKeepWidth::OnResolutionChanged(const Engine::Vector2&) {
    auto* camera = GetComponent<Engine::Camera>();
    if (!camera) return;
    // Converts the horizontal angle to a vertical one. With 20 degrees across and an aspect of
    // 0.5, tan(10°) / 0.5 is 0.353, which gives about 38.9 degrees. A designed angle of 30 is then
    // raised to 38.9, while at an aspect of 2 only 10.1 are needed and 30 stays.
    float neededAngle = glm::degrees(2 * std::atan(std::tan(glm::radians(_fieldOfViewAcross) / 2) / camera->Aspect()));
    camera->SetFieldOfView(std::max(_fieldOfView, neededAngle));
    if (_movesAhead == 0) return;
    Engine::Vector3 horizontalForward = glm::normalize(GetTransform().Forward() * Engine::Vector3(1, 0, 1));
    GetTransform().SetPosition(_originalPosition + horizontalForward * (LowerEdge(_fieldOfView) - LowerEdge(camera->FieldOfView())) * _movesAhead);
}

float CameraKeepWidth::LowerEdge(float fieldOfView) const {
    // The ground is at height 0. For a camera at height 10 that looks down by 45 degrees, an angle
    // of 30 puts the lower edge at 60 degrees, 5.77 ahead. An angle of 38.9 puts it at 64.4
    // degrees, 4.78 ahead, so with _movesAhead at 1 the camera advances by 0.99.
    float down = std::asin(-GetTransform().Forward().y) + glm::radians(fieldOfView) / 2;
    return _originalPosition.y / std::tan(down);
}

void ViewportAnchor::SetAnchorPoint(const Engine::Vector2& point) {
    _anchorPoint = glm::clamp(point, _lowestPoint, _highestPoint);
    UpdatePosition();
}

void ViewportAnchor::SetOffset(const Engine::Vector3& offset) {
    _offset = offset;
    UpdatePosition();
}

void ViewportAnchor::UpdatePosition() {
    auto* service = Core::AGame::Service<Entities::Utils::CameraService>();
    const Engine::Camera* camera = service ? service->Camera() : Engine::Camera::Active().empty() ? nullptr : Engine::Camera::Active().front();
    if (!camera) return;
    // Measured only once, before the object is first moved. Later positions include _offset, so
    // measuring again could make the object drift. CalculatePosition needs this value.
    if (!_distance) _distance = camera->WorldToViewport(GetTransform().Position()).z;
    GetTransform().SetPosition(CalculatePosition(*camera, _anchorPoint));
}

Engine::Vector3 ViewportAnchor::CalculatePosition(const Engine::Camera& camera, const Engine::Vector2& anchorPoint) const {
    return camera.ViewportToWorld(Engine::Vector3(anchorPoint, *_distance)) + _offset;
}

float OrthographicCameraKeepWidth::OrthographicWidth() const {
    Engine::Vector2 screen = Engine::Screen::Size();
    return _orthographicWidth * (screen.x / screen.y > _widescreenAspectRatioThreshold ? _widescreenMultiplier : 1);
}

void OrthographicCameraKeepWidth::UpdateCamera() {
    auto* camera = GetComponent<Engine::Camera>();
    if (!camera) return;
    // The size is half the visible height. A width of 5 at an aspect of 0.5 gives a height of 10
    // and a size of 5.
    float size = OrthographicWidth() / camera->Aspect() / 2;
    camera->SetOrthographicSize(size);
    if (!_lockYOffset) return;
    float locked = _offsetMode == OffsetMode::LockBottom ? 0 : _offsetMode == OffsetMode::LockTop ? 1 : _cameraRelativeYLock;
    Engine::Vector3 position = GetTransform().LocalPosition();
    // The camera is at the middle of its view, hence the 0.5. With size 5 and _yOffset 0,
    // LockBottom puts it at 5, LockTop at -5, and a relative lock of 0.25 at 2.5.
    position.y = _yOffset - 2 * size * (locked - 0.5f);
    GetTransform().SetLocalPosition(position);
}

void AWidescreenResponsiveBehaviour::OnResolutionChanged(const Engine::Vector2& screenSize) {
    bool isWide = screenSize.x / screenSize.y > _thresholdAspectRatio;
    // _isWide is empty at first and differs from both states, so the first call reports even a
    // narrow screen. After that, only changes are reported. A ratio of exactly 0.75 isn't wide
    // with the default threshold.
    if (std::exchange(_isWide, isWide) != isWide) OnWidescreenStateChange(isWide);
}

// Switches the rectangle of its object between two stored layouts.
class ResponsiveRectTransform : public AWidescreenResponsiveBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ResponsiveRectTransform>& type) {
        type.Base<AWidescreenResponsiveBehaviour>();
        type.Field<&ResponsiveRectTransform::_portrait>().FormerName("portraitPreset");
        type.Field<&ResponsiveRectTransform::_widescreen>().FormerName("widescreenPreset");
    }
    // Applies a layout directly, without changing what IsWide() returns.
    void SetWidescreenState(bool isWide) { (isWide ? _widescreen : _portrait).ApplyTo(Engine::RectTransform::Of(GetObject())); }

protected:
    void OnWidescreenStateChange(bool isWide) override { SetWidescreenState(isWide); }

private:
    DataStructures::RectTransformSnapshot _portrait;
    DataStructures::RectTransformSnapshot _widescreen;
};

void AWidescreenResponsiveBehaviour::Describe(Engine::TypeBuilder<AWidescreenResponsiveBehaviour>& type) {
    type.Field<&AWidescreenResponsiveBehaviour::_thresholdAspectRatio>();
}

void ViewportAnchor::Describe(Engine::TypeBuilder<ViewportAnchor>& type) {
    type.Fields<&ViewportAnchor::_anchorPoint, &ViewportAnchor::_lowestPoint, &ViewportAnchor::_highestPoint, &ViewportAnchor::_offset>();
}

void CameraKeepWidth::Describe(Engine::TypeBuilder<CameraKeepWidth>& type) {
    type.Fields<&CameraKeepWidth::_fieldOfViewAcross, &CameraKeepWidth::_movesAhead>();
}

void OrthographicCameraKeepWidth::Describe(Engine::TypeBuilder<OrthographicCameraKeepWidth>& type) {
    using Self = OrthographicCameraKeepWidth;
    type.Field<&Self::_orthographicWidth>().AtLeast(0.01f);
    type.Field<&Self::_widescreenAspectRatioThreshold>();
    type.Field<&Self::_widescreenMultiplier>().AtLeast(0.01f);
    type.Fields<&Self::_lockYOffset, &Self::_offsetMode, &Self::_yOffset, &Self::_cameraRelativeYLock>();
}

static const Engine::NeedsComponent<CameraKeepWidth, Engine::Camera> widthNeedsCamera;
static const Engine::NeedsComponent<OrthographicCameraKeepWidth, Engine::Camera> orthographicWidthNeedsCamera;

}  // namespace Orvo::View
