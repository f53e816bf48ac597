#include "framework/ui/window/WindowBlurredBackground.h"

#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasPainter.h"
#include "engine/ui/RawImage.h"
#include "framework/core/presentation/BlurHelper.h"
#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::View {

namespace {

const Engine::Described<WindowBlurredBackground> described;

// A window must not be seen in its own background.
class Hidden {
public:
    explicit Hidden(const Engine::StageObject& part) {
        auto* window = part.GetComponentInParent<BaseWindowController>(true);
        _group = window ? window->GetComponent<Engine::CanvasGroup>() : nullptr;
        if (!_group) return;
        _alpha = _group->Alpha();
        _group->SetAlpha(0);
    }
    ~Hidden() {
        if (_group) _group->SetAlpha(_alpha);
    }

private:
    Engine::CanvasGroup* _group = nullptr;
    float _alpha = 1;
};

}  // namespace

Engine::Signal<> WindowBlurredBackground::SignalWillRenderBlurredBackground;
Engine::Signal<> WindowBlurredBackground::SignalBlurredBackgroundRenderingFinished;

void WindowBlurredBackground::Describe(Engine::TypeBuilder<WindowBlurredBackground>& type) {
    type.Field("downsample", &WindowBlurredBackground::_downsample);
    type.Field("iterations", &WindowBlurredBackground::_iterations);
    type.Field("kernelSize", &WindowBlurredBackground::_kernelSize);
    type.Field("interpolation", &WindowBlurredBackground::_interpolation);
    type.Field("layerMask", &WindowBlurredBackground::_layerMask);
    type.Field("updateEachFrame", &WindowBlurredBackground::_updateEachFrame);
    type.Field("createOnEnable", &WindowBlurredBackground::_createOnEnable);
}

void WindowBlurredBackground::CreateBackground(std::uint32_t visibleLayers) {
    _layerMask = visibleLayers;
    ReleaseBackground();
    Show(&TakePicture());
}

void WindowBlurredBackground::ReleaseBackground() {
    Engine::Destroy(_picture.Get());
    Show(nullptr);
}

void WindowBlurredBackground::Show(Engine::Texture* picture) {
    _picture = picture;
    auto* image = GetComponent<Engine::RawImage>();
    if (!image) return;
    image->SetTexture(picture);
    image->SetEnabled(picture);
}

Engine::Texture& WindowBlurredBackground::TakePicture() const {
    Engine::Surface picture(std::max(Engine::Screen::Width() >> _downsample, 1), std::max(Engine::Screen::Height() >> _downsample, 1));
    picture.Fill(Engine::Color::Black);
    {
        Hidden hidden(GetObject());
        Engine::Guarded("SignalWillRenderBlurredBackground", [] { SignalWillRenderBlurredBackground.Dispatch(); });
        Engine::CanvasPainter(picture, _layerMask).PaintAll();
        Engine::Guarded("SignalBlurredBackgroundRenderingFinished", [] { SignalBlurredBackgroundRenderingFinished.Dispatch(); });
    }
    float reach = static_cast<float>(_kernelSize) + 1;
    for (int i = 1; i <= _iterations; ++i) {
        picture = Utils::BlurHelper::Blur(picture, static_cast<int>(std::lround(reach * _interpolation * static_cast<float>(i))));
    }
    return Engine::Texture::Create(std::move(picture), "Blurred background");
}

void WindowBlurredBackground::OnCreate() {
    AWindowBlurredBackground::OnCreate();
    if (!GetComponent<BaseWindowController>()) GetObject().SetAsFirstSibling();
}

void WindowBlurredBackground::OnEnable() {
    AWindowBlurredBackground::OnEnable();
    if (_createOnEnable) CreateBackground(_layerMask);
    else if (!_picture) Show(nullptr);
}

void WindowBlurredBackground::OnLateFrame() {
    if (_updateEachFrame && _picture) CreateBackground(_layerMask);
}

void WindowBlurredBackground::OnDestroy() {
    ReleaseBackground();
    AWindowBlurredBackground::OnDestroy();
}

}  // namespace Orvo::View
