#include "framework/ui/view/ResponsiveBehaviours.h"

#include "engine/Screen.h"
#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"

namespace Orvo::View {

void AResponsiveBehaviour::OnEnable() {
    Engine::Screen::Changed().AddListener({this, &AResponsiveBehaviour::Refresh});
    Refresh();
}

void AResponsiveBehaviour::OnDisable() { Engine::Screen::Changed().RemoveListener({this, &AResponsiveBehaviour::Refresh}); }

void AResponsiveBehaviour::Refresh() { OnResolutionChanged(Engine::Screen::Size()); }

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

void ResponsiveRectTransform::Describe(Engine::TypeBuilder<ResponsiveRectTransform>& type) {
    type.Base<AWidescreenResponsiveBehaviour>();
    type.Field("portrait", &ResponsiveRectTransform::_portrait).FormerName("portraitPreset");
    type.Field("widescreen", &ResponsiveRectTransform::_widescreen).FormerName("widescreenPreset");
}
static const Engine::Described<ResponsiveRectTransform> described;

}  // namespace Orvo::View
