/*
 * Drives the cheat panel with simulated taps, keys and swipes and checks what becomes of the
 * variables behind its entries. ListThings binds the entries to global variables, and the category
 * object registers it before main runs. The fixture starts an application and a game and builds
 * the panel from its template; its helpers find objects by path, tap their centre and run some
 * frames, so that the next step sees the result. The tests further down use lists, groups,
 * settings and widgets directly, without a panel.
 */
#include <gtest/gtest.h>

#include "devtools/cheats/CheatsCategoryHierarchyView.h"
#include "devtools/cheats/EngineCheats.h"
#include "devtools/cheats/TextPreview.h"
#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/input/Clipboard.h"
#include "engine/input/Input.h"
#include "engine/objects/Instantiate.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/Text.h"
#include "framework/core/game/DefaultGame.h"

namespace Orvo::Debugging::Cheats {
namespace {

using namespace Engine;

#ifdef CHEATS_ENABLED
// The entries of ListThings read and write these variables. They outlive a single test, so the
// fixture's constructor puts them back to these same values.
bool isOn = false;
double number = 5;
int choice = 0;
std::string name = "Ann";

// Throws before it stores anything, so a failed choice of index 0 leaves the old value in place.
void ChooseWeather(int index) {
    if (index == 0) throw std::runtime_error("no sun today");
    choice = index;
}

void ListThings(CheatList& list) {
    list.Bool("Light", [] { return isOn; }, [](bool on) { isOn = on; });
    list.Number("Number", [] { return number; }, [](double value) { number = value; }).Between(0, 20).By(10);
    list.Enum("Weather", {"Sun", "Rain", "Snow"}, [] { return choice; }, &ChooseWeather);
    list.String("Name", [] { return name; }, [](const std::string& text) { name = text; });
    list.Method("Broken", [] { throw std::runtime_error("broken"); });
    // Reads its captured text after it has reopened the page that holds this very entry, which
    // works only if a running action stays alive until it returns. The text is too long to fit
    // inside a usual std::string object and so lies on the heap, where a capture destroyed too
    // early would already have been freed.
    list.Method("Again", [text = std::string("so long a name that it has a place of its own")] {
        Core::AGame::Service<EngineCheats>()->Open("Test");
        name = text;
    });
    list.Report("Story", [] { return "Once upon a time"; });
    // This entry lies one page deeper than the others, which lets the search test show that nested
    // pages are searched, too.
    list.Page("Deeper", [](CheatList& page) { page.Fact("Inner light", [] { return "bright"; }); });
}
const CheatCategory things("Test", &ListThings);
#endif

// The cheat panel, created from the templates of the game's content.
class CheatPanel : public testing::Test {
protected:
    // The application member exists before this body runs, so it is there when the first object is
    // created. The order matters: the data folder is set before preferences are wiped, the content
    // is opened before a template is fetched, and HasButton is set before the panel is built.
    CheatPanel() {
#ifdef CHEATS_ENABLED
        isOn = false, number = 5, choice = 0, name = "Ann";
#endif
        Paths::SetPersistentData(testing::TempDir() + "cheat-test");
        Preferences::DeleteAll();
        Content::Open("content");
        Assets::Forget();
        EngineCheats::HasButton = true;
        StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        root = &Instantiate(Assets::GetTemplate("templates/services/cheats"));
        Play(0.1);
    }
    // These settings are static and would otherwise carry over into the next test.
    ~CheatPanel() override {
        EngineCheats::HasButton = false;
        Paths::SetPersistentData({});
    }
    // Play(0.1) runs five frames of 0.02 seconds. Other durations are rounded up to whole frames:
    // 0.03 runs two.
    void Play(double seconds) {
        for (double played = 0; played < seconds; played += 0.02) application.Frame(0.02);
    }
    // Searches depth first and returns the first match, or null. A path needn't name each level:
    // "Light/Switch" finds a Switch at any depth below a Light, which itself may lie at any depth.
    // Inactive objects are skipped with all that is below them, so null can also mean that
    // something is hidden. If the rest of the path isn't found below a matching child, the search
    // goes on with its siblings.
    static StageObject* Find(const StageObject& from, std::string_view path) {
        std::string_view first = path.substr(0, path.find('/'));
        for (const auto& child : from.Children()) {
            if (!child->IsActive()) continue;
            StageObject* found =
                child->Name() == first ? (first == path ? child.get() : Find(*child, path.substr(first.size() + 1))) : Find(*child, path);
            if (found) return found;
        }
        return nullptr;
    }
    // The centre is the middle between two opposite corners. If the object isn't found, the test
    // is marked as failed but goes on with (0, 0).
    Vector2 PlaceOf(std::string_view path) {
        StageObject* object = Find(*root, path);
        if (!object) return ADD_FAILURE() << path << " isn't there", Vector2(0, 0);
        auto corners = RectTransform::Of(*object).WorldCorners();
        return Vector2(corners[0] + corners[2]) / 2.f;
    }
    // The frames after the tap let the panel react before the next lookup.
    void Tap(std::string_view path) {
        Input::Tap(PlaceOf(path));
        Play(0.1);
    }
    void Open(const std::string& page) {
        Cheats().Open(page);
        Play(0.1);
    }
    std::string TextOf(std::string_view path) { return Find(*root, path)->GetComponent<Text>()->GetText(); }
    EngineCheats& Cheats() { return *Core::AGame::Service<EngineCheats>(); }

    Application application;
    // Not owned by the fixture: a test may destroy the panel and put another one here.
    StageObject* root;
};

// Players get a release build, which must not contain any cheats. So run this test with --release, too.
TEST_F(CheatPanel, ExistsOnlyIfCheatsAreEnabled) {
#ifdef CHEATS_ENABLED
    constexpr bool isThere = true;
#else
    constexpr bool isThere = false;
#endif
    // The fixture compiles in both kinds of build. Without cheats, each of these must be missing
    // although HasButton is set.
    EXPECT_EQ(!CheatCategories::All().empty(), isThere);
    EXPECT_EQ(Core::AGame::IsServiceRegistered<EngineCheats>(), isThere);
    EXPECT_EQ(Find(*root, "Way in/Cheats") != nullptr, isThere);
    EXPECT_EQ(root->GetComponent<EngineCheats>() != nullptr, isThere);
    EXPECT_EQ(root->GetComponent<CheatsOpenCloseByShaking>() != nullptr, isThere);
}

#ifdef CHEATS_ENABLED
TEST_F(CheatPanel, CanBeHiddenInADevelopmentBuild) {
    // The constructor has already built a visible panel. It must be gone at once, so that the
    // service lookup below can't find it.
    DestroyNow(root);
    EngineCheats::AreHidden = true;
    root = &Instantiate(Assets::GetTemplate("templates/services/cheats"));
    Play(0.1);
    // Reset before the checks, but after the new panel has run its first frames, so that later
    // tests get a visible panel again.
    EngineCheats::AreHidden = false;
    EXPECT_FALSE(Core::AGame::IsServiceRegistered<EngineCheats>());
    EXPECT_EQ(Find(*root, "Way in/Cheats"), nullptr);
    EXPECT_EQ(root->GetComponent<CheatsOpenCloseByShaking>(), nullptr);
}

TEST_F(CheatPanel, EditsTheEntriesThatFeaturesRegister) {
    Tap("Way in/Cheats");
    Tap("Test");
    Tap("Light/Switch");
    EXPECT_TRUE(isOn);
    // The steps are 10 wide: 5 becomes 15, and the next step would give 25 but is limited to 20.
    for (double expected : {15.0, 20.0}) {
        Tap("Number/Up");
        EXPECT_EQ(number, expected);
    }
    EXPECT_EQ(TextOf("Number/Field/Label"), "20");
    Tap("Number/Field");
    // Removes the last digit, so "20" becomes "2". A typed value needs to be within the range but
    // not on a step of 10.
    Input::KeyDown(Key::Backspace);
    Input::KeyDown(Key::Enter);
    EXPECT_EQ(number, 2);
    // The choice is still 0, the first value, so going down wraps around to the last one, index 2.
    Tap("Weather/Down");
    EXPECT_EQ(TextOf("Weather/Field/Label"), "Snow");
    Tap("Weather/Field");  // opens the list of all values
    // Makes ChooseWeather throw, so the choice remains Snow.
    Tap("Sun");
    ASSERT_NE(Find(*root, "Rain"), nullptr) << "The list stays open after an error, so that the developer sees it";
    Tap("Rain");
    EXPECT_EQ(choice, 1);
    Tap("Name/Field");
    // The field keeps its text when it's tapped and the letter is added at the end: "Ann" becomes
    // "Anna".
    Input::Type("a");
    Input::KeyDown(Key::Enter);
    EXPECT_EQ(name, "Anna");
    Tap("Broken");
    EXPECT_NE(Find(*root, "Broken"), nullptr) << "The panel stays open after an error";
    Tap("Again");
    EXPECT_EQ(name, "so long a name that it has a place of its own") << "The entry opened its own page again";
    // Found only if the page Test is still shown after Again has reopened it.
    Tap("Deeper");
    EXPECT_EQ(TextOf("Inner light/Value"), "bright");
    Tap("Close");
    EXPECT_FALSE(Cheats().IsOpen());
}

// The search ignores case and matches parts of names: "LIGHT" finds both Light on the page Test
// and Inner light on the page below it.
TEST_F(CheatPanel, FindsEntriesOfAllPages) {
    Open("");
    Tap("Search");
    Input::Type("LIGHT");
    // Unlike Tap, Input::Type runs no frames, so the results need some time to appear.
    Play(0.1);
    EXPECT_NE(Find(*root, "Light"), nullptr);
    EXPECT_NE(Find(*root, "Inner light"), nullptr);
    EXPECT_EQ(Find(*root, "Weather"), nullptr);
    Tap("Search/Clear");
    EXPECT_NE(Find(*root, "Test"), nullptr);
}

TEST_F(CheatPanel, CopiesLongTextsToTheClipboard) {
    Open("Test");
    Tap("Story");
    Tap("Text(Clone)/Copy");
    EXPECT_EQ(Clipboard::Text(), "Once upon a time");
    // Looked up just once: Expand must resize this same object, and the reference is no longer
    // used after Close.
    auto& words = *Find(*root, "Words");
    Tap("Text(Clone)/Expand");
    EXPECT_EQ(words.GetComponent<ContentSizeFitter>()->Fit(Axis::Horizontal), FitMode::PreferredSize);
    // The button toggles, so a second tap brings back the former width.
    Tap("Text(Clone)/Expand");
    EXPECT_EQ(RectTransform::Of(words).SizeDelta().x, 0);
    Tap("Text(Clone)/Close");
    EXPECT_EQ(Find(*root, "Text(Clone)"), nullptr);
}

TEST_F(CheatPanel, CustomPanelStaysVisibleAndKeepsItsPosition) {
    // Set before the page opens, so that its entries offer the Chosen mark which is tapped next.
    Cheats().IsEditingPanel = true;
    Open("Test");
    Tap("Light/Chosen");
    EXPECT_TRUE(Cheats().ChosenPanel().Entries().contains("Test/Light"));
    Cheats().Close();
    EXPECT_EQ(Find(*root, "Custom(Clone)"), nullptr);
    Cheats().ChosenPanel().SetAlwaysVisible(true);
    // Applies the changed setting while the main panel is closed.
    Cheats().UpdatePanels();
    Play(0.1);
    // Makes sure that the switch on the custom panel, and nothing earlier, turns the light on.
    isOn = false;
    Tap("Custom(Clone)/Light/Switch");
    EXPECT_TRUE(isOn);

    // The position is a fraction of the screen and starts at 0.5, so a swipe over a tenth of the
    // height gives 0.6. It's read through a new object with the same name, which can know it only
    // from the saved preferences.
    Vector2 from = PlaceOf("Custom(Clone)/Handle");
    Input::Swipe(from, from + Vector2(0, Screen::Size().y / 10));
    Play(0.1);
    Vector2 position = CheatsCustomPanel("Mine").CustomPosition();
    EXPECT_NEAR(position.y, 0.6f, 0.02f) << "The position must be saved";
    EXPECT_NEAR(PlaceOf("Custom(Clone)/Handle").y, from.y + Screen::Size().y / 10, 2);
}

// Both categories add to one page. Entries that follow a call of Box belong to its group, so
// Alone, listed before it, has none. The two Hero boxes become one group: Mood with its sort value
// of 1 comes first, then Health, then Alone. Of the spaces 4 and 2 the merged group keeps 4, and
// it takes over what only the second box sets.
TEST(CheatList, MergesGroupsWithTheSameName) {
    // Static, so that the categories outlive the test that registers them.
    static const CheatCategory first("Shared", [](CheatList& list) {
        auto& box = list.Box("Hero");
        box.SpaceBefore = 4;
        list.Fact("Health", [] { return ""; });
    });
    static const CheatCategory second("Shared", [](CheatList& list) {
        list.Fact("Alone", [] { return ""; });
        auto& box = list.Box("Hero");
        box.SpaceBefore = 2, box.SpaceAfter = 6, box.ShowLabel = false, box.DefaultColor = Color::White;
        list.Fact("Mood", [] { return ""; }).Sort(1);
    });
    CheatList shared = CheatList::At("Shared");
    const auto& entries = shared.Entries();
    ASSERT_EQ(entries.size(), 3u);
    EXPECT_EQ(entries[0].Path, "Shared/Mood");
    EXPECT_EQ(entries[0].Group, entries[1].Group);
    EXPECT_EQ(entries[2].Group, nullptr);
    // A cast to a reference throws if the group is of another type, which fails the test.
    auto& hero = dynamic_cast<CheatList::BoxGroup&>(*entries[0].Group);
    EXPECT_EQ(std::tuple(hero.SpaceBefore, hero.SpaceAfter, hero.ShowLabel, hero.DefaultColor), std::tuple(4, 6, false, std::optional(Color::White)));
    EXPECT_TRUE(CheatList::At("Shared/Nowhere/At all").Entries().empty());
}
#endif

// Combining works in both directions: each group ends up with what either of them had set.
TEST(CheatGroups, ShareFoldoutSettingsIfTheirNamesMatch) {
    External::EnhancedFoldoutGroupAttribute mine("Hero"), other("Hero");
    mine.Expanded = true, other.Bold = true, other.DefaultColor = Color::Black;
    mine.CombineValuesWith(other);
    for (const auto& group : {mine, other}) {
        EXPECT_EQ(group.Expanded, true);
        EXPECT_TRUE(group.Bold);
        EXPECT_EQ(group.DefaultColor, Color::Black);
    }
    External::EnhancedBoxGroupAttribute box("Hero");
    // A box group isn't changed by a foldout group, even if both have the same name.
    mine.CombineValuesWith(box);
    EXPECT_FALSE(box.DefaultColor);
}

TEST(CustomCheatPanel, SavesItsSettingsUnderItsName) {
    Paths::SetPersistentData(testing::TempDir() + "cheat-test");
    Preferences::DeleteAll();
    CheatsCustomPanel panel("Run");
    EXPECT_FALSE(panel.HasCustomPosition());
    EXPECT_EQ(panel.CustomPosition(), Vector2(0.5f, 0.5f));
    panel.SetCustomPosition({0.25f, 0.75f});
    // Both numbers are exact in binary, so the saved text has no rounding digits.
    EXPECT_EQ(Preferences::GetString("CheatsPanelPos_Run_Pos"), R"({"x":0.25,"y":0.75})");
    EXPECT_EQ(CheatsCustomPanel("Run").CustomPosition(), Vector2(0.25f, 0.75f));
    // Empty text, an array, a value of the wrong type and cut-off JSON all lead to the default.
    // The existing panel notices each change, so it reads the preference at each call.
    for (const char* broken : {"", "[1]", R"({"x": "left"})", "{"}) {
        Preferences::SetString("CheatsPanelPos_Run_Pos", broken);
        EXPECT_EQ(panel.CustomPosition(), Vector2(0.5f, 0.5f)) << broken;
    }
    // A stored 2 doesn't count as true.
    Preferences::SetInt("CheatsPanelPos_Run_AlwaysVisible", 2);
    EXPECT_FALSE(panel.AlwaysVisible());
    EXPECT_TRUE(panel.SetAlwaysVisible(true).AlwaysVisible());

    int changes = 0;
    panel.OnEntriesChanged.AddListener([&] { ++changes; });
    // Four calls raise the event just twice and leave one entry, so a call without effect must
    // stay silent.
    for (const char* entry : {"a", "a", ""}) panel.AddLog(entry);
    panel.RemoveLog("b");
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(panel.Entries().size(), 1u);
    Paths::SetPersistentData({});
}

// Movement that isn't enough for a step is carried over to the next drag. With a threshold T, the
// sum is first 15, then 45, of which two steps leave 45 - 2T. The third drag makes it 15 - 2T, and
// one step back leaves 15 - T. The last one brings it to exactly -T.
TEST(CheatWidgets, SpinnerStepsByWholeThresholds) {
    Application application;
    auto& spinner = StageObject::Create("Spinner").AddComponent<Spinner>();
    int steps = 0;
    spinner.OnSpinIncrement.AddListener([&] { ++steps; });
    spinner.OnSpinDecrement.AddListener([&] { --steps; });
    auto drag = [&](float distance) {
        PointerEvent event;
        // The large vertical movement must have no effect.
        event.delta = {distance, 100};
        spinner.OnDrag(event);
        // Returns the steps of this drag and sets the counter to zero for the next.
        return std::exchange(steps, 0);
    };
    EXPECT_EQ(drag(15), 0);
    EXPECT_EQ(drag(30), 2);
    EXPECT_EQ(drag(-30), -1);
    EXPECT_EQ(drag(-15), 0) << "A movement of exactly the threshold must not count as a step";
    spinner.SetInteractable(false);
    EXPECT_EQ(drag(100), 0);
}

TEST(CheatColors, AreMultipliedByTheirTint) {
    CheatsGUIColorPreset colors;
    // A red of 17.16 shows that the product isn't limited to 1.
    EXPECT_FLOAT_EQ(colors.DirectElementBkgColor(colors.Default).r, 17.16f);
    colors.BkgColorTintMultiplier = 2;
    // The multiplier goes into alpha alone and leaves red, green and blue as they are.
    EXPECT_EQ(colors.GetColorTint(), Color(0.52f, 0.52f, 0.52f, 2));
}

}  // namespace
}  // namespace Orvo::Debugging::Cheats
