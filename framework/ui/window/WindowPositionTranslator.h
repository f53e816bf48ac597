#pragma once

#include "framework/core/game/IService.h"
#include "framework/core/scene/CanvasPositionTranslator.h"

namespace Orvo::View {

// Converts positions in the world and on the screen to the canvas of the windows. Is registered as a service.
class WindowPositionTranslator : public Utils::CanvasPositionTranslator, public virtual Core::IService {
protected:
    void OnCreate() override;
    void OnDestroy() override;
};

}  // namespace Orvo::View
