#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/ui/window/AWindowBlurredBackground.h"
#include "framework/ui/window/CachedRenderTextures.h"

namespace Orvo::View {

class HiddenWindow;
using WindowBlurPromise = Engine::Promise<Engine::Ref<Engine::RenderTexture>>;

// Takes blurred pictures of the screen at the end of the frame in which they were asked for, when all has moved. Whoever gets one
// gives it back to CachedRenderTextures.
class PrismBlurScreenShotService : public Core::AServiceManager<PrismBlurScreenShotService> {
public:
    static void Describe(Engine::TypeBuilder<PrismBlurScreenShotService>& type);

    // None while blurred backgrounds are turned off.
    std::shared_ptr<WindowBlurPromise> WhenBlurRTReady();
    void EnqueueBlur() { WhenBlurRTReady(); }
    const std::vector<std::shared_ptr<WindowBlurPromise>>& BlurPromises() const { return _blurPromises; }

private:
    void TakePictures();

    bool _turnOffBlurredBackgrounds = false;
    std::vector<std::shared_ptr<WindowBlurPromise>> _blurPromises;
};

// Shows such a picture as soon as it is there, so that opening the window never waits for it.
class PrismWindowBlurController : public AWindowBlurredBackground {
public:
    void CreateBackground(std::uint32_t visibleLayers) override;
    void ReleaseBackground() override;

private:
    void Take(Engine::RenderTexture* picture);
    void StopWaiting();
    void HideWindow();
    void ShowWindow();

    std::shared_ptr<WindowBlurPromise> _awaited;
    std::shared_ptr<HiddenWindow> _hidden;  // while pictures are taken
};

}  // namespace Orvo::View
