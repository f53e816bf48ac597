#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace Engine {

class Tracked;

enum class LogLevel { Info, Warning, Error, Exception };

struct LogEntry {
    LogLevel level;
    std::string text;
    const Tracked* context;  // the object the line is about, where there is one; only for the length of the call
    std::string trace;       // the place in the code that wrote it, where that was given
};

// The log of the whole program. Lines go to the standard error output and to every listener; any thread may write.
class Log {
public:
    using Listener = std::function<void(const LogEntry&)>;

    static void Info(std::string_view text, const Tracked* context = nullptr) { Write(LogLevel::Info, text, context); }
    static void Warning(std::string_view text, const Tracked* context = nullptr) { Write(LogLevel::Warning, text, context); }
    static void Error(std::string_view text, const Tracked* context = nullptr) { Write(LogLevel::Error, text, context); }
    static void Exception(const std::exception_ptr& error, const Tracked* context = nullptr);
    static void Write(LogLevel level, std::string_view text, const Tracked* context = nullptr, std::string_view trace = "");

    static int AddListener(Listener listener);
    static void RemoveListener(int key);
    static void PrintFrom(LogLevel level);  // quieter ones still reach the listeners

    // "std::runtime_error: what it says"
    static std::string Describe(const std::exception_ptr& error);
    static std::string Describe(const std::exception& error);
};

void ReportGuarded(std::string_view what, const std::exception_ptr& error);

// Runs a piece of foreign code so that an error in it is logged, under the name of what it was, and ends there. A
// cancellation ends there too.
template <class F>
bool Guarded(std::string_view what, F&& run) {
    try {
        run();
        return true;
    } catch (...) {
        ReportGuarded(what, std::current_exception());
        return false;
    }
}
}  // namespace Engine
