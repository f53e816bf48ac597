/*
 * Plays the role of the cloud with a JSON file on this device, and can imitate its failures. Each
 * operation passes its work to Request, which waits for the set answer time, raises the chosen
 * trouble, runs the work, and turns exceptions into failed responses. The work reads the whole
 * file anew, and writes it back as a whole if it changes something. In the file, each item has its
 * value and the time of its last change.
 */
#include "services/cloud/LocalCloudSaveProvider.h"

#include <nlohmann/json.hpp>

#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/types/Type.h"
#include "services/account/LocalPlayerAccount.h"

namespace Orvo::CloudSave {

using Engine::Json;

// The status that a web server would answer with.
class CloudError : public std::runtime_error {
public:
    CloudError(int code, CloudSaveErrorType type, const std::string& message) : std::runtime_error(message), code(code), type(type) {}
    int code;
    CloudSaveErrorType type;
};

// By player, area and key.
static Json ReadCloud() {
    std::optional<std::string> text = Engine::ReadFile(LocalCloudSaveProvider::FilePath());
    if (!text) return Json::object();
    Engine::JsonDocument document(*text);
    // If a damaged file were treated as an empty cloud, the next Save would overwrite it with just
    // its own items.
    if (!document.Error().empty()) throw CloudError(500, CloudSaveErrorType::ServiceUnavailable, document.Error());
    return document.Root();
}

static void WriteCloud(const Json& cloud) { Engine::WriteFile(LocalCloudSaveProvider::FilePath(), cloud.dump(2)); }

static Json ItemsOf(const std::string& playerId, const std::string& area) {
    Json cloud = ReadCloud();
    // The defaults give an empty object for an unknown player or area, so reading doesn't need to
    // tell these cases apart.
    return cloud.value(playerId, Json::object()).value(area, Json::object());
}

std::filesystem::path LocalCloudSaveProvider::FilePath() { return Engine::Paths::PersistentData() / "cloud.json"; }

std::string LocalCloudSaveProvider::PlayerId() { return Accounts::LocalPlayerAccount::LocalId(); }

// Covers the troubles that stop a request before its work. Conflict affects only writes, so
// loading still works then. Timeout is handled in Request, and BrokenText in Load.
void LocalCloudSaveProvider::RefuseIfInTrouble(bool writes) const {
    if (_trouble == CloudTrouble::Offline) throw CloudError(0, CloudSaveErrorType::Network, "There is no connection");
    if (_trouble == CloudTrouble::Refused) throw CloudError(401, CloudSaveErrorType::Unauthorized, "The player is not signed in");
    if (_trouble == CloudTrouble::Conflict && writes) throw CloudError(409, CloudSaveErrorType::Conflict, "Another device has changed the data");
}

template <class Response, class Work>
Engine::Task<Response> LocalCloudSaveProvider::Request(bool writes, Work work) {
    try {
        co_await Engine::UnscaledSeconds(_answerSeconds);
        RefuseIfInTrouble(writes);
        // The work runs without suspending, so no other request on this thread gets between its
        // reading and its writing. It also comes before the timeout: a Save that fails with 408
        // has still changed the file, as can happen with a real server.
        Response response = work();
        if (_trouble != CloudTrouble::Timeout) co_return response;
        co_await Engine::UnscaledSeconds(_timeoutSeconds);
        throw CloudError(408, CloudSaveErrorType::Network, "The cloud doesn't answer");
    } catch (const std::exception&) {
        // Must be called inside the catch block, because current_exception is null outside of it.
        co_return Fail(std::current_exception());
    }
}

Engine::Task<CloudSaveResponse<>> LocalCloudSaveProvider::Save(std::string area, CloudSaveData data) {
    // The work runs after Save has returned, so it must own its data. References to the parameters
    // would dangle.
    return Request<CloudSaveResponse<>>(true, [area, data = std::move(data)] {
        Json cloud = ReadCloud();
        std::string now = DateTime::UtcNow().ToText();
        for (const auto& [key, value] : data) cloud[PlayerId()][area][key] = Json::object({{"value", value}, {"modified", now}});
        WriteCloud(cloud);
        return CloudSaveResponse<>::GetValidResponse();
    });
}

Engine::Task<CloudSaveResponse<CloudSaveItems>> LocalCloudSaveProvider::Load(std::string playerId, std::string area,
                                                                             std::optional<CloudSaveKeys> keys) {
    return Request<CloudSaveResponse<CloudSaveItems>>(false, [this, playerId, area, keys = std::move(keys)] {
        CloudSaveItems found;
        Json items = ItemsOf(playerId, area);
        for (const auto& [key, item] : items.items()) {
            // Null keys select all items, while an empty set selects none.
            if (keys && !keys->contains(key)) continue;
            const Json& value = item.at("value");
            // A string is returned without quotes, and an object as its JSON text. BrokenText then
            // keeps the first half, such as 5 of 11 letters, but leaves the file as it is.
            std::string text = value.is_string() ? value.get<std::string>() : value.dump();
            if (_trouble == CloudTrouble::BrokenText) text.resize(text.size() / 2);
            found[key] = {key, text, DateTime::Parse(item.at("modified").get<std::string>())};
        }
        return CloudSaveResponse<CloudSaveItems>::GetValidResponse(std::move(found));
    });
}

Engine::Task<CloudSaveResponse<>> LocalCloudSaveProvider::DeleteAsync(std::string key) {
    return Request<CloudSaveResponse<>>(true, [key] {
        Json cloud = ReadCloud();
        // Throws before WriteCloud, so the file is only rewritten if an item was erased.
        if (cloud[PlayerId()]["items"].erase(key) == 0) throw CloudError(404, CloudSaveErrorType::NotFound, "There is no item " + key);
        WriteCloud(cloud);
        return CloudSaveResponse<>::GetValidResponse();
    });
}

Engine::Task<CloudSaveResponse<std::vector<std::string>>> LocalCloudSaveProvider::ListKeys(std::string area) {
    return Request<CloudSaveResponse<std::vector<std::string>>>(false, [area] {
        std::vector<std::string> keys;
        Json items = ItemsOf(PlayerId(), area);
        for (const auto& [key, item] : items.items()) keys.push_back(key);
        return CloudSaveResponse<std::vector<std::string>>::GetValidResponse(std::move(keys));
    });
}

std::pair<CloudSaveErrorType, int> LocalCloudSaveProvider::MapException(const std::exception_ptr& exception) const {
    try {
        std::rethrow_exception(exception);
    } catch (const CloudError& error) {
        // This handler must come first, because CloudError is also a std::exception, and the
        // general one would lose its code and type.
        return {error.type, error.code};
    } catch (const std::exception&) {
        return ACloudSaveProvider::MapException(exception);
    }
}

void LocalCloudSaveProvider::Describe(Engine::TypeBuilder<LocalCloudSaveProvider>& type) {
    type.Field("trouble", &LocalCloudSaveProvider::_trouble);
    type.Field("answerSeconds", &LocalCloudSaveProvider::_answerSeconds);
    type.Field("timeoutSeconds", &LocalCloudSaveProvider::_timeoutSeconds);
}
static const Engine::Described<LocalCloudSaveProvider> described;

}  // namespace Orvo::CloudSave
