#pragma once

#include "framework/core/game/AService.h"

namespace Orvo::Core {

// What keeps a manager alive when its scene closes.
enum class DestroyProtectionType { None = 0, MoveUnderGlobalManager = 1, DontDestroyOnLoad = 2 };

// A service with settings for designers: whether it registers at all, and how it outlives its scene.
class ABaseServiceManager : public ABaseService {
public:
    static void Describe(Engine::TypeBuilder<ABaseServiceManager>& type);

protected:
    void OnDestroy() override { UnregisterService(); }

    // Registers it. An override may do more afterwards, or put this off until it is ready.
    virtual void OnLoaded();
    void ApplyDestroyProtectionType();

    bool _regInGlobalManager = true;
    DestroyProtectionType _destroyProtectionType = DestroyProtectionType::None;
};

// A manager that registers as soon as it is created. Its description names ABaseServiceManager as its base:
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
