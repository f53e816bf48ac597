#pragma once

#include <mutex>

#include "engine/objects/Component.h"
#include "framework/core/game/IUpdateHandler.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "services/purchasing/IAPLogger.h"

namespace Orvo::Purchasing {

// Stores the end of the purchase log and of the game's errors, for support requests. The component belongs to the same object as the purchasing
// manager.
class IAPPersistentLogger : public Engine::Component, public IIAPLogger, public Core::IUpdateHandler {
public:
    static void Describe(Engine::TypeBuilder<IAPPersistentLogger>& type);
    void LogFormat(Engine::LogLevel level, const std::string& message) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void OnUpdate() override;

private:
    void HandleLog(const Engine::LogEntry& entry);
    void Append(Engine::LogLevel level, const std::string& message);

    Engine::Ref<Saving::PersistentStringVariable> _iapLogsVariable;
    bool _logExceptions = true;
    bool _logGlobalErrors = true;
    bool _logGlobalWarnings = false;
    int _maxLogSize = 32000;  // in bytes
    bool _includeTimestamp = true;

    int _listener = 0;
    std::mutex _newLinesLock;
    std::string _newLines;  // new lines that aren't saved yet; added by any thread, and protected by _newLinesLock
};

}  // namespace Orvo::Purchasing
