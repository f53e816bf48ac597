#include <deque>

#include "engine/Log.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Viewers.h"
#include "engine/draw/gpu/Device.h"
#include "engine/math/Color.h"
#include "engine/types/Type.h"
#include "engine/ui/RawImage.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/window/AWindowBlurredBackground.h"
#include "framework/ui/window/CachedRenderTextures.h"
#include "framework/ui/window/HiddenWindow.h"
#include "framework/ui/window/WindowManager.h"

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
        Engine::Guarded("A window's blurred background", [&] {
            Show(&CachedRenderTextures::CreateBackground(Settings(), _layerMask));
            _context = Engine::Gpu::Device::Generation();
        });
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
        if (!Picture() || !Engine::HasViewers) return;
        // An image that was shown after the loss of its context is empty, but alive.
        bool isLost = !Picture()->Target().IsAlive() || _context != Engine::Gpu::Device::Generation();
        if (isLost) return RestoreAll();
        if (!_updateEachFrame) return;
        HiddenWindow hidden(GetObject());
        Update();
    }

private:
    void Update() {
        if (!Picture() || !IsActiveAndEnabled()) return;
        CachedRenderTextures::UpdateBackground(*Picture(), Settings(), _layerMask);
        _context = Engine::Gpu::Device::Generation();
    }
    // Renders the images of all windows again, beginning with the rearmost window, because an image contains all windows behind its own, but none in
    // front of it.
    void RestoreAll() {
        auto* windows = Core::AGame::Service<WindowManager>();
        if (!windows || !windows->MainUI()) return Update();
        const Engine::StageObject& layer = windows->MainUI()->GetObject();
        std::deque<HiddenWindow> hidden;
        for (const auto& window : layer.Children()) hidden.emplace_back(*window);
        bool isBehindWindows = !GetObject().GetComponentInParent<BaseWindowController>(true);
        if (isBehindWindows) CreateBackground(_layerMask);  // not Update, because the new image would contain the lost one
        for (const auto& window : layer.Children()) {
            window->ForEachInChildren<WindowBlurredBackground>(false, [](WindowBlurredBackground& background) { background.Update(); });
            hidden.pop_front();
        }
    }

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
    std::uint32_t _context = 0;  // the graphics context in which the image was rendered
    Engine::Color _tint;
};

}  // namespace Orvo::View
