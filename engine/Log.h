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
    const Tracked* context;  // the object that the message is about, or null; only valid during the call
    std::string trace;       // the function, file and line that logged the message, or an empty string
};

// The log of the program. Messages are written to the standard error output and sent to all listeners. Thread-safe.
class Log {
public:
    using Listener = std::function<void(const LogEntry&)>;

    static void Info(std::string_view text, const Tracked* context = nullptr) { Write(LogLevel::Info, text, context); }
    static void Warning(std::string_view text, const Tracked* context = nullptr) { Write(LogLevel::Warning, text, context); }
    static void Error(std::string_view text, const Tracked* context = nullptr) { Write(LogLevel::Error, text, context); }
    static void Exception(const std::exception_ptr& error) { Write(LogLevel::Exception, Describe(error)); }
    static void Write(LogLevel level, std::string_view text, const Tracked* context = nullptr, std::string_view trace = "");

    static int AddListener(Listener listener);
    static void RemoveListener(int key);
    static void PrintFrom(LogLevel level);  // sets the lowest level that is printed; listeners receive all messages

    // Returns a text such as "std::runtime_error: the message".
    static std::string Describe(const std::exception_ptr& error);
    static std::string Describe(const std::exception& error);
};

void ReportGuarded(std::string_view action, const std::exception_ptr& error);

// Calls run. If it throws, logs the exception together with `action`, the name of the failed work, and returns false. The exception Cancelled is caught
// but not logged.
template <class F>
bool Guarded(std::string_view action, F&& run) {
    try {
        run();
        return true;
    } catch (...) {
        ReportGuarded(action, std::current_exception());
        return false;
    }
}
}  // namespace Engine
