#pragma once

#include <exception>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/Fwd.h"
#include "engine/tasks/Task.h"

namespace Orvo::EngineGameServices {

// Error codes of the backend. Codes below 100 are for the connection, codes from 10000 on for accounts. The others are HTTP status codes.
struct BackendError {
    enum Code {
        Unknown = 0,
        NoConnection = 1,  // the server wasn't reached, or its response got lost
        DeviceFull = 2,    // the backend works, but this device can't store the player's session
        InvalidAccessToken = 51,
        InvalidArgument = 400,
        Forbidden = 403,
        NotFound = 404,
        Conflict = 409,  // another request has changed the data first
        TooMuch = 413,
        TooManyRequests = 429,
        Unavailable = 503,
        InvalidUserState = 10000,
        NoActiveSession = 10001,
        InvalidParameters = 10002,
        AccountAlreadyLinked = 10003,
        AccountLinkLimitExceeded = 10004,
        InvalidProfile = 10006,
        InvalidSessionToken = 10007,  // the backend doesn't know this player
        InvalidProvider = 10008,
        Banned = 10009,
        // The backend has ended the player's session on this device. Each code is a reason that the game shows.
        SignedOut = 10011,       // another device has signed out this one, for example by changing the password
        AccountDeleted = 10012,  // the player has deleted the account on another device
        EndedBySupport = 10013,
        SignedOutCanUndo = 10014,  // another device has changed the name or password, and this device can undo the change
        PasswordTooCommon = 10015,
    };
};

// A message from the game's makers to one player.
struct BackendNotification {
    static constexpr const char* Ban = "ban";              // a player with such a notification can't sign in
    static constexpr const char* NameTaken = "nameTaken";  // the player's name and password belong to another account now
    static void Describe(Engine::TypeBuilder<BackendNotification>& type);
    std::string Id;
    std::string CaseId;
    std::string Message;
    std::string PlayerId;
    std::string ProjectId;
    std::string Type;
    std::string CreatedAt;  // milliseconds since 1970, as a string
};
using BackendNotifications = std::vector<BackendNotification>;

class RequestFailedError : public std::runtime_error {
public:
    RequestFailedError(int errorCode, const std::string& message, BackendNotifications notifications = {})
        : std::runtime_error(message), ErrorCode(errorCode), Notifications(std::move(notifications)) {}
    int ErrorCode;
    BackendNotifications Notifications;  // if the player is banned, the messages that explain why
};

// The result of a request to the backend. Errors are returned instead of thrown.
template <class T = void>
struct EGSResponse;

template <>
struct EGSResponse<void> {
    static EGSResponse GetValidResponse() { return {}; }
    static EGSResponse GetInvalidResponse(std::string failureReason) { return {false, std::move(failureReason), 0, nullptr}; }
    // Returns a failed response. FailureReason is the message of the exception.
    static EGSResponse GetInvalidResponse(const std::exception_ptr& exception);

    // Returns the error of the backend, or null if the request failed for another reason.
    const RequestFailedError* RequestError() const;

    bool Sucessfull = true;
    std::string FailureReason;
    int ErrorCode = 0;  // a code of BackendError; 0 if the request succeeded or failed for another reason
    std::exception_ptr Exception;
};

// A response with a value if the request succeeded. A failed response without a value converts to it.
template <class T>
struct EGSResponse : EGSResponse<> {
    EGSResponse() = default;
    EGSResponse(EGSResponse<> response) : EGSResponse<>(std::move(response)) {}
    static EGSResponse GetValidResponse(T value) {
        EGSResponse response;
        response.Value = std::move(value);
        return response;
    }

    T Value{};
};

// Awaits a request, and returns its result or error as a response.
template <class T>
Engine::Task<EGSResponse<T>> ToResponse(Engine::Task<T> request) {
    try {
        if constexpr (std::is_void_v<T>) {
            co_await std::move(request);
            co_return EGSResponse<>::GetValidResponse();
        } else {
            co_return EGSResponse<T>::GetValidResponse(co_await std::move(request));
        }
    } catch (const std::exception&) {
        co_return EGSResponse<>::GetInvalidResponse(std::current_exception());
    }
}

}  // namespace Orvo::EngineGameServices
