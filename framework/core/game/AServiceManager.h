#pragma once

#include "framework/core/game/AService.h"

namespace Orvo::Core {

// Selects how a manager survives the unloading of its scene.
enum class DestroyProtectionType { None = 0, MoveUnderGlobalManager = 1, DontDestroyOnLoad = 2 };

// A service whose registration and lifetime designers can configure.
class ABaseServiceManager : public ABaseService {
public:
    static void Describe(Engine::TypeBuilder<ABaseServiceManager>& type);

protected:
    void OnDestroy() override { UnregisterService(); }

    // Registers the service. An override can do more afterwards, or call the base later, when the service is ready.
    virtual void OnLoaded();
    void ApplyDestroyProtectionType();

    bool _regInGlobalManager = true;
    DestroyProtectionType _destroyProtectionType = DestroyProtectionType::None;
};

// A manager that registers as soon as it is created. Its Describe must name ABaseServiceManager as base:
//
//     class PoolManager : public AServiceManager<PoolManager> { ... };
template <class T>
class AServiceManager : public ServiceAs<ABaseServiceManager, T> {
protected:
    void OnCreate() override {
        this->ApplyDestroyProtectionType();
        this->OnLoaded();
    }
};

}  // namespace Orvo::Core
