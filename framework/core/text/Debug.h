#pragma once

#include <fmt/format.h>

#include <source_location>

#include "engine/Log.h"

// The text of a log line. Converts strings, numbers, exceptions and all types that fmt supports. A null pointer is written as "Null".
struct LogMessage {
    template <class T>
    LogMessage(const T& message) : text(ToText(message)) {}

    std::string text;

private:
    template <class T>
    static std::string ToText(const T& message) {
        if constexpr (std::is_pointer_v<T>) {
            if (!message) return "Null";
        }
        if constexpr (std::is_null_pointer_v<T>) return "Null";
        else if constexpr (std::is_base_of_v<std::exception, T>) return Engine::Log::Describe(message);
        else if constexpr (std::is_constructible_v<std::string, const T&>) return std::string(message);
        else return fmt::to_string(message);
    }
};

// Writes all log lines of the framework and the game. Lines start with the name of the class that writes them:
//
//     Debug::LogError(fmt::format("[WindowManager] No window {}", id), this);
//
// Each level has a compiler switch: VERBOSE_EXTRA, VERBOSE, SHOW_WARNING_LOGS, SHOW_ERROR_LOGS. Releases have the last two.
namespace Debug {

using Context = const Engine::Tracked*;  // the object that the line refers to
using Place = std::source_location;

void LogInfo(const LogMessage& message, Context context = nullptr, const Place& place = Place::current());
void Log(const LogMessage& message, Context context = nullptr, const Place& place = Place::current());
void LogWarning(const LogMessage& message, Context context = nullptr, const Place& place = Place::current());
void LogError(const LogMessage& message, Context context = nullptr, const Place& place = Place::current());
void LogException(const std::exception& error, Context context = nullptr, const Place& place = Place::current());
void LogException(const std::exception_ptr& error, Context context = nullptr, const Place& place = Place::current());

}  // namespace Debug

// Writes log lines in the same way as Debug, but without the file and line of the code that writes them.
namespace DebugLite {

inline void LogInfo(const LogMessage& message, Debug::Context context = nullptr) { Debug::LogInfo(message, context, {}); }
inline void Log(const LogMessage& message, Debug::Context context = nullptr) { Debug::Log(message, context, {}); }
inline void LogWarning(const LogMessage& message, Debug::Context context = nullptr) { Debug::LogWarning(message, context, {}); }
inline void LogError(const LogMessage& message, Debug::Context context = nullptr) { Debug::LogError(message, context, {}); }

}  // namespace DebugLite

// Use these macros if creating the message is expensive: if the level is disabled, the arguments aren't evaluated.
#ifdef VERBOSE
#define DEBUG_LOG(...) ::Debug::Log(__VA_ARGS__)
#else
#define DEBUG_LOG(...) static_cast<void>(0)
#endif

#ifdef VERBOSE_EXTRA
#define DEBUG_LOG_INFO(...) ::Debug::LogInfo(__VA_ARGS__)
#else
#define DEBUG_LOG_INFO(...) static_cast<void>(0)
#endif
