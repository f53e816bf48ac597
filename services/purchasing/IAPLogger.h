#pragma once

#include <vector>

#include "engine/Log.h"
#include "engine/objects/Ref.h"

namespace Orvo::Purchasing {

// Receives each line of the purchase log. Lines never contain receipts.
class IIAPLogger {
public:
    virtual ~IIAPLogger() = default;
    virtual void LogFormat(Engine::LogLevel level, const std::string& message) = 0;
};

// Writes the purchase log to the game's log.
class DefaultIAPLogger : public IIAPLogger, public Engine::Tracked {
public:
    void LogFormat(Engine::LogLevel level, const std::string& message) override;
};

// Passes each line to the registered loggers.
class PurchaseLog {
public:
    void Register(IIAPLogger& logger) { _loggers.emplace_back(&logger); }
    void Write(Engine::LogLevel level, const std::string& message);
    void Info(const std::string& message) { Write(Engine::LogLevel::Info, message); }
    void Warning(const std::string& message) { Write(Engine::LogLevel::Warning, message); }
    void Error(const std::string& message) { Write(Engine::LogLevel::Error, message); }

private:
    DefaultIAPLogger _defaultLogger;
    std::vector<Engine::Ref<IIAPLogger>> _loggers{&_defaultLogger};
};

}  // namespace Orvo::Purchasing
