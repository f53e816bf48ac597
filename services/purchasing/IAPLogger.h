#pragma once

#include "engine/Log.h"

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

}  // namespace Orvo::Purchasing
