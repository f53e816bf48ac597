#pragma once

#include <mutex>

#include "framework/core/game/AServiceManager.h"
#include "framework/core/time/DateTime.h"
#include "services/diagnostics/CircularBuffer.h"

namespace Engine {
struct LogEntry;
}

namespace Orvo::Debugging::Diagnostics {

enum class LogType { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };
bool IsError(LogType type);

// A line of the log.
struct ConsoleEntry {
    static constexpr int StackTracePreviewLength = 120;

    Diagnostics::LogType LogType = Diagnostics::LogType::Log;
    std::string Message;
    std::string StackTrace;  // may be empty
    DateTime TimeStamp;

    // The first line of the trace.
    std::string StackTracePreview(int maxLength = StackTracePreviewLength) const;
};

// The newest lines of the log, from all threads, for those who report an error.
class IConsoleLoggingManager : public Core::IService {
public:
    virtual int ErrorCount() const = 0;
    virtual int WarningCount() const = 0;
    virtual int InfoCount() const = 0;
    // What came since the last Clear, or all that is kept where there was none.
    virtual void PrintToConsole(std::string& text, std::string_view divider) const = 0;
    // Oldest first, from before a Clear too.
    virtual std::vector<ConsoleEntry> AllEntries() const = 0;
};

class ConsoleLoggingManager : public Core::AServiceManager<IConsoleLoggingManager>, public IConsoleLoggingManager {
public:
    static void Describe(Engine::TypeBuilder<ConsoleLoggingManager>& type);

    int ErrorCount() const override { return Count(&IsError); }
    int WarningCount() const override;
    int InfoCount() const override;
    void PrintToConsole(std::string& text, std::string_view divider) const override;
    std::vector<ConsoleEntry> AllEntries() const override;
    // The counts and what is printed begin anew.
    void Clear();

protected:
    void OnLoaded() override;
    void OnDestroy() override;
    virtual std::string ToText(const ConsoleEntry& entry, std::string_view divider) const;

private:
    void OnLogged(const Engine::LogEntry& line);
    int Count(bool (*isCounted)(LogType)) const;

    int _maximumConsoleEntries = 1000;
    int _listener = 0;
    mutable std::recursive_mutex _threadLock;
    std::optional<CircularBuffer<ConsoleEntry>> _consoleEntries;
    std::int64_t _written = 0;     // since the start
    std::int64_t _clearedUpTo = 0;
};

// Says when each line was written.
class TimeStampedConsoleLoggingManager : public ConsoleLoggingManager {
protected:
    std::string ToText(const ConsoleEntry& entry, std::string_view divider) const override;
};

}  // namespace Orvo::Debugging::Diagnostics
