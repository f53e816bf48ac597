#include "app/tests/TheGame.h"
#include "services/cloud/CloudSaveConfig.h"

namespace App {
namespace {

using Orvo::Saving::Clockwork;
using Orvo::Saving::DirtyFlag;
using Orvo::Saving::IPersistentDataContainer;

// A device on which nobody plays must give way to one on which somebody does. So whatever changes there has to say that it runs by itself.
class UntouchedGame : public TheGame {
public:
    UntouchedGame() {
        later = {};
        Time::SetWallClock([] {
            auto seconds = std::chrono::duration<double>(Time::UnscaledNow()) + later;
            return std::chrono::sys_days(std::chrono::January / 10 / 2025) + std::chrono::duration_cast<std::chrono::milliseconds>(seconds);
        });
    }
    void PrepareToLoad() override {
        for (const auto& variable : Assets::Load<Orvo::CloudSave::CloudSaveConfig>("data/cloud/config")->VariablesToSyncWithServer()) {
            auto* container = As<IPersistentDataContainer>(variable);
            if (container) container->OnDirtyChangeEvent.Add([](IPersistentDataContainer& changed, DirtyFlag) { OnChange(changed); });
        }
    }
    static void OnChange(IPersistentDataContainer& container) {
        if (container.IsDirty() && !container.IsClockwork() && !Clockwork::IsRunning()) deeds.insert(container.SaveID());
    }

    // The game ends after this, and goes on asking and telling until then.
    static inline std::chrono::duration<double> later{};
    static inline std::set<std::string> deeds;
};

TEST_F(UntouchedGame, DoesNothingThatCountsAsThePlayersDeed) {
    Start();
    KnowTheWay(30);
    SeeWhatOpened();
    Pocket("energy").Add(-5, DirtyFlag::OnEndOfFrame);
    Play(5);
    for (int hours : {0, 1, 8, 24, 24, 7 * 24, 30 * 24}) {
        later += std::chrono::hours(hours);
        deeds.clear();
        Start();
        Play(10);
        for (int hour = 0; hour < 12; ++hour) {
            later += std::chrono::hours(hour);
            Play(2);
        }
        EXPECT_THAT(deeds, testing::IsEmpty()) << "after " << hours << " hours";
    }
}

}  // namespace
}  // namespace App
