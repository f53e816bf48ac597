#pragma once

#include "engine/draw/CameraRig.h"
#include "framework/ui/view/SafeAreaController.h"
#include "services/ads/AAdverts.h"

namespace Orvo::Adverts {

// How much of the screen a banner takes.
class BannerUtil {
public:
    static float GetBannerHeightInDensityPixels(BannerSize size);
    static float GetBannerHeight(BannerSize size);  // in pixels
};

// How much of the banner is there, from 0 to 1. It slides in and out.
class BannerSlide {
public:
    float OnFrame();
    float Shown() const { return _shown; }
    Engine::Rect Above(const Engine::Rect& area) const;

private:
    float _shown = 0;
};

// A safe area that also ends above the banner while there is one, for what stands on the screen that has it.
class SafeAreaWithSmartBanner : public View::SafeAreaController {
protected:
    void OnFrame() override;
    Engine::Rect GetSafeArea() const override { return _banner.Above(SafeAreaController::GetSafeArea()); }

private:
    BannerSlide _banner;
};

// The same for a screen, whose lower buttons rise with the menu.
class SafeAreaLayoutWithSmartBanner : public View::SafeAreaLayout {
protected:
    void OnFrame() override;
    Engine::Rect GetSafeArea() const override { return _banner.Above(SafeAreaLayout::GetSafeArea()); }

private:
    BannerSlide _banner;
};

// Moves the virtual camera on its object while there is a banner, so that the banner hides nothing.
class CameraRigCameraOffsetByBannerHeight : public Engine::Component, public Engine::ICameraRigExtension {
public:
    static void Describe(Engine::TypeBuilder<CameraRigCameraOffsetByBannerHeight>& type);
    Engine::Vector3 CurrentOffset() const;  // as the camera sees it
    void PostPipelineStageCallback(const Engine::CameraRigCamera& camera, Engine::CameraRigStage stage, Engine::CameraRigState& state, float deltaTime) override;

protected:
    void OnFrame() override { _banner.OnFrame(); }

private:
    float _expectedBannerHeight = 54;  // pixels, for which the offset is meant; others move it more or less
    Engine::Vector3 _offsetAtExpectedBannerHeight{0, 0, 0};
    Engine::CameraRigStage _applyAfter = Engine::CameraRigStage::Aim;
    bool _preserveComposition = false;  // after Aim and later: turns the camera, so that its target stays at its place on the screen
    BannerSlide _banner;
};

}  // namespace Orvo::Adverts
