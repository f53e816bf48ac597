/*
 * Translates exceptions into responses and back, by rethrowing the stored exception to find out
 * its type. A null exception still gives a failed response, with code 0.
 */
#include "services/cloud/EGSResponse.h"

#include "engine/content/Files.h"
#include "framework/core/text/ExceptionExtensions.h"

namespace Orvo::EngineGameServices {

EGSResponse<> EGSResponse<>::GetInvalidResponse(const std::exception_ptr& exception) {
    EGSResponse response{false, Core::ExceptionExtensions::MessagesWithInner(exception), 0, exception};
    try {
        if (exception) std::rethrow_exception(exception);
    } catch (const RequestFailedError& error) {
        response.ErrorCode = error.ErrorCode;
    } catch (const Engine::CantBeWritten&) {
        // Sets code 2, but RequestError still returns null for this response, because the
        // exception isn't a RequestFailedError.
        response.ErrorCode = BackendError::DeviceFull;
    } catch (const std::exception&) {
    }
    return response;
}

const RequestFailedError* EGSResponse<>::RequestError() const {
    try {
        if (Exception) std::rethrow_exception(Exception);
    } catch (const RequestFailedError& error) {
        return &error;  // valid as long as the response, which owns the exception
    } catch (const std::exception&) {
    }
    return nullptr;
}

}  // namespace Orvo::EngineGameServices
