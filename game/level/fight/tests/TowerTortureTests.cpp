/*
 * Plays with towers on a one-row grid and checks that the saved run, the cells and the running
 * weapons still agree. The fixture writes prefabs and tower definitions as JSON, builds a scene in
 * a battle state and starts the managers. Tests then spawn, upgrade, move, merge or remove towers,
 * let frames pass and compare the result with a list of expected cells. Weapons are counted
 * through a static counter that follows the lifetime of their shooting routines, so both a routine
 * left behind and one that never started show up.
 */
#include <random>

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/attachments/TargetingWeapon.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerMerger.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/towers/configs/RangedWeaponConfig.h"

namespace Entities::Level {
namespace {

// The scene JSON in the fixture names this type as its only state, so the battle has no logic of
// its own that could end it.
struct EndlessBattle : ALevelState {
    static void Describe(Engine::TypeBuilder<EndlessBattle>& type) { type.Base<ALevelState>(); }
    LevelStateType StateType() const override { return LevelStateType::Battle; }
};
const Engine::Described<EndlessBattle> endlessBattle;

// Counts the running instances of this weapon.
struct Watch : TargetingWeapon<RangedWeaponConfig> {
    static void Describe(Engine::TypeBuilder<Watch>& type) {
        type.Base<AAttachmentController>();
        DescribeRange(type);
    }
    Engine::Task<> ShootingRoutine() override {
        // Turn lives in the coroutine frame. The loop never finishes, so the destructor runs only
        // when the routine is destroyed, and atWork equals the number of live routines.
        struct Turn {
            Turn() { ++atWork; }
            ~Turn() { --atWork; }
        } turn;
        while (true) co_await Engine::NextFrame();
    }
    static inline int atWork = 0;
};
const Engine::Described<Watch> watch;

class TowerTorture : public HeroTest {
protected:
    // What one cell should hold. A null kind means an empty cell, and the other two fields then
    // have no effect.
    struct Expected {
        ATowerDefinition* kind = nullptr;
        int tier = 0;
        bool isAtWork = false;
    };
    TowerTorture() {
        Engine::StageObject::Create("Modifiers").AddComponent<Orvo::Modifiers::ModifierManager>();
        // The merge animation shrinks Figure to zero within 0.2 seconds, which lets a test see
        // whether an interrupted merge restores its scale.
        content.Write("watch.json", R"({"name": "Watch", "components": ["Watch", {"$type": "TowerController", "attachment": "#Watch:Watch",
            "mergeDisappearAnimation": {
                "references": [{"reference": "figure", "object": "#Watch/Figure"}],
                "segments": [{"$type": "ObjectTweenSegment", "reference": "figure", "action": {"$type": "ScaleTweenAction", "to": [0, 0, 0], "duration": 0.2}}]
            }}], "children": [{"name": "Figure"}]})");
        content.Write("figure.json", R"({"$type": "TweenObjectReference"})");
        for (const char* id : {"oak", "elm", "ash"}) {
            // All three tiers share one prefab, so a tier change still replaces the tower but
            // leaves the same kind of weapon to check.
            content.Write(std::string(id) + ".json", fmt::format(R"({{"$type": "RangedWeaponTowerDefinition", "uniqueID": "{}", "config": {{}},
                "tierData": [{{"prefab": "watch"}}, {{"prefab": "watch"}}, {{"prefab": "watch"}}],
                "loadoutLeveledModifiers": [{{"$type": "FloatLevelableModifierTemplate<DamageModifier>", "levelData": [{{"level": 1, "increment": 4}}]}},
                    {{"$type": "FloatLevelableModifierTemplate<DamageModifier>", "type": "Multiplier", "levelData": [{{"level": 1, "increment": 2}}]}}]}})",
                                                                 id));
            kinds.push_back(Engine::Assets::Load<ATowerDefinition>(id));
        }
        StartRun();
        std::string cells, names;
        // Both strings list the cells in the same order, so index i in the grid's controllers is
        // cell C{i}, with coordinates (i, 0).
        for (int i = 0; i < RunInstance::MaxGridWidth; ++i) {
            cells += fmt::format(
                R"({0}{{"name": "C{1}", "components": ["ToggleStageObject", {{"$type": "CellController", "highlightToggle": "#Level/Grid/C{1}"}}]}})",
                i ? ", " : "", i);
            names += fmt::format(R"({}"#Level/Grid/C{}")", i ? ", " : "", i);
        }
        StartScene(
            R"(, "gridController": "#Level/Grid", "towersManager": "#Level/Grid", "towerFactory": "#Level/Grid", "stateController": "#Level/States")",
            fmt::format(
                R"(, {{"name": "Slot", "components": ["PreviewSlot"]}}, {{"name": "States", "components": [{{"$type": "LevelStateController", "states": [{{"$type": "EndlessBattle"}}]}}]}},
                       {{"name": "Grid", "components": ["TowerFactory", "TowersManager", {{"$type": "TowerMerger", "previewSlot": "#Level/Slot"}}, {{"$type": "GridController", "cellControllers": [{}]}}], "children": [{}]}})",
                names, cells));
        CurrentLevel::States()->SetState(LevelStateType::Battle, true);
        Begin();
    }
    // Also used to resume after End. The towers must then come back from the run's saved list,
    // because End has destroyed their controllers.
    void Begin() {
        Towers().Initialize(*CurrentLevel::Scene());
        Grid().Initialize(*CurrentLevel::Run(), *CurrentLevel::Scene());
    }
    void End() {
        Towers().Terminate();
        // Iterates over a copy, so the loop does not depend on what destroying a tower does to the
        // grid's own list.
        for (const auto& tower : std::vector(Grid().CurrentTowers())) TowerFactory::DestroyTowerController(tower.Get());
        Grid().Terminate();
        Run(0.02);
    }
    GridController& Grid() const { return *CurrentLevel::Get<GridController>(); }
    TowersManager& Towers() const { return *CurrentLevel::Get<TowersManager>(); }
    TowerController* At(int cell) const { return Grid().CellControllers()[cell]->OccupiedTower(); }

    // Checks that the saved towers, the towers on the grid and the running weapons match.
    void Check(const std::vector<Expected>& expected) const {
        // The saved list must be in cell order without gaps: towers in cells 0 and 3 are saved[0]
        // and saved[1]. A failed assertion leaves only this method, so a caller that wants to stop
        // has to look at HasFatalFailure.
        const RunInstance::Towers& saved = CurrentLevel::Run()->GridTowers();
        std::size_t count = 0;
        int atWork = 0;
        for (int i = 0; i < static_cast<int>(expected.size()); ++i) {
            TowerController* tower = At(i);
            ASSERT_EQ(tower ? tower->Definition() : nullptr, expected[i].kind) << i;
            if (!tower) continue;
            ASSERT_EQ(tower->Instance()->Tier(), expected[i].tier);
            ASSERT_LT(count, saved.size());
            ASSERT_EQ(saved[count++], tower->Instance());
            ASSERT_EQ(tower->Instance()->SlotCoords(), Coords(i, 0));
            // A bonus that is lost or applied twice when a tower is replaced or restored would
            // change this number.
            ASSERT_EQ(Engine::As<Watch>(tower->Attachment())->Damage(), 10) << "It has what its level brings, once";
            atWork += expected[i].isAtWork;
        }
        // Finds saved towers that no expected cell accounts for.
        ASSERT_EQ(count, saved.size());
        ASSERT_EQ(Watch::atWork, atWork);
    }
    std::vector<ATowerDefinition*> kinds;
};

TEST_F(TowerTorture, KeepsEveryTowerDuringRandomActions) {
    // The fixed seed and the plain modulo below, instead of a library distribution, give the same
    // sequence with every standard library. Adding or removing a draw changes all later steps.
    std::mt19937 random(7);
    auto draw = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    std::vector<Expected> field(RunInstance::MaxGridWidth);
    for (int step = 0; step < 4000; ++step) {
        SCOPED_TRACE(step);
        int cell = draw(RunInstance::MaxGridWidth), other = draw(RunInstance::MaxGridWidth);
        Expected& there = field[cell];
        switch (draw(12)) {
            case 0:
            case 1:
            case 2:
                // The free cell is looked up before the spawn, because the tower is expected to
                // land in exactly that one.
                if (CellController* free = Grid().TryGetFreeCell()) {
                    ATowerDefinition* kind = kinds[draw(3)];
                    ASSERT_TRUE(Towers().TrySpawnTower(*kind));
                    field[free->Coords().x] = {kind, 1, true};
                }
                break;
            case 3:
            case 4:
            case 5:
                if (!there.kind || At(cell)->Instance()->IsMaxTier()) break;
                At(cell)->Instance()->IncrementTier();
                // The weapon counts as working after an upgrade even if case 10 had stopped it,
                // since the replacement tower starts enabled.
                there = {there.kind, there.tier + 1, true};
                break;
            case 6:
            case 7:
                if (!there.kind) break;
                // A move to the tower's own cell succeeds and changes nothing. A move to another
                // occupied cell is refused, so the swap below happens only for an empty target.
                ASSERT_EQ(Grid().TryPlaceTower(*At(cell), *Grid().CellControllers()[other], TowerPlacementSource::Default),
                          cell == other || !field[other].kind);
                if (!field[other].kind) std::swap(there, field[other]);
                break;
            case 8:
            case 9: {
                // The cell may be empty. Then sold is null, and both calls must cope with that.
                TowerController* sold = At(cell);
                Grid().SetCellOccupied(*Grid().CellControllers()[cell], nullptr);
                TowerFactory::DestroyTowerController(sold);
                there = {};
                break;
            }
            case 10: {
                // Switches all towers on or off together. New, upgraded and restored towers work
                // regardless of this.
                bool fights = draw(2);
                for (const auto& tower : std::vector(Grid().CurrentTowers())) fights ? tower->EnableBehaviour() : tower->DisableBehaviour();
                for (Expected& expected : field) expected.isAtWork = expected.kind && fights;
                break;
            }
            // Only a draw of 11 gets here, and three of four such draws do nothing, so about one
            // step in 48 restarts the level. The field stays the same except that every tower
            // works again.
            default:
                if (draw(4)) break;
                End();
                Begin();
                for (Expected& expected : field) expected.isAtWork = expected.kind;
        }
        // Checking has to wait for a frame, because the replacement of a tower need not be
        // finished when the call that caused it returns.
        if (draw(2)) continue;  // several actions can happen in one frame
        Run(0.02);
        Check(field);
        if (HasFatalFailure()) return;
    }
}

TEST_F(TowerTorture, KeepsATowerIfItsNextTierHasNoPrefab) {
    // The second tier exists but names no prefab, so GetPrefab returns null for it and there is
    // nothing to replace the tower with.
    content.Write("fir.json", R"({"$type": "RangedWeaponTowerDefinition", "uniqueID": "fir", "config": {}, "tierData": [{"prefab": "watch"}, {}]})");
    TowerController* tower = Towers().TrySpawnTower(*Engine::Assets::Load<ATowerDefinition>("fir"));
    tower->Instance()->IncrementTier();
    Run(0.02);
    // The same controller must stay, not an equal copy, and its weapon must keep running.
    EXPECT_EQ(At(0), tower);
    EXPECT_EQ(Watch::atWork, 1);
}

// A card can raise two towers to the highest tier while they merge. Then both towers must remain.
TEST_F(TowerTorture, KeepsTwoTowersThatReachTheHighestTierWhileTheyMerge) {
    // The scene puts the merger on the same object as the grid.
    auto& merger = *Grid().GetObject().GetComponent<TowerMerger>();
    for (double moment : {0.5, 1.0, 1.35}) {  // before the flight, during it, and while the tower disappears
        SCOPED_TRACE(moment);
        Towers().TrySpawnTower(*kinds[0]);
        ASSERT_TRUE(merger.TryMerge(*Towers().TrySpawnTower(*kinds[0])));
        Run(moment);
        // At tier 3 no merge is possible any more, so the one under way has to be given up.
        for (int cell : {0, 1}) At(cell)->Instance()->SetTier(3);
        Run(2);
        Check({{kinds[0], 3, true}, {kinds[0], 3, true}});
        // The shrinking may already have begun at 1.35 seconds, so the scale must be back at 1.
        for (int cell : {0, 1}) EXPECT_EQ(At(cell)->GetObject().FindChild("Figure")->GetTransform().LocalScale(), Engine::Vector3(1));

        Towers().TrySpawnTower(*kinds[1]);
        // An abandoned merge must not block the next one. The new pair takes cells 2 and 3, and
        // one tower of tier 2 remains in cell 2.
        ASSERT_TRUE(merger.TryMerge(*Towers().TrySpawnTower(*kinds[1])));
        Run(2);
        Check({{kinds[0], 3, true}, {kinds[0], 3, true}, {kinds[1], 2, true}, {}});
        End();
        Begin();
        // Empties the grid, so the next moment again finds its pair in cells 0 and 1.
        for (int cell : {0, 1, 2}) {
            TowerController* tower = At(cell);
            Grid().SetCellOccupied(*Grid().CellControllers()[cell], nullptr);
            TowerFactory::DestroyTowerController(tower);
        }
    }
}

TEST_F(TowerTorture, ShowsTheRealRangeWhileANewTowerGrows) {
    content.Write(
        "seer.json",
        R"({"name": "Seer", "components": [{"$type": "Watch", "rangeVisualizer": "#Seer/Range"}, {"$type": "TowerController", "attachment": "#Seer"}],
        "children": [{"name": "Range", "components": ["ToggleStageObject", {"$type": "RangeVisualizer", "activeToggle": "#Seer/Range"}]}]})");
    content.Write("yew.json", R"({"$type": "RangedWeaponTowerDefinition", "uniqueID": "yew", "config": {}, "tierData": [{"prefab": "seer"}],
        "loadoutLeveledModifiers": [{"$type": "FloatLevelableModifierTemplate<MaxRelativeRangeModifier>", "levelData": [{"level": 1, "increment": 1}]}]})");
    TowerController* tower = Towers().TrySpawnTower(*Engine::Assets::Load<ATowerDefinition>("yew"));
    // LossyScale includes the scales of all parents, so a growing tower would distort the range
    // unless the visualizer makes up for it.
    const Engine::Transform& range = tower->GetObject().FindChild("Range")->GetTransform();
    // 30 frames of 0.02 seconds cover the first 0.6 seconds after the spawn.
    for (int frame = 0; frame < 30; ++frame) {
        Run(0.02);
        ASSERT_NEAR(range.LossyScale().x, 1, 0.01) << frame;
    }
}

TEST_F(TowerTorture, HighlightsACellOnlyWhileItIsPressed) {
    CellController& cell = *Grid().CellControllers()[0];
    auto& highlight = *cell.GetObject().GetComponent<Orvo::StateControls::AToggleableBehaviour>();
    Engine::PointerEvent finger, another;
    Towers().TrySpawnTower(*kinds[0]);
    cell.OnPointerDown(finger);
    EXPECT_TRUE(highlight.State());
    At(0)->Instance()->IncrementTier();  // replaces the tower on the cell
    Run(0.02);
    // The release must clear the highlight although the tower that was there at the press is gone.
    cell.OnPointerUp(finger);
    EXPECT_FALSE(highlight.State());

    // Two overlapping presses must not leave the highlight on once both fingers are up.
    cell.OnPointerDown(finger);
    cell.OnPointerDown(another);
    cell.OnPointerUp(finger);
    cell.OnPointerUp(another);
    EXPECT_FALSE(highlight.State());
}

}  // namespace
}  // namespace Entities::Level
