/*
 * Sends a function name and JSON arguments to the backend service, and returns its answer or an
 * error as a response. The templates in the header build on this text version of CallBackend and
 * add the conversion to a type.
 */
#include "services/cloud/CloudCodeManager.h"

#include <nlohmann/json.hpp>

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "services/account/IPlayerAccount.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::EngineGameServices {

Engine::Task<EGSResponse<std::string>> CallBackend(std::string function, Engine::Json arguments) {
    auto* backend = Core::AGame::Service<ABackend>();
    if (!backend) co_return EGSResponse<>::GetInvalidResponse("There is no backend");
    // Callers that omit the arguments pass a null value. The backend gets an empty object instead.
    co_return co_await ToResponse(backend->Call(std::move(function), arguments.is_null() ? Engine::Json::object() : std::move(arguments)));
}

Loader::ServiceTypes CloudCodeManager::GetDependencies() const { return {typeid(EngineGameServicesManager), typeid(Accounts::IPlayerAccount)}; }

static const Engine::Described<CloudCodeManager> described;

}  // namespace Orvo::EngineGameServices
