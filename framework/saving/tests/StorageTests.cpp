/*
 * Checks when and how storages reach the disk, and what survives damaged files, failed writes,
 * deletion and destruction. A test changes the Progress object in a storage, marks it dirty or
 * saves it, moves time on with Frame, and then reads the file through a second storage with the
 * same id. PoorDisk, NoThreads and ForbidLinks produce failures that a healthy machine doesn't
 * show. WritesInBackground is static and outlives a test, so the tests that switch it on must
 * switch it off again at their end.
 */
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>

#ifndef SYS_link
#define SYS_link SYS_linkat  // newer processors only have linkat
#endif

#include "engine/tests/Patience.h"
#include "engine/types/Type.h"
#include "framework/saving/SavingManager.h"
#include "framework/saving/tests/SavingTest.h"

namespace Orvo::Saving {
namespace {

class Progress : public ASaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<Progress>& type) {
        type.Saved("c", &Progress::coins);
        type.Saved("n", &Progress::name);
    }
    // These defaults differ from the member initialisers, so a 5 in a test proves that defaults
    // were written and not that the object was merely constructed.
    void WriteDefaults() override {
        coins = 5;
        name = "new";
    }
    int coins = 0;
    std::string name;
};
const Engine::Described<Progress> described;

class Storages : public SavingTest {};
using Storage = JsonDocDataStorageDirty<Progress>;

TEST_F(Storages, SaveAndLoadTheirData) {
    for (const char* password : {"", "secret"}) {
        std::string id = std::string("save") + password;
        Storage(id, {.password = password}).Data().coins = 1;  // destroys the storage without saving this value
        {
            Storage storage(id, {.password = password});
            EXPECT_FALSE(storage.SaveFileExists());
            EXPECT_EQ(storage.Data().coins, 5);
            storage.Data().coins = 7;
            EXPECT_TRUE(storage.Data().Save());
            EXPECT_EQ(storage.PreloadStringValue("n"), "new");
        }
        // Compares two booleans: the file must equal the plain JSON exactly when the password is
        // empty, and must differ from it otherwise.
        EXPECT_EQ(FileText(id) == R"({"c":7,"n":"new"})", *password == '\0');
        Storage again(id, {.password = password});
        EXPECT_EQ(again.Data().coins, 7);
    }
}

TEST_F(Storages, BackUpABrokenFileAndLoadThePreviousSave) {
    {
        Storage storage("save", {.password = "secret"});
        storage.Data().coins = 7;
        storage.Save();
        storage.Data().coins = 8;
        storage.Save();
    }
    // The file held 8 and its predecessor 7. Damaging the current file therefore brings back 7,
    // while the damaged text is kept under bkp.
    WriteSave("save", "not this");
    Storage storage("save", {.password = "secret"});
    EXPECT_EQ(storage.Data().coins, 7);
    EXPECT_EQ(Engine::ReadFile(AJsonDocDataStorage::GetFilePath("save", "bkp")), "not this");
    storage.Save();
    // Cuts the file short, as an interrupted write would. The next check removes it altogether,
    // and both cases must fall back to the previous save.
    WriteSave("save", FileText("save").substr(0, 20));
    EXPECT_EQ(Storage("save", {.password = "secret"}).Data().coins, 7);
    std::filesystem::remove(AJsonDocDataStorage::GetFilePath("save"));
    EXPECT_EQ(Storage("save", {.password = "secret"}).Data().coins, 7);
}

TEST_F(Storages, AreNoLongerLostAfterTheirDataAreReplaced) {
    // The unary plus turns each lambda into a function pointer. Without it the lambdas would have
    // different types and couldn't share one list.
    for (auto replace : {+[](Storage& storage) { storage.DeleteData(); }, +[](Storage& storage) { storage.ReplaceData(R"({"c":3})"); },
                         +[](Storage& storage) {
                             storage.Save();
                             storage.Load();
                         }}) {
        WriteSave("save", "{broken");
        Storage storage("save");
        EXPECT_TRUE(storage.IsLost());
        replace(storage);
        EXPECT_FALSE(storage.IsLost());
        // Leaves no earlier save behind, so the next pass again starts with nothing but the broken
        // file.
        storage.DeleteData();
    }
}

TEST_F(Storages, AreWrittenAtTheTimeOfTheirDirtyFlag) {
    Storage storage("save");
    // A fresh storage reads the file, so this shows what was written and not what the tested
    // storage holds in memory.
    auto coinsInFile = [&] { return Storage("save").Data().coins; };
    auto change = [&](DirtyFlag flag) {
        ++storage.Data().coins;
        storage.SetDirty(flag);
    };
    change(DirtyFlag::Immediate);
    EXPECT_EQ(coinsInFile(), 6);
    EXPECT_FALSE(storage.IsDirty());
    change(DirtyFlag::OnEndOfFrame);
    EXPECT_EQ(coinsInFile(), 6);
    Frame(0.1);
    EXPECT_EQ(coinsInFile(), 7);
    change(DirtyFlag::WithinOneSecond);
    Frame(0.6);
    // A second change doesn't restart the delay. After two frames of 0.6 seconds the first change
    // is 1.2 seconds old, and both are written together: 7 becomes 9.
    change(DirtyFlag::WithinOneSecond);
    EXPECT_EQ(coinsInFile(), 7);
    Frame(0.6);
    EXPECT_EQ(coinsInFile(), 9);
    change(DirtyFlag::OnApplicationPause);
    Frame(5);
    EXPECT_EQ(coinsInFile(), 9);
    Engine::Application::Pause(true);
    EXPECT_EQ(coinsInFile(), 10);
    change(DirtyFlag::Manual);
    Engine::Application::Pause(true);
    EXPECT_EQ(coinsInFile(), 10);
}

TEST_F(Storages, WriteStoragesThatAreChangedDuringAWrite) {
    Storage earlier("earlier"), later("later");
    // Makes earlier dirty while later is being written, that is, in the middle of the manager's
    // work.
    Engine::Signal<>::Listener change([&] {
        earlier.Data().coins = later.Data().coins;
        earlier.SetDirty(DirtyFlag::WithinOneSecond);
    });
    later.OnSaved.AddListener(change);
    later.Data().coins = 6;
    later.SetDirty(DirtyFlag::OnEndOfFrame);
    Frame(0.1);
    Frame(1.1);
    EXPECT_EQ(Storage("earlier").Data().coins, 6);
    later.Data().coins = 7;
    later.SetDirty(DirtyFlag::OnApplicationPause);
    // No frame follows, so this one pause must write later and then also earlier, although earlier
    // only asked to be written within a second.
    Engine::Application::Pause(true);
    EXPECT_EQ(Storage("earlier").Data().coins, 7);
}

// A disk that is full, or that needs some time for each write.
class PoorDisk : public FileSystemPersistenceProvider {
public:
    explicit PoorDisk(std::string_view id = "save") : FileSystemPersistenceProvider(AJsonDocDataStorage::GetFilePath(id)) {}
    void SaveData(const std::string& text) override {
        if (isFull) throw std::runtime_error("The disk is full");
        // Counts busyFor down, so the wait is used up by one write. Setting it to 0 from another
        // thread ends a running wait: the pending decrement makes it -1, and the loop stops.
        for (; busyFor > 0; --busyFor) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        hasWritten = true;
        FileSystemPersistenceProvider::SaveData(text);
    }
    // A plain bool, so it must not be changed while another thread is inside SaveData.
    bool isFull = false;
    std::atomic<int> busyFor = 0;  // duration of each write in milliseconds
    std::atomic<bool> hasWritten = false;
};

TEST_F(Storages, RetryAFailedWriteAndStillWriteTheOthers) {
    auto disk = std::make_shared<PoorDisk>("stubborn");
    disk->isFull = true;
    Storage stubborn("stubborn", {.provider = disk});
    Storage other("other");
    // The storage stays dirty after the first exception, so the second call tries again and throws
    // again.
    for (int times = 0; times < 2; ++times) EXPECT_THROW(stubborn.SetDirty(DirtyFlag::Immediate), std::runtime_error);
    other.SetDirty(DirtyFlag::WithinOneSecond);
    // Inside a frame the failing storage must neither throw out of Frame nor hold up the other
    // one.
    Frame(1.1);
    EXPECT_FALSE(other.IsDirty());
    EXPECT_TRUE(stubborn.IsDirty());
    disk->isFull = false;
    Frame(1.1);
    EXPECT_FALSE(stubborn.IsDirty());
}

TEST_F(Storages, AreWrittenOnceIfAListenerThrows) {
    Storage storage("save");
    storage.OnSaved.AddListener([] { throw std::runtime_error("On purpose"); });
    // A failed write makes this call throw, but a throwing listener doesn't: the file is already
    // written by then, and nothing may stay scheduled.
    storage.SetDirty(DirtyFlag::Immediate);
    EXPECT_EQ(storage.CurrentSavingTime(), SavingTime::None);
}

TEST_F(Storages, StayDeletedIfDeletedDuringAWrite) {
    auto disk = std::make_shared<PoorDisk>();
    disk->busyFor = 20;
    Storage storage("save", {.provider = disk});
    storage.Data().coins = 7;
    EXPECT_TRUE(storage.SaveAsync());
    // The write is still waiting its 20 milliseconds here. When it finishes, it must not bring the
    // deleted file back.
    storage.DeleteData();
    storage.Finish();
    EXPECT_EQ(storage.Data().coins, 5);
    EXPECT_EQ(FileText("save"), "");
}

// Makes the creation of threads fail while it exists, by setting a stack size that can't be allocated.
class NoThreads {
public:
    NoThreads() {
        pthread_getattr_default_np(&_before);
        pthread_attr_t huge = _before;
        // Asks for 2^47 bytes, which is 128 TiB, so the stack can't be mapped and std::thread
        // throws std::system_error.
        pthread_attr_setstacksize(&huge, std::size_t(1) << 47);
        pthread_setattr_default_np(&huge);
    }
    // The default attributes apply to the whole process, so without this no later test could start
    // a thread either.
    ~NoThreads() { pthread_setattr_default_np(&_before); }

private:
    pthread_attr_t _before;
};

TEST_F(Storages, RetryFailedBackgroundWritesAndIncludeLaterChanges) {
    SavingManager::WritesInBackground = true;
    for (bool hasThreads : {true, false}) {
        // Declared before the storage and thus destroyed after it, so in the second pass even the
        // storage's destructor runs without threads.
        std::optional<NoThreads> noThreads;
        if (!hasThreads) {
            noThreads.emplace();
            // Proves that thread creation really fails, or the second pass would only repeat the
            // first.
            EXPECT_THROW(std::thread([] {}).join(), std::system_error);
        }
        auto disk = std::make_shared<PoorDisk>();
        disk->isFull = true;
        Storage storage("save", {.provider = disk});
        auto change = [&](int coins) {
            storage.Data().coins = coins;
            storage.SetDirty(DirtyFlag::OnEndOfFrame);
            Frame();
        };
        change(6);
        // Waits for the background write, so that its failure is known before the checks and
        // isFull can be changed without a race.
        storage.Finish();
        EXPECT_TRUE(storage.IsDirty());
        EXPECT_TRUE(SavingManager::Instance().HasFailedSave());
        disk->isFull = false;
        Frame(1.1);
        change(7);
        // The write of 7 may still be running, so 8 has to be written after it and must be what
        // the file ends with.
        change(8);
        EXPECT_TRUE(Engine::PlayUntil([&] { return !storage.HasChanges(); }, [&] { Frame(0.01); }));
        EXPECT_EQ(Storage("save").Data().coins, 8);
        EXPECT_FALSE(SavingManager::Instance().HasFailedSave());
    }
    SavingManager::WritesInBackground = false;
}

// Makes hard links fail in the calling thread, as on a memory card.
bool ForbidLinks() {
    // Loads the number of the system call. If it is linkat, the first comparison skips one rule
    // and lands on the error; if it is link, the second falls through to the error. Other calls
    // skip that rule and are allowed.
    sock_filter rules[] = {{BPF_LD | BPF_W | BPF_ABS, 0, 0, offsetof(seccomp_data, nr)},
                           {BPF_JMP | BPF_JEQ | BPF_K, 1, 0, SYS_linkat},
                           {BPF_JMP | BPF_JEQ | BPF_K, 0, 1, SYS_link},
                           {BPF_RET | BPF_K, 0, 0, SECCOMP_RET_ERRNO | EPERM},
                           {BPF_RET | BPF_K, 0, 0, SECCOMP_RET_ALLOW}};
    sock_fprog program{std::size(rules), rules};
    // Without extra privileges the kernel accepts a filter only after PR_SET_NO_NEW_PRIVS, so the
    // order matters. A filter can't be removed again from its thread.
    return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) == 0;
}

TEST_F(Storages, KeepThePreviousSaveIfTheDiskSupportsNoHardLinks) {
    FileSystemPersistenceProvider provider(AJsonDocDataStorage::GetFilePath("save"));
    bool isForbidden = false;
    // Uses a thread of its own, because the filter lasts as long as the thread and would otherwise
    // affect later tests.
    std::thread([&] {
        isForbidden = ForbidLinks();
        for (const char* text : {"one", "two", "three"}) provider.SaveData(text);
    }).join();
    if (!isForbidden) GTEST_SKIP() << "Hard links can't be disabled here";
    EXPECT_EQ(provider.Load(), "three");
    EXPECT_EQ(provider.LoadPrevious(), "two");
}

TEST_F(Storages, DoNotBlockFramesDuringBackgroundWrites) {
    SavingManager::WritesInBackground = true;
    auto disk = std::make_shared<PoorDisk>();
    // Up to 30 seconds, far longer than two frames take. If a frame waited for the write,
    // hasWritten would be true below.
    disk->busyFor = 30'000;
    Storage storage("save", {.provider = disk});
    for (int coins : {6, 7}) {
        storage.Data().coins = coins;
        storage.SetDirty(DirtyFlag::OnEndOfFrame);
        Frame();
    }
    EXPECT_FALSE(disk->hasWritten);
    disk->busyFor = 0;
    EXPECT_TRUE(Engine::PlayUntil([&] { return !storage.HasChanges(); }, [&] { Frame(0.01); }));
    EXPECT_EQ(Storage("save").Data().coins, 7);
    SavingManager::WritesInBackground = false;
}

TEST_F(Storages, AnAsynchronousSaveWritesTheStateAtItsStart) {
    auto disk = std::make_shared<PoorDisk>();
    disk->busyFor = 30'000;
    Storage storage("save", {.provider = disk});
    storage.Data().coins = 11;
    int saved = 0;
    EXPECT_TRUE(storage.SaveAsync(ASaveObject::SavedCallback([&](ASaveObject&) { ++saved; })));
    storage.Data().coins = 12;
    // Refused because the first save is still running. The file therefore keeps 11, the value from
    // the start of that save.
    EXPECT_FALSE(storage.SaveAsync());
    disk->busyFor = 0;
    Engine::PlayUntil([&] { return saved > 0; }, [&] { Frame(0.01); });
    EXPECT_EQ(saved, 1);
    EXPECT_EQ(Storage("save").Data().coins, 11);
}

TEST_F(Storages, CanBeDestroyedByTheirSavedListener) {
    std::unique_ptr<Storage> storage;
    // Each function ends in a notification whose listener destroys the storage, so the storage's
    // code must not touch its members afterwards. The callback passed to SaveAsync must not be
    // called either.
    for (auto save : {+[](Storage& save) { save.Save(); }, +[](Storage& save) { save.SaveAsync([](ASaveObject&) { ADD_FAILURE(); }), save.Finish(); },
                      +[](Storage& save) { save.ReplaceData("{}"); }, +[](Storage& save) { save.SaveAsync(), save.Clear(); }}) {
        storage = std::make_unique<Storage>("save");
        storage->OnSaved.AddListener([&] { storage.reset(); });
        save(*storage);
        EXPECT_FALSE(storage);
    }
}

TEST_F(Storages, KeepLocalValuesIfExternalValuesAreUnreadable) {
    Storage storage("save");
    storage.Data().coins = 7;
    // The first text has an unreadable number, so coins keeps 7 while name is taken. The second is
    // cut off and changes nothing. The third is whole but lacks n, so name returns to its default
    // instead of staying cloud.
    for (auto [text, result, coins, name] :
         {std::tuple(R"({"c":"many","n":"cloud"})", SaveRead::Partly, 7, "cloud"), std::tuple("{\"c\":", SaveRead::Nothing, 7, "cloud"),
          std::tuple(R"({"c":8})", SaveRead::Whole, 8, "new")}) {
        EXPECT_EQ(storage.ReplaceData(text), result) << text;
        EXPECT_EQ(storage.Data().coins, coins);
        EXPECT_EQ(storage.Data().name, name);
    }
    EXPECT_FALSE(storage.ExternalLoadData(R"({"n":"broken)", true));
    EXPECT_EQ(storage.Data().name, "new");
}

TEST_F(Storages, WritePendingChangesWhenTheyAreDestroyed) {
    // The first pass leaves 7 in the file. The second sets 9 but marks it Manual, which
    // destruction doesn't write, so 7 remains.
    for (auto [flag, coins] : {std::pair(DirtyFlag::OnApplicationPause, 7), std::pair(DirtyFlag::Manual, 7)}) {
        Storage storage("save");
        storage.Data().coins = flag == DirtyFlag::Manual ? 9 : 7;
        storage.SetDirty(flag);
    }
    EXPECT_EQ(Storage("save").Data().coins, 7);
}

// The file that stores the owner of all saves must be deleted last. If the device loses power between two deletions, the remaining saves still have
// an owner.
TEST_F(Storages, DeleteTheOwnerFileLast) {
    class Watched : public FileSystemPersistenceProvider {
    public:
        using FileSystemPersistenceProvider::FileSystemPersistenceProvider;
        void DeleteData() override {
            EXPECT_TRUE(std::filesystem::exists(AJsonDocDataStorage::GetFilePath("owner")));
            FileSystemPersistenceProvider::DeleteData();
        }
    };
    Storage owner("owner"), progress("progress", {.provider = std::make_shared<Watched>(AJsonDocDataStorage::GetFilePath("progress"))});
    for (Storage* storage : {&owner, &progress}) storage->Save();
    // No storage object exists for this file, yet it has to be deleted with the others.
    WriteSave("unread", "{}");
    Engine::WriteFile(AJsonDocDataStorage::GetFilePath("unread", "dat.new"), "half a save");  // left by a killed game
    SavingManager::Instance().DeleteSaves(&owner);
    EXPECT_TRUE(std::filesystem::is_empty(Engine::Paths::PersistentData()));
}

TEST_F(Storages, DoNotRestoreADeletedSave) {
    for (auto remove : {+[](Storage& storage) { storage.Clear(); }, +[](Storage& storage) { storage.DeleteData(); }}) {
        {
            Storage storage("save");
            // Two saves are needed so that a previous one with 7 exists. If removal left it
            // behind, the damaged file below would load 7 and not the default 5.
            for (int coins : {7, 8}) storage.Data().coins = coins, storage.Save();
            storage.SetDirty(DirtyFlag::OnApplicationPause);
            remove(storage);
            EXPECT_FALSE(storage.IsDirty());
        }
        WriteSave("save", "damaged");
        EXPECT_EQ(Storage("save").Data().coins, 5);
    }
}

}  // namespace
}  // namespace Orvo::Saving
