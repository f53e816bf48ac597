#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Camera;
class RawImage;
class RenderTexture;
}  // namespace Engine

namespace Orvo::Render {

// Shows a piece of the world in an image, alive, for as long as its view is shown. Designers place what is seen and the camera
// below one object, which then stands far from everything else; the camera goes where what it shows fills the image.
class LiveOffscreenRenderer : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LiveOffscreenRenderer>& type);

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
