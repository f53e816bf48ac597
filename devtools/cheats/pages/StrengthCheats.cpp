/*
 * Builds a cheat page about the balance of a fight: live power curves of both sides, and fixed
 * figures for each kind of enemy. ListStrength is the entry point. It hands the curves of the two
 * monitors to ListSide, which shows them as numbers and through Draw as a chart. The kinds of
 * enemies have a page of their own, where ByThreat supplies one order for both the table and the
 * subpages.
 */
#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include "game/level/fight/pace/PowerMonitors.h"
#include "game/level/fight/units/EnemyDefinition.h"

// Shows the strength of players and enemies over time, for balancing.
namespace Orvo::Debugging::Cheats {

using Entities::Level::EnemyDefinition;
using Entities::Level::PowerCurve;
using Entities::Level::RuntimeDifficultyMonitor;
using Entities::Level::RuntimePlayerPowerMonitor;

// Draws the history of the curve as a bar chart in text, the newest values at the bottom. Each bar is the maximum of several successive values.
static std::string Draw(const PowerCurve& curve) {
    // The integer division sets how many values share a line: a history of 128 would give 4. A
    // remainder would leave the newest values out of the chart, so the size has to be a multiple
    // of Lines.
    constexpr int Lines = 32, PerLine = PowerCurve::HISTORY_SIZE / Lines, Width = 36;
    std::string graph;
    for (int line = 0; line < Lines; ++line) {
        float power = 0;
        for (int i = 0; i < PerLine; ++i) power = std::max(power, curve.History[(curve.HistoryHead + line * PerLine + i) % PowerCurve::HISTORY_SIZE]);
        // Stretches without power take no line, so the chart is shorter than 32 lines while the
        // history is still filling, and pauses don't appear as gaps.
        if (power <= 0) continue;
        // The added 1 keeps a small value visible. For a peak of 100, a power of 50 gives 1 + 18 =
        // 19 strokes, and the peak itself gives 37.
        graph += fmt::format("{} {:.0f}\n", std::string(1 + static_cast<int>(power / curve.Peak * Width), '|'), power);
    }
    return graph.empty() ? "Nobody has fought yet" : graph;
}

// The callbacks keep a reference to the curve, which makes the values current on each call. The
// curve must therefore outlive the list; a temporary must not be passed.
static void ListSide(CheatList& list, const std::string& name, const PowerCurve& curve) {
    list.Box(name);
    list.Fact("Now", [&curve] { return fmt::format("{:.0f}", curve.Power); });
    list.Fact("At most", [&curve] { return fmt::format("{:.0f}", curve.Peak); });
    list.Report("The latest changes", [&curve] { return Draw(curve); });
}

// Returns all kinds of enemies, the one with the greatest threat per second first.
static std::vector<Engine::Ref<EnemyDefinition>> ByThreat() {
    std::vector<Engine::Ref<EnemyDefinition>> enemies;
    for (const auto& enemy : Entities::Level::EnemyDefinitionsTranslator::Instance()->GetDefinitions()) {
        // Empty definitions are left out here, so the sort and CompareEnemies can use each element
        // without a check.
        if (enemy) enemies.emplace_back(enemy.Get());
    }
    // The last argument is the projection that gives the value to compare. Since the sort is
    // stable, enemies with equal threat keep the order of their definitions.
    std::ranges::stable_sort(enemies, std::greater(), [](const auto& enemy) { return enemy->ThreatPerSecondDisplay(); });
    return enemies;
}

static std::string CompareEnemies() {
    std::string table;
    for (const auto& enemy : ByThreat()) {
        table += fmt::format("{}: {:.3f} ({:.2f} in {:.0f} s), weapons {:.1f}/s\n", enemy->Name(), enemy->ThreatPerSecondDisplay(),
                             enemy->RawThreatPowerDisplay(), enemy->AverageTravelTimeDisplay(), enemy->WeaponDpsDisplay());
    }
    return table;
}

// Some names continue the row above them, such as "of its health" after "Threat", so the order of
// the rows matters. The values are computed once when the page is filled, and the facts then show
// these stored numbers, unlike the live ones in ListSide.
static void ListFigures(CheatList& list, const EnemyDefinition& enemy) {
    std::pair<const char*, float> figures[] = {
        {"Threat per second", enemy.ThreatPerSecondDisplay()},
        {"Threat", enemy.RawThreatPowerDisplay()},
        {"of its health", enemy.ThreatBasePowerDisplay()},
        {"times, for its affinities", enemy.AffinityEffectiveHpMultiplierDisplay()},
        {"of what it spawns", enemy.SpawnedUnitsThreatDisplay()},
        {"Seconds on the way", enemy.AverageTravelTimeDisplay()},
        {"Power", enemy.UnitPower()},
        {"of what it spawns, in power", enemy.SpawnedUnitsPowerDisplay()},
        {"Health, compared with an ordinary enemy", enemy.HealthRatioDisplay()},
        {"Damage of its weapons per second", enemy.WeaponDpsDisplay()},
        {"the same, compared with an ordinary enemy", enemy.DpsRatioDisplay()},
    };
    for (const auto& [name, value] : figures) list.Fact(name, [value] { return fmt::format("{:.3f}", value); });
}

static void ListKindsOfEnemies(CheatList& list) {
    list.Report("Threat per second", &CompareEnemies);
    for (const auto& enemy : ByThreat()) {
        // Captures the reference by value, because the vector from ByThreat is gone after the
        // loop. It is checked again before the page is filled.
        list.Page(enemy->Name(), [enemy](CheatList& page) {
            if (enemy) ListFigures(page, *enemy);
        });
    }
}

static void ListStrength(CheatList& list) {
    list.Page("Kinds of enemies", &ListKindsOfEnemies);
    // The index counts from 0 and the display from 1, so index 0 reads as wave 1.
    list.Fact("Wave", [] { return RuntimeDifficultyMonitor::IsActive() ? std::to_string(RuntimeDifficultyMonitor::WaveIndex() + 1) : "none"; });
    list.Fact("The nearest enemy", [] { return fmt::format("{:.1f} m away", RuntimeDifficultyMonitor::ClosestEnemyDistance()); });
    ListSide(list, "Enemies", RuntimeDifficultyMonitor::AlivePower());
    ListSide(list, "The watch", RuntimePlayerPowerMonitor::PlayerPower());
}
static const CheatCategory strength("Strength", &ListStrength, "cn_level/bars");

}  // namespace Orvo::Debugging::Cheats
#endif
