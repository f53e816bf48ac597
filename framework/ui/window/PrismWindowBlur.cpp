/*
 * Collects requests for blurred images, answers them together when the frame is drawn, and shows
 * each image behind the window that asked for it. A controller keeps its current request in
 * _awaited, and hides its window while blurred images are rendered, so that the window isn't in
 * the picture. An image that arrives for an outdated request is released instead of shown.
 */
#include "framework/ui/window/PrismWindowBlur.h"

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/draw/RenderTexture.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/HiddenWindow.h"

namespace Orvo::View {

static const Engine::Described<PrismWindowBlurController> described;

void PrismBlurScreenShotService::Describe(Engine::TypeBuilder<PrismBlurScreenShotService>& type) {
    type.Field<&PrismBlurScreenShotService::_turnOffBlurredBackgrounds>();
}

std::shared_ptr<WindowBlurPromise> PrismBlurScreenShotService::WhenBlurRTReady() {
    if (_turnOffBlurredBackgrounds) return nullptr;
    // Tested before the new promise is added, so the warning first appears when four requests are
    // open and a fifth arrives.
    if (_blurPromises.size() > 3) {
        Debug::LogWarning("[WindowManager] WindowBlurPromises list has more than 3 entries. Is Blur renderer setup correctly?", this);
    }
    Engine::Application::Drawing().AddOnce({this, &PrismBlurScreenShotService::TakePictures});
    return _blurPromises.emplace_back(std::make_shared<WindowBlurPromise>());
}

void PrismBlurScreenShotService::TakePictures() {
    // The list is emptied first, so a callback that requests another image adds to the new list
    // and not to the one in this loop.
    for (const std::shared_ptr<WindowBlurPromise>& promise : std::exchange(_blurPromises, {})) {
        Engine::Guarded("A window's blurred background", [&] { promise->Dispatch(&CachedRenderTextures::CreateBackground({})); });
    }
}

void PrismWindowBlurController::CreateBackground(std::uint32_t) {
    // Also drops an earlier request that is still open.
    ReleaseBackground();
    auto* service = Core::AGame::Service<PrismBlurScreenShotService>();
    _awaited = service ? service->WhenBlurRTReady() : nullptr;
    // Null if the service is missing or blurred backgrounds are turned off. The window then has no
    // background.
    if (!_awaited) return;
    _subscriptions.Listen(CachedRenderTextures::SignalWillRenderBlurredBackground, {this, &PrismWindowBlurController::HideWindow});
    _subscriptions.Listen(CachedRenderTextures::SignalBlurredBackgroundRenderingFinished, {this, &PrismWindowBlurController::ShowWindow});
    // The callback isn't bound to this object, because an image that is no longer needed must still be released.
    _awaited->Then([self = Engine::Ref(this), promise = std::weak_ptr(_awaited)](const Engine::Ref<Engine::RenderTexture>& picture) {
        // If CreateBackground runs twice in a frame, the first promise no longer matches _awaited,
        // so its image is released and only the second is shown. The weak pointer keeps the
        // promise from owning itself through its callback.
        if (self && self->_awaited && self->_awaited == promise.lock()) self->OnBackgroundReady(picture.Get());
        else CachedRenderTextures::ReleaseBackground(picture.Get());
    });
}

void PrismWindowBlurController::OnBackgroundReady(Engine::RenderTexture* picture) {
    StopWaiting();
    Show(picture);
}

void PrismWindowBlurController::StopWaiting() {
    _subscriptions.End();
    _awaited = nullptr;
    // Shows the window again if the wait ends between the two signals, when ShowWindow is no
    // longer called.
    _hidden = nullptr;
}

void PrismWindowBlurController::ReleaseBackground() {
    StopWaiting();
    AWindowBlurredBackground::ReleaseBackground();
}

void PrismWindowBlurController::HideWindow() { _hidden = std::make_shared<HiddenWindow>(GetObject()); }
void PrismWindowBlurController::ShowWindow() { _hidden = nullptr; }

}  // namespace Orvo::View
