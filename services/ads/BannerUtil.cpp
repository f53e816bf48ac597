#include "services/ads/BannerUtil.h"

#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "services/ads/IAds.h"

namespace Orvo::Adverts {

using Engine::Screen;

static float PixelsPerPoint() { return Screen::Dpi() / 160; }

float BannerUtil::GetBannerHeightInDensityPixels(BannerSize size) {
    if (size == BannerSize::Large) return 90;
    bool isTablet = static_cast<float>(std::min(Screen::Width(), Screen::Height())) / PixelsPerPoint() > 720;
    bool fitsTheScreen = size == BannerSize::Normal || size == BannerSize::Smart;
    return fitsTheScreen && isTablet ? 90 : 50;
}

float BannerUtil::GetBannerHeight(BannerSize size) { return PixelsPerPoint() * GetBannerHeightInDensityPixels(size); }

void SafeAreaWithSmartBanner::OnFrame() {
    auto* ads = Core::AGame::Service<IAds>();
    float wanted = ads && ads->IsBannerSetToVisible() ? 1 : 0;
    auto step = static_cast<float>(Engine::Time::UnscaledDelta() / 0.25);
    _shown += std::clamp(wanted - _shown, -step, step);
    SafeAreaController::OnFrame();
}

Engine::Rect SafeAreaWithSmartBanner::GetSafeArea() const {
    Engine::Rect area = SafeAreaController::GetSafeArea();
    float banner = _shown * BannerUtil::GetBannerHeight(BannerSize::Normal);
    return {{area.min.x, area.min.y + banner}, {area.size.x, area.size.y - banner}};
}

void SafeAreaWithSmartBanner::Describe(Engine::TypeBuilder<SafeAreaWithSmartBanner>& type) { type.Base<SafeAreaController>(); }
static const Engine::Described<SafeAreaWithSmartBanner> described;

}  // namespace Orvo::Adverts
