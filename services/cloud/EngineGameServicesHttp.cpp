/*
 * Builds an HTTP request from its parts, sends it and returns the text or the error as a response.
 * Requests that need the player's token are checked against the backend first and fail before
 * anything is sent. Headers of the caller are applied last, so they take precedence over the
 * token's header.
 */
#include "services/cloud/EngineGameServicesHttp.h"

#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/UriUtils.h"
#include "framework/saving/Crypt.h"
#include "services/cloud/backend/ABackend.h"
#include "services/web/Http.h"

namespace Orvo::EngineGameServices {

using TextAnswer = EGSResponse<std::string>;

static std::string Authorization(EngineGameServicesHttp::AuthType type, const std::string& token) {
    switch (type) {
        case EngineGameServicesHttp::AuthType::Bearer: return "Bearer " + token;
        // Basic authorization encodes a user name and a password joined by a colon. The name stays
        // empty and the token is the password, so "abc" is encoded as ":abc".
        case EngineGameServicesHttp::AuthType::Basic: return "Basic " + Saving::ToBase64(":" + token);
    }
    throw std::out_of_range("authType");
}

Engine::Task<TextAnswer> EngineGameServicesHttp::Send(std::string url, Method method, Parameters queryParams, bool requireAuth, AuthType authType,
                                                      Parameters headerParams) {
    // Indexed by the values of Method, so both must keep the same order: Post is 2 and picks
    // "POST".
    static constexpr const char* verbs[] = {"GET", "DELETE", "POST", "PUT", "HEAD"};
    Utils::HttpRequest request{.Verb = verbs[static_cast<int>(method)]};
    if (requireAuth) {
        auto* backend = Core::AGame::Service<ABackend>();
        if (!backend || !backend->IsInitialized()) co_return EGSResponse<>::GetInvalidResponse("EGS not initialized");
        if (!backend->IsAuthorized()) co_return EGSResponse<>::GetInvalidResponse("User not authorized");
        // Has to come before the header is built, so that the token is never added to a request
        // for a foreign address.
        if (!backend->OwnsAddress(url)) co_return EGSResponse<>::GetInvalidResponse("The player's token goes to the backend alone");
        request.Headers.push_back("Authorization: " + Authorization(authType, backend->AccessToken()));
    }
    const char* separator = "?";
    for (const auto& [name, value] : queryParams) {
        // The exchange returns "?" for the first parameter and "&" from then on: a=1 and b=2
        // append "?a=1&b=2". The given URL must therefore come without a query.
        url += std::exchange(separator, "&") + Core::UriUtils::Escape(name) + "=" + Core::UriUtils::Escape(value);
    }
    request.Url = std::move(url);
    for (const auto& [name, value] : headerParams) {
        // Replaces a header of the same name instead of sending it twice. The comparison is
        // case-sensitive.
        std::erase_if(request.Headers, [&](const std::string& header) { return header.starts_with(name + ":"); });
        request.Headers.push_back(name + ": " + value);
    }

    Utils::HttpAnswer answer = co_await Utils::SendHttp(std::move(request));
    if (answer.IsSuccess()) co_return TextAnswer::GetValidResponse(std::move(answer.Text));
    Debug::LogError("[EGS] " + answer.Error);
    co_return EGSResponse<>::GetInvalidResponse(answer.Error);
}

}  // namespace Orvo::EngineGameServices
