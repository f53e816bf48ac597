/*
 * Passes the reads and writes of the player's items to the backend and hands errors back as
 * responses. Saving, deleting and loading go through Ask, which looks up the backend service for
 * each request. ListKeys builds on Load, and Load alone may send its request a second time.
 */
#include "services/cloud/EGSCloudSaveProvider.h"

#include <nlohmann/json.hpp>

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "services/cloud/EngineGameServicesManager.h"

namespace Orvo::EngineGameServices {

using Engine::Task;

// The manager's LoadRoutine registers the ABackend that Ask looks up.
void EGSCloudSaveProvider::PopulateDependencies(Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(EngineGameServicesManager)); }

// Takes the request by value, so the coroutine keeps the function and its captures alive until the
// awaited task has ended.
template <class T>
static Task<EGSResponse<T>> Ask(std::function<Task<T>(ABackend&)> request) {
    auto* backend = Core::AGame::Service<ABackend>();
    if (!backend) co_return EGSResponse<>::GetInvalidResponse("There is no backend");
    co_return co_await ToResponse(request(*backend));
}

Task<EGSResponse<>> EGSCloudSaveProvider::Save(PlayerArea area, CloudSave::CloudSaveData data) {
    // Moves the data out of the lambda, so this request can be sent only once. The one in Load
    // copies its arguments because it may run twice.
    return Ask<void>([area, data = std::move(data)](ABackend& backend) mutable { return backend.SaveItems(area, std::move(data)); });
}

Task<EGSResponse<>> EGSCloudSaveProvider::DeleteAsync(std::string key) {
    return Ask<void>([key = std::move(key)](ABackend& backend) { return backend.DeleteItem(key); });
}

// Loads items. If the session has expired, waits a few seconds for a new one of the same player and tries again.
Task<EGSCloudSaveProvider::Items> EGSCloudSaveProvider::Load(PlayerArea area, std::string playerId, std::optional<Keys> keys) {
    constexpr double longestWait = 5;
    auto request = [=](ABackend& backend) { return backend.LoadItems(area, playerId, keys); };
    Engine::Ref<ABackend> backend = Core::AGame::Service<ABackend>();
    // Noted before the first request, because another player may have signed in by the end of the
    // wait.
    std::string player = backend ? backend->PlayerId() : "";
    Items items = co_await Ask<CloudSave::CloudSaveItems>(request);
    bool isSignedOut = items.ErrorCode == BackendError::InvalidAccessToken || items.ErrorCode == BackendError::NoActiveSession;
    if (!isSignedOut || !backend) co_return items;
    double end = Engine::Time::UnscaledNow() + longestWait;
    while (backend && backend->IsRenewingSession() && Engine::Time::UnscaledNow() < end) co_await Engine::NextFrame();
    // Repeats the request only for the player who asked. If "a" asked and "b" is signed in after
    // the wait, the first response with its error code 51 or 10001 is returned.
    if (backend && backend->IsAuthorized() && backend->PlayerId() == player) items = co_await Ask<CloudSave::CloudSaveItems>(request);
    co_return items;
}

Task<EGSCloudSaveProvider::KeyList> EGSCloudSaveProvider::ListKeys(PlayerArea area) {
    Items items = co_await Load(area, "", std::nullopt);
    // Keeps the error and drops the items, since a key list holds a different type of value.
    if (!items.Sucessfull) co_return EGSResponse<>(items);
    std::vector<std::string> keys;
    for (const auto& [key, item] : items.Value) keys.push_back(key);
    co_return KeyList::GetValidResponse(std::move(keys));
}

static const Engine::Described<EGSCloudSaveProvider> described;

}  // namespace Orvo::EngineGameServices
