#include "services/purchasing/IAPPersistentLogger.h"

#include "engine/types/EnumNames.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing {

void IAPPersistentLogger::OnCreate() {
    Component::OnCreate();
    if (auto* purchasing = GetComponent<IPurchasingManager>()) purchasing->RegisterLogger(*this);
    Core::AGame::AddUpdateHandler(*this);
    _listener = Engine::Log::AddListener([this](const Engine::LogEntry& entry) { HandleLog(entry); });
}

// Listeners of the log aren't bound to an object, so this one must be removed.
void IAPPersistentLogger::OnDestroy() {
    Engine::Log::RemoveListener(_listener);
    Component::OnDestroy();
}

// Stores a line of the purchase log. Skips errors and warnings that HandleLog also receives from the game's log.
void IAPPersistentLogger::LogFormat(Engine::LogLevel level, const std::string& message) {
    bool isReceivedElsewhere = (level == Engine::LogLevel::Error && _logGlobalErrors) || (level == Engine::LogLevel::Warning && _logGlobalWarnings);
    if (!isReceivedElsewhere) Append(level, message);
}

// Returns the time as "03/10 9:05:07".
static std::string TimeStamp() {
    DateTime now = DateTime::Now();
    std::chrono::hh_mm_ss time(std::chrono::floor<std::chrono::seconds>(now.ticks - std::chrono::floor<std::chrono::days>(now.ticks)));
    return fmt::format("{:02}/{:02} {}:{:02}:{:02}", static_cast<unsigned>(now.Date().month()), static_cast<unsigned>(now.Date().day()),
                       time.hours().count(), time.minutes().count(), time.seconds().count());
}

void IAPPersistentLogger::HandleLog(const Engine::LogEntry& entry) {
    using enum Engine::LogLevel;
    bool isWanted =
        (entry.level == Exception && _logExceptions) || (entry.level == Error && _logGlobalErrors) || (entry.level == Warning && _logGlobalWarnings);
    if (!isWanted) return;
    std::string line = _includeTimestamp ? TimeStamp() + " " + entry.text : entry.text;
    if (entry.level == Exception) line += "\nStackTrace:" + entry.trace;
    Append(entry.level, line);
}

void IAPPersistentLogger::Append(Engine::LogLevel level, const std::string& message) {
    std::scoped_lock lock(_newLinesLock);
    _newLines += fmt::format("{}: {}\n", level == Engine::LogLevel::Info ? "Log" : Engine::EnumText(level), message);
}

// Adds the new lines of all threads to the saved log. This happens here, because only the main thread may change the saved variable.
void IAPPersistentLogger::OnUpdate() {
    std::string newLines;
    {
        std::scoped_lock lock(_newLinesLock);
        newLines.swap(_newLines);
    }
    if (newLines.empty() || !_iapLogsVariable) return;
    std::string text = _iapLogsVariable->GetValue() + newLines;
    auto maxSize = static_cast<std::size_t>(_maxLogSize);
    if (text.size() > maxSize) {
        std::size_t cut = text.size() - maxSize;
        while (cut < text.size() && (text[cut] & 0xC0) == 0x80) ++cut;  // don't cut a UTF-8 character
        text.erase(0, cut);
    }
    _iapLogsVariable->SetValue(std::move(text), Saving::DirtyFlag::WithinOneSecond);
}

void IAPPersistentLogger::Describe(Engine::TypeBuilder<IAPPersistentLogger>& type) {
    using Self = IAPPersistentLogger;
    type.Field<&Self::_iapLogsVariable>().Needed();
    type.Fields<&Self::_logExceptions, &Self::_logGlobalErrors, &Self::_logGlobalWarnings>();
    type.Field<&Self::_maxLogSize>().Between(0, 1'000'000);
    type.Field<&Self::_includeTimestamp>();
}

}  // namespace Orvo::Purchasing
