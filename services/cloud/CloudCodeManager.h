#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/saving/JsonDocDataStorageUtils.h"
#include "services/cloud/EGSResponse.h"

namespace Orvo::EngineGameServices {

// Calls a function of the backend, and returns its result as JSON text.
Engine::Task<EGSResponse<std::string>> CallBackend(std::string function, Engine::Json arguments);

template <class T>
Engine::Task<EGSResponse<T>> CallBackend(std::string function, Engine::Json arguments) {
    EGSResponse<std::string> answer = co_await CallBackend(std::move(function), std::move(arguments));
    if (!answer.Sucessfull) co_return EGSResponse<>(answer);
    try {
        co_return EGSResponse<T>::GetValidResponse(Saving::JsonDocDataStorageUtils::Deserialize<T>(answer.Value));
    } catch (const std::exception&) {
        co_return EGSResponse<>::GetInvalidResponse(std::current_exception());
    }
}

// Calls functions of the backend by name, and converts their JSON results to the requested type. Errors are returned and never thrown.
//
//     EGSResponse<Gift> gift = co_await cloudCode->CallEndpoint<Gift>("gift", {{"day", 3}});
class CloudCodeManager : public Core::AServiceManager<CloudCodeManager>, public Loader::IDependencyOwner {
public:
    template <class T>
    Engine::Task<EGSResponse<T>> CallEndpoint(std::string function, Engine::Json arguments = {}) {
        return CallBackend<T>(std::move(function), std::move(arguments));
    }
    // Calls a function that belongs to a module of the backend. Its full name is "MODULE_FUNCTION".
    template <class T>
    Engine::Task<EGSResponse<T>> CallModuleEndpoint(const std::string& module, const std::string& function, Engine::Json arguments = {}) {
        return CallBackend<T>(module + "_" + function, std::move(arguments));
    }

    Loader::ServiceTypes GetDependencies() const override;
};

}  // namespace Orvo::EngineGameServices
