#include "engine/Log.h"
#include "engine/draw/RenderTexture.h"
#include "engine/math/Color.h"
#include "engine/types/Type.h"
#include "engine/ui/RawImage.h"
#include "framework/ui/window/AWindowBlurredBackground.h"
#include "framework/ui/window/CachedRenderTextures.h"
#include "framework/ui/window/HiddenWindow.h"

namespace Orvo::View {

// Takes the image immediately when the window opens. If it is on a child of the window, it moves behind the other children.
class WindowBlurredBackground : public AWindowBlurredBackground {
public:
    static void Describe(Engine::TypeBuilder<WindowBlurredBackground>& type) {
        using Self = WindowBlurredBackground;
        type.Field<&Self::_downsample>().Between(0, 4);
        type.Field<&Self::_iterations>().Between(0, 8);
        type.Field<&Self::_interpolation>().Between(0, 1);
        type.Fields<&Self::_kernelSize, &Self::_layerMask, &Self::_updateEachFrame, &Self::_createOnEnable>();
    }

    void CreateBackground(std::uint32_t visibleLayers) override {
        _layerMask = visibleLayers;
        Show(nullptr);
        HiddenWindow hidden(GetObject());
        // If rendering fails, the window opens without a background.
        Engine::Guarded("A window's blurred background", [&] { Show(&CachedRenderTextures::CreateBackground(Settings(), _layerMask)); });
    }

protected:
    void OnCreate() override {
        AWindowBlurredBackground::OnCreate();
        if (!GetComponent<BaseWindowController>()) GetObject().SetAsFirstSibling();
    }
    void OnEnable() override {
        AWindowBlurredBackground::OnEnable();
        ListenWhileEnabled(CachedRenderTextures::SignalWillRenderBlurredBackground, {this, &WindowBlurredBackground::RemoveTint});
        ListenWhileEnabled(CachedRenderTextures::SignalBlurredBackgroundRenderingFinished, {this, &WindowBlurredBackground::RestoreTint});
        if (_createOnEnable) CreateBackground(_layerMask);
        else Show(Picture());
    }
    void OnLateFrame() override {
        Engine::RenderTexture* picture = Picture();
        // Renders the image again if it must be updated in each frame, or if the graphics context was lost.
        if (!picture || !(_updateEachFrame || !picture->Target().IsAlive())) return;
        HiddenWindow hidden(GetObject());
        CachedRenderTextures::UpdateBackground(*picture, Settings(), _layerMask);
    }

private:
    // Remove the tint while another background is rendered, because that would be tinted twice.
    void RemoveTint() {
        auto* image = GetComponent<Engine::RawImage>();
        if (!image) return;
        _tint = image->GetColor();
        image->SetColor(Engine::Color::White);
    }
    void RestoreTint() {
        if (auto* image = GetComponent<Engine::RawImage>()) image->SetColor(_tint);
    }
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
