#pragma once

#include "framework/core/game/IService.h"
#include "framework/core/scene/CanvasPositionTranslator.h"

namespace Orvo::View {

// Where things of the world and the screen are on the canvas of the windows; found as a service.
class WindowPositionTranslator : public Utils::CanvasPositionTranslator, public virtual Core::IService {
protected:
    void OnCreate() override;
    void OnDestroy() override;
};

}  // namespace Orvo::View
