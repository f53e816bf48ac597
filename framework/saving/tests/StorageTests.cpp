#include "engine/Application.h"
#include "engine/Assets.h"
#include "engine/Content.h"
#include "engine/Files.h"
#include "engine/Paths.h"
#include "engine/Time.h"
#include "engine/Type.h"
#include "framework/core/DefaultGame.h"
#include "framework/saving/GlobalData.h"
#include "framework/saving/SavingManager.h"

namespace Orvo::Saving {
namespace {

class Progress : public ASaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<Progress>& type) {
        type.Saved("c", &Progress::coins);
        type.Saved("n", &Progress::name);
    }
    void WriteDefaults() override {
        coins = 5;
        name = "new";
    }
    int coins = 0;
    std::string name;
};
const Engine::Described<Progress> described;

class Storages : public testing::Test {
protected:
    Storages() {
        std::filesystem::remove_all(folder);
        Engine::WriteFile(folder / "content/GlobalData.json", R"({"$type": "GlobalData"})");
        Engine::Content::SetRoot(folder / "content");
        Engine::Paths::SetPersistentData(folder / "player");
        Engine::Time::SetRealClock([this] { return now; });
        game = &Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        Data::GlobalData::Instance()->Load();
    }
    ~Storages() override {
        Engine::Time::UseSystemClocks();
        Engine::Paths::SetPersistentData({});
        Engine::Content::SetRoot("content");
    }
    void Frame(double seconds) {
        now += seconds;
        application.Frame(seconds);
    }
    std::string FileText(std::string_view id) { return Engine::ReadFile(AJsonDocDataStorage::GetFilePath(id)).value_or(""); }
    void Break(std::string_view id, std::string text) { Engine::WriteFile(AJsonDocDataStorage::GetFilePath(id), text); }

    std::filesystem::path folder = testing::TempDir() + "storage-tests";
    double now = 10;
    Engine::Application application;
    Core::DefaultGame* game = nullptr;
};
using Storage = JsonDocDataStorageDirty<Progress>;

TEST_F(Storages, WriteWhatTheyHoldAndReadItBack) {
    for (const char* password : {"", "secret"}) {
        std::string id = std::string("save") + password;
        Storage(id, {.password = password}).Data().coins = 1;  // never saved
        {
            Storage storage(id, {.password = password});
            EXPECT_FALSE(storage.SaveFileExists());
            EXPECT_EQ(storage.Data().coins, 5);
            storage.Data().coins = 7;
            EXPECT_TRUE(storage.Data().Save());
            EXPECT_EQ(storage.PreloadStringValue("n"), "new");
        }
        EXPECT_EQ(FileText(id) == R"({"c":7,"n":"new"})", *password == '\0');
        Storage again(id, {.password = password});
        EXPECT_EQ(again.Data().coins, 7);
    }
}

TEST_F(Storages, ABrokenFileIsKeptAsideAndThePreviousSaveServes) {
    {
        Storage storage("save", {.password = "secret"});
        storage.Data().coins = 7;
        storage.Save();
        storage.Data().coins = 8;
        storage.Save();
    }
    Break("save", "not this");
    Storage storage("save", {.password = "secret"});
    EXPECT_EQ(storage.Data().coins, 7);
    EXPECT_EQ(Engine::ReadFile(AJsonDocDataStorage::GetFilePath("save", "bkp")), "not this");
    storage.Save();
    Break("save", FileText("save").substr(0, 20));
    EXPECT_EQ(Storage("save", {.password = "secret"}).Data().coins, 7);
}

TEST_F(Storages, AreWrittenWhenTheirFlagAsksForIt) {
    Storage storage("save");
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

class StubbornProvider : public FileSystemPersistenceProvider {
public:
    using FileSystemPersistenceProvider::FileSystemPersistenceProvider;
    void SaveData(const std::string& text) override {
        if (isFull) throw std::runtime_error("The disk is full");
        FileSystemPersistenceProvider::SaveData(text);
    }
    bool isFull = true;
};

TEST_F(Storages, OneThatCantBeWrittenStaysPendingAndDisturbsNoOther) {
    auto provider = std::make_shared<StubbornProvider>(AJsonDocDataStorage::GetFilePath("stubborn"));
    Storage stubborn("stubborn", {.provider = provider});
    Storage other("other");
    EXPECT_THROW(stubborn.SetDirty(DirtyFlag::Immediate), std::runtime_error);
    other.SetDirty(DirtyFlag::WithinOneSecond);
    Frame(1.1);
    EXPECT_FALSE(other.IsDirty());
    EXPECT_TRUE(stubborn.IsDirty());
    provider->isFull = false;
    Frame(1.1);
    EXPECT_FALSE(stubborn.IsDirty());
}

TEST_F(Storages, AnAsynchronousSaveTakesTheStateOfItsMoment) {
    Storage storage("save");
    storage.Data().coins = 11;
    int saved = 0;
    EXPECT_TRUE(storage.SaveAsync(ASaveObject::SavedCallback([&](ASaveObject&) { ++saved; })));
    storage.Data().coins = 12;
    EXPECT_FALSE(storage.SaveAsync());
    for (int i = 0; i < 1000 && saved == 0; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Frame(0.01);
    }
    EXPECT_EQ(saved, 1);
    EXPECT_EQ(Storage("save").Data().coins, 11);
}

}  // namespace
}  // namespace Orvo::Saving
