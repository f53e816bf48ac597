#pragma once

#include <vector>

#include "engine/Log.h"
#include "engine/objects/Ref.h"

namespace Orvo::Purchasing {

// Hears each line of the log of all that was bought. No line holds a receipt.
class IIAPLogger {
public:
    virtual ~IIAPLogger() = default;
    virtual void LogFormat(Engine::LogLevel level, const std::string& message) = 0;
};

// Passes them on to the log of the whole program.
class DefaultIAPLogger : public IIAPLogger, public Engine::Tracked {
public:
    void LogFormat(Engine::LogLevel level, const std::string& message) override;
};

// Tells them.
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
