/*
 * Checks when the game tells the player that saving fails, and that closing it in this state ends
 * with status 1. SetFull blocks the temporary file of each data storage, a changed gem count gives
 * the game something to save, and CloseNotice reports whether the top window is the warning and
 * closes it.
 */
#include "app/tests/TheGame.h"
#include "framework/saving/SavingManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"

namespace App {
namespace {

using Orvo::Saving::AJsonDocDataStorage;
using Orvo::Saving::DirtyFlag;
using Orvo::Saving::SavingManager;

// Simulates a full device: folders with the names of the temporary files make all writes fail.
class FullDevice : public TheGame {
protected:
    FullDevice() { expected.emplace_back("can't be written"); }
    static void SetFull(bool isFull) {
        for (auto* storage : SavingManager::Instance().DataStorages()) {
            std::filesystem::path begun = AJsonDocDataStorage::GetFilePath(storage->SaveID()).string() + ".new";
            // The inner folder keeps the blocking one from being empty, so a plain remove or
            // rename can't clear it away.
            if (isFull) std::filesystem::create_directories(begun / "photos");
            else std::filesystem::remove_all(begun);
        }
    }
    bool CloseNotice() {
        std::string seen;
        if (TopWindow()) Describe(*TopWindow(), "", seen);
        if (seen.find("Nothing is saved") == std::string::npos) return false;
        Tap(*TopWindow(), "Close");
        return true;
    }
};

TEST_F(FullDevice, WarnsThatProgressIsNotSaved) {
    UnlockMenu();
    SeeWhatOpened();
    SetFull(true);
    Pocket("gems").Add(1, DirtyFlag::OnEndOfFrame);
    Play(1);
    EXPECT_TRUE(CloseNotice());
    Play(5);
    EXPECT_FALSE(CloseNotice()) << "The warning must not be repeated at once";

    BeginNight();
    AnswerDrafts();
    EXPECT_FALSE(CloseNotice()) << "The warning must not interrupt a battle";
    Entities::Level::CurrentLevel::Run()->ForceWin();
    Play(8);
    EXPECT_TRUE(CloseNotice()) << "The warning is repeated after the next night";

    SetFull(false);
    Play(2);
    EXPECT_FALSE(SavingManager::Instance().HasFailedSave());
    SetFull(true);
    // The earlier change has been saved by now, so a new one is needed to make saving fail again.
    Pocket("gems").Add(1, DirtyFlag::OnEndOfFrame);
    application->Frame(frame);
    application.reset();
    // Reading the status also sets it back to 0, so that this expected failure isn't left for
    // later tests.
    EXPECT_EQ(std::exchange(Application::ExitStatus, 0), 1);
}

}  // namespace
}  // namespace App
