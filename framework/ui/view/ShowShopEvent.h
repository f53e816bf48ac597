#pragma once

#include <any>

#include "framework/core/events/IEvent.h"

namespace Orvo::View {

// Asks for the shop.
struct ShowShopEvent : Core::IEvent {
    std::any Params;
};

}  // namespace Orvo::View
