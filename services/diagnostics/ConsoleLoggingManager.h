#pragma once

#include <mutex>

#include "framework/core/game/AServiceManager.h"
#include "framework/core/time/DateTime.h"
#include "services/diagnostics/CircularBuffer.h"

namespace Orvo::Debugging::Diagnostics {

enum class LogType { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };
bool IsError(LogType type);

// A line of the log.
struct ConsoleEntry {
    Diagnostics::LogType LogType = Diagnostics::LogType::Log;
    std::string Message;
    std::string StackTrace;
    DateTime TimeStamp;

    // Returns the first line of the stack trace, cut off after 120 characters.
    std::string StackTracePreview() const;
};

// Stores the newest lines of the log from all threads, for error reports.
class IConsoleLoggingManager : public Core::IService {
public:
    virtual int ErrorCount() const = 0;
    virtual int WarningCount() const = 0;
    virtual int InfoCount() const = 0;
    // Appends the lines since the last Clear, or all stored lines if Clear was never called.
    virtual void PrintToConsole(std::string& text, std::string_view divider) const = 0;
    // Returns all stored lines, oldest first. Clear doesn't affect them.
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
    // Sets the counts of errors, warnings and other lines to 0. PrintToConsole only returns later lines.
    void Clear();

protected:
    void OnLoaded() override;
    void OnDestroy() override;
    virtual std::string ToText(const ConsoleEntry& entry, std::string_view divider) const;

private:
    void OnLogged(const Engine::LogEntry& line);
    int FirstNewLine() const { return _consoleEntries->Count() - _newLines; }
    int Count(bool (*isCounted)(LogType)) const;

    int _maximumConsoleEntries = 1000;
    int _listener = 0;
    mutable std::recursive_mutex _threadLock;
    std::optional<CircularBuffer<ConsoleEntry>> _consoleEntries;
    int _newLines = 0;  // number of stored lines since the last Clear
};

}  // namespace Orvo::Debugging::Diagnostics
