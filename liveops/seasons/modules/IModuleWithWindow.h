#pragma once

#include <optional>

#include "framework/core/collections/Params.h"

namespace Orvo::View {
class WindowDefinition;
}

namespace Orvo::Seasonality {

// A module that has a window of its own. Links from outside lead there.
class IModuleWithWindow {
public:
    struct Window {
        View::WindowDefinition* definition = nullptr;
        Core::Param context;
    };
    virtual ~IModuleWithWindow() = default;
    // None while there is nothing to see.
    virtual std::optional<Window> TryGetWindowWithContext() = 0;
};

}  // namespace Orvo::Seasonality
