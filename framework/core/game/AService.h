#pragma once

#include "engine/objects/Component.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Core {

// A component that is registered as a service. Derived classes define when it is registered, and ServiceAs defines under which type.
class ABaseService : public Engine::Component, public IService {
protected:
    virtual void RegisterService() = 0;
    virtual void UnregisterService() = 0;

    // Register and unregister the service under an additional type. Call them in overrides of RegisterService and UnregisterService, after the base's
    // function.
    template <ServiceKey T>
    void RegisterAs() {
        if (T* service = Engine::As<T>(this)) AGame::RegisterService<T>(service);
        else ReportMisfit("registered", typeid(T));
    }
    template <ServiceKey T>
    void UnregisterAs() {
        if (T* service = Engine::As<T>(this)) AGame::UnregisterService<T>(service);
        else ReportMisfit("unregistered", typeid(T));
    }

private:
    void ReportMisfit(std::string_view action, const std::type_info& key) const;
};

template <class Kind, class T>
class ServiceAs : public Kind {
protected:
    void RegisterService() override { this->template RegisterAs<T>(); }
    void UnregisterService() override { this->template UnregisterAs<T>(); }
};

// A service that exists as long as its scene:
//
//     class XpOrbsController : public AService<XpOrbsController> { ... };
//
// Overrides of OnCreate must call the base first, overrides of OnDestroy must call it last.
template <class T>
class AService : public ServiceAs<ABaseService, T> {
protected:
    void OnCreate() override { this->RegisterService(); }
    void OnDestroy() override { this->UnregisterService(); }
};

}  // namespace Orvo::Core
