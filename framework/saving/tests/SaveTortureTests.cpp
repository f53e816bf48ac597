/*
 * Tries to break a save by killing the game, damaging the file and filling the disk. Ledger stores
 * one number in two entries, so that any mixture of two saves is read as -1. The tests change it
 * step by step, start the game again and compare what is read with the last state that must have
 * been saved. SaveTorture provides the folder for the saves and collects the logged errors.
 */
#include <sys/mount.h>

#include <fstream>

#include "engine/Log.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/saving/tests/KilledGame.h"
#include "framework/saving/tests/SavingTest.h"

namespace Orvo::Saving {
namespace {

// Two variables that store the same number in different ways, so that a mixed or incomplete save can be detected.
class Ledger {
public:
    Ledger() {
        _file.SetUniqueFilePath("ledger");
        _number.SetPlace("number", _file);
        _copies.SetPlace("copies", _file);
    }

    // Returns the saved number, 0 for a new player, or -1 if the save is inconsistent.
    int Read() {
        const std::vector<int>& copies = _copies.GetValue()->List;
        int number = _number.GetValue();
        bool isWhole = std::ssize(copies) == CountAt(number) && std::all_of(copies.begin(), copies.end(), [&](int copy) { return copy == number; });
        return isWhole ? number : -1;
    }
    void Change(int number, DirtyFlag flag) {
        _copies.GetValue()->List.assign(CountAt(number), number);
        // The copies must not be saved before the number has changed too. With Immediate, the file
        // would hold the new copies with the old number for a moment, and a kill at that point
        // would look like a broken save. The Immediate save of the number writes both.
        _copies.SetDirty(flag == DirtyFlag::Immediate ? DirtyFlag::OnEndOfFrame : flag);
        _number.SetValue(number, flag);
    }
    bool IsSaved() { return !_file.Storage().HasChanges(); }

private:
    // Makes the length of the list jump between states: 1920 copies for 1 and 1839 for 2. The size
    // of the file therefore changes with each save. 0 has no copies, like the empty list of a new
    // player.
    static int CountAt(int number) { return number == 0 ? 0 : number * 7919 % 2000 + 1; }

    DataContainerDefinition& _file = Engine::DataSheet::Create<DataContainerDefinition>("ledger");
    PersistentIntVariable& _number = Engine::DataSheet::Create<PersistentIntVariable>("number");
    PersistentIntListVariable& _copies = Engine::DataSheet::Create<PersistentIntListVariable>("copies");
};

class SaveTorture : public SavingTest {
protected:
    SaveTorture() {
        // The tests provoke many errors, which would flood the output. The listener below still
        // collects them.
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        // Saves to a folder in memory, because this test would take minutes on a busy disk.
        if (std::filesystem::exists("/dev/shm")) memory = fmt::format("/dev/shm/save-torture-{}", getpid());
        Engine::Paths::SetPersistentData(memory);
    }
    ~SaveTorture() override {
        std::filesystem::remove_all(memory);
        // The listener uses this object's list of errors and must not outlive it.
        Engine::Log::RemoveListener(listener);
        Engine::Log::PrintFrom(Engine::LogLevel::Info);
    }
    static int Random(int end) { return Engine::Random::Range(0, end); }
    std::filesystem::path File(std::string_view extension = "dat") { return AJsonDocDataStorage::GetFilePath("ledger", extension); }

    std::filesystem::path memory = folder / "memory";
    std::vector<std::string> errors;
    int listener = Engine::Log::AddListener([this](const Engine::LogEntry& entry) {
        if (entry.level >= Engine::LogLevel::Error) errors.push_back(entry.text);
    });
};

TEST_F(SaveTorture, LoadsTheLastSaveAfterTheGameIsKilledAtAnyMoment) {
    auto play = [this](const KilledGame::Report& report) {
        Ledger ledger;
        // The loop has no end, as only the kill stops it.
        for (int state = ledger.Read();; ++state) {
            if (ledger.IsSaved()) report(state);
            ledger.Change(state + 1, state % 3 == 0 ? DirtyFlag::Immediate : DirtyFlag::OnEndOfFrame);
            // After three of four states, the game goes on without waiting for the save, so the
            // next change can meet one that is still being written.
            Frame();
            while (state % 4 == 0 && !ledger.IsSaved()) Frame();
        }
    };
    KilledGame::PlayAndKill(220, play, true);
    EXPECT_FALSE(std::filesystem::exists(File("bkp"))) << "a start found a broken file";
}

TEST_F(SaveTorture, LoadsThePreviousSaveIfTheFileIsDamaged) {
    for (int round = 1; round <= 120; ++round) {
        Restart();
        std::filesystem::remove_all(File().parent_path());
        {
            Ledger ledger;
            // Two saves are needed: this one becomes the previous save, and the one with round + 1
            // is the file that gets damaged.
            ledger.Change(round, DirtyFlag::Immediate);
            Frame();
            ledger.Change(round + 1, DirtyFlag::Immediate);
            Frame();
        }
        Restart();
        std::string damaged = FileText("ledger");
        std::size_t index = Random(static_cast<int>(damaged.size()));
        // Even rounds cut the file off, odd rounds flip a single bit.
        if (round % 2 == 0) damaged.resize(index);
        else damaged[index] = static_cast<char>(damaged[index] ^ (1 << Random(8)));
        WriteSave("ledger", damaged);
        bool losesBoth = round % 10 == 0;
        if (losesBoth) Engine::WriteFile(File("old"), damaged);

        errors.clear();
        int found = Ledger().Read();
        // Some damage doesn't affect what is read. Then there is nothing to restore, and no error
        // or backup is expected.
        bool isHarmless = found == round + 1;
        ASSERT_TRUE(isHarmless || found == (losesBoth ? 0 : round)) << found << " in round " << round << ", damaged at " << index;
        if (isHarmless) continue;
        EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr(File().string())));
        EXPECT_EQ(Engine::ReadFile(File("bkp")), damaged);
    }
}

TEST_F(SaveTorture, KeepsTheLastSaveWhileTheDiskIsFull) {
    std::filesystem::path disk = testing::TempDir() + "disk";
    std::filesystem::create_directories(disk);
    if (mount("tmpfs", disk.c_str(), "tmpfs", 0, "size=256k") != 0) GTEST_SKIP() << "No small disk can be mounted here: " << std::strerror(errno);
    // Unmounts the disk even if an ASSERT leaves the test early. MNT_DETACH allows this while
    // files on it are still open.
    struct Unmount {
        std::filesystem::path disk;
        ~Unmount() {
            umount2(disk.c_str(), MNT_DETACH);
            std::filesystem::remove(disk);
        }
    } unmount{disk};
    Engine::Paths::SetPersistentData(disk / "player");

    int saved = 0;
    int refused = 0;
    for (int state = 1; state <= 100; ++state) {
        // Fills the disk until a write fails. The flush after each block makes the stream notice
        // that at once.
        std::ofstream photos(disk / "photos");
        while (photos) photos << std::string(4096, 'x') << std::flush;
        photos.close();
        Ledger ledger;
        ASSERT_EQ(ledger.Read(), saved);
        ledger.Change(state, DirtyFlag::OnEndOfFrame);
        Frame();
        if (ledger.IsSaved()) {
            saved = state;
        } else {
            ++refused;
            // The refused state isn't lost in memory, although the file still has the older one.
            ASSERT_EQ(ledger.Read(), state);
            bool hasRoom = Random(3) > 0;
            if (hasRoom) {
                std::filesystem::remove(disk / "photos");
                if (Random(2) == 0) Frame(1.1);  // saves the progress now; otherwise, it is saved when the game ends
                // Without room, saved keeps its old value, because the state is lost with the
                // restart.
                saved = state;
            }
        }
        Restart();
    }
    EXPECT_GT(refused, 0);
}

}  // namespace
}  // namespace Orvo::Saving
