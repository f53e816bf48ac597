/*
 * Collects what is known about the player, the device and the battle in progress for a bug report.
 * UpdateReport first adds the data that exists anywhere in the game, then stops if no run is
 * active, and otherwise adds the run's key figures and the text from DescribeLevel. Missing
 * services lead to a placeholder or a left out entry, so a report can be built in any state of the
 * game. The remaining overrides supply the user's name and the messages about the outcome.
 */
#include "framework/core/game/CrashReporting.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/ui/screen/LowMemoryDetectionForPreload.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/widgets/toasts/AInGameNotification.h"
#include "framework/ui/window/WindowManager.h"
#include "game/analytics/AnalyticsManager.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/meta/profile/IProfileManager.h"
#include "services/account/IPlayerAccount.h"
#include "services/diagnostics/ABugReportWindowController.h"
#include "services/notifications/PushNotificationsManager.h"

namespace Debugging {

using Orvo::Core::AGame;
using Orvo::CustomUI::InGameNotifications::ShowToast;
using namespace Entities::Level;

// Builds a readable text with one line for each tower, skill and player variable. A tower line
// looks like "  Name Tier:2 Slot:(1, 3)".
static std::string DescribeLevel(const RunInstance& run) {
    std::string text = "\nTowers:\n";
    for (const auto& tower : run.GridTowers()) {
        // Leaves out null entries and towers without a definition, whose name couldn't be printed.
        if (!tower || !tower->Definition()) continue;
        Coords slot = tower->SlotCoords();
        text += fmt::format("  {} Tier:{} Slot:({}, {})\n", tower->Definition()->Name(), tower->Tier(), slot.x, slot.y);
    }
    text += "Skills:\n";
    for (const auto& skill : run.CurrentSkills()) {
        if (skill && skill->Definition())
            text += fmt::format("  {} Variant:{}\n", skill->Definition()->Name(), Engine::EnumText(skill->SkillVariant()));
    }
    PlayerController* player = run.Player();
    // Without a player, the text ends after the skills and has no heading for variables.
    if (!player) return text;
    text += "Modifiable vars on player:\n";
    // The pairs hold references, so the variables themselves are printed and not copies. A new
    // variable needs just another entry here.
    std::pair<const char*, Orvo::Modifiers::FloatModifiableVariable&> variables[] = {
        {"CriticalChance", player->CriticalChance()}, {"CriticalMultiplier", player->CriticalMultiplier()},
        {"DodgeChance", player->DodgeChance()},       {"MaxHealth", player->MaxHealth()},
        {"MaxShield", player->MaxShield()},           {"MovementSpeed", player->MovementSpeed()},
        {"DamageTaken", player->DamageTaken()}};
    for (const auto& [name, variable] : variables) text += fmt::format("  {}:\t{}\n", name, variable.ToString());
    return text;
}

// The bug report window of this game. Adds the player's identity and the state of the current battle to the report.
class BugReportWindowController : public Orvo::Debugging::Diagnostics::ABugReportWindowController {
public:
    static void Describe(Engine::TypeBuilder<BugReportWindowController>& type) {
        type.Base<ABugReportWindowController>();
        type.Fields<&BugReportWindowController::_iapLogsVariable, &BugReportWindowController::_sent, &BugReportWindowController::_kept,
                    &BugReportWindowController::_notSent>();
    }

protected:
    using Report = Orvo::Debugging::Diagnostics::DiscordBugReportBuilder;
    // The fallback also ends up in the identification data of the report, because UpdateReport
    // calls this method.
    std::string GetUserName() const override {
        auto* profile = AGame::Service<Entities::Profile::IProfileManager>();
        return profile ? profile->GetName() : "Unknown user";
    }
    std::string GetErrorMessage() const override { return _notSent.ToString(); }
    void UpdateReport(Report& report) const override {
        auto* account = AGame::Service<Orvo::Accounts::IPlayerAccount>();
        std::string playerId = account ? account->PlayerId() : "";
        // Appends to the existing prefix. A player with the ID p7 adds "p7_", and a player without
        // an ID adds "-_", so the part for the ID is never empty.
        report.FilePrefix += (playerId.empty() ? "-" : playerId) + "_";
        // The separator tells whether there was an account service. The result is "Name|p7" with
        // an ID, "Name|" if the service has no ID yet, and just "Name" without the service.
        report.SetAdditionalData("PlayerIdentificationData", GetUserName() + (account ? "|" + playerId : ""));
        auto* analytics = Engine::As<Entities::Analytics::AnalyticsManager>(AGame::Service<Orvo::Analytics::IAnalytics>());
        // The test group is left out unless the analytics service is an AnalyticsManager that has
        // a test configuration.
        if (const auto* test = analytics ? analytics->AbTestContextConfig() : nullptr)
            report.SetAdditionalData("ABTest", fmt::format("{}|{}", Engine::EnumText(test->VariantId()), test->VariantDesc()));
        auto* push = AGame::Service<Orvo::Notifications::PushNotificationsManager>();
        report.SetAdditionalData("FCM_Token", push ? push->PushToken() : "");
        // One of the two managers refusing to preload is enough to report the mode as enabled.
        // Whether the user has overridden the setting is reported separately.
        bool isMemoryLow = !Orvo::View::WindowManager::PreloadAllowed() || !Orvo::View::ScreenManager::PreloadAllowed();
        bool hasChosen = Orvo::View::LowMemoryDetectionForPreload::PreloadUserOverride();
        report.SetAdditionalData("LowMemoryMode",
                                 fmt::format("Enabled:{}|UserOverriden:{}", isMemoryLow ? "True" : "False", hasChosen ? "True" : "False"));
        // An empty log would only add an empty file, so it is not attached.
        if (_iapLogsVariable && !_iapLogsVariable->GetValue().empty()) report.AddAttachment("IAPLogs.txt", _iapLogsVariable->GetValue());
        report.MoveAttachment("LastCrash.txt", Orvo::CrashReporting::FilePath());

        RunInstance* run = CurrentLevel::Run();
        // Outside a battle the report is complete at this point. Data that doesn't depend on a run
        // has to be added above this line.
        if (!run) return;
        const ALevelContext& level = run->LevelContext();
        // The field is also present without a stage definition, but then its value is empty.
        report.SetFieldToReportEmbed("LevelID", level.StageDefinition() ? level.StageDefinition()->UniqueID() : "");
        report.SetFieldToReportEmbed("Run", std::to_string(run->RunIndex()));
        report.SetFieldToReportEmbed("Wave", std::to_string(run->WaveIndex()));
        // Unlike the fields above, the speed and the mode are omitted when they are unknown, so a
        // missing field doesn't mean a value of 0.
        if (auto* world = AGame::Service<IWorldProgress>()) report.SetFieldToReportEmbed("Speedup", std::to_string(world->LastUsedSpeedIndex()));
        if (auto mode = level.CampaignMode()) report.SetFieldToReportEmbed("DiffMode", Engine::EnumText(*mode));
        report.SetAdditionalData("LevelData", DescribeLevel(*run));
    }
    void OnReportSent() override { ShowToast(_sent); }
    void OnReportStored() override { ShowToast(_kept); }

private:
    Engine::Ref<Orvo::Saving::PersistentStringVariable> _iapLogsVariable;  // the log of purchases with real money
    Orvo::Localization::EngineLocalizedString _sent, _kept, _notSent;
};

}  // namespace Debugging
