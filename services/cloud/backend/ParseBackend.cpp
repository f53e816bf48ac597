/*
 * Talks to the server over HTTP and turns its JSON answers into sessions, settings and function
 * results. Each request passes through Send, which adds the headers, packs the body, checks the
 * answer and throws a RequestFailedError if something is wrong, so the other methods only build a
 * body and read the result. SetUrl has to come first, then Initialize, which refuses an
 * unencrypted URL before a token is sent there. Send gets the access token as an argument, because
 * RequestSession has to use the token of a session that it hasn't returned yet.
 */
#include "services/cloud/backend/ParseBackend.h"

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"
#include "framework/core/files/CompressionExtensions.h"
#include "framework/core/text/UriUtils.h"
#include "services/web/Http.h"
#include "services/web/InBackground.h"

namespace Orvo::EngineGameServices {

namespace UriUtils = Core::UriUtils;
using Engine::Json;
using Engine::Task;

// Identifies the application. It isn't a secret.
static constexpr const char* ApplicationHeader = "X-Parse-Application-Id: hexwatch";

// Error codes of the server. The backend's own functions use the codes of BackendError, so any other error there means that the server has
// a problem.
struct ServerError {
    enum Code {
        // clang-format off
        Internal = 1, ConnectionFailed = 100, ObjectNotFound = 101, OperationForbidden = 119, DuplicateValue = 137, FunctionFailed = 141,
        RequestLimitExceeded = 155, InvalidSession = 209
        // clang-format on
    };
};

static int ToBackendError(int code) {
    switch (code) {
        case ServerError::Internal:
        case ServerError::ConnectionFailed:
        case ServerError::FunctionFailed: return BackendError::Unavailable;
        case ServerError::ObjectNotFound: return BackendError::NotFound;
        case ServerError::OperationForbidden: return BackendError::Forbidden;
        case ServerError::DuplicateValue: return BackendError::Conflict;
        case ServerError::RequestLimitExceeded: return BackendError::TooManyRequests;
        case ServerError::InvalidSession: return BackendError::InvalidAccessToken;
        // Codes from 400 on pass unchanged: 413 stays 413. A smaller code that isn't listed above,
        // such as 142, counts as an invalid argument.
        default: return code >= 400 ? code : BackendError::InvalidArgument;
    }
}

// Returns an empty string if the member is missing or isn't a string. The value may also be an
// array, null or the result of a failed parse, because find returns end() for these. Send relies
// on that.
static std::string TextOf(const Json& object, const char* member) {
    auto found = object.find(member);
    return found != object.end() && found->is_string() ? found->get<std::string>() : "";
}

// The error text of a ban is itself JSON with the notifications that explain it. The list starts
// empty and is only replaced once the whole text was read.
static BackendNotifications ReadNotifications(const std::string& text) {
    BackendNotifications notifications;
    Engine::Guarded("[Backend] Reading why the player is rejected",
                    [&] { notifications = Engine::JsonSerializer().Read<BackendNotifications>(text); });
    return notifications;
}

// Send appends paths that begin with a slash, and OwnsAddress appends its own, so a slash at the
// end would be doubled.
void ParseBackend::SetUrl(std::string url) {
    while (url.ends_with('/')) url.pop_back();
    _url = std::move(url);
}

bool ParseBackend::IsAnswering() const { return Utils::PendingAnswers > 0; }

// Returns whether tokens may be sent to this URL. The connection must be encrypted, or lead to this machine.
static bool IsSafe(std::string_view url) {
    // The colon or slash after the host is part of the comparison. Without it, a foreign host
    // whose name merely begins with localhost would pass.
    return url.starts_with("https://") || url.starts_with("http://127.0.0.1:") || url.starts_with("http://127.0.0.1/") ||
           url.starts_with("http://localhost:") || url.starts_with("http://localhost/");
}

static Utils::HttpRequest WithBody(Utils::HttpRequest request, const Json& body) {
    request.Body = body.dump();
    // Compresses large saves, because uploading them on a slow network would take too long.
    if (constexpr std::size_t minSizeToCompress = 10'000; request.Body.size() > minSizeToCompress) {
        request.Body = Core::CompressionExtensions::CompressToGzip(request.Body);
        request.Headers.emplace_back("Content-Encoding: gzip");
    }
    return request;
}

Task<Json> ParseBackend::Send(std::string verb, std::string path, Json body, std::string accessToken) {
    // The server repeats this text in its answer. Any other answer counts as an outage, because it comes from a maintenance page or the login page of a public
    // network, or belongs to an earlier request.
    std::string echo = NewSecret();
    Utils::HttpRequest request{
        .Url = _url + path, .Verb = verb, .Headers = {ApplicationHeader, "Content-Type: application/json", "X-Echo: " + echo}, .Timeout = 15};
    if (!accessToken.empty()) request.Headers.push_back("X-Parse-Session-Token: " + accessToken);
    // Parse hands this header to its cloud code as the context of the request. The flag is removed
    // from the body, where it would count as a field of the user.
    if (body.contains("createAccount")) {
        request.Headers.push_back("X-Parse-Cloud-Context: " + Json{{"createAccount", body.at("createAccount")}}.dump());
        body.erase("createAccount");
    }
    // A GET request has no body. Other bodies are converted to text and compressed in the
    // background, so that a large save doesn't hold up the frame.
    if (verb != "GET") {
        request = co_await Utils::InBackground<Utils::HttpRequest>(
            [request = std::move(request), body = std::move(body)] { return WithBody(request, body); });
    }

    // The timeout is copied here because the next line moves the request away.
    double sentAt = Engine::Time::SinceBoot(), timeout = request.Timeout;
    Utils::HttpAnswer answer = co_await Utils::SendHttp(std::move(request));
    if (answer.Outcome == Utils::WebRequestOutcome::ConnectionError) throw RequestFailedError(BackendError::NoConnection, answer.Error);
    // Text that isn't JSON gives a discarded value instead of an exception. It contains no echo,
    // so it ends as an outage below.
    Json answerBody = Json::parse(answer.Text, nullptr, false);
    const RequestFailedError outage(BackendError::Unavailable, "The server can't answer now");
    if (TextOf(answerBody, "echo") != echo) throw outage;
    // If the device slept during the request, the answer contains the time of the evening before.
    bool isInTime = Engine::Time::SinceBoot() - sentAt < timeout + 5;
    if (answer.Time && isInTime) SetServerTime(*answer.Time);
    // The matching echo proves that the answer is an object. For any other type, value would
    // throw.
    const Json errorCode = answerBody.value("code", Json());
    if (answer.IsSuccess() && errorCode.is_null()) co_return answerBody;  // a proxy may have changed the status of an error
    // nlohmann::json reads a number beyond 64 bits as floating point, so such a code ends here,
    // like 1e300 or a text, instead of overflowing in get.
    if (!errorCode.is_number_integer()) throw outage;
    std::string message = TextOf(answerBody, "error");
    int code = ToBackendError(errorCode.get<int>());
    throw RequestFailedError(code, message, code == BackendError::Banned ? ReadNotifications(message) : BackendNotifications());
}

Task<> ParseBackend::Initialize(std::string) {
    // The slash lets a URL pass that ends right after the host, because IsSafe expects a colon or
    // a slash there.
    if (!IsSafe(_url + "/")) throw RequestFailedError(BackendError::InvalidArgument, "The server's URL must use https");
    co_await Send("GET", "/health", {});
    SetInitialized();
}

// Accounts

ABackend::Session ParseBackend::ReadSession(const Json& user) {
    return ParseAnswer([&] {
        Session session{.PlayerId = TextOf(user, "objectId"), .PlayerName = TextOf(user, "name"), .AccessToken = TextOf(user, "sessionToken")};
        // An answer can be valid JSON and still lack the player. Without this check, an empty ID
        // or token would become the session.
        if (session.PlayerId.empty() || session.AccessToken.empty()) throw std::runtime_error("The answer contains no player");
        // If authData isn't an object, value throws, so a malformed answer isn't mistaken for one
        // without a session token.
        if (user.contains("authData")) session.SessionToken = TextOf(user.at("authData").value("anonymous", Json::object()), "id");
        if (std::string date = TextOf(user, "lastNotification"); !date.empty()) session.LastNotificationDate = date;
        return session;
    });
}

Task<ABackend::Session> ParseBackend::RequestSession(std::string sessionToken, bool createAccount) {
    Json user = {{"authData", {{"anonymous", {{"id", sessionToken}}}}}, {"createAccount", createAccount}};
    Session session = ReadSession(co_await Send("POST", "/users", std::move(user)));
    session.SessionToken = std::move(sessionToken);
    co_return session;
}

static void RequireNameAndPassword(const PlatformProof& proof) {
    if (proof.Provider != PlatformProof::NameAndPassword)
        throw RequestFailedError(BackendError::InvalidProvider, "The server doesn't know that platform");
}

// Signs in with a name and a password. The session token is sent along, because the account may already know this device.
Task<ABackend::Session> ParseBackend::RequestSession(PlatformProof proof, std::string sessionToken, bool createAccount) {
    RequireNameAndPassword(proof);
    try {
        Json user = {{"username", proof.UserId}, {"password", proof.Secret}};
        if (!sessionToken.empty()) user["authData"] = {{"anonymous", {{"id", sessionToken}}}};
        if (!proof.Previous.empty()) user["previous"] = proof.Previous;
        co_return ReadSession(co_await Send("POST", "/login", std::move(user)));
    } catch (const RequestFailedError& error) {
        // Only an unknown name or a wrong password leads on to creating an account; an outage must
        // not. The creation follows after the handler, because co_await isn't allowed inside it.
        if (error.ErrorCode != BackendError::NotFound) throw;
    }
    if (!createAccount) throw RequestFailedError(BackendError::InvalidParameters, "The name is taken, or the password is wrong");
    // Creates a player under a new secret first, and then gives it the name. If the name is taken,
    // the second request throws, and the caller doesn't receive the session.
    std::string secret = NewSecret();
    Session session = co_await RequestSession(secret, true);
    session.SessionToken = secret;
    co_await Send("POST", "/functions/link", {{"provider", proof.Provider}, {"userId", proof.UserId}, {"secret", proof.Secret}}, session.AccessToken);
    co_return session;
}

Task<> ParseBackend::RequestEnd(std::string accessToken) { co_await Send("POST", "/logout", Json::object(), std::move(accessToken)); }

Task<std::string> ParseBackend::RequestCall(std::string function, Json arguments) {
    Json answer = co_await Send("POST", "/functions/" + UriUtils::Escape(function), std::move(arguments), AccessToken());
    // An answer without a result is returned as the text null.
    co_return answer.value("result", Json()).dump();
}

Task<std::map<std::string, std::string>> ParseBackend::GetConfig() {
    Json answer = co_await Send("GET", "/config", {});
    co_return ParseAnswer([&] {
        std::map<std::string, std::string> config;
        // Throws if params isn't an object. The values are returned as JSON, so a text keeps its
        // quotation marks.
        for (const auto& [name, value] : answer.at("params").get_ref<const Json::object_t&>()) config[name] = value.dump();
        return config;
    });
}

static const Engine::Described<ParseBackend> described;

}  // namespace Orvo::EngineGameServices
