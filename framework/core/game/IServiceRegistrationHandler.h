#pragma once

#include <typeinfo>

#include "engine/objects/Tracked.h"

namespace Orvo::Core {

// Learns which services come and go, each with the type under which it is found.
class IServiceRegistrationHandler {
public:
    virtual ~IServiceRegistrationHandler() = default;
    virtual void OnServiceRegistered(Engine::Tracked& service, const std::type_info& type) = 0;
    virtual void OnServiceUnregistered(Engine::Tracked& service, const std::type_info& type) = 0;
};

}  // namespace Orvo::Core
