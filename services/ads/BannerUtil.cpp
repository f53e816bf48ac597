#include "services/ads/BannerUtil.h"

#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>

#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/draw/Camera.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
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

float BannerSlide::OnFrame() {
    auto* ads = Core::AGame::Service<IAds>();
    float wanted = ads && ads->IsBannerSetToVisible() ? 1 : 0;
    // Below the loading view nobody sees it move.
    auto step = Core::AGame::IsLoaded() ? static_cast<float>(Engine::Time::UnscaledDelta() / 0.25) : 1;
    return _shown += std::clamp(wanted - _shown, -step, step);
}

Engine::Rect BannerSlide::Above(const Engine::Rect& area) const {
    float banner = _shown * BannerUtil::GetBannerHeight(BannerSize::Normal);
    return {{area.min.x, area.min.y + banner}, {area.size.x, area.size.y - banner}};
}

void SafeAreaWithSmartBanner::OnFrame() {
    _banner.OnFrame();
    SafeAreaController::OnFrame();
}

void SafeAreaLayoutWithSmartBanner::OnFrame() {
    _banner.OnFrame();
    SafeAreaLayout::OnFrame();
}

Vector3 CameraRigCameraOffsetByBannerHeight::CurrentOffset() const {
    return _offsetAtExpectedBannerHeight * (_banner.Shown() * BannerUtil::GetBannerHeight(BannerSize::Normal) / _expectedBannerHeight);
}

void CameraRigCameraOffsetByBannerHeight::OnLateFrame() {
    auto* camera = GetComponent<Engine::Camera>();
    if (!camera) return;
    camera->ResetView();
    if (_banner.OnFrame() == 0) return;
    Engine::Matrix4 view = camera->View();
    Vector3 offset = CurrentOffset();
    Engine::Matrix4 moved = glm::translate(Engine::Matrix4(1), {-offset.x, -offset.y, offset.z}) * view;
    if (_lookAt) {
        auto directionIn = [&](const Engine::Matrix4& eye) { return glm::normalize(Vector3(eye * Engine::Vector4(_lookAt->Position(), 1))); };
        moved = glm::mat4_cast(glm::quat(directionIn(moved), directionIn(view))) * moved;
    }
    camera->SetView(moved);
}

void CameraRigCameraOffsetByBannerHeight::OnDisable() {
    if (auto* camera = GetComponent<Engine::Camera>()) camera->ResetView();
    Component::OnDisable();
}

void CameraRigCameraOffsetByBannerHeight::Describe(Engine::TypeBuilder<CameraRigCameraOffsetByBannerHeight>& type) {
    type.Field<&CameraRigCameraOffsetByBannerHeight::_expectedBannerHeight>().AtLeast(1);
    type.Fields<&CameraRigCameraOffsetByBannerHeight::_offsetAtExpectedBannerHeight, &CameraRigCameraOffsetByBannerHeight::_lookAt>();
}
static const Engine::Described<SafeAreaWithSmartBanner> described;
static const Engine::Described<SafeAreaLayoutWithSmartBanner> layout;
static const Engine::Described<CameraRigCameraOffsetByBannerHeight> camera;

}  // namespace Orvo::Adverts
