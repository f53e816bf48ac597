#pragma once

#include <optional>

#include "framework/core/collections/Params.h"
#include "framework/ui/Fwd.h"

namespace Orvo::Seasonality {

// A module that has its own window. Deep links can open it.
class IModuleWithWindow {
public:
    struct Window {
        View::WindowDefinition* definition = nullptr;
        Core::Param context;
    };
    virtual ~IModuleWithWindow() = default;
    // Returns the module's window and its context, or nullopt if there is nothing to show.
    virtual std::optional<Window> TryGetWindowWithContext() = 0;
};

}  // namespace Orvo::Seasonality
