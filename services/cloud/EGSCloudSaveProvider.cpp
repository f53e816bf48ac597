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

static ABackend& Backend() {
    if (auto* backend = Core::AGame::Service<ABackend>()) return *backend;
    throw RequestFailedError(BackendError::Unavailable, "There is no backend");
}

void EGSCloudSaveProvider::PopulateDependencies(Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(EngineGameServicesManager)); }

DateTime EGSCloudSaveProvider::ServerTime() const {
    auto* backend = Core::AGame::Service<ABackend>();
    return backend ? backend->ServerTime() : DateTime::UtcNow();
}

bool EGSCloudSaveProvider::IsRenewingSession() const {
    auto* backend = Core::AGame::Service<ABackend>();
    return backend && !backend->IsAuthorized() && backend->SessionTokenExists();
}

Task<CloudSaveResponse<>> EGSCloudSaveProvider::Save(PlayerArea area, CloudSave::CloudSaveData data) {
    try {
        co_await Backend().SaveItems(area, std::move(data));
        co_return CloudSaveResponse<>::GetValidResponse();
    } catch (const std::exception&) {
        co_return Fail(std::current_exception());
    }
}

// Who has lost his session gets another one while the game goes on, and then what he has asked for.
Task<EGSCloudSaveProvider::Items> EGSCloudSaveProvider::Load(PlayerArea area, std::string playerId, std::optional<Keys> keys) {
    constexpr double longestWait = 5;
    Items items = co_await Request(area, playerId, keys);
    if (items.errorType != CloudSaveErrorType::Unauthorized) co_return items;
    std::string player = Backend().PlayerId();
    double end = Engine::Time::UnscaledNow() + longestWait;
    while (IsRenewingSession() && Engine::Time::UnscaledNow() < end) co_await Engine::NextFrame();
    if (Backend().IsAuthorized() && Backend().PlayerId() == player) items = co_await Request(area, playerId, keys);
    co_return items;
}

Task<EGSCloudSaveProvider::Items> EGSCloudSaveProvider::Request(PlayerArea area, std::string playerId, std::optional<Keys> keys) {
    try {
        co_return Items::GetValidResponse(co_await Backend().LoadItems(area, std::move(playerId), std::move(keys)));
    } catch (const std::exception&) {
        co_return Fail(std::current_exception());
    }
}

Task<CloudSaveResponse<>> EGSCloudSaveProvider::DeleteAsync(std::string key) {
    try {
        co_await Backend().DeleteItem(std::move(key));
        co_return CloudSaveResponse<>::GetValidResponse();
    } catch (const std::exception&) {
        co_return Fail(std::current_exception());
    }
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
