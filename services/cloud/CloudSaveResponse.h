#pragma once

#include "framework/core/text/ExceptionExtensions.h"

namespace Orvo::CloudSave {

enum class CloudSaveErrorType {
    None = 0,
    Unknown = 1,
    Network = 2,
    Unauthorized = 3,
    Forbidden = 4,
    NotFound = 5,
    Conflict = 6,
    RateLimited = 7,
    QuotaExceeded = 8,
    ValidationError = 9,
    ServiceUnavailable = 10,
};

// How a request to the cloud ended. A failure comes as an answer and not as an exception, since every caller has to reckon
// with it.
template <class T = void>
struct CloudSaveResponse;

template <>
struct CloudSaveResponse<void> {
    static CloudSaveResponse GetValidResponse() { return {}; }
    static CloudSaveResponse GetInvalidResponse(std::string failureReason, CloudSaveErrorType errorType, int errorCode) {
        return {false, std::move(failureReason), errorType, errorCode, nullptr};
    }
    // The reason is what the error says.
    static CloudSaveResponse GetInvalidResponse(std::exception_ptr exception, CloudSaveErrorType errorType, int errorCode) {
        return {false, Core::ExceptionExtensions::MessagesWithInner(exception), errorType, errorCode, exception};
    }

    bool successful = true;
    std::string failureReason;
    CloudSaveErrorType errorType = CloudSaveErrorType::None;
    int errorCode = 0;  // the backend's own
    std::exception_ptr exception;
};

// With a value where it succeeded. A failure without one turns into it by itself.
template <class T>
struct CloudSaveResponse : CloudSaveResponse<> {
    CloudSaveResponse() = default;
    CloudSaveResponse(CloudSaveResponse<> response) : CloudSaveResponse<>(std::move(response)) {}
    static CloudSaveResponse GetValidResponse(T value) {
        CloudSaveResponse response;
        response.value = std::move(value);
        return response;
    }

    T value{};
};

}  // namespace Orvo::CloudSave
