#include <nlohmann/json.hpp>

#include "engine/content/Assets.h"
#include "engine/input/Input.h"
#include "engine/types/Type.h"
#include "framework/saving/tests/SavingTest.h"
#include "services/cloud/EGSCloudSaveProvider.h"
#include "services/cloud/SyncCloudSaveManager.h"
#include "services/cloud/backend/DeviceBackend.h"

namespace Orvo::CloudSave {
namespace {

using EngineGameServices::BackendError;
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

class NoticingManager : public SyncCloudSaveManager {
public:
    int newerSaves = 0;
    std::vector<std::string> playedApart;  // what he had of coins in the save that goes on, and in the other
    std::vector<CloudSaveErrorType> loadErrors;

protected:
    Engine::Task<> HandleNewerSave(TwoSaves) override {
        ++newerSaves;
        InvalidateData();
        co_return;
    }
    void HandlePlayedApart(TwoSaves saves) override { playedApart.push_back(saves.GoesOn["coins"] + " not " + saves.Ends["coins"]); }
    Engine::Task<> HandleCloudLoadError(CloudSaveResponse<> response) override {
        loadErrors.push_back(response.errorType);
        co_await Engine::NextFrame();
    }
};

class CloudSync : public Saving::SavingTest {
protected:
    CloudSync() {
        Fragile::isBroken = false;
        Engine::Time::SetWallClock(
            [this] { return Engine::Time::WallTime(std::chrono::milliseconds(1'700'000'000'000 + std::int64_t(now * 1000))); });
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CloudSaveGlobalData", "asset": "cloud"}]})");
        Write("cloud", R"({"$type": "CloudSaveGlobalData", "config": "config"})");
        Write("config",
              R"({"$type": "CloudSaveConfig", "metadataVariable": "times", "variablesToSyncWithServer": ["coins", "gems", "fragile", "seconds"],
                            "syncTriggers": [{"$type": "IAPCompletedSyncTrigger"}]})");
        Write("progress", R"({"$type": "DataContainerDefinition", "uniqueFilePath": "progress"})");
        WriteVariable("times", "CloudSaveVariable");
        WriteVariable("coins", "PersistentIntVariable");
        WriteVariable("gems", "PersistentIntVariable");
        WriteVariable("fragile", "FragileVariable");
        Write("seconds", R"({"$type": "PersistentIntVariable", "saveID": "seconds", "dataContainerDefinition": "progress", "clockwork": true})");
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
        backend = &object.AddComponent<EngineGameServices::DeviceBackend>();
        backend->SetFile(folder / "cloud.json");
        Core::AGame::RegisterService<EngineGameServices::ABackend>(backend.Get());
        Finish(backend->SignInAnonymously({}));
        auto& provider = object.AddComponent<EngineGameServices::EGSCloudSaveProvider>();
        manager = &object.AddComponent<NoticingManager>();
        manager->SetProvider(&provider);
        Finish(manager->Load({}));
        Core::AGame::SetIsLoaded(true);
    }
    // Another one of the player's devices, or this one when he comes back to it.
    void PlayOn(const std::string& device) {
        application.reset();
        std::filesystem::path sessions = folder / device / "sessions", own = Engine::Paths::PersistentData() / "sessions";
        std::filesystem::create_directories(folder / device);
        if (!std::filesystem::exists(sessions)) std::filesystem::copy(own, sessions, std::filesystem::copy_options::recursive);
        Engine::Paths::SetPersistentData(folder / device);
        Boot();
    }
    void Reinstall() { PlayOn("new phone " + std::to_string(++devices)); }
    template <class T>
    T Finish(Engine::Task<T> task) {
        for (int i = 0; i < 200 && !task.IsDone(); ++i) Frame();
        return task.Result();
    }
    bool Sync(bool all = false) {
        Frame();
        return Finish(manager->SyncDataWithServer(all)).successful;
    }
    Engine::Json SaveInCloud() {
        auto items = Finish(backend->LoadItems(EngineGameServices::PlayerArea::Private));
        return items.contains("save") ? Engine::Json::parse(items.at("save").value) : Engine::Json{{"values", Engine::Json::object()}};
    }
    std::string InCloud(std::string key) {
        Engine::Json value = SaveInCloud().at("values").value(key, Engine::Json(""));
        return value.is_string() ? value.get<std::string>() : value.dump();
    }
    // What another device does.
    void ChangeInCloud(std::string key, Engine::Json value) {
        Engine::Json save = SaveInCloud();
        save["values"][key] = value;
        save["revision"] = "theirs " + std::to_string(++devices);
        save["changed"] = backend->ServerTime().ToText();
        save.erase("base");
        Finish(backend->SaveItems(EngineGameServices::PlayerArea::Private, {{"save", save}}));
    }
    PersistentIntVariable& Coins() { return *Engine::Assets::Load<PersistentIntVariable>("coins"); }
    PersistentIntVariable& Seconds() { return *Engine::Assets::Load<PersistentIntVariable>("seconds"); }
    PersistentIntVariable& Gems() { return *Engine::Assets::Load<PersistentIntVariable>("gems"); }

    Store store;
    Engine::Ref<EngineGameServices::DeviceBackend> backend;
    Engine::Ref<NoticingManager> manager;
    int devices = 0;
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
    Engine::Assets::Load<FragileVariable>("fragile")->SetDirty(DirtyFlag::OnEndOfFrame);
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
    for (int day = 1; day <= 6; ++day) {
        ChangeInCloud("coins", "{" + std::to_string(day));
        Reinstall();
        Coins().SetValue(day, DirtyFlag::OnEndOfFrame);
        Sync();
    }
    EXPECT_EQ(InCloud("coins_bkp"), "{not a number");
    EXPECT_EQ(InCloud("coins_bkp5"), "{6");
    EXPECT_EQ(InCloud("coins_bkp6"), "") << "They mustn't grow for ever";
}

TEST_F(CloudSync, AFailedUploadGoesWithTheNext) {
    Sync();
    Coins().SetValue(7, DirtyFlag::OnEndOfFrame);
    for (EngineGameServices::BackendTrouble trouble : {EngineGameServices::BackendTrouble{.FailWith = BackendError::NoConnection},
                                                       {.LosesAnswers = true},
                                                       {.FailWith = BackendError::Unavailable, .OnlyWrites = true}}) {
        backend->Trouble = trouble;
        EXPECT_FALSE(Sync());
        EXPECT_FALSE(manager->IsAllSaved());
    }
    backend->Trouble = {};
    EXPECT_TRUE(Sync()) << "although one of them had arrived";
    EXPECT_EQ(InCloud("coins"), "7");
    EXPECT_EQ(manager->newerSaves, 0);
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

TEST_F(CloudSync, ABootTriesAgainUntilItHasReadTheCloud) {
    backend->Trouble = {.FailWith = BackendError::NoConnection};
    auto& second = Engine::StageObject::Create("Second").AddComponent<NoticingManager>();
    second.SetProvider(manager->Provider());
    Engine::Task<> load = second.Load({});
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_FALSE(load.IsDone());
    EXPECT_EQ(second.loadErrors.at(0), CloudSaveErrorType::Network);
    backend->Trouble = {};
    Finish(load);
}

// Two devices of one player

TEST_F(CloudSync, OneDeviceGoesOnWhereTheOtherEnded) {
    Gems().SetValue(1, DirtyFlag::OnEndOfFrame);
    Coins().SetValue(100, DirtyFlag::OnEndOfFrame);
    Sync();
    PlayOn("tablet");
    EXPECT_EQ(Coins().GetValue(), 100);
    Coins().SetValue(50, DirtyFlag::OnEndOfFrame);
    Sync();
    PlayOn("player");
    EXPECT_EQ(Coins().GetValue(), 50);
    EXPECT_EQ(Gems().GetValue(), 1);
    EXPECT_TRUE(manager->IsAllSaved());
}

TEST_F(CloudSync, BothAtOnceWhileOfflineNothingIsMixed) {
    Coins().SetValue(100, DirtyFlag::OnEndOfFrame);
    Sync();
    PlayOn("tablet");
    PlayOn("player");
    // A gift is taken on the one, and everything spent on the other.
    backend->Trouble = {.FailWith = BackendError::NoConnection, .OnlyWrites = true};
    Frame(5);
    Coins().SetValue(600, DirtyFlag::OnEndOfFrame);
    Gems().SetValue(1, DirtyFlag::OnEndOfFrame);
    EXPECT_FALSE(Sync());
    PlayOn("tablet");
    Frame(5);
    Coins().SetValue(0, DirtyFlag::OnEndOfFrame);
    EXPECT_TRUE(Sync());
    PlayOn("player");
    EXPECT_EQ(Coins().GetValue(), 0) << "The newest change decides";
    EXPECT_EQ(Gems().GetValue(), 0) << "for the whole save";
}

TEST_F(CloudSync, WhoComesBackToAnOpenGameHearsThatHeHasGoneOnElsewhere) {
    Coins().SetValue(1, DirtyFlag::OnEndOfFrame);
    Sync();
    Frame(100);
    ChangeInCloud("coins", "2");
    manager->OnApplicationPause(false);
    Frame();
    EXPECT_EQ(manager->newerSaves, 1);
    Coins().SetValue(3, DirtyFlag::OnEndOfFrame);  // whatever counts on until the game starts anew
    Boot();
    EXPECT_EQ(Coins().GetValue(), 2);
}

TEST_F(CloudSync, WhatOnlyANewerVersionKnowsStaysWhicheverSaveGoesOn) {
    Sync();
    ChangeInCloud("pets", "cat");
    Frame(5);
    Coins().SetValue(2, DirtyFlag::OnEndOfFrame);
    Frame(5);
    Boot();
    ChangeInCloud("plants", "fern");
    Frame(5);
    Coins().SetValue(3, DirtyFlag::OnEndOfFrame);
    EXPECT_TRUE(Sync());
    EXPECT_EQ(InCloud("coins"), "3");
    EXPECT_EQ(InCloud("pets") + InCloud("plants"), "catfern");
}

TEST_F(CloudSync, AFullDeviceGivesWayToo) {
    std::filesystem::path inTheWay = Engine::Paths::PersistentData() / "progress.dat.new";
    std::filesystem::create_directories(inTheWay / "photos");
    EXPECT_NO_THROW(manager->InvalidateData());
    std::filesystem::remove_all(inTheWay);
    Coins().SetValue(7, DirtyFlag::OnEndOfFrame);
    Frame(2);
    ChangeInCloud("coins", 5);
    Boot();
    EXPECT_EQ(Coins().GetValue(), 5);
}

TEST_F(CloudSync, ADeviceWithNothingButClockworkGivesWay) {
    Coins().SetValue(1, DirtyFlag::OnEndOfFrame);
    Sync();
    Frame(5);
    ChangeInCloud("coins", "2");
    Frame(5);
    Seconds().SetValue(30, DirtyFlag::OnEndOfFrame);
    {
        Saving::Clockwork energy;
        Gems().SetValue(30, DirtyFlag::OnApplicationPause);
    }
    Frame();
    EXPECT_TRUE(manager->IsAllSaved());
    EXPECT_FALSE(Sync()) << "also where it was first";
    EXPECT_EQ(manager->newerSaves, 1);
    Boot();
    EXPECT_EQ(Coins().GetValue(), 2);
    EXPECT_TRUE(manager->playedApart.empty());
    Seconds().SetValue(60, DirtyFlag::OnEndOfFrame);
    Coins().SetValue(3, DirtyFlag::OnEndOfFrame);
    EXPECT_TRUE(Sync());
    EXPECT_EQ(InCloud("seconds"), "60") << "It goes along with his next deed";
}

// Whoever comes back may have gone on elsewhere. What he does before that is known counts where he hasn't.
TEST_F(CloudSync, DeedsCountWhenItIsKnownWhoGoesOn) {
    for (bool hasGoneOnElsewhere : {false, true}) {
        SCOPED_TRACE(hasGoneOnElsewhere);
        Coins().SetValue(1, DirtyFlag::OnEndOfFrame);
        Sync();
        Frame(5);
        if (hasGoneOnElsewhere) ChangeInCloud("coins", "2");
        backend->SetAnswerSeconds(1);
        Frame(100);
        Engine::Input::Tap({1, 1});
        Frame();
        Coins().SetValue(5, DirtyFlag::OnEndOfFrame);
        Frame();
        for (int i = 0; i < 20; ++i) Frame();
        EXPECT_EQ(manager->newerSaves, hasGoneOnElsewhere);
        Boot();
        EXPECT_EQ(Coins().GetValue(), hasGoneOnElsewhere ? 2 : 5);
        Sync();
    }
}

TEST_F(CloudSync, ThePlayerHearsWhatBecameOfWhatHeDidApart) {
    Coins().SetValue(1, DirtyFlag::OnEndOfFrame);
    Sync();
    Frame(5);
    Coins().SetValue(2, DirtyFlag::OnEndOfFrame);
    Frame(5);
    ChangeInCloud("coins", "3");
    Boot();
    Frame();
    EXPECT_THAT(manager->playedApart, testing::ElementsAre("3 not 2"));
    ChangeInCloud("coins", "4");
    Frame(5);
    Coins().SetValue(5, DirtyFlag::OnEndOfFrame);
    EXPECT_TRUE(Sync());
    EXPECT_THAT(manager->playedApart, testing::ElementsAre("3 not 2", "5 not 4"));
}

// By the clock of the servers, whatever that of a device says.
TEST_F(CloudSync, AWrongClockDecidesNothing) {
    for (auto behind : {std::chrono::hours(24), std::chrono::hours(-24)}) {
        SCOPED_TRACE(behind.count());
        backend->SetClockBehind(behind);
        EXPECT_TRUE(Sync(true));
        ChangeInCloud("coins", "3");
        Frame(5);
        Coins().SetValue(4, DirtyFlag::OnEndOfFrame);
        EXPECT_TRUE(Sync()) << "This was the last";
        Coins().SetValue(5, DirtyFlag::OnEndOfFrame);
        Frame(5);
        ChangeInCloud("coins", "6");
        EXPECT_FALSE(Sync()) << "That was the last";
        Boot();
        EXPECT_EQ(Coins().GetValue(), 6);
    }
}

TEST_F(CloudSync, AnOlderChangeThanThatOfAnotherDeviceIsNotSent) {
    Coins().SetValue(1, DirtyFlag::OnEndOfFrame);
    Frame(5);
    ChangeInCloud("coins", "2");
    EXPECT_FALSE(Sync());
    EXPECT_EQ(InCloud("coins"), "2");
    EXPECT_EQ(manager->newerSaves, 1);
}

TEST_F(CloudSync, ARequestDuringAnUploadIsNotForgotten) {
    struct Trigger : ASyncTrigger {
        void Register() override {}
        void Unregister() override {}
        void OnDataSynced() override { ++synced; }
        int synced = 0;
    };
    Sync();
    CloudSaveConfig::Triggers triggers;
    auto& trigger = static_cast<Trigger&>(*triggers.emplace_back(std::make_unique<Trigger>()));
    Engine::Assets::Load<CloudSaveConfig>("config")->SetSyncTriggers(std::move(triggers));
    backend->SetAnswerSeconds(1);
    Coins().SetValue(1, DirtyFlag::OnEndOfFrame);
    Engine::Task<CloudSaveResponse<>> upload = manager->SyncDataWithServer();
    Frame();
    Coins().SetValue(2, DirtyFlag::OnEndOfFrame);
    Engine::Task<CloudSaveResponse<>> next = manager->SyncDataWithServer();
    Finish(upload);
    EXPECT_EQ(trigger.synced, 0) << "Not all has arrived";
    Finish(next);
    EXPECT_EQ(InCloud("coins"), "2");
}

}  // namespace
}  // namespace Orvo::CloudSave
