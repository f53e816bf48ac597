/*
 * Checks how views follow seasons and their modules, and which seasons the filters accept. A
 * component on a display writes a + when it gets a module, a - when it loses one and an entry for
 * a refresh. The tests move the clock or replace the save and then compare this text, which Shown
 * empties on reading.
 */
#include "engine/types/Type.h"
#include "framework/core/presentation/Toggles.h"
#include "liveops/seasons/SeasonController.h"
#include "liveops/tests/SeasonsTest.h"

namespace Orvo::Seasonality {
namespace {

using namespace std::literals;
using std::chrono::days;

// Records each refresh with the ID and the state of the season.
class DiaryComponent : public ASeasonModuleComponent<Diary> {
public:
    static void Describe(Engine::TypeBuilder<DiaryComponent>& type) { type.Base<ABaseSeasonModuleComponent>(); }
    void Refresh() override {
        // The base runs first, as it may call the two methods below, whose signs then stand before
        // the text of this refresh.
        ASeasonModuleComponent::Refresh();
        text += fmt::format("{} {}, ", Season() ? Season()->IDText() : "none",
                            Module() ? Engine::EnumText(Module()->ParentSeason()->CurrentState()) : "gone");
    }
    static inline std::string text;

protected:
    void InitializeModule() override { text += "+"; }
    void TerminateModule() override { text += "-"; }
};
const Engine::Described<DiaryComponent> component;

struct SeasonViewTest : SeasonsTest {
    // The text is static and outlives a test, so it is emptied for each one.
    SeasonViewTest() { DiaryComponent::text.clear(); }
    std::string Shown() { return std::exchange(DiaryComponent::text, ""); }
};

TEST_F(SeasonViewTest, DisplaysTheRunInProgress) {
    WriteSeason(
        "race",
        R"({"$type": "PeriodicSeasonPreset", "id": "race", "start": "2026-01-01T00:00:00Z", "duration": "2.00:00:00", "cooldown": "1.00:00:00"})");
    Write("templates/display", R"({"name": "Display", "components": [
        {"$type": "ResolverSeasonController", "availabilityToggle": "#Display:ToggleStageObject", "components": [{"$type": "DiaryComponent", "id": "data/diary", "moduleToggle": "#Display/Module:ToggleStageObject"}]},
        "ToggleStageObject"], "children": [{"name": "Module", "components": ["ToggleStageObject"]}]})");
    Restart();
    auto& display = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/display"));
    auto isFound = [&] { return display.GetComponent<StateControls::ToggleStageObject>()->State(); };
    EXPECT_EQ(Shown(), "+race:0 InProgress, ");
    EXPECT_TRUE(isFound());

    // The cloud save replaces the runs by others with the same IDs.
    auto* save = Engine::Assets::Load<SeasonalitySaveDataContainer>("data/seasonsSave");
    // Kept only to compare addresses. The load replaces the run, so the component must let go of
    // the old module and take the new one, which gives the signs - and +.
    SeasonInstance* before = seasons->Seasons().front().get();
    save->TryLoadDataFromExternalString(*save->TrySerializeData(), DirtyFlag::OnEndOfFrame);
    EXPECT_NE(seasons->Seasons().front().get(), before);
    EXPECT_EQ(Shown(), "-+race:0 InProgress, ");

    // Runs start every three days, 2 of the season and 1 of cooldown: race:1 on 4 January and
    // race:2 on 7 January.
    Later(days(2));
    Frame();
    EXPECT_EQ(Shown(), "race:0 Ended, -");
    EXPECT_FALSE(isFound());
    Later(days(1));
    Frame();
    EXPECT_EQ(Shown(), "+race:1 InProgress, race:1 InProgress, ");
    display.SetActive(false);
    Later(days(3));
    // Time has reached 7 January while the display was inactive. It still hears that race:1 has
    // ended, but changes to race:2 only when it is active again.
    EXPECT_EQ(Shown(), "race:1 Ended, ");
    display.SetActive(true);
    EXPECT_EQ(Shown(), "-+race:2 InProgress, ");
    Engine::Destroy(&display);
    Frame();
    EXPECT_EQ(Shown(), "-");
}

TEST_F(SeasonViewTest, ShowsOnlyTheModuleWithTheChosenID) {
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2026-01-01T00:00:00Z", "duration": "2.00:00:00"})");
    Write("data/other", R"({"$type": "SeasonModuleID", "uniqueID": "other"})");
    Restart();
    auto show = [&](const std::string& name, const std::string& component) {
        Write("templates/" + name, R"({"components": [{"$type": "ResolverSeasonController", "components": [)" + component + "]}]}");
        Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/" + name));
        return Shown();
    };
    EXPECT_EQ(show("any", R"({"$type": "DiaryComponent"})"), "+fair InProgress, ");
    EXPECT_EQ(show("chosen", R"({"$type": "DiaryComponent", "id": "data/diary"})"), "+fair InProgress, ");
    // The season is found but has no module with this ID, so gone is written and there is no +
    // sign.
    EXPECT_EQ(show("missing", R"({"$type": "DiaryComponent", "id": "data/other"})"), "fair gone, ");
}

TEST_F(SeasonViewTest, FiltersSelectSeasonsByModule) {
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2026-01-01T00:00:00Z", "duration": "2.00:00:00"})");
    Restart();
    SeasonInstance& fair = *seasons->Seasons().front();
    auto* diary = Engine::Assets::Load<SeasonModuleID>("data/diary");
    using Rule = UniqueModuleSeasonFilter::FilterRule;
    EXPECT_TRUE(UniqueModuleSeasonFilter(Rule::Contains, diary).Filter(fair));
    EXPECT_FALSE(UniqueModuleSeasonFilter(Rule::NotContains, diary).Filter(fair));
    // Without an ID no module can match, whereas a compound filter without parts accepts the
    // season.
    EXPECT_FALSE(UniqueModuleSeasonFilter(Rule::Contains, nullptr).Filter(fair));
    EXPECT_TRUE(CompoundSeasonFilter().Filter(fair));
}

}  // namespace
}  // namespace Orvo::Seasonality
