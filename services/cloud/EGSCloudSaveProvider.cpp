#include "services/cloud/EGSCloudSaveProvider.h"

#include <nlohmann/json.hpp>

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "services/cloud/EngineGameServicesManager.h"

namespace Orvo::EngineGameServices {

using CloudSave::CloudSaveErrorType;
using CloudSave::CloudSaveResponse;
using Engine::Task;

void EGSCloudSaveProvider::PopulateDependencies(Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(EngineGameServicesManager)); }

template <class T>
Task<CloudSaveResponse<T>> EGSCloudSaveProvider::Ask(std::function<Task<T>(ABackend&)> request) {
    try {
        auto* backend = Core::AGame::Service<ABackend>();
        if (!backend) throw RequestFailedError(BackendError::Unavailable, "There is no backend");
        if constexpr (!std::is_void_v<T>) co_return CloudSaveResponse<T>::GetValidResponse(co_await request(*backend));
        else co_await request(*backend);
    } catch (const std::exception&) {
        co_return Fail(std::current_exception());
    }
    co_return CloudSaveResponse<>::GetValidResponse();
}

Task<CloudSaveResponse<>> EGSCloudSaveProvider::Save(PlayerArea area, CloudSave::CloudSaveData data) {
    return Ask<void>([area, data = std::move(data)](ABackend& backend) mutable { return backend.SaveItems(area, std::move(data)); });
}

Task<CloudSaveResponse<>> EGSCloudSaveProvider::DeleteAsync(std::string key) {
    return Ask<void>([key = std::move(key)](ABackend& backend) { return backend.DeleteItem(key); });
}

// Who has lost his session gets another one while the game goes on, and then what he has asked for.
Task<EGSCloudSaveProvider::Items> EGSCloudSaveProvider::Load(PlayerArea area, std::string playerId, std::optional<Keys> keys) {
    constexpr double longestWait = 5;
    auto request = [=](ABackend& backend) { return backend.LoadItems(area, playerId, keys); };
    Items items = co_await Ask<CloudSave::CloudSaveItems>(request);
    Engine::Ref<ABackend> backend = Core::AGame::Service<ABackend>();
    if (items.errorType != CloudSaveErrorType::Unauthorized || !backend) co_return items;
    std::string player = backend->PlayerId();
    double end = Engine::Time::UnscaledNow() + longestWait;
    while (backend && backend->IsRenewingSession() && Engine::Time::UnscaledNow() < end) co_await Engine::NextFrame();
    if (backend && backend->IsAuthorized() && backend->PlayerId() == player) items = co_await Ask<CloudSave::CloudSaveItems>(request);
    co_return items;
}

Task<EGSCloudSaveProvider::KeyList> EGSCloudSaveProvider::ListKeys(PlayerArea area) {
    Items items = co_await Load(area, "", std::nullopt);
    if (!items.successful) co_return CloudSaveResponse<>(items);
    std::vector<std::string> keys;
    for (const auto& [key, item] : items.value) keys.push_back(key);
    co_return KeyList::GetValidResponse(std::move(keys));
}

std::pair<CloudSaveErrorType, int> EGSCloudSaveProvider::MapException(const std::exception_ptr& exception) const {
    static constexpr struct {
        int code, reason;
        CloudSaveErrorType type;
    } reasons[] = {{BackendError::NoConnection, 1, CloudSaveErrorType::Network},
                   {BackendError::NoActiveSession, 3, CloudSaveErrorType::Unauthorized},
                   {BackendError::InvalidAccessToken, 4, CloudSaveErrorType::Unauthorized},
                   {BackendError::InvalidArgument, 5, CloudSaveErrorType::ValidationError},
                   {BackendError::Forbidden, 6, CloudSaveErrorType::Unauthorized},
                   {BackendError::TooMuch, 7, CloudSaveErrorType::QuotaExceeded},
                   {BackendError::NotFound, 8, CloudSaveErrorType::NotFound},
                   {BackendError::TooManyRequests, 9, CloudSaveErrorType::RateLimited},
                   {BackendError::Unavailable, 10, CloudSaveErrorType::ServiceUnavailable},
                   {BackendError::Conflict, 11, CloudSaveErrorType::Conflict}};
    try {
        std::rethrow_exception(exception);
    } catch (const RequestFailedError& error) {
        for (const auto& [code, reason, type] : reasons) {
            if (code == error.ErrorCode) return {type, reason};
        }
        return {CloudSaveErrorType::Unknown, error.ErrorCode};
    } catch (const std::exception&) {
        return ACloudSaveProvider::MapException(exception);
    }
}

void EGSCloudSaveProvider::Describe(Engine::TypeBuilder<EGSCloudSaveProvider>&) {}
static const Engine::Described<EGSCloudSaveProvider> described;

}  // namespace Orvo::EngineGameServices
