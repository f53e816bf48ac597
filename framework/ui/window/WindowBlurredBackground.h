#pragma once

#include "engine/math/Color.h"
#include "framework/ui/window/AWindowBlurredBackground.h"
#include "framework/ui/window/CachedRenderTextures.h"

namespace Orvo::View {

// Takes the picture at once. A child of a window that has it goes behind the others by itself.
class WindowBlurredBackground : public AWindowBlurredBackground {
public:
    static void Describe(Engine::TypeBuilder<WindowBlurredBackground>& type);

    void CreateBackground(std::uint32_t visibleLayers) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;

private:
    // In the background of another window it has no tint, which comes on top of all there.
    void TakeOffTint();
    void PutBackTint();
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
