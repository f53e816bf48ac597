#pragma once

#include "framework/ui/view/SafeAreaController.h"
#include "services/ads/AAdverts.h"

namespace Orvo::Adverts {

// How much of the screen a banner takes.
class BannerUtil {
public:
    static float GetBannerHeightInDensityPixels(BannerSize size);
    static float GetBannerHeight(BannerSize size);  // in pixels
};

// A safe area that also ends above the banner while there is one. It slides there, and back.
class SafeAreaWithSmartBanner : public View::SafeAreaController {
public:
    static void Describe(Engine::TypeBuilder<SafeAreaWithSmartBanner>& type);

protected:
    void OnFrame() override;
    Engine::Rect GetSafeArea() const override;

private:
    float _shown = 0;  // how much of the banner's height is kept free
};

}  // namespace Orvo::Adverts
