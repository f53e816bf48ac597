/*
 * Reports runs and the spending inside them to analytics. The static functions above the module
 * pack lists and counters into short texts, because one event parameter holds one value.
 * RunStartedEvent and RunEndedEvent carry their own run, while the events for rerolls, cards and
 * skill choices don't, so AddRun looks up the current run for them. Attempt gives the start and
 * the end of a run the same identifying fields, so that both can be matched.
 */
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/meta/skins/SkinManager.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::Level {

using namespace Orvo::Analytics;
using Orvo::Core::AGame;

// The separator stands only between parts, so an empty list gives an empty text.
static std::string Join(const std::vector<std::string>& parts, std::string_view separator) { return fmt::format("{}", fmt::join(parts, separator)); }

// Returns "module:skin" for each module with an equipped skin.
static std::string EquippedSkins() {
    auto* skins = AGame::Service<Skins::SkinManager>();
    if (!skins) return "";
    std::vector<std::string> parts;
    for (const auto& module : skins->SkinModules()) {
        // Null modules and modules without an equipped skin are left out instead of being listed
        // with an empty skin.
        if (auto* skin = module ? module->EquippedSkin() : nullptr) parts.push_back(module->AnalyticsID() + ":" + skin->AnalyticsID());
    }
    // The quotes enclose the whole list. If no skin is equipped, the result is a pair of quotes,
    // while a missing SkinManager gives a text without them.
    return '"' + Join(parts, ",") + '"';
}

// Returns "tower:level" for each tower in the order of the loadout. Towers a and b with levels 3
// and 5 give "a:3,b:5".
static std::string LoadoutLevels(const TowerDefinitions& towers) {
    std::vector<std::string> parts;
    for (const auto& tower : towers) parts.push_back(fmt::format("{}:{}", tower->AnalyticsID(), tower->CurrentLoadoutLevel()));
    return Join(parts, ",");
}

// Returns "tower:upgrades" for each tower on the grid. Towers with the same definition aren't
// merged: two of them with 2 and 0 active upgrades give "a:2,a:0".
static std::string SpawnedTowers(const RunInstance& run) {
    std::vector<std::string> parts;
    for (const auto& tower : run.GridTowers())
        parts.push_back(fmt::format("{}:{}", tower->Definition()->AnalyticsID(), tower->NumActiveSkillUpgrades()));
    return Join(parts, ",");
}

// Returns "tower:skill,skill;tower:skill". The towers are in the order of their first skill.
static std::string TowerSkills(const RunInstance& run) {
    // A vector instead of a map, because a map would sort the towers by pointer and lose the order
    // of their first skills.
    std::vector<std::pair<const ATowerDefinition*, std::string>> byTower;
    for (const auto& skill : run.CurrentSkills()) {
        // Skills of other types, and upgrades without a tower, don't appear in the result.
        const ATowerDefinition* tower = Engine::Is<UpgradeTowerSkillInstance>(skill.get()) ? skill->Tower() : nullptr;
        if (!tower) continue;
        auto entry = std::ranges::find(byTower, tower, [](const auto& candidate) { return candidate.first; });
        // The first skill of a tower also writes the tower's id, and later ones add only a comma
        // and their own id. The skills a:x, b:y, a:z become "a:x,z" and "b:y", and finally
        // "a:x,z;b:y".
        if (entry == byTower.end()) byTower.emplace_back(tower, tower->AnalyticsID() + ":" + skill->Definition()->AnalyticsID());
        else entry->second += "," + skill->Definition()->AnalyticsID();
    }
    std::vector<std::string> parts;
    for (auto& [tower, skills] : byTower) parts.push_back(std::move(skills));
    return Join(parts, ";");
}

static bool IsAutomatic(const RunInstance& run) {
    auto* autoPlay = AGame::Service<AutoPlayManager>();
    return autoPlay && autoPlay->IsAutoPlayActiveForRun(&run);
}

static std::string AutoPlay(const RunInstance& run) {
    auto* autoPlay = AGame::Service<AutoPlayManager>();
    bool startsNextStage = autoPlay && autoPlay->IsAutoNextStageActiveForRun(&run);
    // The time is rounded to a whole number and the two flags are printed as 0 or 1. A time of
    // 12.6 in an automatic run that doesn't start the next stage gives "13:1:0".
    return fmt::format("{:.0f}:{:d}:{:d}", run.AutoPlayElapsedTime, IsAutomatic(run), startsNextStage);
}

// Returns how the player used the MagicButton, and which drones were killed or have escaped. If the text is too long for one parameter, removes the
// last entries.
static std::string BonusResults(const RunInstance& run) {
    // The comma is added only if both results have text, so there is no empty entry at either end.
    std::string bonuses = run.MagicButtonResult + (run.MagicButtonResult.empty() || run.DroneResult.empty() ? "" : ",") + run.DroneResult;
    if (bonuses.size() > AnalyticsEvent::MAX_PARAM_TOTAL_LENGTH) bonuses.resize(bonuses.rfind(',', AnalyticsEvent::MAX_PARAM_TOTAL_LENGTH));
    return bonuses;
}

static ProgressionAttempt Attempt(const RunInstance& run) {
    const ALevelContext& level = run.LevelContext();
    return {run.ID(), run.RunNumber(), level.StageNumber(), level.GameModeAnalyticsID(), level.StageGroupAnalyticsID()};
}

template <class T>
static void AddRun(const AnalyticsEventBuilder<T>& builder) {
    // If no run is current, the event simply lacks these two parameters.
    if (const RunInstance* run = CurrentLevel::Run()) {
        builder.AsEvent().Param("run_uid", run->ID()).Param("game_mode", run->LevelContext().GameModeAnalyticsID());
    }
}

template <class T>
static void AddFloor(const AnalyticsEventBuilder<T>& builder, const RunInstance& run) {
    // Tests whether there is a floor, not its value, so floor 0 is written too. Without a floor
    // the parameter is left out.
    if (auto floor = run.LevelContext().Floor()) builder.AsEvent().Param("attempt_index", *floor);
}

// Logs the results of runs, and what players spend in them.
class GameplayAnalyticsModule : public AAnalyticsModule {
    void RegisterListeners() override {
        On<RunStartedEvent>([this](const RunStartedEvent& event) {
            if (event.IsContinued) return;  // an interrupted run was already logged when it started
            AddFloor(LogProgressionStart(Analytics(), Attempt(*event.Run))
                         .Param("equipped_skins", EquippedSkins())
                         .Param("autoplay_on_start", IsAutomatic(*event.Run))
                         .Param("autostarted", event.Run->LevelContext().WasAutoNextStageStarted)
                         .Param("loadout", LoadoutLevels(event.Loadout)),
                     *event.Run);
        });
        // The texts with colons depend on their order: "rerolls" is free, ad, currency, so 2 free
        // ones and 1 for currency give "2:0:1". The health fraction keeps two decimals. One is
        // added to the wave index, so a run that ends at index 0 lasted one wave.
        On<RunEndedEvent>([this](const RunEndedEvent& event) {
            const RunInstance& run = *event.Run;
            AddFloor(LogProgressionComplete(Analytics(), Attempt(run), static_cast<int>(run.Result))
                         .Score(event.AchievedStars)
                         .Param("health_fraction", fmt::format("{:.2f}", run.LevelContext().RemainingPlayerHpPct))
                         .Param("duration_waves", run.WaveIndex() + 1)
                         .Param("towers_spawned", SpawnedTowers(run))
                         .Param("skills", TowerSkills(run))
                         .Param("skillchoice_takeall", run.SkillChoiceTakeAll)
                         .Param("bonus_bs", BonusResults(run))
                         .Param("revive", run.ReviveResult)
                         .Param("rerolls", fmt::format("{}:{}:{}", run.FreeRerollCount, run.AdRerollCount, run.CurrencyRerollCount))
                         .Param("autoplay", AutoPlay(run))
                         .ParamReward(event.Reward),
                     run);
        });
        // Both the level and the current run may be null here. The source id keeps its four fields
        // even then, with 0 as the stage number, so without both it is "::0:".
        On<EventStageRewardsDoubled>([this](const EventStageRewardsDoubled& event) {
            const ALevelContext* level = event.LevelContext.get();
            const RunInstance* run = CurrentLevel::Run();
            LogEconomyEarn(Analytics(), "progression_bonus", ClaimMethod::Ad)
                .SourceId(fmt::format("{}:{}:{}:{}", level ? level->StageGroupAnalyticsID() : "", level ? level->GameModeAnalyticsID() : "",
                                      level ? level->StageNumber() : 0, run ? run->ID() : ""))
                .SourceDetail("double")
                .ParamReward(event.Reward);
        });
        On<EventSkillChoiceRerollUsed>([this](const EventSkillChoiceRerollUsed& event) {
            // Indexed by the number of the reroll type, so the names must stay in the order of
            // SkillChoiceRerollType. A new type needs a new entry here.
            constexpr const char* types[] = {"free", "currency", "ad"};
            AddRun(LogEngagementAction(Analytics(), "skill_reroll", "reroll")
                       .TargetId(std::to_string(event.SkillChoiceIndex))
                       .Result(types[static_cast<int>(event.RerollType)]));
            // A reroll paid with currency is logged twice, once as an action and once as spending.
            // Free and ad rerolls have no cost to report.
            if (event.RerollType == SkillChoiceRerollType::Currency) AddRun(LogEconomySpend(Analytics(), "skill_reroll").ParamAmounts(event.Cost));
        });
        On<EventCardsPaid>([this](const EventCardsPaid& event) { AddRun(LogEconomySpend(Analytics(), event.Placement).ParamAmounts(event.Cost)); });
        On<EventTakeAllSkillChoice>([this](const EventTakeAllSkillChoice& event) {
            AddRun(LogEngagementAction(Analytics(), "skill_takeall", "used").TargetDetail(event.Source).Result(event.Result));
            // Taking all skills can be free. Spending is logged only if the event has a cost.
            if (event.Cost.IsDefined()) AddRun(LogEconomySpend(Analytics(), "skill_takeall").ParamAmounts(event.Cost));
        });
    }
};
static const Engine::Described<GameplayAnalyticsModule> described;

}  // namespace Entities::Level
