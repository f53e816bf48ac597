#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::Render {

// Renders a part of the world into an image in each frame, while its view is shown. Designers place the content and the camera below one object,
// which is moved far away from all others. The camera is placed so that the content fills the image.
class LiveOffscreenRenderer : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LiveOffscreenRenderer>& type);
    // Shows the content in another image.
    void SetOutputImage(Engine::RawImage* image);

protected:
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void Initialize();
    void Terminate();

    Engine::Ref<Engine::RawImage> _outputImage;
    Engine::Ref<Engine::Camera> _renderCamera;
    Engine::Ref<Engine::StageObject> _contentRoot;
    float _padding = 0.1f;
    Engine::Ref<Engine::RenderTexture> _renderTexture;
    std::uint32_t _shownContent = 0;
};

}  // namespace Orvo::Render
