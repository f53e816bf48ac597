#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"

namespace Orvo::View {

// Shows a blurred image of the screen behind a window, taken when the window opened. It uses the RawImage on its object, which is hidden while
// there is no image.
class AWindowBlurredBackground : public Engine::Component {
public:
    virtual void CreateBackground(std::uint32_t visibleLayers) = 0;
    virtual void ReleaseBackground() { Show(nullptr); }

protected:
    void OnDestroy() override { ReleaseBackground(); }

    Engine::RenderTexture* Picture() const;
    // Shows the image and releases the previous one. If picture is null, shows no image.
    void Show(Engine::RenderTexture* picture);

private:
    Engine::Ref<Engine::RenderTexture> _picture;
};

}  // namespace Orvo::View
