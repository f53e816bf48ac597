/*
 * Takes variables through a save file and back and compares the exact text of their entries. A
 * test either puts entries into the file with Save and reads them through variables, or changes
 * variables and looks at the file with Saved. A variable takes its value from the file only when
 * it is first needed, so the order of Save, Make and the first access matters. Floor, House and
 * Town form a tree in which a change to a floor must reach the variable that holds the town.
 * Banner and BannerSave do the same for references to data sheets.
 */
#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/types/Type.h"
#include "framework/core/game/GameRebootUtility.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/saving/tests/SavingTest.h"

namespace Orvo::Saving {
namespace {

// A value that can be read but throws whenever it is written, to see what one failing variable
// does to the rest of its file.
class Stubborn {
public:
    bool operator==(const Stubborn&) const = default;
    friend void WriteJson(Engine::JsonWriter&, const Stubborn&) { throw std::runtime_error("can't be written"); }
    friend void ReadJson(const Engine::JsonReader&, Stubborn&) {}
};
class StubbornVariable : public APersistentStructVariable<Stubborn> {};

class PersistentVariables : public SavingTest {
protected:
    // Each call creates a new definition, even if the path is already in use. Definitions with the
    // same path share one storage.
    DataContainerDefinition& File(std::string path = "progress", DataContainerDefinitionUnloadMode unload = {}) {
        auto& file = Engine::DataSheet::Create<DataContainerDefinition>(path);
        file.SetUniqueFilePath(path);
        return file;
    }
    template <class T>
    T& Make(std::string id, DataContainerDefinition& file) {
        T& variable = Engine::DataSheet::Create<T>(id);
        variable.SetPlace(id, file);
        return variable;
    }
    // Returns the saved text of each variable in the file, by the variable's ID.
    std::map<std::string, std::string> Saved(std::string path = "progress") {
        // Opens a storage of its own, so the result shows what has reached the file and not what
        // the variables still hold in memory. An entry without text is returned as "none".
        DataContainerStorage storage(path, {.password = "secret"});
        std::map<std::string, std::string> saved;
        for (const auto& [id, text] : storage.Data().items) saved[id] = text.value_or("none");
        return saved;
    }
    // A second call for the same path turns the content of the first into the previous save, from
    // which unreadable entries can be restored.
    void Save(std::map<std::string, std::string> texts, std::string path = "progress") {
        DataContainerStorage storage(path, {.password = "secret"});
        for (const auto& [id, text] : texts) storage.Data().items[id] = text;
        storage.Save();
    }
    using Texts = std::map<std::string, std::string>;
};

TEST_F(PersistentVariables, EachTypeIsSavedInItsFormat) {
    DataContainerDefinition& file = File();
    auto set = [](auto& variable, auto value) { variable.SetValue(value, DirtyFlag::OnEndOfFrame); };
    set(Make<PersistentBoolVariable>("bool", file), true);
    set(Make<PersistentIntVariable>("int", file), 125);
    set(Make<PersistentFloatVariable>("float", file), 1.0f);
    set(Make<PersistentStringVariable>("text", file), std::string("hi"));
    set(Make<PersistentDateTimeVariable>("date", file), DateTime(std::chrono::January / 31 / 2024, std::chrono::minutes(785)));
    // The list is changed in place, without SetValue, so it has to be marked dirty itself or the
    // change would not be noticed.
    auto& list = Make<PersistentIntListVariable>("list", file);
    list.GetValue()->List = {1, 2};
    list.GetValue()->SetDirty(DirtyFlag::OnEndOfFrame);
    Frame();
    // 785 minutes are 13 hours and 5 minutes, so the date ends in 13:05:00. The string entry keeps
    // its JSON quotes, while the date is stored without any.
    EXPECT_EQ(
        Saved(),
        (Texts{{"bool", "true"}, {"int", "125"}, {"float", "1.0"}, {"text", "\"hi\""}, {"date", "01/31/2024 13:05:00"}, {"list", R"({"L":[1,2]})"}}));

    // The definition and the variables are created anew after the restart, so the values below can
    // only come from the file.
    Restart();
    DataContainerDefinition& again = File();
    EXPECT_EQ(Make<PersistentIntVariable>("int", again).GetValue(), 125);
    EXPECT_EQ(Make<PersistentStringVariable>("text", again).GetValue(), "hi");
    EXPECT_EQ(Make<PersistentDateTimeVariable>("date", again).GetValue(), DateTime(std::chrono::January / 31 / 2024, std::chrono::minutes(785)));
    EXPECT_EQ(Make<PersistentIntListVariable>("list", again).GetValue()->List, (std::vector{1, 2}));
}

TEST_F(PersistentVariables, RemoteDataCanChangeTheirDefault) {
    // Nothing is saved under this ID, so GetValue falls back to the default, which Populate has
    // changed by then.
    auto& greeting = Make<PersistentStringVariable>("greeting", File());
    Engine::JsonSerializer().Populate(R"({"DefaultValue":"Hello"})", greeting);
    EXPECT_EQ(greeting.GetValue(), "Hello");
    EXPECT_EQ(Engine::JsonSerializer().Write(greeting), R"({"DefaultValue":"Hello"})");
}

TEST_F(PersistentVariables, CanBeConfiguredInData) {
    Write("data/progress", R"({"$type": "DataContainerDefinition", "uniqueFilePath": "progress"})");
    Write("data/games", R"({"$type": "PersistentIntVariable", "saveID": "games", "defaultValue": 4,
                                                              "dataContainerDefinition": "data/progress", "autoSave": true})");
    auto& games = *Engine::Assets::Load<PersistentIntVariable>("data/games");
    // Nothing marks the variable dirty here. Because of autoSave, the change alone must lead to a
    // save: the default 4 becomes 5.
    ++games;
    Frame();
    EXPECT_EQ(Saved(), (Texts{{"games", "5"}}));
}

TEST_F(PersistentVariables, AFileKeepsEntriesWithoutALoadedVariable) {
    Save({{"coins", "5"}, {"old", "1"}});
    auto& coins = Make<PersistentIntVariable>("coins", File());
    // ToString doesn't load the value and returns a placeholder until something else has. The
    // increment then reads the saved 5 before it adds 1; otherwise, it would start from the
    // default and give 1.
    EXPECT_EQ(coins.ToString(), "##_INVALID_VALUE_##");
    EXPECT_EQ((++coins).GetValue(), 6);
    coins.SetDirty(DirtyFlag::Immediate);
    EXPECT_EQ(Saved(), (Texts{{"coins", "6"}, {"old", "1"}}));
}

TEST_F(PersistentVariables, KeepTheSavedValueIfMarkedDirtyBeforeTheFirstRead) {
    Save({{"coins", "5"}});
    auto& coins = Make<PersistentIntVariable>("coins", File());
    // The value hasn't been read yet, so the variable must not write its default 0 over the saved
    // 5.
    coins.SetDirty(DirtyFlag::Immediate);
    EXPECT_EQ(Saved(), (Texts{{"coins", "5"}}));
}

TEST_F(PersistentVariables, SettingTheDefaultBeforeTheFirstReadIsSaved) {
    Save({{"tutorial", "true"}});
    auto& tutorial = Make<PersistentBoolVariable>("tutorial", File());
    int changes = 0;
    tutorial.OnBaseChangedEvent.Add([&](auto&) { ++changes; });
    // The new value equals the default but not the saved "true". If it were compared with the
    // default of a variable that hasn't been read yet, the change would be missed and the file
    // would keep "true".
    SavedVariablesExtensions::SetValueAndDirty(tutorial, false, DirtyFlag::OnEndOfFrame);
    Frame();
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Saved(), (Texts{{"tutorial", "false"}}));
}

TEST_F(PersistentVariables, KeepTheirValueIfExternalDataIsInvalid) {
    auto& coins = Make<PersistentIntVariable>("coins", File());
    coins.SetValue(7);
    // The inputs are an empty text, no JSON at all, an object that is cut off, and valid JSON of
    // the wrong type. Each must leave both the value and the dirty flag untouched.
    for (const char* broken : {"", "x", "{\"a\":", "\"seven\""})
        EXPECT_EQ(coins.TryLoadDataFromExternalString(broken, DirtyFlag::OnEndOfFrame), SaveRead::Nothing);
    EXPECT_EQ(coins.GetValue(), 7);
    EXPECT_FALSE(coins.IsDirty());
    EXPECT_EQ(coins.TryLoadDataFromExternalString("8", DirtyFlag::Immediate), SaveRead::Whole);
    EXPECT_EQ(Saved(), (Texts{{"coins", "8"}}));
}

TEST_F(PersistentVariables, BackUpAnUnreadableEntry) {
    Save({{"coins", "many"}, {"gems", "3"}});
    DataContainerDefinition& file = File();
    auto& coins = Make<PersistentIntVariable>("coins", file);
    coins.SetDefaultValue(10);
    // "many" is no number and there is no previous save to restore it from, so the default 10
    // applies. The other entry of the file is still read.
    EXPECT_EQ(coins.GetValue(), 10);
    EXPECT_EQ(Make<PersistentIntVariable>("gems", file).GetValue(), 3);
    coins.SetValue(11, DirtyFlag::Immediate);
    // The unreadable text isn't dropped when the entry is overwritten, but moves to the save ID
    // with ".bkp" added.
    EXPECT_EQ(Saved(), (Texts{{"coins", "11"}, {"coins.bkp", "many"}, {"gems", "3"}}));
}

TEST_F(PersistentVariables, SaveTheOthersIfWritingAVariableFails) {
    Save({{"stubborn", "1"}});
    DataContainerDefinition& file = File();
    // Writing this variable throws during the save. Its entry must keep the old text "1", and the
    // coins must be saved all the same.
    Make<StubbornVariable>("stubborn", file).SetDirty(DirtyFlag::OnEndOfFrame);
    auto& coins = Make<PersistentIntVariable>("coins", file);
    coins.SetValue(1, DirtyFlag::OnEndOfFrame);
    Frame();
    EXPECT_EQ(Saved(), (Texts{{"coins", "1"}, {"stubborn", "1"}}));
}

TEST_F(PersistentVariables, TwoWithOneSaveIDShareTheEntry) {
    DataContainerDefinition& file = File();
    auto& first = Make<PersistentIntVariable>("coins", file);
    auto& second = Make<PersistentIntVariable>("coins", file);
    first.SetValue(1, DirtyFlag::OnEndOfFrame);
    second.SetValue(2, DirtyFlag::OnEndOfFrame);
    Frame();
    EXPECT_EQ(Saved(), (Texts{{"coins", "2"}}));
    // Only the first variable is dirty now. The second still holds 2, but must not write it over
    // the 3.
    first.SetValue(3, DirtyFlag::OnEndOfFrame);
    Frame();
    EXPECT_EQ(Saved(), (Texts{{"coins", "3"}}));
}

TEST_F(PersistentVariables, AFileStaysWhileAnotherDefinitionUsesIt) {
    DataContainerDefinition& container = File();
    DataContainerDefinition& other = File();
    auto& gone = Make<PersistentIntVariable>("gone", container);
    auto& stays = Make<PersistentIntVariable>("stays", other);
    // Manual asks for no save of its own, so this value waits until something else saves the file.
    gone.SetValue(1, DirtyFlag::Manual);
    stays.SetValue(1, DirtyFlag::OnEndOfFrame);
    EXPECT_EQ(&container.Storage(), &other.Storage());
    // The variable and its definition go before anything was saved. The waiting value 1 must
    // remain in the shared storage and be written along with the change to the other variable.
    Engine::DestroyNow(&gone);
    Engine::DestroyNow(&container);
    stays.SetValue(2, DirtyFlag::OnEndOfFrame);
    Frame();
    EXPECT_EQ(Saved(), (Texts{{"gone", "1"}, {"stays", "2"}}));
    // No frame follows, so the destruction of the variable and of the last definition for this
    // file has to write the 3.
    stays.SetValue(3, DirtyFlag::Manual);
    Engine::DestroyNow(&stays);
    Engine::DestroyNow(&other);
    EXPECT_EQ(Saved()["stays"], "3");
}

TEST_F(PersistentVariables, AreStillSavedAfterASoftReboot) {
    Write("scenes/Main", R"({"objects": [{"name": "Game", "components": ["DefaultGame"]}]})");
    auto& coins = Make<PersistentIntVariable>("coins", File());
    // The same variable object lives through all three reboots and must be connected to saving
    // again after each. In the first round, 10 survives the reboot and 11 is saved; in the second,
    // it is 20 and 21.
    for (int boot = 1; boot <= 3; ++boot) {
        coins.SetValue(boot * 10, DirtyFlag::OnApplicationPause);
        Engine::Task<> reboot = Core::GameRebootUtility::Reboot();
        // The limit of 20 frames lets the test fail if the reboot never finishes, instead of
        // hanging.
        for (int i = 0; i < 20 && !reboot.IsDone(); ++i) Frame();
        ASSERT_TRUE(reboot.IsDone());
        Data::GlobalData::Instance()->Load();
        EXPECT_EQ(coins.GetValue(), boot * 10);
        (++coins).SetDirty(DirtyFlag::OnEndOfFrame);
        Frame();
        EXPECT_EQ(Saved(), (Texts{{"coins", std::to_string(boot * 10 + 1)}}));
    }
}

TEST_F(PersistentVariables, AChangeWhileTheGameEndsIsSaved) {
    class Farewell : public Engine::Component {
    public:
        // Runs while the game shuts down, when no end of frame follows that could save the change.
        // Restart must therefore write it before the old game is gone.
        void OnDisable() override { visits->SetValue(4, DirtyFlag::OnEndOfFrame); }
        PersistentIntVariable* visits = nullptr;
    };
    Engine::StageObject::Create("Farewell").AddComponent<Farewell>().visits = &Make<PersistentIntVariable>("visits", File());
    Restart();
    EXPECT_EQ(Saved(), (Texts{{"visits", "4"}}));
}

TEST_F(PersistentVariables, StayDeletedAfterARestartIfTheLocalSaveIsCleared) {
    auto& coins = Make<PersistentIntVariable>("coins", File());
    coins.SetValue(5, DirtyFlag::OnEndOfFrame);
    // The 5 is still waiting to be saved. Clearing must drop it too, or the end of the game would
    // write it back into the file.
    SavingManager::Instance().ClearDataStorages();
    EXPECT_EQ(coins.GetValue(), 0);
    Restart();
    EXPECT_EQ(Saved(), Texts());
}

TEST_F(PersistentVariables, DeleteOnlyUnusedEntries) {
    Save({{"coins", "5"}, {"old", "1"}, {"older", "1"}});
    DataContainerDefinition& file = File();
    EXPECT_EQ(Make<PersistentIntVariable>("coins", file).GetValue(), 5);
    // Only "old" is deleted. "coins" is named as well but belongs to a loaded variable, "unknown"
    // has no entry, and "older" isn't named.
    file.Storage().DeleteUnusedEntries(std::array<std::string, 3>{"old", "coins", "unknown"}, DirtyFlag::Immediate);
    EXPECT_EQ(Saved(), (Texts{{"coins", "5"}, {"older", "1"}}));
}

// The innermost node of the tree. Its height is written as "h" and is also accepted under the
// former name "a".
class Floor : public APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<Floor>& type) { type.Saved("h", &Floor::height).FormerName("a"); }
    int height = 0;
};
// Passes registration on to its floors when it is registered or unregistered itself, so that a
// whole branch is connected to or detached from the variable together.
class House : public APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<House>& type) { type.Saved("f", &House::floors); }
    void OnRegistered() override { RegisterNodes(floors); }
    void OnUnregistered() override { UnregisterNodes(floors); }
    void AddFloor() {
        // The house may already be registered, in which case OnRegistered won't run again for a
        // new floor. Without this call, later changes to the floor would not reach the variable.
        RegisterNode(floors.emplace_back(std::make_unique<Floor>()).get());
        SetDirty(DirtyFlag::OnEndOfFrame);
    }
    std::vector<std::unique_ptr<Floor>> floors;
};
// The root of the tree, which starts with one house, "home". Saved houses take the place of this
// default: reading {"t":{}} leaves a town without houses.
class Town : public APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<Town>& type) { type.Saved("t", &Town::houses).Replace(); }
    void WriteDefaults() override { houses["home"] = std::make_shared<House>(); }
    void Initialize() override { RegisterNodes(houses); }
    std::map<std::string, std::shared_ptr<House>> houses;
};
class TownVariable : public NotifiesWhenReplaced<APersistentTreeVariable<Town>> {};

TEST_F(PersistentVariables, SaveChangesInNestedObjects) {
    auto& variable = Make<TownVariable>("town", File());
    std::shared_ptr<Town> town = variable.GetValue();
    town->houses["home"]->AddFloor();
    // The house was marked dirty, not the variable. The flag has to climb from the house through
    // the town to get here.
    EXPECT_EQ(variable.DirtyFlagValue(), DirtyFlag::OnEndOfFrame);
    Frame();
    EXPECT_EQ(Saved(), (Texts{{"town", R"({"t":{"home":{"f":[{"h":0}]}}})"}}));

    // Clear drops the loaded tree but not the saved entry. The old town is detached, and the next
    // GetValue reads a new one from the file, including the floor added above.
    variable.Clear();
    EXPECT_FALSE(town->PersistentDataContainer());
    town = variable.GetValue();
    auto changeFloor = [&](int height) {
        Floor& floor = *town->houses["home"]->floors[0];
        floor.height = height;
        floor.SetDirty(DirtyFlag::Immediate);
        return Saved()["town"];
    };
    EXPECT_EQ(changeFloor(3), R"({"t":{"home":{"f":[{"h":3}]}}})");
    EXPECT_EQ(variable.TryLoadDataFromExternalString(R"({"t":{"home":{"f":[{"h":7}]}}})", DirtyFlag::Manual), SaveRead::Whole);
    // The external data has built new houses, so the town is fetched again. The change to 8 is
    // saved only if the floors read from that data were registered too.
    town = variable.GetValue();
    EXPECT_EQ(changeFloor(8), R"({"t":{"home":{"f":[{"h":8}]}}})");

    // Members of an external save that can't be read keep their current values.
    EXPECT_EQ(variable.TryLoadDataFromExternalString(R"({"t":{"home":{"f":"none"},"mill":{"f":[{"h":1}]}}})", DirtyFlag::Immediate),
              SaveRead::Partly);
    // The "home" keeps its floor with height 8 because "none" is no list, while the readable
    // "mill" is added. That is why the result is Partly.
    EXPECT_EQ(Saved()["town"], R"({"t":{"home":{"f":[{"h":8}]},"mill":{"f":[{"h":1}]}}})");
}

TEST_F(PersistentVariables, NotifyWhenTheSaveIsDeletedButNotWhenItIsRead) {
    auto& variable = Make<TownVariable>("town", File());
    int told = 0;
    variable.Replaced.AddListener([&] { ++told; });
    // This first access builds the town. It is no replacement, as nobody could have held an
    // earlier one.
    variable.GetValue()->houses["home"]->AddFloor();
    EXPECT_EQ(told, 0);
    SavingManager::Instance().DeleteSaves();
    EXPECT_EQ(told, 1);
    // Creating the defaults after the deletion must not notify a second time. The new town has to
    // be connected like the first, which the change below shows.
    EXPECT_TRUE(variable.GetValue()->houses["home"]->floors.empty());
    EXPECT_EQ(told, 1);
    variable.GetValue()->houses["home"]->AddFloor();
    Frame();
    EXPECT_EQ(Saved(), (Texts{{"town", R"({"t":{"home":{"f":[{"h":0}]}}})"}}));
}

TEST_F(PersistentVariables, SaveAChangeEvenIfItsListenerThrows) {
    auto& coins = Make<PersistentIntVariable>("coins", File());
    coins.OnChangedEvent.Add([](auto&) { throw std::runtime_error("On purpose"); });
    // The exception leaves SetValue, yet the variable must be marked dirty by then, or the 7 would
    // stay in memory only. The same holds for SetValueAndDirty below.
    EXPECT_THROW(coins.SetValue(7, DirtyFlag::OnEndOfFrame), std::runtime_error);
    Frame();
    EXPECT_EQ(Saved(), (Texts{{"coins", "7"}}));
    EXPECT_THROW(SavedVariablesExtensions::SetValueAndDirty(coins, 8, DirtyFlag::OnEndOfFrame), std::runtime_error);
    Frame();
    EXPECT_EQ(Saved(), (Texts{{"coins", "8"}}));

    auto& town = Make<TownVariable>("town", File("towns"));
    town.Replaced.AddListener([] { throw std::runtime_error("On purpose"); });
    // Unlike the listeners above, one of Replaced can't interrupt the caller: loading still
    // returns Whole and saves.
    EXPECT_EQ(town.TryLoadDataFromExternalString(R"({"t":{}})", DirtyFlag::Immediate), SaveRead::Whole);
    EXPECT_EQ(Saved("towns"), (Texts{{"town", R"({"t":{}})"}}));
}

TEST_F(PersistentVariables, RestoreUnreadableEntriesFromThePreviousSave) {
    Save({{"coins", "8484"}, {"days", "many"}, {"town", R"({"t":{"home":{"f":[{"h":1}]},"mill":{"f":[{"h":2}]}}})"}});
    Save({{"coins", "}484"}, {"days", "more"}, {"town", R"({"t":{"home":{"f":[{"h":7}]},"mill":"f"}})"}});
    DataContainerDefinition& file = File();
    // Saves the file four times before the broken entries are first read. The texts of the
    // previous save must outlast this, or nothing would be left to restore them from.
    for (int visits = 1; visits < 5; ++visits) Make<PersistentIntVariable>("visits", file).SetValue(visits, DirtyFlag::Immediate);
    auto &coins = Make<PersistentIntVariable>("coins", file), &days = Make<PersistentIntVariable>("days", file);
    EXPECT_TRUE(coins.IsStored());
    EXPECT_EQ(coins.GetValue(), 8484);
    // This entry is unreadable in both saves, so the variable counts as not stored.
    EXPECT_FALSE(days.IsStored()) << "The value may still be restored from the cloud";
    EXPECT_EQ(Make<TownVariable>("town", file).GetValue()->houses["mill"]->floors.size(), 1u);
    Frame();
    Texts saved = Saved();
    EXPECT_EQ(saved["coins"], "8484");
    EXPECT_EQ(saved["coins.bkp"], "}484");
    // The town is restored member by member. The "home" was readable and keeps the newer height 7,
    // and only the "mill" comes from the previous save.
    EXPECT_EQ(saved["town"], R"({"t":{"home":{"f":[{"h":7}]},"mill":{"f":[{"h":2}]}}})");
    EXPECT_FALSE(saved.contains("days"));
}

TEST_F(PersistentVariables, RestoreAWholeEntryIfAnElementOfAListIsUnreadable) {
    const char* before = R"({"t":{"home":{"f":[{"h":1},{"h":2}]}}})";
    // In the first case, the previous list is readable and replaces the whole newer one: the
    // heights are 1 and 2, not a mix of 1 and 3. In the second, the previous list is broken as
    // well, so the newer one is used and only its unreadable height becomes 0.
    for (auto [previous, expected] :
         {std::pair(before, before), {R"({"t":{"home":{"f":[{"h":"low"}]}}})", R"({"t":{"home":{"f":[{"h":0},{"h":3}]}}})"}}) {
        Save({{"town", previous}});
        Save({{"town", R"({"t":{"home":{"f":[{"h":"high"},{"h":3}]}}})"}});
        auto& town = Make<TownVariable>("town", File());
        EXPECT_EQ(town.TrySerializeData(), expected);
        application.reset();
        StartGame();
    }
}

TEST_F(PersistentVariables, KeepUnknownMembersOfANewerVersion) {
    Save({{"town",
           R"({"t":{"home":{"f":[{"h":1,"pets":1},{"h":2,"pets":[{"name":"Rex"}]}],"roof":"red"},"mill":{"f":[],"sails":4}},"mayor":{"age":40}})"}});
    auto& variable = Make<TownVariable>("town", File());
    auto save = [&] {
        variable.SetDirty(DirtyFlag::Immediate);
        return Saved()["town"];
    };
    House& home = *variable.GetValue()->houses["home"];
    // Unknown members must stay with their object and not with its index. The second floor moves
    // to the front and keeps its "pets", while the new floor at index 1 must not inherit them.
    home.floors.erase(home.floors.begin());
    home.AddFloor();
    variable.GetValue()->houses["mill"] = std::make_shared<House>();  // replaces the object, so its unknown members are lost
    const char* changed = R"({"t":{"home":{"f":[{"h":2,"pets":[{"name":"Rex"}]},{"h":0}],"roof":"red"},"mill":{"f":[]}},"mayor":{"age":40}})";
    EXPECT_EQ(save(), changed);
    // Unknown members are taken from the external data as well, so the mayor's age changes from 40
    // to 41.
    EXPECT_EQ(variable.TryLoadDataFromExternalString(R"({"t":{},"mayor":{"age":41}})", DirtyFlag::Immediate), SaveRead::Whole);
    EXPECT_EQ(Saved()["town"], R"({"t":{},"mayor":{"age":41}})");
    // Starting over returns to the defaults and also forgets the unknown members, so the mayor is
    // gone.
    variable.StartOver();
    EXPECT_EQ(save(), R"({"t":{"home":{"f":[]}}})");

    // An older version has kept the member "h" and added its own value under the former name "a". The current name must be used.
    variable.TryLoadDataFromExternalString(R"({"t":{"home":{"f":[{"h":3,"a":0}]}}})", DirtyFlag::Immediate);
    EXPECT_EQ(Saved()["town"], R"({"t":{"home":{"f":[{"h":3}]}}})");
}

TEST_F(PersistentVariables, LoseOnlyTheUnreadableMembersOfATree) {
    Save({{"town", R"({"t":{"home":{"f":[{"h":"high"},{"h":2}]},"inn":7}})"}});
    std::shared_ptr<Town> town = Make<TownVariable>("town", File()).GetValue();
    // There is no previous save to turn to. The floor with the unreadable height must still be
    // created, or the second floor would move to index 0. The "inn", which isn't a house, must not
    // spoil the rest.
    ASSERT_EQ(town->houses["home"]->floors.size(), 2u);
    EXPECT_EQ(town->houses["home"]->floors[1]->height, 2);
}

TEST_F(PersistentVariables, LimitTheLogIfALongListIsUnreadable) {
    std::string floors = R"({"h":"high"})";
    for (int i = 0; i < 1000; ++i) floors += R"(,{"h":"high"})";
    std::string data = fmt::format(R"({{"t":{{"home":{{"f":[{}]}}}}}})", floors);
    Save({{"town", data}});
    std::size_t told = 0;
    int listener = Engine::Log::AddListener([&](const Engine::LogEntry& line) { told += line.text.size(); });
    Make<TownVariable>("town", File()).GetValue();
    Engine::Log::RemoveListener(listener);
    // The 1001 floors make a text of 13035 characters. The log must hold more than that, but less
    // than twice as much, so the errors of the single floors can't each be logged at length.
    EXPECT_GT(told, data.size());
    EXPECT_LT(told, 2 * data.size());
}

// A sheet that isn't a definition, and so has no ID for saves.
class Emblem : public Engine::DataSheet {};
// Its reference to a sheet is saved as a GUID, which only a DataSheetDictionary can translate.
struct Banner {
    static void Describe(Engine::TypeBuilder<Banner>& type) { type.Saved<&Banner::emblem>(); }
    Engine::Ref<Emblem> emblem;
};
class BannerVariable : public APersistentVariable<Banner> {};
class BannerSave : public ASaveObject {
public:
    static void Describe(Engine::TypeBuilder<BannerSave>& type) { type.Saved<&BannerSave::banner>(); }
    void WriteDefaults() override { banner = {}; }
    Banner banner;
};
const Engine::Described<Emblem, BannerSave> describedEmblems;

TEST_F(PersistentVariables, ReferToDataSheetsByTheGuidsOfTheirDictionary) {
    auto dictionary = std::make_shared<DataSheetDictionary>(), other = std::make_shared<DataSheetDictionary>();
    auto &lion = Engine::DataSheet::Create<Emblem>("lion"), &lost = Engine::DataSheet::Create<Emblem>("lost");
    dictionary->AddEntry("11", lion);
    // A migration entry is only for reading: "10" still leads to the lion, but the lion is written
    // as "11". Its GUID is taken nonetheless and can't be given to another sheet.
    dictionary->AddMigrationEntry("10", lion);
    EXPECT_THROW(dictionary->AddEntry("10", lost), std::invalid_argument);
    other->AddEntry("99", lion);

    auto& variable = Make<BannerVariable>("banner", File());
    // The dictionary must be set before the first read, which has to resolve the GUID in the
    // entry.
    variable.SetDataSheets(dictionary);
    Save({{"banner", R"({"emblem":"10"})"}});
    EXPECT_EQ(variable.GetValue()->emblem, &lion);
    variable.SetDirty(DirtyFlag::OnEndOfFrame);
    Frame();
    EXPECT_EQ(Saved()["banner"], R"({"emblem":"11"})");

    JsonDocDataStorage<BannerSave> storage("flag", {.dataSheets = dictionary});
    storage.Data().banner.emblem = &lion;
    storage.Save();
    EXPECT_EQ(FileText("flag"), R"({"banner":{"emblem":"11"}})");
    storage.Load();
    EXPECT_EQ(storage.Data().banner.emblem, &lion);

    // The dictionary given last replaces the one of the inner serializer and doesn't add to it.
    // The lion is therefore written as "99", and "11" is no longer found.
    auto serializer = SaveSerializer::With(other, SaveSerializer::With(dictionary));
    EXPECT_EQ(serializer.Write(Banner{&lion}), R"({"emblem":"99"})");
    std::string log;
    int listener = Engine::Log::AddListener([&](const Engine::LogEntry& entry) { log += entry.text + "\n"; });
    // A reference that can't be translated becomes null in either direction and is logged, but
    // doesn't throw.
    EXPECT_EQ(serializer.Write(Banner{&lost}), R"({"emblem":null})");
    EXPECT_EQ(serializer.Read<Banner>(R"({"emblem":"11"})").emblem, nullptr);
    Engine::Log::RemoveListener(listener);
    EXPECT_THAT(log, testing::ContainsRegex("'lost' has no GUID.*\n.*no data sheet with the GUID '11'"));
}

}  // namespace
}  // namespace Orvo::Saving
