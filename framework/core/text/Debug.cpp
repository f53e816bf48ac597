/*
 * Passes log lines on to the engine's log, with the place of the call as a trace. The functions
 * for the four plain levels have a body only if their compiler switch is set; exceptions are
 * written in every build. All of them go through one helper.
 */
#include "framework/core/text/Debug.h"

using Engine::LogLevel;

namespace {

void Write(LogLevel level, const std::string& text, Debug::Context context, const Debug::Place& place) {
    std::string trace;
    if (place.line()) trace = fmt::format("{} (at {}:{})", place.function_name(), place.file_name(), place.line());
    Engine::Log::Write(level, text, context, trace);
}

}  // namespace

void Debug::LogInfo(const LogMessage& message, Context context, const Place& place) {
#ifdef VERBOSE_EXTRA
    Write(LogLevel::Info, message.text, context, place);
#endif
}

void Debug::Log(const LogMessage& message, Context context, const Place& place) {
#ifdef VERBOSE
    Write(LogLevel::Info, message.text, context, place);
#endif
}

void Debug::LogWarning(const LogMessage& message, Context context, const Place& place) {
#ifdef SHOW_WARNING_LOGS
    Write(LogLevel::Warning, message.text, context, place);
#endif
}

void Debug::LogError(const LogMessage& message, Context context, const Place& place) {
#ifdef SHOW_ERROR_LOGS
    Write(LogLevel::Error, message.text, context, place);
#endif
}

void Debug::LogException(const std::exception& error, Context context, const Place& place) {
    Write(LogLevel::Exception, Engine::Log::Describe(error), context, place);
}

// Serves callers that hold only a pointer, such as a catch (...) block with
// std::current_exception.
void Debug::LogException(const std::exception_ptr& error, Context context, const Place& place) {
    Write(LogLevel::Exception, Engine::Log::Describe(error), context, place);
}
