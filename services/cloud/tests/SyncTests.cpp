#include "engine/content/Assets.h"
#include "engine/types/Type.h"
#include "framework/saving/tests/SavingTest.h"
#include "services/cloud/LocalCloudSaveProvider.h"
#include "services/cloud/SyncCloudSaveManager.h"

namespace Orvo::CloudSave {
namespace {

using Saving::DirtyFlag;
using Saving::PersistentIntVariable;

// A value that can't be written while the test says so.
struct Fragile {
    static void Describe(Engine::TypeBuilder<Fragile>& type) {
        type.Written("v", [](Fragile& value) {
            if (isBroken) throw std::runtime_error("Broken");
            return value.number;
        });
    }
    static inline bool isBroken = false;
    int number = 3;
};
class FragileVariable : public Saving::APersistentVariable<Fragile> {};
const Engine::Described<FragileVariable> describedFragile;

class Timers : public Saving::ASaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<Timers>& type) { type.Saved("t", &Timers::count); }
    void WriteDefaults() override { count = 0; }
    int count = 0;
};
const Engine::Described<Timers> describedTimers;
using TimerStorage = Saving::JsonDocDataStorageDirty<Timers>;

class Store : public Engine::Tracked, public IPurchaseResults {
public:
    Engine::Signal<bool>& PurchaseEndedSignal() override { return ended; }
    Engine::Signal<bool> ended;
};

class CloudSync : public Saving::SavingTest {
protected:
    CloudSync() {
        Fragile::isBroken = false;
        Engine::Time::SetWallClock(
            [this] { return Engine::Time::WallTime(std::chrono::milliseconds(1'700'000'000'000 + std::int64_t(now * 1000))); });
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CloudSaveGlobalData", "asset": "cloud"}]})");
        Write("cloud", R"({"$type": "CloudSaveGlobalData", "config": "config"})");
        Write("config", R"({"$type": "CloudSaveConfig", "metadataVariable": "times", "variablesToSyncWithServer": ["coins", "fragile"],
                            "syncTriggers": [{"$type": "IAPCompletedSyncTrigger"}]})");
        Write("progress", R"({"$type": "DataContainerDefinition", "uniqueFilePath": "progress"})");
        WriteVariable("times", "CloudSaveVariable");
        WriteVariable("coins", "PersistentIntVariable");
        WriteVariable("fragile", "FragileVariable");
        Boot();
    }
    void Write(std::string id, std::string text) { Engine::WriteFile(folder / "content" / (id + ".json"), text); }
    void WriteVariable(std::string id, std::string type) {
        Write(id, fmt::format(R"({{"$type": "{}", "saveID": "{}", "dataContainerDefinition": "progress"}})", type, id));
    }

    void Boot() {
        Engine::Content::SetRoot(folder / "content");
        Restart();
        Core::AGame::RegisterService<IPurchaseResults>(&store);
        auto& object = Engine::StageObject::Create("Cloud");
        provider = &object.AddComponent<LocalCloudSaveProvider>();
        manager = &object.AddComponent<SyncCloudSaveManager>();
        manager->SetProvider(provider.Get());
        Finish(manager->Load({}));
        Core::AGame::SetIsLoaded(true);
    }
    // The player has lost his device, and plays on another one.
    void Reinstall() {
        application.reset();
        std::string cloud = Engine::ReadFile(LocalCloudSaveProvider::FilePath()).value();
        std::filesystem::remove_all(folder / "player");
        Engine::WriteFile(LocalCloudSaveProvider::FilePath(), cloud);
        Boot();
    }
    template <class T>
    T Finish(Engine::Task<T> task) {
        for (int i = 0; i < 200 && !task.IsDone(); ++i) Frame();
        return task.Result();
    }
    bool Sync(bool all = false) { return Finish(manager->SyncDataWithServer(all)).successful; }
    std::string InCloud(std::string key) { return Finish(provider->LoadAllAsync()).value[key].value; }
    void ChangeInCloud(std::string key, Engine::Json value) { Finish(provider->SaveAsync({{key, value}})); }
    PersistentIntVariable& Coins() { return *Engine::Assets::Load<PersistentIntVariable>("coins"); }

    Store store;
    Engine::Ref<LocalCloudSaveProvider> provider;
    Engine::Ref<SyncCloudSaveManager> manager;
};

TEST_F(CloudSync, BringsProgressToAnotherDevice) {
    std::optional<TimerStorage> timers(std::in_place, "timers", TimerStorage::Options{.serverSync = true});
    Coins().SetValue(7, DirtyFlag::OnEndOfFrame);
    timers->Data().count = 5;
    timers->Save();
    EXPECT_FALSE(manager->IsAllSaved());
    EXPECT_TRUE(Sync());
    EXPECT_TRUE(manager->IsAllSaved());
    EXPECT_EQ(InCloud("coins"), "7");
    EXPECT_EQ(InCloud("timers"), R"({"t":5})");
    timers.reset();
    Reinstall();
    EXPECT_EQ(Coins().GetValue(), 7);
    EXPECT_EQ(TimerStorage("timers", {.serverSync = true}).Data().count, 5);
}

TEST_F(CloudSync, TheNewerSideWins) {
    Coins().SetValue(1, DirtyFlag::OnEndOfFrame);
    Sync();
    Frame(5);
    ChangeInCloud("coins", "2");
    Boot();
    EXPECT_EQ(Coins().GetValue(), 2);
    Frame(5);
    Coins().SetValue(3, DirtyFlag::OnEndOfFrame);
    Boot();
    EXPECT_EQ(Coins().GetValue(), 3);
    EXPECT_FALSE(manager->IsAllSaved());
    manager->InvalidateData();
    Boot();
    EXPECT_EQ(Coins().GetValue(), 2);
}

TEST_F(CloudSync, AClockThatWasSetBackCostsNoProgress) {
    Coins().SetValue(1, DirtyFlag::OnEndOfFrame);
    Sync();
    now -= 3600;
    Coins().SetValue(2, DirtyFlag::OnEndOfFrame);
    Boot();
    EXPECT_EQ(Coins().GetValue(), 2);

    Sync(true);
    now += 7200;
    ChangeInCloud("coins", "4");
    now -= 7200;
    Boot();
    EXPECT_EQ(Coins().GetValue(), 4) << "Another device was the last";
    Coins().SetValue(5, DirtyFlag::OnEndOfFrame);
    Boot();
    EXPECT_EQ(Coins().GetValue(), 5);
}

TEST_F(CloudSync, AChangeDuringOrAfterAnUploadIsNewerThanIt) {
    Coins().SetValue(1, DirtyFlag::OnApplicationPause);
    Engine::Task<CloudSaveResponse<>> upload = manager->SyncDataWithServer();
    Coins().SetValue(2, DirtyFlag::OnApplicationPause);  // raises no flag: it is up already
    EXPECT_TRUE(Finish(upload).successful);
    Frame(5);
    Boot();
    EXPECT_EQ(Coins().GetValue(), 2);
}

TEST_F(CloudSync, WhatIsWrittenWhileTheGameEndsIsNewerThanTheCloud) {
    auto timers = std::make_unique<TimerStorage>("timers", TimerStorage::Options{.serverSync = true});
    timers->Save();
    Sync();
    Frame(5);
    timers->Data().count = 5;
    timers->SetDirty(DirtyFlag::OnApplicationPause);
    Boot();
    timers = std::make_unique<TimerStorage>("timers", TimerStorage::Options{.serverSync = true});
    EXPECT_EQ(timers->Data().count, 5);
}

TEST_F(CloudSync, WhatCantBeWrittenLeavesTheCloudAsItIs) {
    EXPECT_TRUE(Sync(true));
    EXPECT_EQ(InCloud("fragile"), R"({"v":3})");
    Fragile::isBroken = true;
    EXPECT_TRUE(Sync(true));
    EXPECT_EQ(InCloud("fragile"), R"({"v":3})");
    Engine::Assets::Load<FragileVariable>("fragile")->SetDirty();
    EXPECT_TRUE(Sync());
    EXPECT_EQ(InCloud("fragile"), R"({"v":3})");
    EXPECT_FALSE(manager->IsAllSaved());
}

TEST_F(CloudSync, WhatCantBeReadInTheCloudCostsThePlayerNothing) {
    Coins().SetValue(7, DirtyFlag::OnEndOfFrame);
    std::optional<TimerStorage> timers(std::in_place, "timers", TimerStorage::Options{.serverSync = true});
    timers->Data().count = 5;
    timers->Save();
    Frame(5);
    ChangeInCloud("coins", "{not a number");
    ChangeInCloud("timers", "{\"t\":");
    timers.reset();
    Boot();
    EXPECT_EQ(Coins().GetValue(), 7);
    EXPECT_EQ(TimerStorage("timers", {.serverSync = true}).Data().count, 5);
    Sync();
    EXPECT_EQ(InCloud("coins"), "7");
}

// Whatever another version or device has written there.
TEST_F(CloudSync, ATextThatCantBeReadIsNeverLostToAnUpload) {
    Write("config", R"({"$type": "CloudSaveConfig", "metadataVariable": "times", "variablesToSyncWithServer": ["coins", "gems"]})");
    WriteVariable("gems", "PersistentIntListVariable");
    ChangeInCloud("coins", "{not a number");
    ChangeInCloud("gems", Engine::Json::object({{"L", {1, "two", 3}}}));
    Reinstall();
    auto& gems = *Engine::Assets::Load<Saving::PersistentIntListVariable>("gems");
    EXPECT_EQ(gems.GetValue()->List, (std::vector<int>{1, 3}));
    Sync();
    EXPECT_EQ(InCloud("coins"), "{not a number");  // nothing here is worth more
    for (int round = 1; round <= 2; ++round) {
        Coins().SetValue(round, DirtyFlag::OnEndOfFrame);
        gems.GetValue()->List = {round};
        gems.SetDirty(DirtyFlag::OnEndOfFrame);
        Sync();
    }
    EXPECT_EQ(InCloud("coins"), "2");
    EXPECT_EQ(InCloud("coins_bkp"), "{not a number");
    EXPECT_EQ(InCloud("gems"), R"({"L":[2]})");
    EXPECT_EQ(InCloud("gems_bkp"), R"({"L":[1,"two",3]})");
}

TEST_F(CloudSync, AFailedUploadGoesWithTheNext) {
    Sync();
    Coins().SetValue(7, DirtyFlag::OnEndOfFrame);
    for (CloudTrouble trouble : {CloudTrouble::Offline, CloudTrouble::Timeout, CloudTrouble::Conflict}) {
        provider->SetTrouble(trouble);
        EXPECT_FALSE(Sync());
        EXPECT_FALSE(manager->IsAllSaved());
    }
    provider->SetTrouble(CloudTrouble::None);
    EXPECT_TRUE(Sync());
    EXPECT_EQ(InCloud("coins"), "7");
}

TEST_F(CloudSync, APurchaseTriggersAnUploadOnceItIsDelivered) {
    Sync();
    Coins().SetValue(7, DirtyFlag::OnEndOfFrame);
    store.ended.Dispatch(false);
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_FALSE(manager->IsAllSaved());
    store.ended.Dispatch(true);
    Frame();
    EXPECT_FALSE(manager->IsAllSaved());
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_TRUE(manager->IsAllSaved());
    EXPECT_EQ(InCloud("coins"), "7");
    Engine::DestroyNow(manager.Get());
    EXPECT_FALSE(store.ended.HasListeners());
}

TEST_F(CloudSync, ABootWithoutTheCloudFails) {
    Restart();
    auto& object = Engine::StageObject::Create("Cloud");
    provider = &object.AddComponent<LocalCloudSaveProvider>();
    provider->SetTrouble(CloudTrouble::Offline);
    manager = &object.AddComponent<SyncCloudSaveManager>();
    manager->SetProvider(provider.Get());
    EXPECT_THROW(Finish(manager->Load({})), std::runtime_error);
    EXPECT_FALSE(Core::AGame::Service<ICloudSaveData>());
}

}  // namespace
}  // namespace Orvo::CloudSave
