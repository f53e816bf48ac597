/*
 * Forwards messages and shared texts to the current platform and turns exceptions into ordinary
 * results, so that callers need no error handling of their own: false for a message, NotShared for
 * a text.
 */
#include "framework/core/platform/NativeShare.h"

#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

bool AndroidToast::ShowMessage(std::string_view message, bool longDuration) {
    try {
        return IPlatform::Current().ShowMessage(message, longDuration);
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("[{}] {}", "AndroidToast", Engine::Log::Describe(error)));
        return false;
    }
}

Engine::Task<ShareOutcome> NativeShare::ShareText(std::string_view text, std::string_view subject, bool asJson) {
    try {
        // The co_await must stay inside the try block, so that errors raised while the platform is
        // sharing are caught too.
        co_return co_await IPlatform::Current().ShareText(std::string(text), std::string(subject), asJson ? "text/json" : "text/plain");
    } catch (const std::exception& error) {
        Debug::LogError("[NativeShare] " + Engine::Log::Describe(error));
        co_return ShareOutcome::NotShared;
    }
}

}  // namespace Orvo::Utils
