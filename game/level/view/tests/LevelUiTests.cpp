/*
 * Builds in-level views from JSON and checks what they show: stage and wave numbers, the
 * experience bar, tower cards, the damage meter, range wording and the upgrade list.
 * LevelInterface writes the views as an asset, instantiates it and keeps its root in `screen`; the
 * lookups search under that root, so ShowViews has to come before them. TowerCards adds a scene
 * with a grid of two cells and a card for each. The tests then send events, occupy cells, report
 * damage or set values directly, let frames pass where a view changes over time, and compare the
 * visible result.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "framework/ui/screen/LoadingOverlay.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/view/ui/DamageMeter.h"
#include "game/level/view/ui/HudDisplays.h"
#include "game/level/view/ui/LevelXpView.h"
#include "game/level/view/ui/TowerHud.h"
#include "game/level/view/ui/TowerInfo.h"
#include "game/level/view/ui/TowerUpgradeTrackWindow.h"

namespace Entities::Level {
namespace {

// The counter and `screen` belong to the fixture, and GoogleTest creates a new fixture for each
// test, so no view carries over through them.
class LevelInterface : public HeroTest {
protected:
    // Creates views under a root that shows them. A view with a name is available as "#Screen/Name".
    Engine::StageObject& ShowViews(const std::string& children) {
        // A fresh file name for each call, "screen1", then "screen2", keeps a second ShowViews in
        // the same test from overwriting or reusing the first template.
        std::string file = fmt::format("screen{}", ++_screens);
        // `children` is the inside of a JSON array: objects separated by commas, without the
        // brackets. The doubled braces are literal braces to fmt, and the single {} receives the
        // children.
        content.Write(
            file + ".json",
            fmt::format(R"({{"name": "Screen", "components": ["RectTransform", "ParentViewBehaviourEnable"], "children": [{}]}})", children));
        // A later call moves `screen` to the new root. The earlier views aren't destroyed here,
        // but View, Text and Card no longer find them.
        screen = &Engine::Instantiate(Engine::Assets::GetTemplate(file));
        return *screen;
    }
    template <class T>
    T& View(std::string_view name) const {
        // The name must exist under the current root and the object must carry a T, because both
        // results are dereferenced directly.
        return *screen->FindChild(name)->GetComponent<T>();
    }
    std::string Text(std::string_view name) const { return View<Engine::Text>(name).GetText(); }

    // Null until the first ShowViews.
    Engine::StageObject* screen = nullptr;

private:
    int _screens = 0;
};

// A level with three empty waves.
struct ThreeWaves : StageLevelContext {
    // All three entries share one WavePreset, which is enough here because the displays need the
    // number of waves and not their content. The context gets stage 2, which the view shows as 3.
    ThreeWaves() : StageLevelContext(nullptr, 2) { flow.WavePresets.assign(3, std::make_shared<WavePreset>()); }
    ALevelFlowDefinition* LevelFlowDefinition() const override { return &flow; }
    // Mutable, because the const getter hands out a non-const pointer to it.
    mutable ClassicLevelFlowDefinition flow;
};

TEST_F(LevelInterface, ShowsTheStageAndWaveOnceTheLevelIsLoaded) {
    StartScene("", "");
    ShowViews(R"({"name": "Now", "components": ["Text"]}, {"name": "Of", "components": ["Text"]}, {"name": "Stage", "components": ["Text",
            {"$type": "CurrentStageNumberDisplay", "stageNumberText": "#Screen/Stage"}]},
        {"name": "Wave", "components": [{"$type": "WaveProgressDisplay", "currentWaveText": "#Screen/Now", "maxWaveText": "#Screen/Of"}]})");
    Engine::StageObject::Create("Overlay").AddComponent<Orvo::View::LoadingOverlay>();
    StartRun(std::make_shared<ThreeWaves>());
    RunInstance& run = *CurrentLevel::Run();
    // Starting the run isn't enough to fill the texts; they wait for the Loaded event.
    EXPECT_EQ(Text("Now"), "");
    CurrentLevel::Loaded().Dispatch();
    // The three texts joined: wave 0 because none has started, 3 waves in total, and stage 3 for
    // index 2.
    EXPECT_EQ(Text("Now") + Text("Of") + Text("Stage"), "033");
    // The event carries an index that counts from zero, so 1 is displayed as wave 2.
    run.WaveStarted().Dispatch(1);
    EXPECT_EQ(Text("Now"), "2");
    // Hiding and showing the root disables and enables the displays, and the second Loaded event
    // gives them a chance to reset the wave to 0, which they must not do for the same run.
    screen->SetActive(false);
    screen->SetActive(true);
    CurrentLevel::Loaded().Dispatch();
    EXPECT_EQ(Text("Now"), "2");  // the wave is still shown, because the run is the same

    StartRun(std::make_shared<ThreeWaves>());
    // Both values are set before Loaded is sent, since that event makes the display read the run.
    // Index 2 is shown as 3, whereas the fresh run above began at 0.
    CurrentLevel::Run()->ElapsedTime = 50;
    CurrentLevel::Run()->LevelContext().CurrentWaveIndex = 2;
    CurrentLevel::Loaded().Dispatch();
    EXPECT_EQ(Text("Now"), "3") << "A continued run shows its current wave";
}

TEST_F(LevelInterface, FillsTheExperienceBarOncePerLevelAndNeverMovesItBack) {
    StartScene("", "");
    ShowViews(R"({"name": "Bar", "components": ["RectTransform", "Slider"]}, {"name": "Gain", "components": ["RectTransform", "Slider"]},
        {"name": "Experience", "components": [{"$type": "LevelXpViewBehaviour", "xpProgressBar": "#Screen/Bar", "xpDeltaProgressBar": "#Screen/Gain"}]})");
    auto& view = View<LevelXpViewBehaviour>("Experience");
    const auto &bar = View<Engine::Slider>("Bar"), &gain = View<Engine::Slider>("Gain");
    // Starts at half of level 1 without animation. The next call animates to 0.3 of level 3, so
    // the bar must fill up twice, at the end of levels 1 and 2, before it stops at 0.3.
    view.SetProgress(0.5f, 1, false);
    view.SetProgress(0.3f, 3, true);
    int timesFull = 0;
    float before = bar.Value();
    for (int i = 0; i < 200; ++i) {
        Run(0.02);
        // From one frame to the next the bar may grow or stay. The one permitted drop is to
        // exactly 0, where the next level begins.
        EXPECT_TRUE(bar.Value() >= before || bar.Value() == 0) << "frame " << i;
        // Counts the moment of becoming full. Without the check of `before`, a bar that stays full
        // for several frames would be counted in each of them.
        timesFull += bar.Value() == 1 && before < 1;
        // The condition groups as (timesFull < 2 || bar is full) ? 1 : 0.3. The gain bar stays
        // full while a level is still being completed, including the frames in which the second
        // one is full, and then marks the target of 0.3.
        EXPECT_EQ(gain.Value(), timesFull < 2 || bar.Value() == 1 ? 1 : 0.3f) << "frame " << i;
        before = bar.Value();
    }
    EXPECT_EQ(timesFull, 2);
    EXPECT_EQ(bar.Value(), 0.3f);
    // The level stays the same, so the bar grows from 0.3 to 0.9 without emptying. After 0.2
    // seconds it must be under way, and after 0.42 it must have arrived.
    view.SetProgress(0.9f, 3, true);
    Run(0.2);
    EXPECT_TRUE(bar.Value() > 0.4f && bar.Value() < 0.9f);
    Run(0.22);
    EXPECT_EQ(bar.Value(), 0.9f);  // the animation has reached its maximum duration
    // A lower value at the same level is applied at once although animation is requested, so the
    // bar never slides backwards. No frame runs before the check.
    view.SetProgress(0.2f, 3, true);
    EXPECT_EQ(bar.Value(), 0.2f);
}

// A weapon with fixed readings: 5 rounds left and 1.5 of 2 seconds of reloading to go. Tests
// change the public fields to switch between cooldown, reloading and unlimited ammo.
struct Meter : AAttachmentController, IWeaponWithMagazine, IWeaponWithCooldown {
    static void Describe(Engine::TypeBuilder<Meter>&) {}
    void ResetCooldown() override {}
    int GetMagazineSize() override { return size; }
    int GetCurrentAmmo() override { return 5; }
    bool HasUnlimitedAmmo() override { return isUnlimited; }
    float GetReloadTime() override { return 2; }
    float GetCurrentReloadTime() override { return 1.5f; }
    bool IsReloading() override { return isReloading; }
    float GetCooldown() override { return cooldown; }
    // Scales with the cooldown, so 40% of it remains whatever its length, and a cooldown of 0
    // leaves 0.
    float GetCurrentCooldown() override { return 0.4f * cooldown; }
    int size = 12;
    float cooldown = 1;
    bool isUnlimited = false, isReloading = false;
};
// The tower templates name this type as "Meter" in their JSON.
const Engine::Described<Meter> meter;

// The constructor writes the tower assets first, then starts the scene with the grid, and shows
// the cards last, so the cards find a grid when they are created.
class TowerCards : public LevelInterface {
protected:
    TowerCards() {
        for (const char* id : {"cannon", "frost"}) {
            // {0} is the tower's id, used for the definition and for the prefab of both tiers.
            content.Write(std::string(id) + ".json", fmt::format(R"({{"$type": "RangedWeaponTowerDefinition", "uniqueID": "{0}", "config": {{}},
                "tierData": [{{"prefab": "{0}Tower"}}, {{"prefab": "{0}Tower"}}]}})",
                                                                 id));
            content.Write(std::string(id) + "Tower.json",
                          R"({"name": "Tower", "components": ["Meter", {"$type": "TowerController", "attachment": "#Tower:Meter"}]})");
        }
        StartScene(R"(, "gridController": "#Level/Grid")",
                   R"(, {"name": "Grid", "components": [{"$type": "GridController", "cellControllers": ["#Level/Grid/A", "#Level/Grid/B"]}],
            "children": [{"name": "A", "components": ["CellController"]}, {"name": "B", "components": ["CellController"]}]})");
        std::string cards;
        for (int i = 0; i < 2; ++i) {
            // {1} is the card's index and also its slot in the grid. All references of the HUD
            // point back to the card itself, so one object serves as toggle, layout element,
            // cooldown image and ammo text. {0} is the comma, left out before the first card.
            cards += fmt::format(
                R"({0}{{"name": "Card{1}", "components": ["RectTransform", "Image", "Text", "LayoutElement", "ToggleGraphic", {{"$type": "TowerHUD", "towerSlotIndex": {1},
                "toggleActive": "#Screen/Towers/Card{1}", "layoutElement": "#Screen/Towers/Card{1}", "cooldownMeterFill": "#Screen/Towers/Card{1}", "ammoDisplay": "#Screen/Towers/Card{1}"}}]}})",
                i ? ", " : "", i);
        }
        ShowViews(fmt::format(
            R"({{"name": "Towers", "components": ["RectTransform", {{"$type": "VerticalLayoutGroup", "spacing": 10, "padding": {{"top": 10, "bottom": 10}}}},
            {{"$type": "TowerHudPanel", "recordHeight": 130}}], "children": [{}]}})",
            cards));
    }
    CellController& Cell(int index) const { return *Find<GridController>("Grid").TryGetSlotCell(index); }
    // The tower gets its instance before it enters the cell, because occupying the cell is what
    // makes its card and HUD appear. The cell must be 0 or 1.
    TowerController& Place(const std::string& id, int cell) {
        auto instance = Engine::Assets::Load<ATowerDefinition>(id)->CreateInstance();
        TowerController& tower = Engine::Instantiate(*instance->GetPrefab());
        tower.Initialize(instance);
        Cell(cell).SetOccupiedTower(&tower);
        return tower;
    }
    // Cards were added in slot order, so the child index equals the index of the cell.
    Engine::StageObject& Card(int index) const { return *screen->FindChild("Towers")->Children()[index]; }
    std::string Ammo(int index) const { return Card(index).GetComponent<Engine::Text>()->GetText(); }
    float Fill(int index) const { return Card(index).GetComponent<Engine::Image>()->FillAmount(); }
};

TEST_F(TowerCards, ShowTheAmmoAndCooldownOfTheirTower) {
    Meter& weapon = *Engine::As<Meter>(Place("cannon", 0).Attachment());
    Run(0.04);
    EXPECT_EQ(Ammo(0), "5/12");
    // The image shows how much of the cooldown has passed: 1 - 0.4 / 1 = 0.6.
    EXPECT_FLOAT_EQ(Fill(0), 0.6f);
    // Reloading takes precedence over the cooldown: 1 - 1.5 / 2 = 0.25.
    weapon.isReloading = true;
    weapon.isUnlimited = true;
    Run(0.04);
    EXPECT_EQ(Ammo(0), "∞");
    EXPECT_FLOAT_EQ(Fill(0), 0.25f);
    weapon.isReloading = false;
    // Without a cooldown the weapon counts as ready and the image is full, although the share 0 /
    // 0 has no value.
    weapon.cooldown = 0;
    Run(0.04);
    EXPECT_FLOAT_EQ(Fill(0), 1);
}

TEST_F(TowerCards, AdjustTheStackHeightToTheNumberOfTowers) {
    auto& panel = View<TowerHudPanel>("Towers");
    // The expected heights follow from the layout: padding alone is 10 + 10 = 20, one card of 130
    // makes 150, and two cards with a gap of 10 make 20 + 260 + 10 = 290.
    EXPECT_EQ(panel.GetStackHeight(), 20);
    Place("cannon", 0);
    EXPECT_EQ(panel.GetStackHeight(), 150);
    const auto& frost = *Engine::Assets::Load<ATowerDefinition>("frost");
    Place("frost", 1);
    TowerHUD* hud = panel.TryGetHud(frost);
    ASSERT_TRUE(hud);
    EXPECT_EQ(panel.GetStackHeight(), 290);
    EXPECT_FALSE(hud->ReserveSlotForCard());  // the HUD of the tower is shown already, because nothing covers the level
    // Emptying the cell has to remove the HUD at once, without a frame in between.
    Cell(1).SetOccupiedTower(nullptr);
    EXPECT_FALSE(panel.TryGetHud(frost));
    EXPECT_EQ(panel.GetStackHeight(), 150);
    Find<GridController>("Grid").Terminate();  // removes all towers, as at the end of a floor
    EXPECT_EQ(panel.GetStackHeight(), 20);
}

TEST_F(TowerCards, RankTowersByTheirShareOfTheDamage) {
    auto& analytics = Engine::StageObject::Create("Analytics").AddComponent<LevelAnalyticsController>();
    content.Write("row.json",
                  R"({"name": "Row", "components": ["RectTransform", "Text", {"$type": "DamageMeterItemDisplay", "percentageValue": "#Row"}]})");
    // This replaces `screen`, so the rows are looked up under the new root and not among the tower
    // cards.
    ShowViews(
        R"({"name": "Rows", "components": ["RectTransform"]}, {"name": "Meter", "components": [{"$type": "BaseDamageMeterPanel", "prefab": "row", "content": "#Screen/Rows"}]})");
    auto shares = [&] {
        std::string all;
        // Follows the order of the children, so the text shows the ranking as well as the numbers.
        for (const auto& row : screen->FindChild("Rows")->Children()) all += row->GetComponent<Engine::Text>()->GetText() + " ";
        return all;
    };
    EXPECT_EQ(shares(), "");
    auto &cannon = *Engine::Assets::Load<ATowerDefinition>("cannon"), &frost = *Engine::Assets::Load<ATowerDefinition>("frost");
    // The damage adds up to 100, so the shares are exactly 12.5% and 87.5%, both halves.
    analytics.TrackTowerDamage(cannon, 12.5f);
    analytics.TrackTowerDamage(frost, 87.5f);
    Run(0.3);
    EXPECT_EQ(shares(), "88% 12% ");  // halves are rounded to the even number
    // The cannon now has 112.5 of 200, or 56.25%, and the frost tower 43.75%, so the rows must
    // also change places.
    analytics.TrackTowerDamage(cannon, 100);
    Run(0.3);
    EXPECT_EQ(shares(), "56% 44% ");
}

TEST(TowerStats, DescribeTheRangeInWords) {
    EXPECT_EQ(TowerStatsDisplay::DescribeRange(0.34f), "Close");
    // The limits belong to the higher range: 0.35 is already medium and 0.65 already far.
    EXPECT_EQ(TowerStatsDisplay::DescribeRange(0.35f), "Medium");
    EXPECT_EQ(TowerStatsDisplay::DescribeRange(0.65f), "Far");
}

// Ten levels with a height of 90 and gaps of 10, in a view with a height of 450.
TEST_F(LevelInterface, ScrollsTheUpgradeListToTheCurrentTowerLevel) {
    StartScene("", "");
    content.Write("step.json", R"({"$type": "TowerUpgradeStepPreset"})");
    content.Write(
        "tower.json",
        R"({"$type": "RangedWeaponTowerDefinition", "uniqueID": "t", "maxLoadoutLevel": 10, "upgradeTrack": {"startLevel": 1, "repeatingEntries": ["step"]}})");
    content.Write("cell.json", R"({"name": "Cell", "components": [{"$type": "RectTransform", "size": [300, 90]}, {"$type": "TowerUpgradeStepDisplay"},
        {"$type": "TowerUpgradeTrackCellView", "display": "#Cell"}]})");
    ShowViews(
        R"({"name": "List", "components": [{"$type": "RectTransform", "size": [300, 450]}, {"$type": "ScrollRect", "content": "#Screen/List/Content"},
            {"$type": "RecyclingList", "template": "cell", "spacing": 10},
            {"$type": "TowerUpgradeTrackScrollerController", "scroller": "#Screen/List", "progressBar": "#Screen/Bar", "scrollOffsetBelowCurrentLevel": 100}],
            "children": [{"name": "Content", "components": ["RectTransform"]}]},
        {"name": "Bar", "components": ["RectTransform", "Slider"]})");
    auto& track = View<TowerUpgradeTrackScrollerController>("List");
    auto& list = View<Orvo::CustomUI::RecyclingList>("List");
    auto levelsInView = [&] {
        std::string text;
        // Rows without an active cell give null and are skipped. Row 0 holds the highest level, so
        // the levels come out in descending order.
        for (int i = 0; i < 10; ++i) {
            if (auto* cell = list.ActiveRow<TowerUpgradeTrackCellView>(i)) text += std::to_string(cell->Level()) + " ";
        }
        return text;
    };
    auto* tower = Engine::Assets::Load<ATowerDefinition>("tower");
    track.SetTower(tower);
    // The content is 10 * 90 + 9 * 10 = 990 high, so the list can scroll by at most 990 - 450 =
    // 540. There rows 5 to 9 are in view, which hold levels 5 to 1.
    EXPECT_EQ(levelsInView(), "5 4 3 2 1 ");
    // 45 is half the height of a cell, and 990 is the height of the whole content.
    EXPECT_NEAR(View<Engine::Slider>("Bar").Value(), 45 / 990.0f, 1e-4f);  // the bar is filled up to the middle of the first level
    list.ScrollTo(0);
    track.SetTower(tower);
    EXPECT_EQ(levelsInView(), "10 9 8 7 6 ");  // the list stays where the player has scrolled it
    // The tower is at level 1, so the next is 2. Its cell must be found although levels 10 to 6
    // are the ones in view.
    ASSERT_TRUE(track.TryGetNextLevelCellView());
    EXPECT_EQ(track.TryGetNextLevelCellView()->Level(), 2);
    track.SetTower(nullptr);
    EXPECT_EQ(levelsInView(), "");
}

TEST_F(LevelInterface, UpgradeListCanAlwaysBeginAtTheHighestLevel) {
    StartScene("", "");
    content.Write("step.json", R"({"$type": "TowerUpgradeStepPreset"})");
    content.Write(
        "tower.json",
        R"({"$type": "RangedWeaponTowerDefinition", "uniqueID": "t", "maxLoadoutLevel": 10, "upgradeTrack": {"startLevel": 1, "repeatingEntries": ["step"]}})");
    // The cell has no display component and the controller no progress bar, so SetTower has to
    // work without them.
    content.Write("cell.json", R"({"components": [{"$type": "RectTransform", "size": [300, 90]}]})");
    ShowViews(
        R"({"name": "List", "components": [{"$type": "RectTransform", "size": [300, 450]}, {"$type": "ScrollRect", "content": "#Screen/List/Content"},
        {"$type": "RecyclingList", "template": "cell"}, {"$type": "TowerUpgradeTrackScrollerController", "scroller": "#Screen/List",
            "jumpToCurrentLevel": false, "keepScrollPositionOnReopen": false}], "children": [{"name": "Content", "components": ["RectTransform"]}]})");
    auto& list = View<Orvo::CustomUI::RecyclingList>("List");
    // The first pass opens the list for the first time, the second opens it again with the same
    // tower. Both must drop the offset of 200 and return to 0, where the highest level is.
    for (int time = 0; time < 2; ++time) {
        list.ScrollTo(200);
        View<TowerUpgradeTrackScrollerController>("List").SetTower(Engine::Assets::Load<ATowerDefinition>("tower"));
        EXPECT_EQ(list.Offset(), 0);
    }
}

}  // namespace
}  // namespace Entities::Level
