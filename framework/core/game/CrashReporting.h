#pragma once

#include <filesystem>
#include <map>

#include "framework/core/game/AServiceManager.h"
#include "framework/core/game/UniversalCrashAnalytics.h"

namespace Orvo {

// Leaves a file beside the saves when the program crashes: what the game had said of itself, and where it stood. The next crash
// replaces it. Only what needs no memory is done in that moment, so the text is ready at any time.
class CrashReporting : public Core::AServiceManager<ICrashReporting>, public ICrashReporting {
public:
    static std::filesystem::path FilePath();

    void SetCustomKey(const std::string& key, const std::string& value) override;
    void SetReportEnabled(bool enabled) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    std::map<std::string, std::string> _keys;
};

}  // namespace Orvo
