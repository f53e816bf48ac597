#include "app/tests/ContentCopy.h"
#include "app/tests/TheGame.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "services/cloud/SyncCloudSaveManager.h"

namespace App {
namespace {

using Orvo::CloudSave::CloudCopy;
using Orvo::CloudSave::ICloudSaveData;

// A device on which nobody has played must not replace the progress of another device. So the game must not change by itself any variable that
// `data/cloud/config` lists as progress.
class UntouchedGame : public TheGame {
public:
    UntouchedGame() {
        later = {};
        Time::SetWallClock([] {
            auto seconds = std::chrono::duration<double>(Time::UnscaledNow()) + later;
            return std::chrono::sys_days(std::chrono::December / 26 / 2026) + std::chrono::duration_cast<std::chrono::milliseconds>(seconds);
        });
    }
    std::string SentLast() {
        auto answer = AGame::Service<ICloudSaveData>()->LoadDataFromCloud({CloudCopy::RevisionKey});
        while (!answer.IsDone()) Play(0.1);
        return answer.Result().Value[CloudCopy::RevisionKey].value;
    }

    // Time that was added to the clock. Static, because the game reads the clock until after this object was destroyed.
    static inline std::chrono::duration<double> later{};
};

TEST_F(UntouchedGame, DoesNotUploadItsSaveAgain) {
    Start();
    UnlockMenu(30);
    SeeWhatOpened();
    for (const char* currency : {"fireflies", "feathers", "profileXP"}) Pocket(currency).Add(5, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Pocket("energy").Add(-5, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    auto* season = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Orvo::Seasonality::BattlePassSeasonModule>();
    ASSERT_NE(season, nullptr);
    auto& cloud = dynamic_cast<Orvo::CloudSave::SyncCloudSaveManager&>(*AGame::Service<ICloudSaveData>());
    Play(130);
    ASSERT_TRUE(cloud.IsAllSaved());
    season->AddProgressPoints(12);
    EXPECT_TRUE(cloud.IsAllSaved()) << "Points alone must not cause an upload";
    ASSERT_TRUE(season->TryClaimReward(Orvo::Seasonality::BattlePassClaimMode::All));
    EXPECT_FALSE(cloud.IsAllSaved());
    for (int start = 0; start < 2; ++start) {  // the second start catches up on events that were skipped by the change of time
        Play(130);
        Start();
    }
    Play(130);
    std::string before = SentLast();
    for (int hours : {0, 1, 8, 24, 24, 7 * 24, 30 * 24}) {
        later += std::chrono::hours(hours);
        Start();
        Play(130);  // the cloud is checked every two minutes
        for (int hour = 0; hour < 12; ++hour) {
            later += std::chrono::hours(hour);
            Play(2);
        }
        EXPECT_EQ(SentLast(), before) << "after " << hours << " hours";
    }
}

// The player leaves the device at the report of a night, and continues on another one. Later, both saves may only differ by what was played there.
TEST_F(UntouchedGame, UploadsANightOnceWhenItEnds) {
    Start();
    UnlockMenu(1);
    BeginNight();
    std::string before = SentLast();
    Entities::Level::CurrentLevel::Run()->ForceWin();
    Play(5);
    std::string after = SentLast();
    EXPECT_NE(after, before);
    later += std::chrono::hours(14);
    Play(130);
    EXPECT_EQ(SentLast(), after);
}

TEST_F(UntouchedGame, DoesNotCountAnUpdateAsProgress) {
    ContentCopy content;
    Json towers = ContentCopy::Read("data/towers/all"), older = towers;
    older["unlockingConfig"].erase(older["unlockingConfig"].size() - 1);
    content.Write("data/towers/all", older.dump());
    StartAgainFromTheBeginning();
    Play(130);
    std::string before = SentLast();
    content.Write("data/towers/all", towers.dump());
    Start();
    Play(130);
    EXPECT_EQ(SentLast(), before);
}

}  // namespace
}  // namespace App
