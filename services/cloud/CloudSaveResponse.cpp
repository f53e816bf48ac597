/*
 * Builds the failed response for an exception: the exception's own text becomes the reason, while
 * a null pointer or something not derived from std::exception gives an empty reason.
 */
#include "services/cloud/CloudSaveResponse.h"

namespace Orvo::CloudSave {

static std::string MessageOf(const std::exception_ptr& exception) {
    if (!exception) return "";
    try {
        std::rethrow_exception(exception);
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "";
    }
}

CloudSaveResponse<> CloudSaveResponse<>::GetInvalidResponse(std::exception_ptr exception, CloudSaveErrorType errorType, int errorCode) {
    return {false, MessageOf(exception), errorType, errorCode, std::move(exception)};
}

}  // namespace Orvo::CloudSave
