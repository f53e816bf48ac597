#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "services/diagnostics/ABugReportWindowController.h"

namespace Orvo::Saving {
class PersistentStringVariable;
}

namespace Debugging {

// The bug report window of this game. Adds the player's identity and the state of the current battle to the report.
class BugReportWindowController : public Orvo::Debugging::Diagnostics::ABugReportWindowController {
public:
    static void Describe(Engine::TypeBuilder<BugReportWindowController>& type);

protected:
    using Report = Orvo::Debugging::Diagnostics::DiscordBugReportBuilder;
    std::string GetUserName() const override;
    std::string GetErrorMessage() const override { return _notSent.ToString(); }
    void UpdateReport(Report& report) const override;
    void OnReportSent() override;
    void OnReportKept() override;

private:
    Engine::Ref<Orvo::Saving::PersistentStringVariable> _iapLogsVariable;  // the log of purchases with real money
    Orvo::Localization::EngineLocalizedString _sent, _kept, _notSent;
};

}  // namespace Debugging
