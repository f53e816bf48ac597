#pragma once

#include "engine/math/Rect.h"
#include "engine/objects/Component.h"

namespace Orvo::CameraUtils {

// Draws a part of what the camera on its object sees on a part of the screen, as it would be seen there on the whole screen.
class CameraCutout : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CameraCutout>& type);

    // Both in parts of the whole, from the lower left corner.
    Engine::Rect CameraCutoutRect{{0, 0}, {1, 1}};
    Engine::Rect ViewportCutoutRect{{0, 0}, {1, 1}};
    bool AutoUpdate = false;  // in every frame

    void Apply();
    void Restore();  // all on the whole screen

protected:
    void OnLateFrame() override;
    void OnDisable() override;
};

}  // namespace Orvo::CameraUtils
