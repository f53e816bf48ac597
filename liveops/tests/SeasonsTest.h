/*
 * Base for tests that run seasons against definitions written as JSON. The constructor writes the
 * shared assets, a test adds seasons with WriteSeason, and Restart then starts the services that
 * read them, so a season that is written or closed later needs another Restart. From there Later
 * moves the clock, and the Diary module of a season notes the calls it receives in one static
 * text, which News hands out and empties.
 */
#pragma once

#include "framework/core/game/AGame.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

// Records the calls that the module receives.
class Diary : public UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<Diary>& type) { type.Base<UniqueSeasonModule>(); }
    void Initialize() override { Note("init"); }
    void Terminate() override { Note("term"); }
    void OnSeasonStarting() override { Note("start"); }
    void OnOfflineSeasonEnd() override { Note("offline"); }
    void OnSeasonStateChanged(SeasonState state) override { Note(Engine::EnumText(state)); }

    static inline std::string text;

private:
    // Gives entries such as "fair start, ". Tests split the text at blanks and compare "start,"
    // with its comma, so the format must stay as it is.
    void Note(const std::string& what) { text += ParentSeason()->IDText() + " " + what + ", "; }
};

// A fixture whose tests write the definitions of seasons. The time starts on 1 January 2026.
class SeasonsTest : public Currencies::EconomyTest {
protected:
    explicit SeasonsTest(std::filesystem::path saves = {}) : EconomyTest(std::move(saves)) {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "SeasonDefinitionTranslator", "asset": "data/seasons"},
            {"type": "SeasonGeneratorProvider", "asset": "data/generators"}, {"type": "SeasonModuleIDTranslator", "asset": "data/moduleIDs"}]})");
        Write("data/seasons", R"({"$type": "SeasonDefinitionTranslator"})");
        Write("data/generators", R"({"$type": "SeasonGeneratorProvider"})");
        Write("data/diary", R"({"$type": "SeasonModuleID", "uniqueID": "diary"})");
        Write("data/window", R"({"$type": "WindowDefinition", "ID": "window"})");
        Write("data/moduleIDs", R"({"$type": "SeasonModuleIDTranslator", "definitions": ["data/diary"]})");
        Write("data/seasonsSave", R"({"$type": "SeasonalitySaveDataContainer", "saveID": "seasons", "dataContainerDefinition": "data/progress"})");
        Write("templates/seasons",
              R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, {"$type": "SeasonalityManager", "data": "data/seasonsSave"},
                "ChallengeAnalyticsModule"]})");
        wallClock = std::chrono::sys_days(std::chrono::January / 1 / 2026);
    }
    // Writes a season with a Diary module and this schedule.
    void WriteSeason(const std::string& id, const std::string& preset, const std::string& modules = R"({"$type": "Diary", "id": "data/diary"})") {
        Write("data/" + id,
              fmt::format(R"({{"$type": "SeasonDefinition", "uniqueID": "{}", "presets": [{}], "modules": [{}]}})", id, preset, modules));
        // The list is written anew with the seasons so far, so a test may add several before it
        // restarts. After fair and race, _ids is "data/fair", "data/race".
        _ids += (_ids.empty() ? "\"data/" : ", \"data/") + id + "\"";
        Write("data/seasons", R"({"$type": "SeasonDefinitionTranslator", "definitions": [)" + _ids + "]}");
    }
    // Does what an operator can do with remote data. The game notices it at the next start.
    void SetOpen(const std::string& season, bool isOpen) {
        Engine::Json data = Engine::Content::Read("data/" + season);
        data["enabled"] = isOpen;
        Write("data/" + season, data.dump());
    }
    void Restart() override {
        EconomyTest::Restart();
        // Cleared after the base class has restarted, so that notes made up to then don't appear
        // in the news of the new session.
        Diary::text.clear();
        auto& services = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/seasons"));
        for (auto* service : services.GetComponents<Loader::ILoadable>()) service->Load({});
        seasons = Core::AGame::Service<SeasonalityManager>();
    }
    void Later(TimeSpan time) {
        wallClock += time;
        // A second frame lets work finish that the first one has put off.
        Frame();
        Frame();
    }
    // Returns what was recorded since the last call.
    std::string News() { return std::exchange(Diary::text, ""); }

    // Null until the first Restart, and fetched again by each one, because a new manager is
    // created.
    SeasonalityManager* seasons = nullptr;

private:
    std::string _ids;
};

}  // namespace Orvo::Seasonality
