#pragma once

#include <exception>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/tasks/Task.h"
#include "engine/types/TypeFwd.h"

namespace Orvo::EngineGameServices {

// What the backend refuses with. Codes below 100 are those of the transfer, codes from 10000 on those of accounts, and the rest means what
// it does on the web.
struct BackendError {
    enum Code {
        Unknown = 0,
        NoConnection = 1,  // nobody was reached, or the answer got lost
        DeviceFull = 2,    // nothing is wrong with the backend, but this device can't keep who plays
        InvalidAccessToken = 51,
        InvalidArgument = 400,
        Forbidden = 403,
        NotFound = 404,
        Conflict = 409,  // somebody else was first
        TooMuch = 413,
        TooManyRequests = 429,
        Unavailable = 503,
        InvalidUserState = 10000,
        NoActiveSession = 10001,
        InvalidParameters = 10002,
        AccountAlreadyLinked = 10003,
        AccountLinkLimitExceeded = 10004,
        InvalidProfile = 10006,
        InvalidSessionToken = 10007,  // the backend doesn't know the player any more
        InvalidProvider = 10008,
        Banned = 10009,
        // The player isn't known on this device any more, and is told why.
        SignedOut = 10011,        // on another device, as by each new password
        AccountDeleted = 10012,   // on another device
        EndedBySupport = 10013,
        SignedOutCanUndo = 10014,  // as SignedOut, and this device can undo the change of name or password
    };
};

// A word of the game's makers to one player.
struct BackendNotification {
    static constexpr const char* Ban = "ban";  // while there is one of this type, he can't sign in
    static constexpr const char* NameTaken = "nameTaken";  // the player's name and password lead to another account now
    static void Describe(Engine::TypeBuilder<BackendNotification>& type);
    std::string Id;
    std::string CaseId;
    std::string Message;
    std::string PlayerId;
    std::string ProjectId;
    std::string Type;
    std::string CreatedAt;  // milliseconds since 1970, as a text
};
using BackendNotifications = std::vector<BackendNotification>;

class RequestFailedError : public std::runtime_error {
public:
    RequestFailedError(int errorCode, const std::string& message, BackendNotifications notifications = {})
        : std::runtime_error(message), ErrorCode(errorCode), Notifications(std::move(notifications)) {}
    int ErrorCode;
    BackendNotifications Notifications;  // why he isn't let in
};

// How a request to the backend ended. Nobody has to catch anything: a failure is an answer too.
template <class T = void>
struct EGSResponse;

template <>
struct EGSResponse<void> {
    static EGSResponse GetValidResponse() { return {}; }
    static EGSResponse GetInvalidResponse(std::string failureReason) { return {false, std::move(failureReason), 0, nullptr}; }
    // The reason is what the error says.
    static EGSResponse GetInvalidResponse(const std::exception_ptr& exception);

    // Of a failed request; none when it failed otherwise.
    const RequestFailedError* RequestError() const;

    bool Sucessfull = true;
    std::string FailureReason;
    int ErrorCode = 0;  // that of a failed request
    std::exception_ptr Exception;
};

// With a value where it succeeded. A failure without one turns into it by itself.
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

// Waits for a request, and answers with how it ended.
template <class T>
Engine::Task<EGSResponse<T>> Answer(Engine::Task<T> request) {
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
