#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"

namespace Engine {
class RenderTexture;
}

namespace Orvo::View {

// Shows what was on the screen when its window opened, blurred, behind that window: in the RawImage on its object, which is seen
// only while there is a picture.
class AWindowBlurredBackground : public Engine::Component {
public:
    virtual void CreateBackground(std::uint32_t visibleLayers) = 0;
    virtual void ReleaseBackground() { Show(nullptr); }

protected:
    void OnDestroy() override { ReleaseBackground(); }

    Engine::RenderTexture* Picture() const;
    // Gives back the one before.
    void Show(Engine::RenderTexture* picture);

private:
    Engine::Ref<Engine::RenderTexture> _picture;
};

}  // namespace Orvo::View
