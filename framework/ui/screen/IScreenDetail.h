#pragma once

#include "framework/ui/screen/IScreenDefinition.h"

namespace Orvo::View {

class BaseScreenController;

// The runtime state of a screen: its scene and the controller on its root, while it is loaded.
class IScreenDetail {
public:
    virtual ~IScreenDetail() = default;
    virtual IScreenDefinition* ScreenDefinition() const = 0;
    virtual BaseScreenController* ScreenController() const = 0;
    virtual Engine::Scene* LoadedScene() const = 0;

    virtual bool IsLoaded() const = 0;
    virtual bool IsLoading() const = 0;
    virtual bool IsUnloading() const = 0;
    virtual float LoadProgress() const = 0;  // from 0 to 1
};

}  // namespace Orvo::View
