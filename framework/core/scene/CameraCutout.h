#pragma once

#include "engine/math/Rect.h"
#include "engine/objects/Component.h"

namespace Orvo::CameraUtils {

// Draws a section of the camera's picture into a part of the screen.
class CameraCutout : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CameraCutout>& type);

    // CameraCutoutRect is the drawn section of the camera's image. ViewportCutoutRect is the part of the screen where the section appears. Both are
    // fractions of the full size, measured from the lower left corner.
    Engine::Rect CameraCutoutRect{{0, 0}, {1, 1}};
    Engine::Rect ViewportCutoutRect{{0, 0}, {1, 1}};
    bool AutoUpdate = false;  // calls Apply in every frame

    void Apply();
    void Restore();  // draws the full picture on the whole screen again

protected:
    void OnLateFrame() override;
    void OnDisable() override;
};

}  // namespace Orvo::CameraUtils
