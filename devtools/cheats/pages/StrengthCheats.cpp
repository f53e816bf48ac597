#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include "game/level/fight/pace/PowerMonitors.h"

// How strong both sides are and were, for who balances the nights.
namespace Orvo::Debugging::Cheats {

using Entities::Level::PowerCurve;
using Entities::Level::RuntimeDifficultyMonitor;
using Entities::Level::RuntimePlayerPowerMonitor;

// The latest changes, the newest at the bottom: each line is the strongest of some that followed each other.
static std::string Draw(const PowerCurve& curve) {
    constexpr int Lines = 32, PerLine = PowerCurve::HISTORY_SIZE / Lines, Width = 36;
    std::string graph;
    for (int line = 0; line < Lines; ++line) {
        float power = 0;
        for (int i = 0; i < PerLine; ++i) power = std::max(power, curve.History[(curve.HistoryHead + line * PerLine + i) % PowerCurve::HISTORY_SIZE]);
        if (power <= 0) continue;
        graph += fmt::format("{} {:.0f}\n", std::string(1 + static_cast<int>(power / curve.Peak * Width), '|'), power);
    }
    return graph.empty() ? "Nobody has fought yet" : graph;
}

static void ListSide(CheatList& list, const std::string& name, const PowerCurve& curve) {
    list.Box(name);
    list.Fact("Now", [&curve] { return fmt::format("{:.0f}", curve.Power); });
    list.Fact("At most", [&curve] { return fmt::format("{:.0f}", curve.Peak); });
    list.Report("The latest changes", [&curve] { return Draw(curve); });
}

static void ListStrength(CheatList& list) {
    list.Fact("Wave", [] { return RuntimeDifficultyMonitor::IsActive() ? std::to_string(RuntimeDifficultyMonitor::WaveIndex() + 1) : "none"; });
    list.Fact("The nearest enemy", [] { return fmt::format("{:.1f} m away", RuntimeDifficultyMonitor::ClosestEnemyDistance()); });
    ListSide(list, "Enemies", RuntimeDifficultyMonitor::AlivePower());
    ListSide(list, "The watch", RuntimePlayerPowerMonitor::PlayerPower());
}
static const CheatCategory strength("Strength", &ListStrength, "cn_level/bars");

}  // namespace Orvo::Debugging::Cheats
#endif
