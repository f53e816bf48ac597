/*
 * Copies each log line into a ring buffer under a lock, since lines can arrive on different
 * threads. Readers take the same lock and either count or print the lines since the last Clear, or
 * copy the whole buffer. Clear only moves that starting point and leaves the stored lines in
 * place. The variant at the end replaces just the text form of a line and is the class registered
 * here.
 */
#include "services/diagnostics/ConsoleLoggingManager.h"

#include "engine/Log.h"
#include "engine/types/EnumNames.h"
#include "engine/types/Type.h"

namespace Orvo::Debugging::Diagnostics {

bool IsError(LogType type) { return type == LogType::Error || type == LogType::Assert || type == LogType::Exception; }

std::string ConsoleEntry::StackTracePreview() const {
    constexpr std::size_t longest = 120;
    // Without a line break, find returns npos, so the minimum becomes 120. substr accepts a length
    // beyond the end, so shorter traces come back whole.
    return StackTrace.substr(0, std::min(StackTrace.find('\n'), longest));
}

void ConsoleLoggingManager::OnLoaded() {
    // The buffer must exist before the listener is added, because OnLogged dereferences it.
    _consoleEntries.emplace(_maximumConsoleEntries);
    _listener = Engine::Log::AddListener([this](const Engine::LogEntry& line) { OnLogged(line); });
    AServiceManager::OnLoaded();
}

// Stops listening to the log. The log calls its listeners under a lock, so OnLogged isn't running on any thread after RemoveListener has returned.
void ConsoleLoggingManager::OnDestroy() {
    Engine::Log::RemoveListener(_listener);
    AServiceManager::OnDestroy();
}

void ConsoleLoggingManager::OnLogged(const Engine::LogEntry& line) {
    // The log's level is the index here, so the order must match that enum: level 2 becomes Error.
    static constexpr LogType types[] = {LogType::Log, LogType::Warning, LogType::Error, LogType::Exception};
    ConsoleEntry entry{types[static_cast<int>(line.level)], line.text, line.trace, DateTime::UtcNow()};
    std::scoped_lock lock(_threadLock);
    _consoleEntries->PushBack(std::move(entry));
    // Capped at the stored lines, or FirstNewLine would become negative once old lines are
    // overwritten.
    _newLines = std::min(_newLines + 1, _consoleEntries->Count());
}

void ConsoleLoggingManager::Clear() {
    std::scoped_lock lock(_threadLock);
    _newLines = 0;
}

int ConsoleLoggingManager::Count(bool (*isCounted)(LogType)) const {
    std::scoped_lock lock(_threadLock);
    int count = 0;
    // With 1000 stored lines and 3 new ones, counting starts at index 997.
    for (int i = FirstNewLine(); i < _consoleEntries->Count(); ++i) count += isCounted((*_consoleEntries)[i].LogType);
    return count;
}

int ConsoleLoggingManager::WarningCount() const {
    return Count([](LogType type) { return type == LogType::Warning; });
}
int ConsoleLoggingManager::InfoCount() const {
    return Count([](LogType type) { return type == LogType::Log; });
}

std::vector<ConsoleEntry> ConsoleLoggingManager::AllEntries() const {
    std::scoped_lock lock(_threadLock);
    return _consoleEntries->ToVector();
}

void ConsoleLoggingManager::PrintToConsole(std::string& text, std::string_view divider) const {
    std::scoped_lock lock(_threadLock);
    if (_newLines == 0) text += "No console entries available.\n";
    for (int i = FirstNewLine(); i < _consoleEntries->Count(); ++i) text += ToText((*_consoleEntries)[i], divider);
}

static std::string Trace(const ConsoleEntry& entry) { return entry.StackTrace.empty() ? "" : "StackTrace: " + entry.StackTrace + "\n"; }

std::string ConsoleLoggingManager::ToText(const ConsoleEntry& entry, std::string_view divider) const {
    return fmt::format("{}\n[{}] {}\n", divider, Engine::EnumText(entry.LogType), entry.Message) + Trace(entry);
}

// Adds the time to each line.
class TimeStampedConsoleLoggingManager : public ConsoleLoggingManager {
protected:
    // Takes hours and minutes, five characters after a ten-character date and a separator. Unlike
    // the base version, it writes no blank line for an empty divider.
    std::string ToText(const ConsoleEntry& entry, std::string_view divider) const override {
        std::string time = entry.TimeStamp.ToLocal().ToInvariantText().substr(11, 5);
        return fmt::format("{}{}[{} {}] {}\n", divider, divider.empty() ? "" : "\n", time, Engine::EnumText(entry.LogType), entry.Message) +
               Trace(entry);
    }
};

void ConsoleLoggingManager::Describe(Engine::TypeBuilder<ConsoleLoggingManager>& type) {
    // The lower limit matters, because CircularBuffer throws if its capacity is below 1.
    type.Base<ABaseServiceManager>();
    type.Field<&ConsoleLoggingManager::_maximumConsoleEntries>().Between(1, 100'000);
}
static const Engine::Described<TimeStampedConsoleLoggingManager> described;

}  // namespace Orvo::Debugging::Diagnostics
