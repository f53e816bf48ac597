#include "framework/ui/window/WindowBlurredBackground.h"

#include "engine/Log.h"
#include "engine/draw/RenderTexture.h"
#include "engine/types/Type.h"
#include "engine/ui/RawImage.h"
#include "framework/ui/window/HiddenWindow.h"

namespace Orvo::View {

void WindowBlurredBackground::Describe(Engine::TypeBuilder<WindowBlurredBackground>& type) {
    using Self = WindowBlurredBackground;
    type.Field<&Self::_downsample>().Between(0, 4);
    type.Field<&Self::_iterations>().Between(0, 8);
    type.Field<&Self::_interpolation>().Between(0, 1);
    type.Fields<&Self::_kernelSize, &Self::_layerMask, &Self::_updateEachFrame, &Self::_createOnEnable>();
}

void WindowBlurredBackground::CreateBackground(std::uint32_t visibleLayers) {
    _layerMask = visibleLayers;
    Show(nullptr);
    HiddenWindow hidden(GetObject());
    // If rendering fails, the window opens without a background.
    Engine::Guarded("A window's blurred background", [&] { Show(&CachedRenderTextures::CreateBackground(Settings(), _layerMask)); });
}

void WindowBlurredBackground::OnCreate() {
    AWindowBlurredBackground::OnCreate();
    if (!GetComponent<BaseWindowController>()) GetObject().SetAsFirstSibling();
}

void WindowBlurredBackground::OnEnable() {
    AWindowBlurredBackground::OnEnable();
    ListenWhileEnabled(CachedRenderTextures::SignalWillRenderBlurredBackground, {this, &WindowBlurredBackground::RemoveTint});
    ListenWhileEnabled(CachedRenderTextures::SignalBlurredBackgroundRenderingFinished, {this, &WindowBlurredBackground::RestoreTint});
    if (_createOnEnable) CreateBackground(_layerMask);
    else Show(Picture());
}

void WindowBlurredBackground::RemoveTint() {
    auto* image = GetComponent<Engine::RawImage>();
    if (!image) return;
    _tint = image->GetColor();
    image->SetColor(Engine::Color::White);
}

void WindowBlurredBackground::RestoreTint() {
    if (auto* image = GetComponent<Engine::RawImage>()) image->SetColor(_tint);
}

void WindowBlurredBackground::OnLateFrame() {
    Engine::RenderTexture* picture = Picture();
    // Renders the image again if it must be updated in each frame, or if the graphics context was lost.
    if (!picture || !(_updateEachFrame || !picture->Target().IsAlive())) return;
    HiddenWindow hidden(GetObject());
    CachedRenderTextures::UpdateBackground(*picture, Settings(), _layerMask);
}

}  // namespace Orvo::View
