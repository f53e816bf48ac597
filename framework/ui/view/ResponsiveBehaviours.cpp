#include "framework/ui/view/ResponsiveBehaviours.h"

#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"

namespace Orvo::View {

void AResponsiveBehaviour::OnEnable() {
    Engine::Screen::Changed().AddListener({this, &AResponsiveBehaviour::Refresh});
    Refresh();
}

void AResponsiveBehaviour::OnDisable() { Engine::Screen::Changed().RemoveListener({this, &AResponsiveBehaviour::Refresh}); }

void AResponsiveBehaviour::Refresh() { OnResolutionChanged(Engine::Screen::Size()); }

void CameraKeepWidth::OnCreate() {
    if (auto* camera = GetComponent<Engine::Camera>()) _fieldOfView = camera->FieldOfView();
}

void CameraKeepWidth::OnResolutionChanged(const Engine::Vector2&) {
    auto* camera = GetComponent<Engine::Camera>();
    if (!camera) return;
    float needed = glm::degrees(2 * std::atan(std::tan(glm::radians(_fieldOfViewAcross) / 2) / camera->Aspect()));
    camera->SetFieldOfView(std::max(_fieldOfView, needed));
}

void AWidescreenResponsiveBehaviour::OnResolutionChanged(const Engine::Vector2& screenSize) {
    bool isWide = screenSize.x / screenSize.y > _thresholdAspectRatio;
    if (std::exchange(_isWide, isWide) != isWide) OnWidescreenStateChange(isWide);
}

void ResponsiveRectTransform::SetWidescreenState(bool isWide) {
    (isWide ? _widescreen : _portrait).ApplyTo(Engine::RectTransform::Of(GetObject()));
}

void AWidescreenResponsiveBehaviour::Describe(Engine::TypeBuilder<AWidescreenResponsiveBehaviour>& type) {
    type.Field("thresholdAspectRatio", &AWidescreenResponsiveBehaviour::_thresholdAspectRatio);
}

void CameraKeepWidth::Describe(Engine::TypeBuilder<CameraKeepWidth>& type) {
    type.Field("fieldOfViewAcross", &CameraKeepWidth::_fieldOfViewAcross);
}
static const Engine::Described<CameraKeepWidth> describedCamera;

void ResponsiveRectTransform::Describe(Engine::TypeBuilder<ResponsiveRectTransform>& type) {
    type.Base<AWidescreenResponsiveBehaviour>();
    type.Field("portrait", &ResponsiveRectTransform::_portrait).FormerName("portraitPreset");
    type.Field("widescreen", &ResponsiveRectTransform::_widescreen).FormerName("widescreenPreset");
}
static const Engine::Described<ResponsiveRectTransform> described;

}  // namespace Orvo::View
