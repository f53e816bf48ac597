#include "services/ads/BannerUtil.h"

#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/math/Angles.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/view/SafeAreaController.h"
#include "services/ads/IAds.h"

namespace Orvo::Adverts {

using Engine::Screen;
using Engine::Vector3;

static float PixelsPerPoint() { return Screen::Dpi() / 160; }

float BannerUtil::GetBannerHeightInDensityPixels(BannerSize size) {
    if (size == BannerSize::Large) return 90;
    bool isTablet = static_cast<float>(std::min(Screen::Width(), Screen::Height())) / PixelsPerPoint() > 720;
    bool fitsTheScreen = size == BannerSize::Normal || size == BannerSize::Smart;
    return fitsTheScreen && isTablet ? 90 : 50;
}

float BannerUtil::GetBannerHeight(BannerSize size) { return PixelsPerPoint() * GetBannerHeightInDensityPixels(size); }

Core::PivotPresets BannerUtil::ToPivotPreset(BannerPosition position) {
    using enum Core::PivotPresets;
    switch (position) {
        case BannerPosition::Top: return TopCenter;
        case BannerPosition::TopLeft: return TopLeft;
        case BannerPosition::TopRight: return TopRight;
        case BannerPosition::BottomLeft: return BottomLeft;
        case BannerPosition::BottomRight: return BottomRight;
        case BannerPosition::Center: return MiddleCenter;
        default: return BottomCenter;
    }
}

// The first nine values of AnchorPresets and PivotPresets are the same points.
Core::AnchorPresets BannerUtil::ToAnchorPreset(BannerPosition position) { return static_cast<Core::AnchorPresets>(ToPivotPreset(position)); }

float BannerSlide::OnFrame() {
    auto* ads = Core::AGame::Service<IAds>();
    float targetFraction = ads && ads->IsBannerSetToVisible() ? 1 : 0;
    if (targetFraction > 0) _height = ads->GetBannerHeight();
    // The banner slides in within a quarter of a second. While the loading screen covers it, it appears at once.
    auto step = Core::AGame::IsLoaded() ? static_cast<float>(Engine::Time::UnscaledDelta() / 0.25) : 1;
    return _visibleFraction += std::clamp(targetFraction - _visibleFraction, -step, step);
}

Engine::Rect BannerSlide::AreaAboveBanner(const Engine::Rect& area) const {
    return {{area.min.x, area.min.y + Height()}, {area.size.x, area.size.y - Height()}};
}

// A safe area for elements at the bottom of the screen. It becomes smaller while a banner is visible, so that the banner doesn't cover them.
class SafeAreaWithSmartBanner : public View::SafeAreaController {
protected:
    void OnFrame() override {
        _banner.OnFrame();
        SafeAreaController::OnFrame();
    }
    Engine::Rect GetSafeArea() const override { return _banner.AreaAboveBanner(SafeAreaController::GetSafeArea()); }

private:
    BannerSlide _banner;
};

// A safe area for a whole screen. It becomes smaller while a banner is visible, so that the screen's lower buttons move up together with the menu.
class SafeAreaLayoutWithSmartBanner : public View::SafeAreaLayout {
protected:
    void OnFrame() override {
        _banner.OnFrame();
        SafeAreaLayout::OnFrame();
    }
    Engine::Rect GetSafeArea() const override { return _banner.AreaAboveBanner(SafeAreaLayout::GetSafeArea()); }

private:
    BannerSlide _banner;
};

Vector3 CameraRigCameraOffsetByBannerHeight::CurrentOffset() const {
    return _offsetAtExpectedBannerHeight * (_banner.Height() / _expectedBannerHeight);
}

void CameraRigCameraOffsetByBannerHeight::PostPipelineStageCallback(const Engine::CameraRigCamera& camera, Engine::CameraRigStage stage,
                                                                    Engine::CameraRigState& state, float) {
    if (stage != _applyAfter || _banner.Height() == 0) return;
    bool keepsAim = _preserveComposition && camera.LookAt() && state.referenceLookAt && stage > Engine::CameraRigStage::Body;
    auto aim = [&] { return Engine::LookRotation(*state.referenceLookAt - state.CorrectedPosition(), state.referenceUp); };
    Engine::Quaternion fromAim = keepsAim ? glm::inverse(aim()) * state.rawOrientation : Engine::Quaternion(1, 0, 0, 0);
    Vector3 offset = state.rawOrientation * CurrentOffset();
    state.positionCorrection += offset;
    if (keepsAim) state.rawOrientation = aim() * fromAim;
    else if (state.referenceLookAt) *state.referenceLookAt += offset;
}

void CameraRigCameraOffsetByBannerHeight::Describe(Engine::TypeBuilder<CameraRigCameraOffsetByBannerHeight>& type) {
    type.Field<&CameraRigCameraOffsetByBannerHeight::_expectedBannerHeight>().AtLeast(1);
    type.Fields<&CameraRigCameraOffsetByBannerHeight::_offsetAtExpectedBannerHeight, &CameraRigCameraOffsetByBannerHeight::_applyAfter,
                &CameraRigCameraOffsetByBannerHeight::_preserveComposition>();
}
static const Engine::Described<SafeAreaWithSmartBanner, SafeAreaLayoutWithSmartBanner> described;

}  // namespace Orvo::Adverts
