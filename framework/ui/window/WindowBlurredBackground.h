#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/ui/window/AWindowBlurredBackground.h"

namespace Engine {
class RawImage;
class Texture;
}  // namespace Engine

namespace Orvo::View {

// Shows the picture in the RawImage on its object, which is seen only while there is one. A child of a window that has it
// goes behind the others by itself.
class WindowBlurredBackground : public AWindowBlurredBackground {
public:
    enum class BlurKernelSize { Small = 0, Medium = 1, Big = 2 };
    static void Describe(Engine::TypeBuilder<WindowBlurredBackground>& type);

    void CreateBackground(std::uint32_t visibleLayers) override;
    void ReleaseBackground() override;

    // Around the moment in which any such picture is drawn, for what must look different in it.
    static Engine::Signal<> SignalWillRenderBlurredBackground;
    static Engine::Signal<> SignalBlurredBackgroundRenderingFinished;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    void Show(Engine::Texture* picture);
    Engine::Texture& TakePicture() const;

    int _downsample = 2;  // how often the size of the screen is halved
    int _iterations = 2;
    BlurKernelSize _kernelSize = BlurKernelSize::Medium;
    float _interpolation = 1;  // how much further each iteration reaches
    std::uint32_t _layerMask = ~0u;
    bool _updateEachFrame = false;
    bool _createOnEnable = false;

    Engine::Ref<Engine::Texture> _picture;
};

}  // namespace Orvo::View
