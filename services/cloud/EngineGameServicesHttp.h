#pragma once

#include "framework/saving/JsonDocDataStorageUtils.h"
#include "services/cloud/EGSResponse.h"

namespace Orvo::EngineGameServices {

// Sends HTTP requests to URLs of the backend for which the game has no function.
class EngineGameServicesHttp {
public:
    enum class Method { Get = 0, Delete = 1, Post = 2, Put = 3, Head = 4 };
    enum class AuthType { Bearer = 0, Basic = 1 };
    using Parameters = std::vector<std::pair<std::string, std::string>>;

    // Sends a request and returns the answer. The answer is parsed as JSON, unless TResp is std::string. The player's token is only sent to the
    // backend, never to other servers.
    template <class TResp>
    static Engine::Task<EGSResponse<TResp>> MakeApiCall(std::string url, Method method, Parameters queryParams = {}, bool requireAuth = true,
                                                        AuthType authType = AuthType::Bearer, Parameters headerParams = {}) {
        EGSResponse<std::string> answer =
            co_await Send(std::move(url), method, std::move(queryParams), requireAuth, authType, std::move(headerParams));
        if constexpr (std::is_same_v<TResp, std::string>) {
            co_return answer;
        } else {
            if (!answer.Sucessfull) co_return EGSResponse<>(answer);
            std::optional<TResp> value = Saving::JsonDocDataStorageUtils::TryDeserialize<TResp>(answer.Value);
            if (!value) co_return EGSResponse<>::GetInvalidResponse("Couldn't deserialize response body");
            co_return EGSResponse<TResp>::GetValidResponse(std::move(*value));
        }
    }

private:
    static Engine::Task<EGSResponse<std::string>> Send(std::string url, Method method, Parameters queryParams, bool requireAuth, AuthType authType,
                                                       Parameters headerParams);
};

}  // namespace Orvo::EngineGameServices
