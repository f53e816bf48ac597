#include "services/cloud/EGSResponse.h"

#include "engine/content/Files.h"

namespace Orvo::EngineGameServices {

EGSResponse<> EGSResponse<>::GetInvalidResponse(const std::exception_ptr& exception) {
    EGSResponse response{false, "", 0, exception};
    if (const RequestFailedError* error = response.RequestError()) response.ErrorCode = error->ErrorCode;
    try {
        if (exception) std::rethrow_exception(exception);
    } catch (const Engine::CantBeWritten& error) {
        response.ErrorCode = BackendError::DeviceFull;
        response.FailureReason = error.what();
    } catch (const std::exception& error) {
        response.FailureReason = error.what();
    }
    return response;
}

const RequestFailedError* EGSResponse<>::RequestError() const {
    try {
        if (Exception) std::rethrow_exception(Exception);
    } catch (const RequestFailedError& error) {
        return &error;  // the answer holds it
    } catch (const std::exception&) {
    }
    return nullptr;
}

}  // namespace Orvo::EngineGameServices
