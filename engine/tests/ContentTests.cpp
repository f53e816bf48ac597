/*
 * Tests how JSON files become data sheets, templates and scenes, and how these are copied,
 * released and closed. The small classes at the top write their hook calls to the shared list
 * `happened`, while the fixture collects logged problems in `errors`; most expectations compare
 * these two lists. A test writes its files through `content`, starts a load, and lets Await run
 * frames of `application` until the load is done. Both lists go on growing within a test, so some
 * tests clear them before the step they look at.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/AssetLoading.h"
#include "engine/content/AssetReference.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Global because the hooks have no way to reach the fixture. The fixture's constructor empties it,
// so that nothing carries over from an earlier test.
std::vector<std::string> happened;

class Weapon : public DataSheet {
public:
    static void Describe(TypeBuilder<Weapon>& type) {
        type.Fields<&Weapon::damage, &Weapon::better>();
        // The text returned is the error to report, and an empty one means that the sheet is
        // valid.
        type.Check([](const Weapon& weapon) { return weapon.better == &weapon ? "It is better than itself." : ""; });
    }
    int damage = 1;
    Ref<Weapon> better;

protected:
    // Notes the damage of the other weapon, not its own, which shows whether the reference was
    // already filled in when the hook ran.
    void OnEnable() override { happened.push_back(fmt::format("{} {}", Name(), better ? better->damage : 0)); }
};
const Described<Weapon> weapon;

// A data sheet that is no Weapon, for the tests that put an asset of the wrong type where a Weapon
// is expected.
class Shield : public DataSheet {
public:
    static void Describe(TypeBuilder<Shield>&) {}
};
const Described<Shield> shield;

struct Trick {
    // Hero owns its trick through a pointer to this base, so deleting a Jump needs the virtual
    // destructor.
    virtual ~Trick() = default;
    static void Describe(TypeBuilder<Trick>&) {}
};
struct Jump : Trick {
    static void Describe(TypeBuilder<Jump>& type) { type.Base<Trick>().Field<&Jump::height>(); }
    float height = 1;
};
const Described<Jump> jump;

class Hero : public Component {
public:
    static void Describe(TypeBuilder<Hero>& type) {
        type.Fields<&Hero::title, &Hero::weapon, &Hero::rival, &Hero::hand, &Hero::trick, &Hero::spare>();
    }
    std::string title = "nobody";
    Ref<Weapon> weapon;
    Ref<Hero> rival;
    Ref<StageObject> hand;
    std::unique_ptr<Trick> trick;
    AssetReference<Weapon> spare;

protected:
    // "nobody" appears both when there is no rival and when the rival has kept its default title.
    void OnCreate() override { happened.push_back(fmt::format("create {} against {}", title, rival ? rival->title : "nobody")); }
    void OnEnable() override { happened.push_back("enable " + title); }
    void OnStart() override { happened.push_back("start " + title); }
};
const Described<Hero> hero;

class Squad : public Component {
public:
    static void Describe(TypeBuilder<Squad>& type) {
        // Without a text of its own, the error is a general one that names the class and the type
        // to set, "Set a Weapon."
        type.Field<&Squad::leader>().Needed();
        type.Field<&Squad::motto>().Needed("Nobody follows a squad without a motto.");
        type.Fields<&Squad::weapons>();
    }
    Ref<Weapon> leader;
    std::string motto;
    std::vector<Ref<Weapon>> weapons;
};
const Described<Squad> squad;

class LoadOwner : public Component {
public:
    Task<Ref<Scene>> load;

protected:
    // Cancels the load while the scene that this object belongs to is being closed, which is the
    // case that ClosesASceneWhoseLoadingIsCancelled needs.
    void OnDestroy() override { load.Cancel(); }
};

class ContentTest : public testing::Test {
protected:
    ContentTest() {
        happened.clear();
        _key = Log::AddListener([this](const LogEntry& entry) {
            // Everything above or below Info counts, so an empty `errors` means that nothing but
            // Info was logged.
            if (entry.level != LogLevel::Info) errors.push_back(entry.text);
        });
        // Affects printing only; the listener still receives the entries. The destructor sets the
        // level back for the tests that follow.
        Log::PrintFrom(static_cast<LogLevel>(99));
    }
    ~ContentTest() override {
        Log::PrintFrom(LogLevel::Info);
        // The listener holds `this` and must go before the members do. What is logged while
        // `application` is destroyed is therefore not collected.
        Log::RemoveListener(_key);
    }

    // Runs frames until the task is done.
    template <class T>
    auto Await(Task<T> task) {
        // The limit of ten frames keeps a task that doesn't end from hanging the test run.
        for (int i = 0; i < 10 && !task.IsDone(); ++i) application.Frame(0.1);
        return task.Result();
    }
    Scene& Load(std::string name, bool replaceOthers = false) { return *Await(Scene::Load(std::move(name), replaceOthers)); }
    // Compares the name with the roots of all scenes only, but takes a Hero from anywhere below
    // the root. Passing true includes inactive objects such as Cid; without it the result could be
    // null and must not be dereferenced.
    static Hero& FindHero(std::string_view name) {
        for (const auto& scene : Scene::All()) {
            for (const auto& root : scene->Roots()) {
                if (root->Name() == name) return *root->GetComponentInChildren<Hero>(true);
            }
        }
        throw std::runtime_error("no hero");
    }

    // Declared before `application` and so destroyed after it: the folder outlives the application
    // that reads from it.
    ContentFolder content;
    Application application;
    std::vector<std::string> errors;

private:
    int _key;
};

TEST_F(ContentTest, SceneIsCompleteBeforeItsHooksRun) {
    // The two sheets refer to each other, so neither can be complete before the other exists. "axe
    // 7" and "sword 9" below show that both are filled in before either is enabled.
    content.Write("data/sword.json", R"({"$type": "Weapon", "damage": 7, "better": "data/axe"})");
    content.Write("data/axe.json", R"({"$type": "Weapon", "damage": 9, "better": "data/sword"})");
    // Ann refers to Bob by his id although he comes later in the file, Bob refers to Ann by name,
    // and the hand is given as a path from the root.
    content.Write("scenes/Arena.json", R"({"objects": [
        {"name": "Ann", "position": [1, 2, 3], "layer": 5,
         "components": [{"$type": "Hero", "title": "Ann", "rival": "#bob", "weapon": "data/sword", "hand": "#Ann/Arm/Hand",
                         "trick": {"$type": "Jump", "height": 2}, "spare": "data/axe"}],
         "children": [{"name": "Arm", "children": [{"name": "Hand"}]}]},
        {"name": "Bob", "id": "bob", "components": [{"$type": "Hero", "title": "Bob", "rival": "#Ann"}]},
        {"name": "Cid", "active": false, "components": ["Hero"]}
    ]})");
    Scene& scene = Load("Arena");
    EXPECT_THAT(errors, ElementsAre());
    // Ann already knows Bob's title in her OnCreate, so all fields were set before the first hook.
    // OnStart follows once both are enabled. Cid is inactive and gets no hook at all.
    EXPECT_THAT(happened, ElementsAre("axe 7", "sword 9", "create Ann against Bob", "enable Ann", "create Bob against Ann", "enable Bob", "start Ann",
                                      "start Bob"));
    EXPECT_EQ(scene.Path(), "scenes/Arena");

    Hero& ann = FindHero("Ann");
    EXPECT_EQ(ann.GetTransform().Position(), Vector3(1, 2, 3));
    EXPECT_EQ(ann.GetObject().Layer(), 5);
    EXPECT_EQ(ann.weapon->damage, 7);
    // Compares addresses: the axe reached through the sword and the one named by the scene are one
    // object.
    EXPECT_EQ(ann.weapon->better, ann.spare.Loaded());
    EXPECT_EQ(ann.hand->Name(), "Hand");
    EXPECT_EQ(As<Jump>(ann.trick.get())->height, 2);
    EXPECT_FALSE(FindHero("Cid").IsActiveAndEnabled());
}

TEST_F(ContentTest, ReportsWhereAnErrorIsAndLoadsTheRest) {
    content.Write("data/shield.json", R"({"$type": "Shield"})");
    // Holds seven mistakes: the component Hat, the field sword, the id #bob that nobody has, a
    // Shield as weapon, the misspelt positon, the missing template, and a position that is a word.
    content.Write("scenes/Arena.json", R"({"objects": [
        {"name": "Ann", "components": ["Hat", {"$type": "Hero", "title": "Ann", "sword": 3, "rival": "#bob", "weapon": "data/shield"}],
         "children": [{"name": "Hand", "positon": [1, 2]}]},
        {"name": "Bob", "template": "templates/none", "position": "left", "components": ["Hero"]}
    ]})");
    Load("Arena");
    ASSERT_EQ(errors.size(), 7);
    // The title is kept although other fields of the same component are wrong.
    EXPECT_EQ(FindHero("Ann").title, "Ann");
    EXPECT_EQ(FindHero("Bob").title, "nobody");
    for (const std::string& error : errors) EXPECT_THAT(error, HasSubstr("scenes/Arena.json, "));

    // In the second line the space is column 1, "objects" takes columns 2 to 10, and the brace
    // that doesn't belong there is column 14.
    content.Write("scenes/Broken.json", "{\n \"objects\": [}");
    try {
        Load("Broken");
        ADD_FAILURE();
    } catch (const std::exception& error) {
        EXPECT_THAT(error.what(), HasSubstr("scenes/Broken.json, line 2, column 14"));
    }
    EXPECT_THROW(Load("Missing"), std::runtime_error);
    // Seen from the scenes folder, this path leads back to the Arena.json that exists, so it is
    // the form of the name that is refused.
    EXPECT_THROW(Load("../scenes/Arena"), std::runtime_error);
    // A load that fails leaves no scene behind and doesn't touch the one loaded earlier.
    EXPECT_EQ(Scene::Find("Broken"), nullptr);
    EXPECT_NE(Scene::Find("Arena"), nullptr);
}

// The fields of a template may also be set by the template or the scene that it is a part of.
TEST_F(ContentTest, ReportsNeededFieldsThatNobodyHasSet) {
    content.Write("data/axe.json", R"({"$type": "Weapon"})");
    content.Write("templates/part.json", R"({"components": [{"$type": "Squad", "motto": "On!"}]})");
    // Ann gets her motto from the template and her leader from the scene, so nothing is missing.
    // Bob has neither and causes both errors.
    content.Write("scenes/Arena.json", R"({"objects": [
        {"name": "Ann", "template": "templates/part", "components": [{"$type": "Squad", "leader": "data/axe"}]},
        {"name": "Bob", "components": ["Squad"]}
    ]})");
    Load("Arena");
    EXPECT_THAT(errors, ElementsAre("scenes/Arena.json, Bob, Squad: Squad doesn't work without this field. Set a Weapon. Path 'leader'.",
                                    "scenes/Arena.json, Bob, Squad: Nobody follows a squad without a motto. Path 'motto'."));
    errors.clear();
    // Loaded for itself, the template lacks a leader, which wasn't reported while the scene
    // supplied one. The second call adds no further error.
    Assets::Get("templates/part");
    Assets::Get("templates/part");
    EXPECT_THAT(errors, ElementsAre(HasSubstr("templates/part.json, part, Squad: ")));
}

TEST_F(ContentTest, LeavesOutListEntriesThatAreNull) {
    content.Write("data/axe.json", R"({"$type": "Weapon"})");
    content.Write("templates/squad.json",
                  R"({"components": [{"$type": "Squad", "leader": "data/axe", "motto": "On!", "weapons": [null, "data/axe"]}]})");
    // The null is dropped and the axe moves up to index 0, while the error names the index in the
    // file.
    EXPECT_EQ(As<StageObject>(&Assets::Get("templates/squad"))->GetComponent<Squad>()->weapons.size(), 1);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("This entry is null. Remove it, or fill it in. Path 'weapons[0]'")));
}

TEST_F(ContentTest, KeepsTheFirstOfDuplicateKeys) {
    content.Write("colors.json",
                  R"({"Gold": {"a": 1}, "Iron": {"Gold": 2}, "Gold": {"a": {"b": 3}, "Gold": [{"a": 4}]}, "Tin": {"Gold": 5, "a": 6}, "Tin": 7})");
    // Keys are compared within one object only, so Gold inside Iron or Tin is no duplicate. The
    // second Gold is dropped with all it contains, and so is the second Tin, which makes two
    // errors.
    EXPECT_EQ(Content::Read("colors"), Json::parse(R"({"Gold": {"a": 1}, "Iron": {"Gold": 2}, "Tin": {"Gold": 5, "a": 6}})"));
    ASSERT_EQ(errors.size(), 2);
    EXPECT_THAT(errors.front(), HasSubstr("'Gold' is set twice"));
}

TEST_F(ContentTest, FromInheritsTheValuesOfAnotherFile) {
    content.Write("data/steel.json", R"({"$type": "Weapon", "damage": 7, "better": "data/axe"})");
    content.Write("data/edges.json", R"([1, 2])");
    // Values beside $from win over inherited ones, so damage is 9 and not 7. An object with
    // nothing but $from may become an array, as edges does.
    content.Write("data/sword.json", R"({"$from": "data/steel", "damage": 9, "edges": {"$from": "data/edges"}, "hilt": {"$from": "data/hilt"}})");
    content.Write("data/hilt.json", R"({"$from": "data/wood", "length": 3})");
    content.Write("data/wood.json", R"({"colour": "brown", "length": 5})");
    // The hilt inherits in two steps: its file sets length to 3 and takes only the colour from
    // wood. The name data/axe stays plain text here, so it causes no error although there is no
    // such file.
    EXPECT_EQ(Content::Read("data/sword"), Json::parse(R"({"damage": 9, "edges": [1, 2], "hilt": {"length": 3, "colour": "brown"},
                                                           "$type": "Weapon", "better": "data/axe"})"));
    EXPECT_THAT(errors, ElementsAre());

    content.Write("data/bow.json",
                  R"({"damage": 4, "a": {"$from": "data/none", "b": 1}, "c": {"$from": "data/edges", "d": 2}, "e": {"$from": "data/bow"}})");
    EXPECT_EQ(Content::Read("data/bow")["a"], Json::parse(R"({"b": 1})"));
    EXPECT_THAT(errors, Contains(HasSubstr("data/bow.json: There is no ")));
    EXPECT_THAT(errors, Contains(HasSubstr("'data/edges' is no object")));
    EXPECT_THAT(errors, Contains(HasSubstr("'data/bow' begins from itself")));
}

TEST_F(ContentTest, FromCanNameAnEntryOfAFile) {
    content.Write("parts/any.json", R"({"wraps": false, "size": 1})");
    // The loop entry names a neighbour in its own file. That is reported as beginning from itself,
    // yet the entry small stays usable from other files.
    content.Write("parts/text.json", R"({"small": {"$from": "parts/any", "size": 28}, "loop": {"$from": "parts/text#small"}})");
    content.Write("data/a.json", R"({"b": {"$from": "parts/text#small", "bold": true}, "c": {"$from": "parts/text#huge", "bold": true}})");
    // The size is 28 because the entry small overrides the 1 of parts/any, and only wraps comes
    // from there. An unknown entry leaves c with its own value.
    EXPECT_EQ(Content::Read("data/a"), Json::parse(R"({"b": {"bold": true, "size": 28, "wraps": false}, "c": {"bold": true}})"));
    EXPECT_THAT(errors, Contains(HasSubstr("'parts/text' has no 'huge'")));
    EXPECT_THAT(errors, Contains(HasSubstr("begins from itself")));
}

TEST_F(ContentTest, ClosesASceneWhoseLoadingIsCancelled) {
    content.Write("templates/knight.json", R"({"components": ["Hero"]})");
    content.Write("scenes/Arena.json", R"({"objects": [{"name": "Ann", "template": "templates/knight"}]})");
    auto untilOpen = [this] {
        for (int i = 0; i < 10 && !Scene::Find("Arena"); ++i) {
            // With the loading time used up before each frame, the load proceeds in small steps,
            // and the scene can be caught open but unfinished.
            LoadingTime::SpendAll();
            application.Frame(0.1);
        }
    };
    Task<Ref<Scene>> load = Scene::Load("Arena");
    untilOpen();
    ASSERT_NE(Scene::Find("Arena"), nullptr);
    ASSERT_FALSE(load.IsDone());
    load.Cancel();
    // No frame runs in between, so Cancel itself has to close the scene.
    EXPECT_EQ(Scene::Find("Arena"), nullptr);

    // The task may also be cancelled by an object in the scene while the scene is being closed.
    load = Scene::Load("Arena");
    untilOpen();
    StageObject& owner = StageObject::Create("Owner");
    // The owner must be in the scene that is loading, so that closing the scene destroys it and
    // its OnDestroy cancels the same load from within.
    Scene::Move(owner, *Scene::Find("Arena"));
    owner.AddComponent<LoadOwner>().load = load;
    LoadingTime::SpendAll();
    Await(Scene::Unload(Scene::Find("Arena")));
    EXPECT_EQ(Scene::Find("Arena"), nullptr);
}

TEST_F(ContentTest, ObjectsKeptAcrossLoadsSurviveASceneChange) {
    content.Write("scenes/A.json", R"({"objects": [{"name": "Root", "children": [{"name": "Kept", "components": ["Hero"]}]}]})");
    content.Write("scenes/B.json", R"({"objects": [{"name": "New", "components": ["Hero"]}]})");
    std::vector<std::string> moments;
    // "after" is noted only if scene A can already be found. Loading B later must not call either
    // listener again, so the list keeps two entries.
    Action<> before([&] { moments.push_back("before"); }), after([&] { moments.push_back(Scene::Find("A") ? "after" : "too early"); });
    Application::BeforeFirstScene().AddListener(before);
    Application::AfterFirstScene().AddListener(after);
    Ref<Scene> a = &Load("A");
    Ref<StageObject> root = a->Roots().front().get();
    Ref<Hero> kept = root->GetComponentInChildren<Hero>();
    // The kept object is a child, and its root is destroyed with scene A. It has to leave its
    // parent to survive.
    Scene::KeepAcrossLoads(kept->GetObject());
    Scene& b = Load("B", true);
    EXPECT_THAT(moments, ElementsAre("before", "after"));
    // The events are static and outlive the test, while the listeners write to its local
    // variables, so they must be removed here.
    Application::BeforeFirstScene().RemoveListener(before);
    Application::AfterFirstScene().RemoveListener(after);
    EXPECT_FALSE(a || root);
    EXPECT_TRUE(kept && kept->IsActiveAndEnabled());
    EXPECT_EQ(&Scene::Active(), &b);
    EXPECT_EQ(Scene::All().back().get(), &b);

    Await(Scene::Unload(&b));
    EXPECT_EQ(Scene::Find("B"), nullptr);
    EXPECT_THROW(Await(Scene::Unload(Scene::Find("B"))), std::runtime_error);
    // Kept objects live in a scene of their own, which must not become the active one when B is
    // gone.
    EXPECT_NE(&Scene::Active(), kept->GetObject().GetScene());
}

TEST_F(ContentTest, ReportsTheErrorsThatADataClassFinds) {
    content.Write("data/dagger.json", R"({"$type": "Weapon", "damage": 3, "better": "data/dagger"})");
    auto* dagger = Assets::Load<Weapon>("data/dagger");
    // A failed check is reported but doesn't prevent the sheet from loading with its values.
    EXPECT_EQ(dagger->damage, 3);
    Instantiate(*dagger);
    EXPECT_THAT(errors, ElementsAre("data/dagger.json: It is better than itself.")) << "once, and not for its copy";
}

TEST_F(ContentTest, SceneOverridesValuesOfATemplate) {
    // The hand is given by the template's own name. It must still be found when the scene calls
    // the object Red.
    content.Write("templates/knight.json", R"({"name": "Knight",
        "components": [{"$type": "Hero", "title": "knight", "hand": "#Knight/Hand"}],
        "children": [{"name": "Hand", "components": [{"$type": "Hero", "title": "hand"}]}]})");
    content.Write("scenes/Arena.json", R"({"objects": [
        {"name": "Red", "template": "templates/knight", "components": [{"$type": "Hero", "title": "red"}],
         "children": [{"name": "Hand", "active": false}, {"name": "Hat"}]}]})");
    content.Write("templates/endless.json", R"({"children": [{"template": "templates/endless"}]})");
    Load("Arena");
    EXPECT_THAT(errors, ElementsAre());
    Hero& red = FindHero("Red");
    EXPECT_EQ(red.title, "red");
    EXPECT_EQ(red.hand, red.GetObject().FindChild("Hand"));
    // The scene's Hero entry changes the template's Hero instead of adding another, which would
    // make three components.
    EXPECT_EQ(red.GetObject().Components().size(), 2);
    // The entry Hand matches the template's child by name and switches it off, while Hat is new.
    // The Hero on the hand therefore has no hooks in the list below.
    EXPECT_EQ(red.GetObject().Children().size(), 2);
    EXPECT_THAT(happened, ElementsAre("create red against nobody", "enable red", "start red"));

    // The template is entered once more for its child, and there the repetition is reported
    // instead of followed.
    EXPECT_EQ(Assets::Load<StageObject>("templates/endless")->Children().size(), 1);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("'templates/endless' contains itself")));
}

TEST_F(ContentTest, CopyRefersToItsOwnPartsInsteadOfTheOriginals) {
    StageObject& original = StageObject::Create("Knight");
    StageObject& outside = StageObject::Create("Outside");
    Hero& first = original.AddComponent<Hero>();
    Hero& second = StageObject::Create("Squire", &original).AddComponent<Hero>();
    first.title = "first";
    first.rival = &second;
    first.hand = &second.GetObject();
    first.trick = std::make_unique<Jump>();
    second.rival = &first;
    second.hand = &outside;
    // A disabled component still gets OnCreate but not OnEnable, which explains the three entries
    // expected below.
    second.SetEnabled(false);
    happened.clear();

    outside.GetTransform().SetLocalPosition({10, 0, 0});
    // Copying a component copies its object with all children. The position is meant in the world:
    // below a parent at x = 10, the copy needs a local x of -9 to stand at 1.
    Hero& copy = Instantiate(first, {1, 2, 3}, {1, 0, 0, 0}, &outside);
    EXPECT_THAT(happened, ElementsAre("create first against nobody", "enable first", "create nobody against first"));
    EXPECT_EQ(copy.Name(), "Knight(Clone)");
    EXPECT_EQ(copy.GetTransform().Position(), Vector3(1, 2, 3));
    EXPECT_EQ(copy.GetObject().Parent(), &outside);
    EXPECT_EQ(copy.hand, copy.GetObject().FindChild("Squire"));
    // References between copied parts lead to the copies, and those to objects outside, such as
    // the squire's hand, stay as they are.
    EXPECT_EQ(copy.rival->rival, &copy);
    EXPECT_EQ(copy.rival->hand, &outside);
    // The trick is owned, so the copy needs one of its own, and it must be a Jump although the
    // field only says Trick.
    EXPECT_NE(copy.trick, first.trick);
    EXPECT_TRUE(Is<Jump>(copy.trick.get()));

    Weapon& sword = DataSheet::Create<Weapon>("sword");
    sword.damage = 5;
    sword.better = &sword;
    EXPECT_EQ(Instantiate(sword).damage, 5);
    EXPECT_EQ(DataSheet::All().back()->Name(), "sword(Clone)");

    happened.clear();
    outside.SetActive(false);
    Instantiate(original, &outside);
    // Below an inactive parent the copies get no hook, not even OnCreate.
    EXPECT_THAT(happened, ElementsAre());
}

TEST_F(ContentTest, AssetsLoadAsynchronouslyAndUnloadWhenUnused) {
    content.Write("data/sword.json", R"({"$type": "Weapon", "$guid": "1234", "$labels": ["start"], "damage": 7})");
    content.Write("data/shield.json", R"({"$type": "Shield", "$labels": ["start", "other"]})");
    AssetReference<Weapon> reference("1234");
    EXPECT_TRUE(reference.HasValidKey());
    EXPECT_FALSE(AssetReference<Weapon>("12345").HasValidKey());
    EXPECT_FALSE(AssetReference<Weapon>().HasValidKey());

    AssetHandle<Weapon> handle = reference.LoadAsync();
    int calls = 0;
    // Adds 1 only if the handle is already done when the listener is called, so a total of 1
    // proves both the moment and the single call.
    handle.AddListener([&](const LoadHandle& done) { calls += done.IsDone(); });
    EXPECT_EQ(handle.Status(), LoadStatus::Running);
    EXPECT_EQ(handle.Result(), nullptr);
    handle.WaitUntilDone();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(handle.Result()->damage, 7);
    // The sword is loaded by now, so a second request is done at once.
    EXPECT_TRUE(reference.LoadAsync().IsDone());
    application.Frame(0.1);

    AssetHandle<DataSheet> both = Assets::LoadLabelAsync<DataSheet>("start");
    Await(both.GetTask());
    EXPECT_EQ(both.Results().size(), 2);
    EXPECT_EQ(Assets::LoadAsync<Weapon>("data/shield").Result(), nullptr);

    Ref<Weapon> sword = handle.Result();
    handle.Release();
    Assets::UnloadUnused();
    // A Ref doesn't keep an asset loaded. The sword stays because `both` still holds it, and the
    // Ref turns null once that handle is released too.
    EXPECT_TRUE(sword);
    both.Release();
    Assets::UnloadUnused();
    EXPECT_FALSE(sword);

    AssetHandle<Weapon> missing = Assets::LoadAsync<Weapon>("data/none");
    missing.WaitUntilDone();
    EXPECT_EQ(missing.Status(), LoadStatus::Failed);
    EXPECT_TRUE(missing.Error());
    // The direct call answers a missing asset with null, where the handle has a status and an
    // error.
    EXPECT_EQ(Assets::Load<Weapon>("data/none"), nullptr);
}

TEST_F(ContentTest, CallsAllListenersOfALoadAndLogsTheirErrors) {
    content.Write("data/sword.json", R"({"$type": "Weapon"})");
    AssetHandle<Weapon> handle = Assets::LoadAsync<Weapon>("data/sword");
    int calls = 0;
    handle.AddListener([](const LoadHandle&) { throw std::runtime_error("oops"); });
    handle.AddListener([&](const LoadHandle&) { ++calls; });
    handle.WaitUntilDone();
    EXPECT_EQ(calls, 1);
    // An exception in a listener concerns that listener only: it is logged, the next one is
    // called, and the load still counts as done.
    EXPECT_EQ(handle.Status(), LoadStatus::Done);
    ASSERT_EQ(errors.size(), 1);
    EXPECT_NE(errors[0].find("oops"), std::string::npos);
}

// Has no expectations: it passes if the fixture can be destroyed while a scene load and a waiting
// coroutine are unfinished.
TEST_F(ContentTest, ApplicationCanEndWhileAssetsLoad) {
    content.Write("data/sword.json", R"({"$type": "Weapon"})");
    content.Write("scenes/Arena.json", R"({"objects": [{"name": "Ann", "components": ["Hero"]}]})");
    Scene::Load("Arena");
    // The handle is passed by value so that the suspended coroutine keeps its own; a reference to
    // the temporary argument would dangle.
    auto wait = [](AssetHandle<Weapon> handle) -> Task<> { co_await handle; };
    wait(Assets::LoadAsync<Weapon>("data/sword"));
}

TEST_F(ContentTest, InstanceKeepsItsTemplateLoaded) {
    content.Write("templates/knight.json", R"({"name": "Knight", "components": ["Hero"]})");
    StageObject& parent = StageObject::Create("Parent");
    AssetHandle<StageObject> handle = Assets::InstantiateAsync("templates/knight", &parent);
    handle.WaitUntilDone();
    StageObject& knight = *handle.Result();
    EXPECT_EQ(knight.Parent(), &parent);
    handle.Release();
    Assets::UnloadUnused();
    // The handle is released, but the knight made from the template still keeps it loaded.
    EXPECT_NE(Assets::FindLoaded("templates/knight"), nullptr);

    EXPECT_TRUE(Assets::ReleaseInstance(knight));
    EXPECT_FALSE(Assets::ReleaseInstance(knight));
    // The knight is only gone from its parent after a frame has run.
    application.Frame(0.1);
    EXPECT_TRUE(parent.Children().empty());
    Assets::UnloadUnused();
    EXPECT_EQ(Assets::FindLoaded("templates/knight"), nullptr);

    handle = Assets::InstantiateAsync("templates/knight", &parent);
    // The parent disappears before the instance exists. The load still ends as done, but without a
    // result.
    DestroyNow(&parent);
    handle.WaitUntilDone();
    EXPECT_EQ(handle.Status(), LoadStatus::Done);
    EXPECT_EQ(handle.Result(), nullptr);
}

TEST(LoadingTime, DoesNotContinueFromAnotherGame) {
    // Each round leaves the loading time used up, so the second one shows that a new application
    // doesn't take over that state.
    for (double seconds : {0.1, 1.0}) {
        Application application;
        application.Frame(seconds);
        EXPECT_FALSE(LoadingTime::IsSpent()) << seconds;
        LoadingTime::SpendAll();
    }
}

}  // namespace
}  // namespace Engine
