#pragma once

#include "engine/math/Color.h"
#include "framework/ui/window/AWindowBlurredBackground.h"
#include "framework/ui/window/CachedRenderTextures.h"

namespace Orvo::View {

// Takes the image immediately when the window opens. If it is on a child of the window, it moves behind the other children.
class WindowBlurredBackground : public AWindowBlurredBackground {
public:
    static void Describe(Engine::TypeBuilder<WindowBlurredBackground>& type);

    void CreateBackground(std::uint32_t visibleLayers) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnLateFrame() override;

private:
    // Remove the tint while another background is rendered, because that would be tinted twice.
    void RemoveTint();
    void RestoreTint();
    BlurSettings Settings() const { return {_downsample, _iterations, _kernelSize, _interpolation}; }

    int _downsample = 2;
    int _iterations = 2;
    BlurKernelSize _kernelSize = BlurKernelSize::Medium;
    float _interpolation = 1;
    std::uint32_t _layerMask = ~0u;
    bool _updateEachFrame = false;
    bool _createOnEnable = false;
    Engine::Color _tint;
};

}  // namespace Orvo::View
