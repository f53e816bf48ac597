#pragma once

#include "engine/objects/Component.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Core {

// A component that others find through the game. Its bases say when it registers; ServiceAs says under which type.
class ABaseService : public Engine::Component, public IService {
protected:
    virtual void RegisterService() = 0;
    virtual void UnregisterService() = 0;

    // For a service that is found under more than one type: called beside the base's in the two above.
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

// A service that lives and ends with its scene:
//
//     class XpOrbsController : public AService<XpOrbsController> { ... };
//
// A subclass that overrides these hooks calls the base first in OnCreate and last in OnDestroy.
template <class T>
class AService : public ServiceAs<ABaseService, T> {
protected:
    void OnCreate() override { this->RegisterService(); }
    void OnDestroy() override { this->UnregisterService(); }
};

}  // namespace Orvo::Core
