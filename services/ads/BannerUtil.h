#pragma once

#include "engine/draw/CameraRig.h"
#include "framework/core/scene/RectTransformExtensions.h"
#include "services/ads/AAdverts.h"

namespace Orvo::Adverts {

namespace BannerUtil {

float GetBannerHeightInDensityPixels(BannerSize size);
float GetBannerHeight(BannerSize size);  // in pixels
// Returns the anchors and the pivot of an element that is placed like a banner: SetAnchor(rect, ToAnchorPreset(position)).
Core::AnchorPresets ToAnchorPreset(BannerPosition position);
Core::PivotPresets ToPivotPreset(BannerPosition position);

}  // namespace BannerUtil

// Animates a banner's appearance: 0 is hidden, 1 is fully visible.
class BannerSlide {
public:
    float OnFrame();                                               // updates the animation, and returns its new state from 0 to 1
    float Height() const { return _visibleFraction * _height; }    // height of the visible part, in pixels
    Engine::Rect AreaAboveBanner(const Engine::Rect& area) const;  // returns the part of the area that the banner doesn't cover

private:
    float _visibleFraction = 0;
    float _height = 0;
};

// Moves the virtual camera on its object while a banner is visible, so that the banner doesn't hide the scene.
class CameraRigCameraOffsetByBannerHeight : public Engine::Component, public Engine::ICameraRigExtension {
public:
    static void Describe(Engine::TypeBuilder<CameraRigCameraOffsetByBannerHeight>& type);
    Engine::Vector3 CurrentOffset() const;  // relative to the camera
    void PostPipelineStageCallback(const Engine::CameraRigCamera& camera, Engine::CameraRigStage stage, Engine::CameraRigState& state,
                                   float deltaTime) override;

protected:
    void OnFrame() override { _banner.OnFrame(); }

private:
    float _expectedBannerHeight = 54;  // pixels; the offset is scaled if the banner has another height
    Engine::Vector3 _offsetAtExpectedBannerHeight{0, 0, 0};
    Engine::CameraRigStage _applyAfter = Engine::CameraRigStage::Aim;
    bool _preserveComposition = false;  // turns the camera, so that its target keeps its position on the screen; has no effect if _applyAfter is Body
    BannerSlide _banner;
};

}  // namespace Orvo::Adverts
