#pragma once

#include <typeinfo>

#include "engine/objects/Tracked.h"

namespace Orvo::Core {

// Is notified when a service is registered or unregistered, with the type it is registered as.
class IServiceRegistrationHandler {
public:
    virtual ~IServiceRegistrationHandler() = default;
    virtual void OnServiceRegistered(Engine::Tracked& service, const std::type_info& type) = 0;
    virtual void OnServiceUnregistered(Engine::Tracked& service, const std::type_info& type) = 0;
};

}  // namespace Orvo::Core
