/*
 * Checks which values the device and the cloud hold after uploads, restarts, device changes, lost
 * answers and server restores. The fixture writes small assets, starts the game and loads its
 * save; the tests then change variables, upload them through the manager, and read the result
 * directly from the backend, so that an error of the manager can't hide itself. Devices are
 * separate folders of persistent data that share one cloud file. Each start creates a new backend
 * and a new manager, so simulated failures, answer delays and recorded questions begin afresh and
 * must be set after the start. The wall clock follows `now`, which lets a test skip hours.
 */
#include <nlohmann/json.hpp>

#include "engine/content/Assets.h"
#include "engine/input/Input.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/core/text/StringHelper.h"
#include "framework/saving/tests/SavingTest.h"
#include "services/account/IPlayerAccount.h"
#include "services/cloud/EGSCloudSaveProvider.h"
#include "services/cloud/SyncCloudSaveManager.h"
#include "services/cloud/backend/DeviceBackend.h"

namespace Orvo::CloudSave {
namespace {

using EngineGameServices::BackendError;
using Saving::DirtyFlag;
using Saving::PersistentIntVariable;

// A value that fails to serialize if the test sets a flag.
struct Fragile {
    // The value is written through a function instead of a member pointer, so that it can throw in
    // the middle of serialization. Otherwise the result is {"v":3}.
    static void Describe(Engine::TypeBuilder<Fragile>& type) {
        type.Written("v", [](Fragile& value) {
            if (isBroken) throw std::runtime_error("Broken");
            return value.number;
        });
    }
    // Static, because the tests can't reach the value inside the variable. It outlives a test, so
    // the fixture resets it before each one.
    static inline bool isBroken = false;
    int number = 3;
};
class FragileVariable : public Saving::APersistentVariable<Fragile> {};
const Engine::Described<FragileVariable> describedFragile;

// Data that have their own storage instead of a variable asset. They aren't listed in the config:
// the storage's `serverSync` option includes them in the upload, under the name of the storage.
class Timers : public Saving::ASaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<Timers>& type) { type.Saved("t", &Timers::count); }
    void WriteDefaults() override { count = 0; }
    int count = 0;
};
const Engine::Described<Timers> describedTimers;
using TimerStorage = Saving::JsonDocDataStorageDirty<Timers>;

// Belongs to the fixture and not to the application, so it survives restarts, and each start
// registers it again. A test ends a purchase by dispatching `ended` with true for success or false
// for failure.
class Store : public Engine::Tracked, public IPurchaseResults {
public:
    Engine::Signal<bool>& PurchaseEndedSignal() override { return ended; }
    Engine::Signal<bool> ended;
};

// Delays answers, so that uploads can finish before them.
class SlowReader : public EngineGameServices::EGSCloudSaveProvider {
public:
    // The keys of all requests in their order, which show whether a whole save was requested or
    // only its revision.
    std::vector<std::string> asked;
    // The answer is fetched first and held back afterwards. So it describes the cloud at the time
    // of the request, and can be out of date when the caller gets it. The keys must be copied
    // before they are moved into the request.
    Engine::Task<EGSResponse<CloudSaveItems>> LoadAsync(CloudSaveKeys keys) override {
        asked.insert(asked.end(), keys.begin(), keys.end());
        auto answer = co_await EGSCloudSaveProvider::LoadAsync(std::move(keys));
        co_await Engine::UnscaledSeconds(1);
        co_return answer;
    }
};

// Records the decisions of the manager and answers in place of the player. The records start empty
// with each manager, so after a restart they contain only what happened since then.
class NoticingManager : public SyncCloudSaveManager {
public:
    int newStarts = 0;
    std::vector<std::string> questions;  // the number of coins on the device and in the cloud, for each question
    std::optional<bool> goesOnHere;      // true if the player continues with the save of this device
    std::vector<int> loadErrors;
    // False simulates a moment at which the player must not be interrupted, such as a battle.
    bool isAtRest = true;
    bool IsAtRest() const override { return isAtRest; }
    // Static, so the count continues when a restart replaces the manager. A test that uses it must
    // reset it first.
    static inline int lostSaves = 0;

protected:
    Engine::Task<> HandleLostSave() override {
        ++lostSaves;
        co_return;
    }
    // Only counts the request. The game keeps running until the test calls Boot, so a test can
    // check what happens in between.
    Engine::Task<> RestartGame() override {
        ++newStarts;
        co_return;
    }
    // The answer is read after a frame has passed, so a test can still set it right after the
    // question was asked. Without a value, the player has left the question open.
    Engine::Task<std::optional<bool>> AskWhichSave(TwoSaves saves) override {
        questions.push_back(saves.Here.Texts["coins"] + " or " + saves.InCloud.Texts["coins"]);
        co_await Engine::NextFrame();
        co_return goesOnHere;
    }
    // Gives back control for a frame, so that a load that repeats its request after an error can't
    // do this endlessly within one frame.
    Engine::Task<> HandleCloudLoadError(EGSResponse<> response) override {
        loadErrors.push_back(response.ErrorCode);
        co_await Engine::NextFrame();
    }
};

class CountingButton {
public:
    // The listener keeps a pointer to this object, so the object must stay where it was created.
    CountingButton() {
        _button.AddComponent<Engine::Image>();
        _button.AddComponent<Engine::Button>().Clicked.AddListener([this] { ++clicks; });
    }
    // Taps one unit inside the first corner, because a point exactly on the edge might not hit the
    // button.
    void Tap() { Engine::Input::Tap(Engine::Vector2(Engine::RectTransform::Of(_button).WorldCorners()[0]) + Engine::Vector2(1, 1)); }
    int clicks = 0;

private:
    Engine::StageObject& _button =
        Engine::StageObject::Create("Button", &Engine::StageObject::Create("Canvas").AddComponent<Engine::Canvas>().GetObject());
};

class CloudSync : public Saving::SavingTest {
protected:
    // The clock and the assets must be ready before Boot, which opens the content and loads the
    // save with them.
    CloudSync() {
        Fragile::isBroken = false;
        // `now` counts seconds and the clock milliseconds: if `now` is 1.5, the clock shows 1500
        // ms after its fixed start. The function reads `now` at each call, so adding to `now`
        // takes effect at once.
        Engine::Time::SetWallClock(
            [this] { return Engine::Time::WallTime(std::chrono::milliseconds(1'700'000'000'000 + std::int64_t(now * 1000))); });
        // The config is found in two steps: the global data name the asset "cloud", and this one
        // names "config".
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CloudSaveGlobalData", "asset": "cloud"}]})");
        Write("cloud", R"({"$type": "CloudSaveGlobalData", "config": "config"})");
        // All four variables are uploaded, but only coins and gems count as progress. A change of
        // "seconds" or "fragile" alone is therefore no reason to ask the player. Coins are a sum,
        // so equal amounts on two devices can still be different progress.
        Write("config",
              R"({"$type": "CloudSaveConfig", "metadataVariable": "times", "variablesToSyncWithServer": ["coins", "gems", "fragile", "seconds"],
                            "progress": [{"variable": "coins", "isSum": true}, {"variable": "gems"}], "syncTriggers": [{"$type": "IAPCompletedSyncTrigger"}]})");
        // The variables share one container, which is stored as "progress.dat" and "progress.old".
        // Tests that damage or block these files affect all variables at once.
        Write("progress", R"({"$type": "DataContainerDefinition", "uniqueFilePath": "progress"})");
        WriteVariable("times", "CloudSaveVariable");
        WriteVariable("coins", "PersistentIntVariable");
        WriteVariable("gems", "PersistentIntVariable");
        WriteVariable("fragile", "FragileVariable");
        WriteVariable("seconds", "PersistentIntVariable");
        Boot();
    }
    void WriteVariable(std::string id, std::string type) {
        // The ID serves as the name of the asset and as the key in the save, so "coins" is found
        // under the same name in both. The doubled braces produce single ones in the formatted
        // text.
        Write(id, fmt::format(R"({{"$type": "{}", "saveID": "{}", "dataContainerDefinition": "progress"}})", type, id));
    }

    // Starts the game like a launch on the current device. The services must be registered and the
    // player signed in before the manager loads, because the load already reads the cloud. If a
    // game is still running, it is closed first and stores its pending changes.
    void Boot() {
        Engine::Content::Open(folder / "content");
        Restart();
        Core::AGame::RegisterService<IPurchaseResults>(&store);
        auto& object = Engine::StageObject::Create("Cloud");
        backend = &object.AddComponent<EngineGameServices::DeviceBackend>();
        // The cloud is a file outside the persistent data, so it's the same for every device and
        // outlives the backend.
        backend->SetFile(folder / "cloud.json");
        Core::AGame::RegisterService<EngineGameServices::ABackend>(backend.Get());
        Finish(backend->SignInAnonymously({}));
        auto& provider = object.AddComponent<EngineGameServices::EGSCloudSaveProvider>();
        manager = &object.AddComponent<NoticingManager>();
        manager->SetProvider(&provider);
        Finish(manager->Load({}));
        Core::AGame::SetIsLoaded(true);
    }
    // Switches to another device of the player, or back to this one.
    void PlayOn(const std::string& device) {
        // The game must end before the folder is changed. Otherwise its last changes would be
        // written to the other device.
        application.reset();
        std::filesystem::path sessions = folder / device / "sessions", currentSessions = Engine::Paths::PersistentData() / "sessions";
        std::filesystem::create_directories(folder / device);
        // A new device gets the sessions of the current one, so that it belongs to the same
        // player, but no save. A device that was used before keeps its own sessions and data. The
        // tests return to their first device as "player".
        if (!std::filesystem::exists(sessions)) std::filesystem::copy(currentSessions, sessions, std::filesystem::copy_options::recursive);
        Engine::Paths::SetPersistentData(folder / device);
        Boot();
    }
    // Simulates a killed game: changes that would be saved at the end are lost.
    void PullThePlug() {
        // The copy is made while the game still runs. Ending the game may write more files, which
        // are then thrown away together with the folder, and the copy takes its place. No game is
        // running afterwards, so a test must call Boot.
        std::filesystem::path persistentData = Engine::Paths::PersistentData(), saved = folder / "saved";
        std::filesystem::copy(persistentData, saved, std::filesystem::copy_options::recursive);
        application.reset();
        std::filesystem::remove_all(persistentData);
        std::filesystem::rename(saved, persistentData);
    }
    // Each call uses a new folder name, so the device never finds data of an earlier installation
    // and must take everything from the cloud.
    void Reinstall() { PlayOn("new phone " + std::to_string(++devices)); }
    // The frame comes first, so that changes marked for the end of the frame are stored before the
    // upload starts. The result is false if the upload was refused or its answer was lost, even if
    // the data have arrived.
    bool Sync(bool all = false) {
        Frame();
        return Finish(manager->SyncDataWithServer(all)).Sucessfull;
    }
    // The whole save is a single item of the player, whose value is JSON text. If there is no
    // save, the result has an empty "values" object, so that callers can read or add values
    // without a special case.
    Engine::Json SaveInCloud() {
        auto items = Finish(backend->LoadItems(EngineGameServices::PlayerArea::Private));
        return items.contains("save") ? Engine::Json::parse(items.at("save").value) : Engine::Json{{"values", Engine::Json::object()}};
    }
    // Text is returned without quotation marks and other JSON in its compact form, such as 7 or
    // {"L":[2]}. A key that the save lacks gives an empty text.
    std::string InCloud(std::string key) {
        Engine::Json value = SaveInCloud().at("values").value(key, Engine::Json(""));
        return value.is_string() ? value.get<std::string>() : value.dump();
    }
    // Simulates a change by another device.
    void ChangeInCloud(std::string key, Engine::Json value) {
        Engine::Json save = SaveInCloud();
        save["values"][key] = value;
        // The new revision follows the one in the cloud. With the old revision, a device would
        // take the save for the one that it already knows, and wouldn't load it.
        save["revision"] = CloudCopy::RevisionAfter(save.value("revision", ""));
        save["changed"] = backend->ServerTime().ToText();
        // Assigns the change to the server's current history. After a restore this is the new
        // history, so the change counts as made after the restore.
        save["playedIn"] = EngineGameServices::DeviceWorld::Read(folder / "cloud.json").History;
        // These members were written for the save that is replaced here, and wouldn't fit the
        // changed values.
        for (const char* member : {"base", "history", "deeds"}) save.erase(member);
        Finish(backend->SaveItems(EngineGameServices::PlayerArea::Private, {{"save", save}}));
    }
    // Some tests make several backups. Without the option, the copy would fail if a backup exists.
    void BackUp() { std::filesystem::copy(folder / "cloud.json", folder / "backup.json", std::filesystem::copy_options::overwrite_existing); }
    void Restore() {
        auto world = EngineGameServices::DeviceWorld::Read(folder / "backup.json");
        // The new history distinguishes a restored server from one that merely has an old save.
        // The devices recognize the restore by it, and not by lower revisions or older times.
        world.History = Utils::StringHelper::GetGloballyUniqueID(8);
        world.Write(folder / "cloud.json");
        Finish(backend->SignInAnonymously({.CreateAccount = false}));  // sessions that began after the backup no longer exist
        now += 100;
    }
    // Simulates progress that the cloud doesn't have yet.
    void SetCoins(int coins) {
        // The change stays on the device. The frame stores it, because it's marked for the end of
        // the frame.
        Coins().SetValue(coins, DirtyFlag::OnEndOfFrame);
        Frame();
    }
    // If the upload fails, the coins are still changed and stored on the device, so a later upload
    // can include them.
    bool Send(int coins, bool all = false) {
        SetCoins(coins);
        return Sync(all);
    }
    // The answer can't be set earlier, because Boot replaces the manager. The frames give the
    // manager time to ask the question and to process the answer.
    void Boot(std::optional<bool> goesOnHere) {
        Boot();
        manager->goesOnHere = goesOnHere;
        Frames(5);
    }
    // The variable is requested at each call, because a restart loads the assets again. A
    // reference from before a restart must not be used afterwards.
    PersistentIntVariable& Coins() { return *Engine::Assets::Load<PersistentIntVariable>("coins"); }
    PersistentIntVariable& Seconds() { return *Engine::Assets::Load<PersistentIntVariable>("seconds"); }
    PersistentIntVariable& Gems() { return *Engine::Assets::Load<PersistentIntVariable>("gems"); }

    Store store;
    Engine::Ref<EngineGameServices::DeviceBackend> backend;
    Engine::Ref<NoticingManager> manager;
    int devices = 0;
};

// The marks are compared with those of earlier versions in saves. A different mark would count as new progress, and the player would have to choose a save.
TEST(Progress, KeepsItsMarks) {
    Progress progress;
    progress.AddPart("a", {}, {}, false);
    progress.AddPart("b", {"level"}, {"new"}, false);
    progress.AddPart("damaged", {}, {}, false);
    // Contains escaped characters, a fraction and each kind of JSON value, because all of them
    // enter the mark.
    progress.Mark("a", R"({"level":3,"name":"a \"b\" \u00e4","list":[1,0,2.5],"is":true,"none":null,"empty":""})", false);
    progress.Mark("b", R"({"x":[{"level":3,"new":1},{"level":4}],"level":{"a":[1,2],"new":5},"other":7})", false);
    // Text that isn't valid JSON gets a mark too, instead of an exception, so that a damaged value
    // can still be compared.
    progress.Mark("damaged", R"({"level":3,)", false);
    Engine::Json saved = Engine::Json::parse(Engine::JsonSerializer().Write(progress));
    // The keys consist of the name and both lists of the part. Empty lists leave their separators,
    // so "a" is followed by two blanks.
    EXPECT_EQ(saved["marks"], Engine::Json({{"a  ", "b797d55af321b1f5"}, {"b level new", "2d180ce9b95ed1ea"}, {"damaged  ", "96db3ecb84ff8d8"}}));
}

// The game can be killed before it has recorded the player's last progress.
TEST(Progress, ComparesUnrecordedProgressByContentButNotForSums) {
    for (bool isSum : {false, true}) {
        Progress before, phone, tablet;
        for (Progress* progress : {&before, &phone, &tablet}) progress->AddPart("coins", {}, {}, isSum);
        before.Mark("coins", "5", true);
        for (Progress* progress : {&phone, &tablet}) {
            progress->Mark("coins", "7", true);
            // The record ends at 5 although the variable already has 7, which is the state after a
            // killed game.
            progress->Resume(before);
        }
        // Both devices went from 5 to 7. For an ordinary value they have reached the same state,
        // so neither has anything new for the other. For a sum, each has earned 2 coins of its
        // own, which the other lacks.
        EXPECT_EQ(phone.SaveIDsWithNewProgress(tablet).empty(), !isSum);
    }
}

TEST_F(CloudSync, NeverSavesDataForTheNextPlayer) {
    Saving::SavingManager::WritesInBackground = true;  // otherwise the data are written within the frame
    // The text is so long that the other thread is still writing it when the player signs out.
    auto saving = manager->SavePublicDataToCloud({{"name", std::string(2'000'000, '\n')}});
    backend->SignOut(true);
    auto signingIn = backend->SignInAnonymously({});
    while (!saving.IsDone() || !signingIn.IsDone()) Frame();
    EXPECT_FALSE(saving.Result().Sucessfull);
    auto loading = backend->LoadItems(EngineGameServices::PlayerArea::Public);
    while (!loading.IsDone()) Frame();  // however long the other thread still writes
    // The setting is static and would also apply to the following tests.
    Saving::SavingManager::WritesInBackground = false;
    EXPECT_TRUE(loading.Result().empty());
}

TEST_F(CloudSync, NeverLoadsDataOfTheNextPlayer) {
    // Only the answer to the load is delayed. The later requests are answered at once, so the next
    // player is signed in before the first answer arrives.
    backend->SetAnswerSeconds(1);
    auto loading = manager->LoadAllDataFromCloud();
    backend->SetAnswerSeconds(0);
    backend->SignOut(true);
    Finish(backend->SignInAnonymously({}));
    EXPECT_FALSE(Finish(std::move(loading)).Sucessfull);
}

TEST_F(CloudSync, KeepsAndListsItemsByKey) {
    Finish(manager->SaveDataToCloud({{"a", {{"n", 1}}}, {"b", "text"}, {"c", "old"}}));
    Finish(manager->SavePublicDataToCloud({{"name", "Ada"}}));
    EXPECT_TRUE(Finish(manager->DeleteDataOnCloud("c")).Sucessfull);
    EXPECT_EQ(Finish(manager->DeleteDataOnCloud("c")).ErrorCode, BackendError::NotFound);
    // Other keys are allowed, because the save itself may be among the player's items.
    EXPECT_THAT(Finish(manager->RetrieveAllKeys()).Value, testing::IsSupersetOf({"a", "b"}));
    EXPECT_THAT(Finish(manager->ListPublicKeys()).Value, testing::ElementsAre("name"));
    CloudSaveItems all = Finish(manager->LoadAllDataFromCloud()).Value;
    // Objects are stored as JSON text, but text is stored as it is, without quotation marks.
    EXPECT_EQ(all.at("a").value, R"({"n":1})");
    EXPECT_EQ(all.at("b").value, "text");
    EXPECT_TRUE(all.at("b").modified);
    EXPECT_FALSE(all.contains("c"));
    // A key that doesn't exist is left out of the answer and doesn't make the request fail.
    EXPECT_EQ(Finish(manager->LoadDataFromCloud({"b", "x"})).Value.size(), 1u);
    EXPECT_EQ(Finish(manager->LoadPublicPlayerData(backend->PlayerId(), {"name"})).Value.at("name").value, "Ada");
    // An ID that looks like a path must not lead to other data. It's treated like a player without
    // public data.
    EXPECT_TRUE(Finish(manager->LoadPublicPlayerData("../somebody", {"name"})).Value.empty());
}

TEST_F(CloudSync, ReportsTheErrorOfAFailedRequest) {
    std::vector<bool> saved;
    Engine::Signal<bool>::Listener listener([&](bool successful) { saved.push_back(successful); });
    manager->SaveDataSavedSignal().AddListener(listener);
    for (int refusal : {BackendError::NoConnection, BackendError::TooMuch, BackendError::Conflict, BackendError::InvalidAccessToken}) {
        backend->Trouble.FailWith = refusal;
        EGSResponse<> response = Finish(manager->SaveDataToCloud({{"a", "1"}}));
        EXPECT_FALSE(response.Sucessfull || response.FailureReason.empty());
        EXPECT_EQ(response.ErrorCode, refusal);
    }
    // Each of the four failed requests must be reported at least once, and none as a success.
    EXPECT_THAT(saved, testing::AllOf(testing::SizeIs(testing::Ge(4)), testing::Each(false)));
    // The exception is thrown inside the task and reaches the caller only through Result.
    EXPECT_THROW(Engine::StageObject::Create("Cloud").AddComponent<BaseCloudSaveManager>().Load({}).Result(), std::runtime_error)
        << "The manager has no provider";
}

TEST_F(CloudSync, TransfersProgressToAnotherDevice) {
    // Kept in an optional, so that the storage can be destroyed before the game moves to another
    // device.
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

TEST_F(CloudSync, ReportsSinceWhenProgressIsNotUploaded) {
    backend->Trouble.FailWith = BackendError::NoConnection;
    EXPECT_FALSE(MirroredSave::UnsentSince(false));
    DateTime first = backend->ServerTime();
    for (int coins : {1, 2, 3}) {
        Send(coins);
        now += 3600;
    }
    auto since = MirroredSave::UnsentSince(false);
    ASSERT_TRUE(since);
    // The changes are an hour apart. The time must be that of the first one: if each failed upload
    // replaced it, it would be about two hours later.
    EXPECT_LT(*since - first, std::chrono::minutes(1));
    backend->Trouble = {};
    Send(4);
    EXPECT_FALSE(MirroredSave::UnsentSince(false));
}

TEST_F(CloudSync, KeepsAChangeMadeDuringAnUpload) {
    // Marked for a pause, so that the end of a frame doesn't store the value. It stays pending
    // during the upload.
    Coins().SetValue(1, DirtyFlag::OnApplicationPause);
    Engine::Task<EGSResponse<>> upload = manager->SyncDataWithServer();
    Coins().SetValue(2, DirtyFlag::OnApplicationPause);  // the variable is already marked as changed, so this doesn't mark it again
    EXPECT_TRUE(Finish(upload).Sucessfull);
    // The upload must not mark the variable as stored, because it sent 1 while the variable
    // already had 2. If it did, closing the game would lose the 2.
    Frame(5);
    Boot();
    EXPECT_EQ(Coins().GetValue(), 2);
}

TEST_F(CloudSync, KeepsDataSavedWhileTheGameCloses) {
    auto timers = std::make_unique<TimerStorage>("timers", TimerStorage::Options{.serverSync = true});
    timers->Save();
    Sync();
    Frame(5);
    timers->Data().count = 5;
    // Marked for a pause only, so nothing but the closing of the game writes the 5.
    timers->SetDirty(DirtyFlag::OnApplicationPause);
    Boot();
    // The new storage is created before the old one is destroyed. So it finds the 5 only if
    // closing the game has written it, and not the destructor of the old storage.
    timers = std::make_unique<TimerStorage>("timers", TimerStorage::Options{.serverSync = true});
    EXPECT_EQ(timers->Data().count, 5);
}

TEST_F(CloudSync, KeepsTheCloudValueIfTheLocalValueCannotBeSerialized) {
    EXPECT_TRUE(Sync(true));
    EXPECT_EQ(InCloud("fragile"), R"({"v":3})");
    Fragile::isBroken = true;
    // A variable that fails is left out, and the upload of the others still succeeds.
    EXPECT_TRUE(Sync(true));
    EXPECT_EQ(InCloud("fragile"), R"({"v":3})");
    // The first uploads include everything. This one includes the variable because it's marked as
    // changed, and must keep the cloud value as well.
    Engine::Assets::Load<FragileVariable>("fragile")->SetDirty(DirtyFlag::OnEndOfFrame);
    EXPECT_TRUE(Sync());
    EXPECT_EQ(InCloud("fragile"), R"({"v":3})");
}

TEST_F(CloudSync, KeepsTheLocalValueIfTheCloudValueIsInvalid) {
    Coins().SetValue(7, DirtyFlag::OnEndOfFrame);
    std::optional<TimerStorage> timers(std::in_place, "timers", TimerStorage::Options{.serverSync = true});
    timers->Data().count = 5;
    timers->Save();
    Sync();
    ChangeInCloud("coins", "{not a number");
    ChangeInCloud("timers", "{\"t\":");
    // The storage must be created again after the start, so that it meets the damaged cloud value.
    timers.reset();
    Boot();
    EXPECT_EQ(Coins().GetValue(), 7);
    EXPECT_EQ(TimerStorage("timers", {.serverSync = true}).Data().count, 5);
    Sync();
    EXPECT_EQ(InCloud("coins"), "7");
}

// A value that this game can't read may come from another version or device. If an upload replaces it, the cloud must keep a backup.
TEST_F(CloudSync, BacksUpAnUnreadableCloudValueBeforeReplacingIt) {
    // The changed config and the list type of the gems take effect at the next start, which is the
    // reinstallation below.
    Write("config", R"({"$type": "CloudSaveConfig", "metadataVariable": "times", "variablesToSyncWithServer": ["coins", "gems"]})");
    WriteVariable("gems", "PersistentIntListVariable");
    ChangeInCloud("coins", "{not a number");
    // The list is readable in part: "two" is skipped, and 1 and 3 remain. The cloud value still
    // needs a backup, because an upload would lose the skipped entry.
    ChangeInCloud("gems", Engine::Json::object({{"L", {1, "two", 3}}}));
    Reinstall();
    auto& gems = *Engine::Assets::Load<Saving::PersistentIntListVariable>("gems");
    EXPECT_EQ(gems.GetValue()->List, (std::vector<int>{1, 3}));
    Sync();
    EXPECT_EQ(InCloud("coins"), "{not a number");  // there is no better value on this device
    // The first round replaces the unreadable values and backs them up. The second replaces values
    // that this game wrote itself, and must not put them in place of the backups.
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
    // With the first one, the cloud has had seven unreadable values of the coins. The oldest keeps
    // its backup, and the last place is used again for the newest, which is "{6".
    for (int day = 1; day <= 6; ++day) {
        ChangeInCloud("coins", "{" + std::to_string(day));
        Reinstall();
        Coins().SetValue(day, DirtyFlag::OnEndOfFrame);
        Sync();
    }
    EXPECT_EQ(InCloud("coins_bkp"), "{not a number");
    EXPECT_EQ(InCloud("coins_bkp5"), "{6");
    EXPECT_EQ(InCloud("coins_bkp6"), "") << "The number of backups is limited";
}

TEST_F(CloudSync, NotifiesThePlayerIfNoSaveCanBeRead) {
    Send(7);
    NoticingManager::lostSaves = 0;
    // The game must end first. Otherwise it could replace the damaged files with good ones when it
    // closes.
    application.reset();
    // The older file is damaged too, because the game could fall back on it.
    for (const char* end : {"dat", "old"}) Engine::WriteFile(Engine::Paths::PersistentData() / (std::string("progress.") + end), "{broken");
    Boot();
    EXPECT_EQ(NoticingManager::lostSaves, 0);
    EXPECT_EQ(Coins().GetValue(), 7) << "The value is loaded from the cloud";
    // Now the cloud can't be read either, and the new phone has no save of its own. Only then is a
    // save lost.
    Finish(backend->SaveItems(EngineGameServices::PlayerArea::Private, {{"save", "{broken"}}));
    PlayOn("new phone");
    EXPECT_EQ(NoticingManager::lostSaves, 1);
    EXPECT_TRUE(Send(1));
    auto items = Finish(backend->LoadItems(EngineGameServices::PlayerArea::Private));
    // Only the value matters, not the key under which the backup is kept.
    EXPECT_TRUE(std::ranges::any_of(items, [](const auto& item) { return item.second.value == "{broken"; }))
        << "The cloud must keep the unreadable save";
}

TEST_F(CloudSync, IncludesAFailedUploadInTheNextUpload) {
    Sync();
    Coins().SetValue(7, DirtyFlag::OnEndOfFrame);
    // An upload can fail in three ways: it never arrives, it arrives but its answer is lost, or
    // only reading works. After the second, the cloud is newer than the device knows, which must
    // not look like the save of another device.
    for (EngineGameServices::BackendTrouble trouble : {EngineGameServices::BackendTrouble{.FailWith = BackendError::NoConnection},
                                                       {.LosesAnswers = true},
                                                       {.FailWith = BackendError::Unavailable, .OnlyWrites = true}}) {
        backend->Trouble = trouble;
        EXPECT_FALSE(Sync());
        EXPECT_FALSE(manager->IsAllSaved());
    }
    backend->Trouble = {};
    EXPECT_TRUE(Sync()) << "One of the failed uploads had arrived";
    EXPECT_EQ(InCloud("coins"), "7");
    EXPECT_EQ(manager->newStarts, 0);
}

// Without a connection, the device retries only every few seconds.
TEST_F(CloudSync, RetriesOnlyEveryFewSecondsWithoutAConnection) {
    Send(1);
    PlayOn("tablet");
    backend->Trouble = {.FailWith = BackendError::NoConnection};
    int before = backend->Requests();
    SetCoins(2);
    // The frames last ten seconds in total. At least two requests show that the device retries,
    // and at most six that it doesn't do so in each frame.
    for (int i = 0; i < 100; ++i) Frame(0.1);
    EXPECT_THAT(backend->Requests() - before, testing::AllOf(testing::Gt(1), testing::Lt(7)));
}

// The answer to an upload was lost, so the cloud contains a newer save than this device knows of. The player must not be asked about it, because it
// comes from the same device.
TEST_F(CloudSync, RecognizesItsOwnSaveAfterAnswersWereLost) {
    Sync();
    SetCoins(1);
    // The upload with 1 coin arrives, but the device is told that it failed.
    backend->Trouble = {.LosesAnswers = true};
    EXPECT_FALSE(Sync());
    backend->Trouble = {.FailWith = BackendError::NoConnection};
    // The 18 uploads that follow don't arrive. The device must remember the one that did, however
    // many it has tried since then, and also after the restart.
    for (int coins = 2; coins < 20; ++coins) {
        EXPECT_FALSE(Send(coins));
    }
    Boot();
    EXPECT_TRUE(Sync());
    EXPECT_EQ(InCloud("coins"), "19");
    EXPECT_EQ(manager->questions.size(), 0);
}

TEST_F(CloudSync, DoesNotAskIfTheGameIsKilledDuringAnUpload) {
    Sync(true);
    for (int frames = 0; frames < 5; ++frames) {
        // This value is stored by the frame within SetCoins, but the next one isn't yet. In the
        // third round, 21 is on the device when the upload starts with 22, so the kill can leave
        // the cloud ahead of the device.
        SetCoins(frames * 10 + 1);
        Coins().SetValue(frames * 10 + 2, DirtyFlag::OnEndOfFrame);
        backend->Trouble = {.LosesAnswers = true};
        // The task isn't awaited, so that the game can be killed at a different stage of the
        // upload in each round.
        manager->SyncDataWithServer();
        Frames(frames);
        PullThePlug();
        Boot(true);
        EXPECT_THAT(manager->questions, testing::IsEmpty()) << "after " << frames << " frames";
    }
}

TEST_F(CloudSync, RecognizesAnUploadedSaveThatArrivesLate) {
    CloudSaveSO memory;
    memory.SetLast({.Revision = "1.a"});
    memory.SetSent({.Revision = "2.b"});
    // Setting the same older revision again must not erase the memory of the upload that is still
    // unanswered.
    memory.SetLast({.Revision = "1.a"});
    memory.RecognizeOwnUpload({.Revision = "2.b"});
    EXPECT_EQ(memory.Last().Revision, "2.b");
}

TEST_F(CloudSync, DoesNotDownloadASaveThatTheDeviceAlreadyHas) {
    Send(1);
    auto& reader = manager->GetObject().AddComponent<SlowReader>();
    manager->SetProvider(&reader);
    Finish(manager->CheckForNewerSave(Handover::LongPause));
    // The history and the revision are enough to see that the device is up to date. The save
    // itself is not among the requested keys.
    EXPECT_THAT(reader.asked, testing::ElementsAre(CloudCopy::HistoryKey, CloudCopy::RevisionKey));
    ChangeInCloud("coins", "9");
    Finish(manager->CheckForNewerSave(Handover::LongPause));
    EXPECT_EQ(manager->newStarts, 1);
}

TEST_F(CloudSync, IgnoresAnAnswerThatIsOlderThanTheLastUpload) {
    Send(1);
    manager->SetProvider(&manager->GetObject().AddComponent<SlowReader>());
    SetCoins(2);
    // The request reads the revision of the save with 1 coin, and the reader holds the answer back
    // for a second. The upload of 2 coins finishes meanwhile, so the answer names an older
    // revision than the device knows.
    Engine::Task<bool> look = manager->CheckForNewerSave(Handover::LongPause);
    EXPECT_TRUE(Sync());
    Finish(std::move(look));
    SetCoins(3);
    // Longer than the delay of the reader, so that an answer that is still held back arrives.
    Frame(1.1);
    Frames(5);
    EXPECT_TRUE(Sync());
    EXPECT_EQ(InCloud("coins"), "3");
    EXPECT_THAT(manager->questions, testing::IsEmpty());
}

TEST_F(CloudSync, APurchaseTriggersAnUploadOnceItIsDelivered) {
    Sync();
    Coins().SetValue(7, DirtyFlag::OnEndOfFrame);
    // A failed purchase doesn't trigger an upload, so the change stays pending.
    store.ended.Dispatch(false);
    Frames(10);
    EXPECT_FALSE(manager->IsAllSaved());
    store.ended.Dispatch(true);
    // The upload doesn't start right away, because the purchased goods must be in the save before
    // it is sent.
    Frame();
    EXPECT_FALSE(manager->IsAllSaved());
    Frames(10);
    EXPECT_TRUE(manager->IsAllSaved());
    EXPECT_EQ(InCloud("coins"), "7");
    backend->SetAnswerSeconds(1);
    for (int coins : {8, 9}) {
        Coins().SetValue(coins, DirtyFlag::OnEndOfFrame);
        store.ended.Dispatch(true);
        Frames(5);
    }
    Frames(30);
    EXPECT_EQ(InCloud("coins"), "9") << "The second purchase ended during the upload of the first one";
    Engine::DestroyNow(manager.Get());
    // The store outlives the manager. A listener that remained would be called for a destroyed
    // manager.
    EXPECT_FALSE(store.ended.HasListeners());
}

TEST_F(CloudSync, DoesNotCountAutomaticChangesAsProgress) {
    Send(1, true);
    // The frame that stores the change is part of the call, so the change is stored while it still
    // counts as automatic.
    ICloudSaveData::ChangeAutomatically([&] { SetCoins(81); });
    EXPECT_TRUE(manager->IsAllSaved());
    ChangeInCloud("coins", "90");
    Boot();
    // The 81 coins of the device are replaced without a question, because no progress of the
    // player is lost with them.
    EXPECT_EQ(Coins().GetValue(), 90);
    EXPECT_TRUE(manager->questions.empty());
}

// The player is only asked to choose a save after playing on both phones. Data that change automatically on one phone, such as a gift, are no reason
// to ask.
TEST_F(CloudSync, AsksWhichSaveToUseOnlyIfBothDevicesWerePlayed) {
    // With a gift, only the first device was played, so its 5 coins replace the 81 in the cloud.
    // Without a gift, both devices went from 1 to 5. The amounts are equal, but coins are a sum,
    // so the player must choose.
    for (bool isGift : {true, false}) {
        PlayOn("player");
        Send(1, true);
        SetCoins(5);
        PlayOn("tablet");
        EXPECT_EQ(Coins().GetValue(), 1);
        if (isGift) ICloudSaveData::ChangeAutomatically([&] { SetCoins(81); });
        else SetCoins(5);
        EXPECT_TRUE(Sync(true));
        PlayOn("player");
        manager->goesOnHere = true;
        Frames(5);
        EXPECT_THAT(manager->questions, testing::ElementsAreArray(isGift ? std::vector<std::string>() : std::vector<std::string>{"5 or 5"}));
        EXPECT_EQ(Coins().GetValue(), 5);
        EXPECT_TRUE(Sync());
        EXPECT_EQ(InCloud("coins"), "5");
    }
}

TEST_F(CloudSync, RetriesAtTheStartUntilTheCloudIsRead) {
    backend->Trouble = {.FailWith = BackendError::NoConnection};
    // The manager of the fixture has already loaded its save in Boot, so a second one is needed to
    // observe a start.
    auto& second = Engine::StageObject::Create("Second").AddComponent<NoticingManager>();
    second.SetProvider(manager->Provider());
    Engine::Task<> load = second.Load({});
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_FALSE(load.IsDone());
    EXPECT_EQ(second.loadErrors.at(0), BackendError::NoConnection);
    backend->Trouble = {};
    Finish(load);
}

TEST_F(CloudSync, WaitsForABusyOrSilentServerForFifteenSecondsAtTheStart) {
    auto& second = Engine::StageObject::Create("Second").AddComponent<NoticingManager>();
    second.SetProvider(manager->Provider());
    // The server doesn't answer within the test, so the manager has to give up waiting by itself.
    backend->SetAnswerSeconds(100);
    Engine::Task<> load = second.Load({});
    now += 3600;  // the player leaves the game for an hour
    // These frames are just short of the fifteen seconds. The hour on the clock must not count,
    // because the game didn't run during it.
    Frames(148);
    EXPECT_THAT(second.loadErrors, testing::IsEmpty());
    backend->SetAnswerSeconds(0);
    backend->Trouble = {.FailWith = BackendError::TooManyRequests};
    int requests = backend->Requests();
    Frames(150);
    // Reported once the time is over. The code is 0, because there was no answer that could have
    // named an error.
    EXPECT_THAT(second.loadErrors, testing::ElementsAre(0));
    EXPECT_LE(backend->Requests() - requests, 3) << "The pauses must grow";
    Frames(5);
    // The refusals get fifteen seconds of their own. The player is told only after these, and not
    // at the first refusal.
    EXPECT_THAT(second.loadErrors, testing::ElementsAre(0, BackendError::TooManyRequests));
    backend->Trouble = {};
    Finish(load);
    EXPECT_EQ(second.loadErrors.size(), 2u) << "The last request was refused, and must be repeated without an error";
}

// Several devices of one player

TEST_F(CloudSync, ContinuesFromTheSaveOfTheOtherDevice) {
    Gems().SetValue(1, DirtyFlag::OnEndOfFrame);
    Send(100);
    PlayOn("tablet");
    EXPECT_EQ(Coins().GetValue(), 100);
    Send(50);
    PlayOn("player");
    EXPECT_EQ(Coins().GetValue(), 50);
    EXPECT_EQ(Gems().GetValue(), 1);
    // A save that was taken from the cloud is no change of this device, so nothing is left to
    // upload.
    EXPECT_TRUE(manager->IsAllSaved());
}

// The question depends on which of the two saves has changed since both were equal. Times and clocks don't matter.
TEST_F(CloudSync, AsksWhichSaveToUseOnlyIfBothHaveChanged) {
    struct {
        int here, there;  // number of coins; both saves had 1 before
        const char* question;
        // The expected result if the player prefers this device. With 5 here and 9 there, the
        // question is asked and 5 remains. With 1 here and 9 there, only the cloud has changed, so
        // 9 is loaded without a question.
        int after;
    } cases[] = {{1, 1, "", 1}, {5, 1, "", 5}, {1, 9, "", 9}, {5, 9, "5 or 9", 5}, {7, 7, "7 or 7", 7}};
    for (bool isHereFirst : {true, false}) {
        for (auto clock : {std::chrono::hours(0), std::chrono::hours(24), std::chrono::hours(-24)}) {
            for (const auto& [here, there, question, after] : cases) {
                SCOPED_TRACE(fmt::format("{} {} {} {}", here, there, isHereFirst, clock.count()));
                backend->SetClockBehind(clock);
                // Makes both saves equal again, whatever the previous case left behind.
                ASSERT_TRUE(Send(1, true));
                if (isHereFirst) SetCoins(here);
                // Changes the device's save in every case. Seconds aren't progress, so this must
                // not cause a question when the coins are unchanged.
                Seconds().SetValue(Seconds().GetValue() + 1, DirtyFlag::OnEndOfFrame);
                now += 100;
                ChangeInCloud("coins", std::to_string(there));
                now += 100;
                if (!isHereFirst) SetCoins(here);
                Boot(true);
                EXPECT_THAT(manager->questions,
                            testing::ElementsAreArray(*question ? std::vector<std::string>{question} : std::vector<std::string>()));
                EXPECT_EQ(Coins().GetValue(), after);
                Frame(5);
                EXPECT_TRUE(Sync());
                EXPECT_EQ(InCloud("coins"), std::to_string(after));
                EXPECT_EQ(manager->newStarts, 0);
            }
        }
    }
}

TEST_F(CloudSync, OverwritesNoSaveBeforeThePlayerHasChosen) {
    Send(1);
    ChangeInCloud("coins", "9");
    SetCoins(5);
    for (int start = 0; start < 3; ++start) {
        // The player closes the game without an answer. Both saves must then be as before, and
        // uploads stay refused until there is an answer.
        Boot(std::nullopt);
        EXPECT_THAT(manager->questions, testing::ElementsAre("5 or 9")) << "The question is shown again after a restart";
        EXPECT_FALSE(Sync(true));
        EXPECT_EQ(InCloud("coins"), "9");
        EXPECT_EQ(Coins().GetValue(), 5);
    }
    // Now the player chooses the save in the cloud. The running game can't switch to it, so it
    // requests a restart and uploads nothing more.
    manager->goesOnHere = false;
    EXPECT_FALSE(Sync());
    Frames(5);
    EXPECT_EQ(manager->newStarts, 1);
    SetCoins(6);  // this change is ignored, because the game is about to restart
    Boot();
    EXPECT_EQ(Coins().GetValue(), 9);
    EXPECT_TRUE(manager->questions.empty());
}

TEST_F(CloudSync, KeepsProgressIfThreeDevicesTakeTurns) {
    int coins = 0;
    Send(++coins);
    for (int turn = 0; turn < 9; ++turn) {
        // The order is phone, desk, tablet, and so on: turn 1 gives 2 and turn 2 gives 4 % 3 = 1.
        // Each device returns after two others have played.
        PlayOn(std::array{"phone", "tablet", "desk"}[turn * 2 % 3]);
        Frames(5);  // registers this device in the save
        EXPECT_EQ(Coins().GetValue(), coins);
        // Must be set after the change of device, which creates a new backend. Answers are lost in
        // every second turn, so each of the three devices experiences both cases.
        backend->Trouble = {.LosesAnswers = turn % 2 == 0};  // the upload has arrived although its response is lost
        Send(++coins);
        EXPECT_TRUE(manager->questions.empty());
    }
}

TEST_F(CloudSync, BlocksInputAfterAPauseUntilTheCloudIsChecked) {
    Send(1);
    backend->SetAnswerSeconds(0.3f);
    CountingButton button;
    // A single frame of 100 seconds, which looks to the game like a return after a long pause.
    Frame(100);
    button.Tap();
    // The tap isn't dropped, but held back until the cloud has answered.
    EXPECT_EQ(button.clicks, 0);
    Frames(10);
    EXPECT_EQ(button.clicks, 1) << "There is no newer save, so the tap is executed";
    now += 100;
    Frame();
    ChangeInCloud("coins", "9");
    backend->ExpireSessions();
    // Renews the session without creating an account. The check must continue after this and keep
    // the input blocked.
    Engine::Signal<>::Listener renew([this] { backend->SignInAnonymously({.CreateAccount = false}); });
    backend->SessionExpired.AddListener(renew);
    now += 100;
    Frame();
    backend->SetAnswerSeconds(1.5f);  // each answer takes 1.5 seconds
    button.Tap();
    Frames(100);
    // The held tap isn't executed, because it was meant for a game that is about to be replaced by
    // the newer save.
    EXPECT_EQ(button.clicks, 1);
    EXPECT_EQ(manager->newStarts, 1);
    Boot();
    EXPECT_EQ(Coins().GetValue(), 9);
}

TEST_F(CloudSync, DoesNotOfferThePreviousPlayersSave) {
    struct : Engine::Tracked, Accounts::IPlayerAccount {
        std::string PlayerId() const override { return "somebody else"; }
        std::string PlayerName() const override { return ""; }
        std::string FallBackUserName() const override { return ""; }
        bool HasChangedName() const override { return false; }
        Engine::Task<bool> ChangePlayerName(std::string) override { co_return false; }
        Engine::Signal<const std::string&>& NameChangedSignal() override { return nameChanged; }
        Engine::Signal<const std::string&> nameChanged;
    } account;
    Send(1);
    SetCoins(2);
    ChangeInCloud("coins", "9");
    // The account now names a different player than the one who was playing when the two saves
    // were made.
    Core::AGame::RegisterService<Accounts::IPlayerAccount>(&account);
    EXPECT_TRUE(Finish(manager->CheckForNewerSave(Handover::LongPause)));
    Frames(5);
    EXPECT_THAT(manager->questions, testing::IsEmpty());
    EXPECT_EQ(manager->newStarts, 0);
}

// The game must ask for new purchases even if the cloud has no newer save, because the other device may have failed before it uploaded its save.
TEST_F(CloudSync, RequestsPurchasesOfOtherDevicesAfterAPause) {
    // Counts two kinds of requests: asking for purchases of other devices, and reporting those of
    // this device again.
    struct : Engine::Tracked, Rewards::IGrantLedger {
        bool Has(const std::string&) const override { return false; }
        void Write(const std::string&, const Rewards::RewardList&) override {}
        bool IsAllKnown() const override { return true; }
        Engine::Task<bool> Synchronize() override {
            ++asked;
            co_return true;
        }
        void ReportAgain() override { ++reported; }
        int asked = 0, reported = 0;
    } ledger;
    Sync();
    Core::AGame::RegisterService<Rewards::IGrantLedger>(&ledger);
    Finish(manager->CheckForNewerSave(Handover::LongPause));
    EXPECT_EQ(ledger.asked, 1);

    BackUp();
    Send(1);
    ChangeInCloud("coins", "9");
    SetCoins(2);
    // Keeps the save of this device, so the game doesn't restart. Purchases of the other device
    // must then be requested by the running game.
    manager->goesOnHere = true;
    Finish(manager->CheckForNewerSave({}));
    Frames(5);
    EXPECT_EQ(ledger.asked, 2) << "The save of the other device may contain new purchases";
    Restore();
    Finish(manager->CheckForNewerSave({}));
    EXPECT_EQ(ledger.reported, 1) << "The backup may lack purchases of this device";
}

TEST_F(CloudSync, UnblocksInputSoonIfThereIsNoConnection) {
    Sync();
    // The answer would take far longer than the player should wait. The input must be released
    // before it arrives.
    backend->SetAnswerSeconds(30);
    backend->Trouble = {.FailWith = BackendError::NoConnection};
    CountingButton button;
    Frame(100);
    button.Tap();
    EXPECT_EQ(button.clicks, 0);
    Frames(25);
    EXPECT_EQ(button.clicks, 1);
    button.Tap();
    // The check has been given up, so this tap takes effect at once.
    EXPECT_EQ(button.clicks, 2);
}

TEST_F(CloudSync, DoesNotBlockInputDuringABattle) {
    Sync();
    backend->SetAnswerSeconds(0.3f);
    manager->isAtRest = false;
    CountingButton button;
    Frame(100);
    // The game isn't at rest, so the tap is executed immediately, although the pause was just as
    // long as in the other tests.
    button.Tap();
    EXPECT_EQ(button.clicks, 1);
}

// Otherwise the player couldn't answer the message that the account was deleted on another device.
TEST_F(CloudSync, UnblocksInputAtOnceIfTheSessionIsRefused) {
    Sync();
    backend->SetAnswerSeconds(0.2f);
    // Replaces the cloud with an empty one, in which neither the account nor its sessions exist.
    EngineGameServices::DeviceWorld().Write(folder / "cloud.json");
    Engine::Signal<>::Listener renew([this] { EngineGameServices::ToResponse(backend->SignInAnonymously({.CreateAccount = false})); });
    backend->SessionExpired.AddListener(renew);
    CountingButton button;
    Frame(100);
    button.Tap();
    EXPECT_EQ(button.clicks, 0);
    Frames(10);
    EXPECT_EQ(button.clicks, 1);
}

TEST_F(CloudSync, KeepsCloudValuesOfANewerVersion) {
    Sync(true);
    ChangeInCloud("pets", "cat");
    SetCoins(2);
    Boot();
    // Unlike "pets", this value appears after the start, so the device hasn't seen it before its
    // next upload. Both must survive although the config doesn't list them.
    ChangeInCloud("plants", "fern");
    EXPECT_TRUE(Send(3));
    EXPECT_EQ(InCloud("coins"), "3");
    EXPECT_EQ(InCloud("pets") + InCloud("plants"), "catfern");
}

TEST_F(CloudSync, UsesTheCloudSaveEvenIfTheDeviceWasFull) {
    std::filesystem::path inTheWay = Engine::Paths::PersistentData() / "progress.dat.new";
    // A folder that isn't empty occupies the name of the file to be written, so each attempt to
    // save fails as on a full device.
    std::filesystem::create_directories(inTheWay / "photos");
    EXPECT_NO_THROW(manager->InvalidateData());
    std::filesystem::remove_all(inTheWay);
    SetCoins(7);
    Frame(2);
    ChangeInCloud("coins", 5);
    Boot();
    EXPECT_EQ(Coins().GetValue(), 5);
}

// Uploads of a full device arrive, but its file keeps an older state. When there is room again, the game continues the last upload without a question.
TEST_F(CloudSync, ContinuesTheLastUploadAfterTheDeviceWasFull) {
    std::filesystem::path player = Engine::Paths::PersistentData(), inTheWay = player / "progress.dat.new";
    // Uploads twice while the device can't store anything. With 4, the cloud gets 3 and then 4,
    // but the file of the device stays at 2.
    auto sendWhileFull = [&](int coins) {
        std::filesystem::create_directories(inTheWay / "photos");
        EXPECT_TRUE(Send(coins - 1));
        EXPECT_TRUE(Send(coins));
        // The game must end before the folder is removed. Otherwise it could store its current
        // state when it closes, and the file would not be older than the cloud.
        application.reset();
        std::filesystem::remove_all(inTheWay);
    };
    Send(1, true);
    SetCoins(2);  // stored on the device before it was full, but not uploaded
    sendWhileFull(4);
    Boot(true);
    EXPECT_EQ(Coins().GetValue(), 4);
    EXPECT_THAT(manager->questions, testing::IsEmpty());

    SetCoins(5);
    // The file stays at 5 while the cloud gets 7. The tablet then continues with 8, so the cloud
    // contains everything that this device has done.
    sendWhileFull(7);
    PlayOn("tablet");
    Send(8);
    PlayOn("player");
    EXPECT_EQ(Coins().GetValue(), 8) << "Another device has continued the upload";
    EXPECT_THAT(manager->questions, testing::IsEmpty());

    // A phone that was set up from a backup identifies itself as the same device. Its progress isn't in the upload.
    Sync(true);
    std::filesystem::copy(player, folder / "restored", std::filesystem::copy_options::recursive);
    PlayOn("restored");
    backend->Trouble = {.FailWith = BackendError::NoConnection};
    // This progress exists only on the restored phone, because its upload can't arrive. The common
    // device identity must not make the later save with 11 coins look like its continuation.
    SetCoins(20);
    PlayOn("player");
    SetCoins(9);
    sendWhileFull(11);
    PlayOn("restored");
    Frames(5);
    EXPECT_THAT(manager->questions, testing::ElementsAre("20 or 11"));
}

// The server was restored from a backup and has lost progress that the device still has. The device must keep its save and upload it.
TEST_F(CloudSync, KeepsTheDevicesSaveAfterTheServerWasRestored) {
    Send(1, true);
    BackUp();
    for (int coins : {2, 3}) {
        Send(coins);
    }
    // The cloud falls back to 1 coin, while the device knows that its 3 coins were already
    // accepted.
    Restore();
    Boot();
    EXPECT_EQ(Coins().GetValue(), 3);
    EXPECT_TRUE(Sync());
    EXPECT_EQ(InCloud("coins"), "3");

    Restore();
    // This save is based on the backup with 1 coin, so it lacks the progress up to 3, and the
    // device lacks the progress up to 9.
    ChangeInCloud("coins", "9");
    Boot(true);
    EXPECT_THAT(manager->questions, testing::ElementsAre("3 or 9")) << "Another device has gone on with the backup";
}

// The server is restored from a backup while a game is running. The game must notice this before the server accepts its save.
TEST_F(CloudSync, DetectsAServerRestoreBeforeTheSaveIsAccepted) {
    Send(1);
    PlayOn("tablet");
    Frames(5);
    BackUp();
    std::filesystem::copy(Engine::Paths::PersistentData(), folder / "other", std::filesystem::copy_options::recursive);
    PlayOn("other");
    Send(5);
    PlayOn("tablet");
    BackUp();
    // The content of the server stays the same and only its history changes, so the game can't
    // notice the restore by the values.
    Restore();
    EXPECT_TRUE(Send(7));
    // The save names the old and the new history, which shows that the restore was noticed before
    // the upload.
    EXPECT_EQ(SaveInCloud()["histories"].size(), 2);
}

// A device was offline for an evening, and has never uploaded its progress. This progress must not be lost if the server is restored from a backup.
TEST_F(CloudSync, KeepsOfflineProgressAfterTheServerWasRestored) {
    Send(1);
    PlayOn("tablet");
    Frames(5);
    BackUp();
    PlayOn("phone");
    backend->Trouble = {.FailWith = BackendError::NoConnection};
    SetCoins(3);
    now += 100;
    PlayOn("tablet");
    Send(4);
    // The server returns to 1 coin. The phone has 3 and the tablet 4, and neither contains the
    // progress of the other, so the tablet must ask after the phone has uploaded.
    Restore();
    PlayOn("phone");
    EXPECT_TRUE(Sync());
    PlayOn("tablet");
    Frames(5);
    EXPECT_THAT(manager->questions, testing::ElementsAre("4 or 3"));
}

// Different versions of the game number their saves differently, and older ones don't store the history. So a lower number doesn't mean that the
// server was restored from a backup.
TEST_F(CloudSync, DoesNotTreatALowerRevisionAsAServerRestore) {
    for (bool remembersHistory : {true, false}) {
        SetCoins(1);
        // Raises the revision number well above the 2 that is written below.
        for (int i = 0; i < 5; ++i) EXPECT_TRUE(Sync(true));
        if (!remembersHistory) {
            auto& times = *Engine::Assets::Load<CloudSaveVariable>("times");
            SharedSave last = times.GetValue()->Last();
            // Simulates a device whose last save was remembered without a history.
            last.History.clear();
            times.GetValue()->SetLast(std::move(last));
            Frame();
        }
        Engine::Json save = SaveInCloud();
        save["values"]["coins"] = "9";
        save["revision"] = "2.another";
        for (const char* member : {"base", "history", "histories", "devices", "deeds", "playedIn"}) save.erase(member);
        Finish(backend->SaveItems(EngineGameServices::PlayerArea::Private, {{"save", save}}));
        Boot();
        EXPECT_EQ(Coins().GetValue(), 9);
        EXPECT_THAT(manager->questions, testing::IsEmpty());
    }
}

// After the server was restored from a backup, it doesn't matter which device connects first. The player isn't asked, because the newest save
// contains the progress of all others.
TEST_F(CloudSync, UploadsTheNewestSaveAfterTheServerWasRestored) {
    // A value that exists from the start and isn't changed by the player.
    Write("gems", R"({"$type": "PersistentIntVariable", "saveID": "gems", "dataContainerDefinition": "progress", "defaultValue": 5})");
    auto playOn = [&](const char* device, int coins) {
        now += 100;
        PlayOn(device);
        EXPECT_TRUE(Send(coins));
    };
    // The tablet's 4 coins continue the phone's 3, so they contain all progress. The result must
    // be 4 no matter which device connects first after the restore.
    for (std::vector<const char*> devices : {std::vector{"phone", "tablet"}, {"tablet", "phone"}}) {
        playOn("phone", 1);
        playOn("tablet", 1);
        BackUp();
        playOn("phone", 3);
        playOn("tablet", 4);
        Restore();
        // The first device connects twice, because the newest save may reach the cloud only after
        // its first visit.
        for (const char* device : {devices[0], devices[1], devices[0]}) {
            PlayOn(device);
            Gems().GetValue();
            Frames(5);
            for (int i = 0; i < 5; ++i) EXPECT_TRUE(Sync(true));  // raises the revision number, which must not decide which save is continued
            EXPECT_THAT(manager->questions, testing::IsEmpty());
        }
        EXPECT_EQ(Coins().GetValue(), 4);
        EXPECT_EQ(InCloud("coins"), "4");
    }
}

// A phone's backup can be restored on another phone. Then both phones identify themselves as the same device. No progress may be lost.
TEST_F(CloudSync, KeepsProgressIfAPhoneIsSetUpFromABackup) {
    Send(1, true);
    std::filesystem::copy(Engine::Paths::PersistentData(), folder / "restored", std::filesystem::copy_options::recursive);
    // The phones take turns with 2, 3, 4 and 5 coins. Each must first receive what the other one
    // has uploaded, although both have the same identity.
    for (int coins = 2; const char* phone : {"player", "restored", "player", "restored"}) {
        PlayOn(phone);
        EXPECT_EQ(Coins().GetValue(), coins - 1);
        EXPECT_TRUE(Send(coins++));
        EXPECT_THAT(manager->questions, testing::IsEmpty());
    }
    PlayOn("player");
    // The 7 coins aren't uploaded before the other phone uploads 8. Now both have progress of
    // their own, and the player must choose.
    SetCoins(7);
    PlayOn("restored");
    Send(8);
    PlayOn("player");
    Frames(5);
    EXPECT_THAT(manager->questions, testing::ElementsAre("7 or 8"));
}

TEST_F(CloudSync, UploadsAgainIfRequestedDuringAnUpload) {
    struct Trigger : ASyncTrigger {
        void Register() override {}
        void Unregister() override {}
        void OnDataSynced() override { ++synced; }
        int synced = 0;
    };
    Sync();
    CloudSaveConfig::Triggers triggers;
    // The reference stays valid when the list is moved into the config, because the trigger itself
    // remains in the same place in memory.
    auto& trigger = static_cast<Trigger&>(*triggers.emplace_back(std::make_unique<Trigger>()));
    Engine::Assets::Load<CloudSaveConfig>("config")->SetSyncTriggers(std::move(triggers));
    backend->SetAnswerSeconds(1);
    Coins().SetValue(1, DirtyFlag::OnEndOfFrame);
    Engine::Task<EGSResponse<>> upload = manager->SyncDataWithServer();
    Frame();
    Coins().SetValue(2, DirtyFlag::OnEndOfFrame);
    // The first upload is still waiting for its answer and doesn't contain the 2. This request
    // must lead to a second upload instead of ending with the first.
    Engine::Task<EGSResponse<>> next = manager->SyncDataWithServer();
    Finish(upload);
    EXPECT_EQ(trigger.synced, 0) << "The second change isn't uploaded yet";
    Finish(next);
    EXPECT_EQ(InCloud("coins"), "2");
}

}  // namespace
}  // namespace Orvo::CloudSave
