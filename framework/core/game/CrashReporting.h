#pragma once

#include <filesystem>
#include <map>

#include "framework/core/game/AServiceManager.h"
#include "framework/core/game/UniversalCrashAnalytics.h"

namespace Orvo {

// Writes a report file next to the saves when the program crashes, with the version, the custom keys and the call stack. The next crash overwrites it.
// The text is prepared in advance, because no memory can be allocated during a crash.
class CrashReporting : public Core::AServiceManager<ICrashReporting>, public ICrashReporting {
public:
    static std::filesystem::path FilePath();

    void SetCustomKey(const std::string& key, const std::string& value) override;
    void SetReportEnabled(bool enabled) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    std::string _heading;  // the version of the game, and the linker's ID of the program
    std::map<std::string, std::string> _keys;
};

}  // namespace Orvo
