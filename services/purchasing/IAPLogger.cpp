/*
 * Stamps each line of the purchase log with the UTC time and hands it to the registered loggers,
 * one of which writes it to the game's log. It also words the error for a signal's listener that
 * has thrown, which then takes the same path.
 */
#include "services/purchasing/IAPLogger.h"

#include "engine/objects/FindTracked.h"
#include "engine/objects/Names.h"
#include "framework/core/text/Debug.h"
#include "framework/core/time/DateTime.h"
#include "services/purchasing/GuardedSignal.h"

namespace Orvo::Purchasing {

// Must be called from within a catch block, because std::current_exception() is null outside of
// one.
void LogThrowingSubscriber(PurchaseLog& log, const char* event, const Engine::AnyAction& subscriber, const std::string& subject) {
    const Engine::Tracked* owner = Engine::FindTracked(subscriber.Owner());
    std::string name = owner ? Engine::ShortName(typeid(*owner)) : "a function";
    log.Error(fmt::format("Subscriber '{} -> {}' threw{} - the remaining subscribers still run. Fix the subscriber: {}", event, name, subject,
                          Engine::Log::Describe(std::current_exception())));
}

void DefaultIAPLogger::LogFormat(Engine::LogLevel level, const std::string& message) {
    std::string line = "[IAPManager] " + message;
    if (level == Engine::LogLevel::Info) DebugLite::Log(line);
    else if (level == Engine::LogLevel::Warning) DebugLite::LogWarning(line);
    else DebugLite::LogError(line);
}

void PurchaseLog::Write(Engine::LogLevel level, const std::string& message) {
    std::string line = fmt::format("[{}] {}", DateTime::UtcNow().ToInvariantText(), message);
    // Loops over a copy, because a logger that registers another one while it writes would
    // invalidate the iterators of _loggers.
    for (const auto& logger : std::vector(_loggers)) {
        if (logger) Engine::Guarded("A log of purchases", [&] { logger->LogFormat(level, line); });
    }
}

}  // namespace Orvo::Purchasing
