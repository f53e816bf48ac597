#pragma once

#include <any>

#include "framework/core/events/IEvent.h"

namespace Orvo::View {

// Requests that the shop opens.
struct ShowShopEvent : Core::IEvent {
    std::any Params;
};

}  // namespace Orvo::View
