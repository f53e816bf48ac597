/*
 * Checks the notification badges, partly by reading the JSON content and partly by running the
 * game. The plain tests open the content, walk its files recursively and compare the badges that
 * are set, shown and nested, without starting the game. The tests on TheGame set badge counters,
 * move between screens and count the dots that a player would really see. BadgeOwners supplies the
 * badge list both to the ownership test and to the dot test at Home. Below and ToldBy turn JSON
 * into sets of badge IDs and serve the screen test, the tab test and the season filter alike.
 */
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "app/tests/TheGame.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Image.h"
#include "engine/ui/Mask.h"
#include "engine/ui/ScreenRect.h"
#include "engine/ui/ScrollRect.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/meta/bestiary/BestiaryManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/skins/GachaSkins.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/trackoffers/TrackOffers.h"

namespace {

using namespace App;
using Orvo::NotificationIcons::GlobalNotificationHolder;
using namespace Orvo::Seasonality;

// Maps each badge to the content files that can turn it on. Ignores components that only show a badge, or that provide it to other components.
// Modules with the same ID are one owner, because their seasons take turns.
class BadgeOwners {
public:
    // An ID is the path below "content" without its extension, so content/data/quests/daily.json
    // would become "data/quests/daily". The type starts empty and the location starts as the
    // file's ID.
    BadgeOwners() {
        for (const char* folder : {"data", "scenes", "templates"}) {
            for (const auto& file : std::filesystem::recursive_directory_iterator(std::string("content/") + folder)) {
                std::string id = std::filesystem::relative(file.path(), "content").replace_extension().generic_string();
                // Badge files are skipped because they name their children by ID. Reading them
                // would make a parent badge look like an owner of each child.
                if (file.path().extension() == ".json" && !id.starts_with("data/badges/")) Read(Content::Read(id), "", id);
            }
        }
    }
    std::map<std::string, std::set<std::string>> byBadge;

private:
    // Walks the JSON depth first and carries two things down: the type of the nearest enclosing
    // object that has one, and the path of keys that led here. A badge ID is found as a plain
    // string, whatever its key is called.
    void Read(const Json& json, const std::string& type, const std::string& location) {
        static const std::set<std::string> readers{"NotificationIconDisplay", "NotificationToggleDisplay", "NotificationHolderProviderModule",
                                                   "NotificationHolderSeasonModule", "NotificationTurns"};
        // The owner is the full path, so two places in one file count as two owners. Places of the
        // type NotificationModifierViewBehaviour are all entered under the type name instead, so
        // together they count as one.
        if (json.is_string() && json.get<std::string>().starts_with("data/badges/") && !readers.contains(type))
            byBadge[json].insert(type == "NotificationModifierViewBehaviour" ? type : location);
        if (!json.is_structured()) return;
        // An object without "$type", or an array inside a component, inherits the type from above.
        // This way a badge in a nested list is still recognized as belonging to a reader.
        std::string ownType = json.is_object() ? json.value("$type", type) : type;
        // At a module the path starts again from the module's ID. The same module embedded in two
        // season files then yields equal strings, which the set keeps once.
        bool isModule =
            json.is_object() && json.contains("id") && json["id"].is_string() && json["id"].get<std::string>().starts_with("data/seasons/modules/");
        // For arrays, items() gives the index as the key, so a path can look like
        // "scenes/Home/components/2/badge".
        for (const auto& [key, value] : json.items()) Read(value, ownType, (isModule ? json["id"].get<std::string>() : location) + "/" + key);
    }
};

// Badges that nothing sets don't get into the map, so this finds badges with several owners but
// not badges without one.
TEST(Badges, HaveOneOwnerEach) {
    Content::Open("content");
    for (const auto& [badge, owners] : BadgeOwners().byBadge) {
        std::string all;
        for (const std::string& owner : owners) all += "\n" + owner;
        EXPECT_EQ(owners.size(), 1) << badge << " is set by several owners:" << all;
    }
}

using Names = std::set<std::string>;

// Returns the badge and all badges below it in the hierarchy, because a badge also shows the state of those below it.
Names Below(const std::string& badge) {
    // The recursion keeps no list of visited badges, so it relies on a hierarchy without cycles.
    Names all{badge};
    for (const Json& child : Content::Read(badge).value("children", Json::array())) all.merge(Below(child));
    return all;
}

// Returns all badges that the JSON data show, except `but`.
Names ToldBy(const Json& json, const std::string& but = "") {
    // A shown badge counts for its whole subtree: a component that shows a parent also tells of
    // the parent's children. Results of nested parts are merged, so duplicates don't matter.
    Names told;
    // A string equal to `but` falls through to the end and adds nothing, not even its children.
    if (json.is_string() && json.get<std::string>().starts_with("data/badges/") && json != but) return Below(json);
    if (json.is_structured()) {
        for (const Json& part : json) told.merge(ToldBy(part, but));
    }
    return told;
}

// Follows a badge from the place where it leads the player into the screen's own file. Each badge
// below the parent must be shown there, either itself or through a badge between the two.
TEST(Badges, AppearAgainOnTheScreenBehindTheirParentBadge) {
    Content::Open("content");
    struct Place {
        std::string badge, file;
        Names endingHere;  // badges that `file` needn't show: they are turned off when they are seen, or each item of a list shows them
    };
    const Place places[]{{"profile", "templates/windows/profile"},
                         {"season", "templates/windows/season"},
                         {"quests", "templates/windows/quests"},
                         {"stages", "templates/windows/stages"},
                         {"shop", "templates/shop/panel"},
                         {"round", "templates/windows/board", {"dice"}},
                         {"pass", "templates/windows/passes", {"passNew"}},
                         {"collection", "scenes/Collection"},
                         {"towers", "scenes/Towers", {"towerUpgrades"}},
                         {"equipment", "scenes/Equipment", {"runes"}}};
    for (const auto& [name, file, endingHere] : places) {
        std::string badge = "data/badges/" + name;
        // The screen's own badge is left out, because it stands for its whole subtree. If the file
        // showed it, the check would pass without any dot at the actual place.
        Names told = ToldBy(Content::Read(file), badge);
        for (const std::string& below : Below(badge)) {
            // "data/badges/" has 12 characters, so "data/badges/dice" is looked up as "dice" in
            // the list above.
            if (below != badge && !endingHere.contains(below.substr(12)))
                EXPECT_TRUE(told.contains(below)) << below << " isn't to be found in " << file;
        }
    }
}

// Checks that each tab shows the badge of its own page.
void ExpectTabsToDiffer(const Json& json, const std::string& file) {
    // Searches for tab groups at any depth, including groups inside the tabs of another group.
    // Strings and numbers end the recursion.
    if (!json.is_structured()) return;
    auto isGroup = [](const Json& component) { return component.is_object() && component.value("$type", "") == "TabGroupController"; };
    // The children of an object with a TabGroupController are taken as its tabs.
    if (json.is_object() && json.contains("components") && json.contains("children") && std::ranges::any_of(json["components"], isGroup)) {
        Names before;
        for (const Json& tab : json["children"]) {
            // insert() reports false for a badge that an earlier tab has already added. ToldBy
            // includes lower badges, so a parent on one tab and its child on another clash, too.
            for (const std::string& badge : ToldBy(tab)) EXPECT_TRUE(before.insert(badge).second) << file << ": two tabs call for " << badge;
        }
    }
    for (const Json& part : json) ExpectTabsToDiffer(part, file);
}

TEST(Badges, DifferBetweenTheTabsOfAWindow) {
    Content::Open("content");
    for (const char* folder : {"scenes", "templates"}) {
        for (const auto& file : std::filesystem::recursive_directory_iterator(std::string("content/") + folder)) {
            std::string id = std::filesystem::relative(file.path(), "content").replace_extension().generic_string();
            if (file.path().extension() == ".json") ExpectTabsToDiffer(Content::Read(id), id);
        }
    }
}

// Counts the visible dots, and the arrows that mark possible improvements. Ignores those in closed sections or outside the visible part of a list.
int CountDots(const StageObject& root) {
    // The sprites are compared by address below, so this relies on Assets::Load giving the same
    // object that the images use.
    auto* dot = Assets::Load<Sprite>("data/ui/badge");
    auto* arrow = Assets::Load<Sprite>("data/ui/loadout/arrow");
    return static_cast<int>(std::ranges::count_if(root.GetComponentsInChildren<Image>(), [&](const Image* image) {
        // Corners 0 and 2 lie opposite each other, so half their sum is the centre of the image. A
        // dot at the edge of a list counts as visible as long as its centre is inside each mask
        // above it.
        auto corners = RectTransform::Of(image->GetObject()).WorldCorners();
        auto hides = [&](const RectMask* mask) {
            return !RectTransform::Of(mask->GetObject()).ContainsScreenPoint(Vector2(corners[0] + corners[2]) / 2.f);
        };
        return (image->GetSprite() == dot || image->GetSprite() == arrow) &&
               std::ranges::none_of(image->GetObject().GetComponentsInParent<RectMask>(), hides);
    }));
}

// Returns the badges that only belong to seasons that aren't running.
Names BadgesOfOtherSeasons() {
    // Sorts the badges of each season definition into one of two sets, depending on whether an
    // active run of it exists.
    Names running, others;
    for (const std::string& id : Content::Read("data/seasons/all").value("definitions", Names())) {
        auto* season = Assets::Load<SeasonDefinition>(id);
        auto isRunning = [season](const SeasonInstance& run) { return run.Definition() == season && run.IsActive(); };
        (AGame::Service<SeasonalityManager>()->TryGetSeason(isRunning) ? running : others).merge(ToldBy(Content::Read(id)));
    }
    // A badge can be used by several seasons. One running season is enough to keep it out of the
    // result.
    for (const std::string& badge : running) others.erase(badge);
    return others;
}

// Each badge that is set must cause a dot at Home or in the navigation bar, unless its season isn't running.
TEST_F(TheGame, ShowsADotAtHomeForEachBadge) {
    using namespace std::chrono;
    // The date is fixed before Start(), so the set of running seasons doesn't depend on the day on
    // which the test is run.
    Time::SetWallClock([] { return sys_days(December / 22 / 2026); });
    Start();
    UnlockMenu(80);
    SeeWhatOpened();
    Assets::Load<Entities::Economy::Track>("data/trackOffers/starter")->Data().IsPurchased = true;  // otherwise its button is hidden
    GoTo("towers");
    GoTo("home");
    std::map<std::string, Ref<GlobalNotificationHolder>> badges;
    for (const auto& [id, _] : BadgeOwners().byBadge) badges[id] = Assets::Load<GlobalNotificationHolder>(id);
    for (const std::string& id : BadgesOfOtherSeasons()) badges.erase(id);
    // Turns on exactly one badge and turns off the others, then counts the dots. "none" equals no
    // badge ID, so it turns all of them off.
    auto light = [&](std::string_view lit) {
        for (const auto& [id, badge] : badges) badge->SetOwnNotificationsCount(id == lit ? 1 : 0);
        Play(0.05);
        return CountDots(Home()) + CountDots(Bar());
    };
    light("none");
    Play(1);  // collapsed sections need some frames to count their badges
    // Dots that remain although all these badges are off. They are the baseline for each
    // comparison below.
    int others = light("none");
    // Home needn't show these badges. Most of them belong to things without a reward. The chests of stages have an icon beside the stages instead.
    const Names onlyNew{"starChests", "hardStarChests", "armory", "pictures", "frames", "packs", "chain", "deals", "passNew"};
    for (const auto& [id, _] : badges) {
        light("none");
        Play(0.5);  // until the previous dot has faded out
        // A badge in onlyNew must leave the count at the baseline. For the others more than one
        // extra dot is fine, as a badge can appear both at Home and in the bar.
        if (onlyNew.contains(id.substr(12))) EXPECT_EQ(light(id), others) << id;
        else EXPECT_GT(light(id), others) << id;
    }
}

// The next run of each season is already planned, but must not show any badges yet.
TEST_F(TheGame, ShowsSeasonBadgesOnlyWhileTheSeasonIsRunning) {
    using namespace std::chrono;
    auto day = [](sys_days date) { Time::SetWallClock([=] { return date + hours(9); }); };
    auto isLit = [](const std::string& badge) { return Assets::Load<GlobalNotificationHolder>("data/badges/" + badge)->OwnNotificationEnabled(); };
    day(December / 22 / 2026);
    Start();
    UnlockMenu(80);
    for (const char* badge : {"stall", "chain", "luckyDraw", "passNew", "challengeRust"}) EXPECT_TRUE(isLit(badge)) << badge;
    // The second start reads the saved progress, so badges must survive it and not only appear
    // when a season is first met.
    Start();
    for (const char* badge : {"stall", "chain", "luckyDraw", "passNew", "challengeRust"})
        EXPECT_TRUE(isLit(badge)) << badge << " after another start";
    // One week passes without a restart. The running game must notice by itself that one challenge
    // has given way to the next.
    day(December / 29 / 2026);
    Play(2);
    EXPECT_FALSE(isLit("challengeRust"));
    EXPECT_TRUE(isLit("challengeWings"));
    day(January / 2 / 2027);
    Play(2);
    EXPECT_FALSE(isLit("chain")) << "The offer chain must have no badge after the season's end";
    for (const auto& quest : Assets::Load<Orvo::QuestSystem::AQuestCategoryDefinition>("data/quests/season")->RunningCategory().CurrentQuests()) {
        bool isSpending = quest->Definition()->UniqueID().starts_with("season.fireflies");
        EXPECT_FALSE(isSpending && quest->IsClaimable()) << "Removing the currency of an ended season must not count as spending";
    }
}

// Marks the last item of each list, and expects that the player sees it without scrolling.
TEST_F(TheGame, OpensListsWhereTheirBadgesAre) {
    using Entities::Skins::AGachaSkinModule;
    UnlockMenu(80);
    SeeWhatOpened();
    auto& loadout = *AGame::Service<Entities::Loadout::LoadoutManager>();
    auto& bestiary = *AGame::Service<Entities::Bestiary::BestiaryManager>();
    // Vertical position 0 is the end of a list and 1 its beginning, as the last check of this test
    // shows.
    auto scrollDown = [](const StageObject& list) { list.GetComponent<ScrollRect>()->SetNormalizedPosition({0, 0}); };

    GoTo("towers");  // the first visit grants cards
    Play(1);
    const StageObject& towers = *Find(RootOf("Towers"), "List");
    Pocket("coins").Set(100'000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Entities::Level::ATowerDefinition* last = nullptr;
    // Removes the cards of each unlocked tower, so that the tower marked later is the only one
    // with a dot. `last` ends up as the final tower of the category "keepers".
    for (auto* tower : loadout.AllUnlockedTowers()) {
        loadout.AddMaterials(*tower, -tower->MaterialCount());
        if (tower->Category()->UniqueID() == "keepers") last = tower;
    }
    GoTo("armory");
    scrollDown(*Find(RootOf("Armory"), "List"));
    // The tower is marked while neither list is on the screen, so both have to react when they are
    // opened and not when the change happens.
    GoTo("base");
    Play(1);
    loadout.AddMaterials(*last, 1000);
    last->SaveData()->SetNew(true);
    GoTo("towers");
    Play(1);
    EXPECT_EQ(CountDots(towers), 1);
    auto* hand = Assets::Load<Orvo::Tutorials::ATutorialSceneObjectReference>("data/tutorials/objects/tower");
    EXPECT_NE(hand->GetValue(), nullptr) << "Lessons point at this tower";
    GoTo("armory");
    Play(1);
    EXPECT_EQ(CountDots(*Find(RootOf("Armory"), "List")), 1);

    GoTo("collection");
    Play(1);
    const StageObject& collection = RootOf("Collection");
    for (auto [page, module] : {std::pair("Heroes", "data/skins/heroes"), {"Walls", "data/skins/walls"}}) {
        auto skins = Assets::Load<AGachaSkinModule>(module)->GetAllGachaSkins();
        // Switching to another tab first means that the currency arrives while the page is closed.
        Tap(*Find(collection, "Tabs"), "Relics");
        skins.back()->AddGachaCurrency(1000);
        Tap(*Find(collection, "Tabs"), page, 1);
        EXPECT_GT(CountDots(*Find(*Find(collection, page), "Cards")), 0) << page;
    }
    auto enemies = bestiary.GetEnemiesForGroup(bestiary.GetEnemyGroups().front());
    bestiary.AddKills(*enemies.front(), 1);
    Tap(*Find(collection, "Tabs"), "Enemies", 1);
    const StageObject& book = *Find(*Find(collection, "Pages"), "Enemies");
    // Leaves the list at its end. After the kills of another enemy it must open at its top again,
    // with a "Take" button in the first row.
    scrollDown(*Find(book, "List"));
    Tap(*Find(collection, "Tabs"), "Relics");
    bestiary.AddKills(*enemies.back(), 1000);
    Tap(*Find(collection, "Tabs"), "Enemies", 1);
    EXPECT_TRUE(Find(*Find(book, "Content")->Children().front(), "Take")->IsActiveInHierarchy());
    EXPECT_EQ(Find(book, "List")->GetComponent<ScrollRect>()->NormalizedPosition(Axis::Vertical), 1);
}

// Shows the first hero with a badge, or the chosen hero if he has one, too.
TEST_F(TheGame, FramesTheHeroThatIsShown) {
    UnlockMenu(80);
    SeeWhatOpened();
    auto heroes = Assets::Load<Entities::Skins::AGachaSkinModule>("data/skins/heroes")->GetAllGachaSkins();
    auto* chosen = heroes.back();
    chosen->SetUnlocked(true);
    chosen->Equip();
    auto nameIn = [](const StageObject& view) { return Find(view, "Name")->GetComponent<Text>()->GetText(); };
    std::string shown;
    // In the first round only the first hero has a badge, and he is shown although another one is
    // worn. In the second round both have one, and the worn hero wins.
    for (auto* marked : {heroes.front(), chosen}) {
        marked->AddGachaCurrency(1000);
        Assets::Load<Orvo::View::WindowDefinition>("data/windows/heroDetail")->OpenWindow();
        Play(1.5);
        shown = nameIn(*Find(*TopWindow(), "Skin"));
        StageObject& list = *Find(*TopWindow(), "List");
        const auto& cards = Find(list, "Content")->Children();
        auto framed = std::ranges::find_if(cards, [](const auto& card) { return Find(*card, "Outline")->IsActiveInHierarchy(); });
        ASSERT_NE(framed, cards.end());
        EXPECT_EQ(nameIn(**framed), shown);
        EXPECT_EQ(Find(**framed, "Worn")->IsActive(), marked == chosen);
        // The centre of the framed card must lie inside the list, so the list has to scroll to the
        // last hero by itself.
        EXPECT_TRUE(ScreenRect(RectTransform::Of(list)).Contains(ScreenRect(RectTransform::Of(**framed)).Center()));
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    }
    GoTo("collection");
    EXPECT_EQ(nameIn(*Find(*Find(RootOf("Collection"), "Heroes"), "Skin")), shown);
}

TEST_F(TheGame, ShowsNoBadgesForLockedScreens) {
    // The badges are set while their screens are still locked, and the bar must hide them. After
    // unlocking, each of the four gives one dot without being set again.
    for (const char* place : {"base", "towers", "equipment", "collection"}) {
        Assets::Load<GlobalNotificationHolder>(std::string("data/badges/") + place)->SetOwnNotificationEnabled(true);
    }
    Play(0.1);
    EXPECT_EQ(CountDots(Bar()), 0);
    UnlockMenu(80);
    EXPECT_EQ(CountDots(Bar()), 4);
}

}  // namespace
