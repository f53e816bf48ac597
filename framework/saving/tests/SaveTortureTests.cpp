#include <sys/mount.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "engine/Log.h"
#include "engine/math/Random.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "framework/saving/containers/PersistentVariables.h"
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
        _copies.SetDirty(flag == DirtyFlag::Immediate ? DirtyFlag::OnEndOfFrame : flag);
        _number.SetValue(number, flag);
    }
    bool IsSaved() { return !_file.Storage().HasChanges(); }

private:
    static int CountAt(int number) { return number == 0 ? 0 : number * 7919 % 2000 + 1; }

    DataContainerDefinition& _file = Engine::DataSheet::Create<DataContainerDefinition>("ledger");
    PersistentIntVariable& _number = Engine::DataSheet::Create<PersistentIntVariable>("number");
    PersistentIntListVariable& _copies = Engine::DataSheet::Create<PersistentIntListVariable>("copies");
};

class SaveTorture : public SavingTest {
protected:
    SaveTorture() {
        Engine::Log::PrintFrom(Engine::LogLevel::Exception);
        // Uses memory, since this would take minutes on a busy disk.
        if (std::filesystem::exists("/dev/shm")) memory = fmt::format("/dev/shm/save-torture-{}", getpid());
        Engine::Paths::SetPersistentData(memory);
    }
    ~SaveTorture() override {
        std::filesystem::remove_all(memory);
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

// Continues from the last save until the process is killed, and reports each state that was saved.
[[noreturn]] void PlayUntilKilled(int pipe, const std::function<void()>& frame) {
    auto report = [&](int state) { std::ignore = write(pipe, &state, sizeof state); };
    Ledger ledger;
    int state = ledger.Read();
    report(state);
    while (state >= 0) {
        ++state;
        ledger.Change(state, state % 3 == 0 ? DirtyFlag::Immediate : DirtyFlag::OnEndOfFrame);
        frame();
        while (state % 4 == 0 && !ledger.IsSaved()) frame();
        if (ledger.IsSaved()) report(state);
    }
    _exit(0);
}

TEST_F(SaveTorture, AGameThatIsKilledAtAnyMomentGoesOnFromItsLastSave) {
    constexpr int kills = 220;
    int saved = 0;
    for (int i = 0; i < kills; ++i) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        SavingManager::WritesInBackground = i % 2 == 1;
        pid_t game = fork();
        if (game == 0) PlayUntilKilled(ends[1], [this] { Frame(); });
        close(ends[1]);
        auto hear = [&] {
            int state = 0;
            if (read(ends[0], &state, sizeof state) != sizeof state) return false;
            EXPECT_GE(state, saved) << "after kill " << i;
            saved = state;
            return true;
        };
        for (int left = Random(6); left > 0; --left) hear();
        usleep(Random(5000));
        kill(game, SIGKILL);
        waitpid(game, nullptr, 0);
        while (hear()) {
        }
        close(ends[0]);
        ASSERT_FALSE(HasFailure());
    }
    SavingManager::WritesInBackground = false;
    EXPECT_FALSE(std::filesystem::exists(File("bkp"))) << "a start found a broken file";
}

TEST_F(SaveTorture, ADamagedFileCostsNoMoreThanTheLastSave) {
    for (int round = 1; round <= 120; ++round) {
        Restart();
        std::filesystem::remove_all(File().parent_path());
        {
            Ledger ledger;
            ledger.Change(round, DirtyFlag::Immediate);
            Frame();
            ledger.Change(round + 1, DirtyFlag::Immediate);
            Frame();
        }
        Restart();
        std::string damaged = FileText("ledger");
        std::size_t place = Random(static_cast<int>(damaged.size()));
        if (round % 2 == 0) damaged.resize(place);
        else damaged[place] = static_cast<char>(damaged[place] ^ (1 << Random(8)));
        WriteSave("ledger", damaged);
        bool losesBoth = round % 10 == 0;
        if (losesBoth) Engine::WriteFile(File("old"), damaged);

        errors.clear();
        int found = Ledger().Read();
        bool isHarmless = found == round + 1;
        ASSERT_TRUE(isHarmless || found == (losesBoth ? 0 : round)) << found << " in round " << round << ", damaged at " << place;
        if (isHarmless) continue;
        EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr(File().string())));
        EXPECT_EQ(Engine::ReadFile(File("bkp")), damaged);
    }
}

TEST_F(SaveTorture, AFullDiskKeepsTheLastSaveAndTakesTheNextOnceThereIsRoom) {
    std::filesystem::path disk = testing::TempDir() + "disk";
    std::filesystem::create_directories(disk);
    if (mount("tmpfs", disk.c_str(), "tmpfs", 0, "size=256k") != 0) GTEST_SKIP() << "No small disk can be mounted here: " << std::strerror(errno);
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
            ASSERT_EQ(ledger.Read(), state);
            bool hasRoom = Random(3) > 0;
            if (hasRoom) {
                std::filesystem::remove(disk / "photos");
                if (Random(2) == 0) Frame(1.1);  // otherwise it is saved when the game ends
                saved = state;
            }
        }
        Restart();
    }
    EXPECT_GT(refused, 0);
}

}  // namespace
}  // namespace Orvo::Saving
