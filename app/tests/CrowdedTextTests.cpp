/*
 * Builds small screens and cards out of JSON text and compares the reported problems with exact
 * strings, so changed wording fails here too. The fixture's helpers return the JSON of one element
 * each. The first test joins such elements into a screen, lets one frame pass, collects the
 * problems and destroys the screen. The other two search a card and a written template for texts
 * that need too much room, including hidden and still empty ones.
 */
#include "workshop/CrowdedTexts.h"

#include <fmt/ranges.h>

#include <set>

#include "app/tests/ContentCopy.h"
#include "engine/Screen.h"
#include "framework/ui/tests/TemplateTest.h"
#include "workshop/LongTexts.h"

namespace {

using namespace Engine;

// Places texts on a plate of 400 x 80 units on the screen, whose middle is at (0, 0).
class CrowdedTexts : public Orvo::TemplateTest {
protected:
    CrowdedTexts() { Screen::SetSize(1080, 1920); }

    // The last argument lands inside the braces of the Text component. It can add a field such as
    // a color, or begin with "}, {" to close this component and open another, whose last brace
    // then comes from this format.
    static std::string Text(std::string_view name, std::string_view text, int x, int width, std::string_view more = "") {
        return fmt::format(R"({{"name": "{}", "position": [{}, 0, 0], "components": [{{"$type": "RectTransform", "size": [{}, 80]}},
                               {{"$type": "Text", "text": "{}", "fontSize": 40, "autoSize": true, "minFontSize": 20, "maxFontSize": 0, "wraps": false,
                                 "alignment": "Center", "verticalAlignment": "Middle"{}}}]}})",
                           name, x, width, text, more);
    }
    static std::string Box(std::string_view name, int x, int width, int height, std::string_view color = "#405080") {
        return fmt::format(R"({{"name": "{}", "position": [{}, 0, 0], "components": [{{"$type": "RectTransform", "size": [{}, {}]}},
                               {{"$type": "Image", "color": "{}"}}]}})",
                           name, x, width, height, color);
    }
    // The plate comes first and the elements follow in their order, so later ones lie over earlier
    // ones. Names are read through pointers, so this must happen before the screen is destroyed.
    std::string Find(const std::vector<std::string>& elements) {
        StageObject& screen = Make(fmt::format(R"({{"name": "Screen", "components": ["Canvas"], "children": [{}, {}]}})", Box("Plate", 0, 400, 80),
                                               fmt::join(elements, ", ")));
        application.Frame(0.02);
        std::string found;
        for (const App::CrowdedText& text : App::FindCrowdedTexts(screen)) found += text.text->Name() + " " + text.problem + "\n";
        DestroyNow(&screen);
        return found;
    }
};

TEST_F(CrowdedTexts, AreFoundWhereTheyTouchOthers) {
    std::string title = Text("Title", "Night", 0, 380);
    // The sign lies on the middle of the title just like the icon that is reported, but the list
    // names it as its endScrollIndicator.
    std::string list = R"({"name": "List", "components": ["RectTransform", "ScrollRect", {"$type": "ScrollVisualizationDisplay",
        "scrollRect": "#Screen/List", "endScrollIndicator": "#Screen/List/Continues"}], "children": [)" +
                       Box("Continues", 0, 60, 60) + "]}";
    // A title of 380 units at x = 190 reaches from 0 to 380, but the plate ends at 200. At a width
    // of 50 the text shrinks from size 40 to the minimum of 20, hence 50%. Fill equals the
    // reported icon at x = 30 in all but its name. The parts of the number span -35 to -5, -16 to
    // 4 and -1 to 49, so their rectangles overlap, which alone is no problem.
    const std::pair<std::vector<std::string>, std::string> cases[] = {
        {{title}, ""},
        {{title, Box("Icon", 0, 60, 60)}, "Title lies under Screen(Clone)/Icon\n"},
        {{Box("Icon", 30, 60, 60), title}, "Title lies over Screen(Clone)/Icon\n"},
        {{Text("Title", "Night", 190, 380)}, "Title lies over the edge of Screen(Clone)/Plate\n"},
        {{title, Text("Time", "Day", 80, 380)}, "Time touches 'Night'\n"},
        {{Text("Title", "Night", 0, 50)}, "Title has only 50% of its size\n"},
        // The check must not report these.
        {{Box("Fill", 30, 60, 60), title}, ""},                                                 // a bar that fills up behind a number
        {{title, Box("Stroke", 0, 200, 4)}, ""},                                                // a former price
        {{title, Box("Shine", 0, 60, 60, "#ffffff40")}, ""},                                    // a light
        {{title, list}, ""},                                                                    // the sign that a list continues
        {{title, Text("Hidden", "Day", 80, 380, R"(, "color": "#ffffff20")")}, ""},             // a text that fades in
        {{Text("Now", "5", -20, 30), Text("Of", "/", -6, 20), Text("All", "10", 24, 50)}, ""},  // the parts of a number
    };
    for (const auto& [elements, expected] : cases) EXPECT_EQ(Find(elements), expected) << fmt::format("{}", fmt::join(elements, "\n"));
}

// A template with a hidden button, whose text is the name of a term that doesn't exist.
TEST_F(CrowdedTexts, AreFoundOnHiddenButtons) {
    auto problemsOf = [this](std::string_view text) {
        std::string label = Text("Label", "", 0, 360, R"(}, {"$type": "LocalizeStringEvent", "string": ")" + std::string(text) + "\"");
        std::string button =
            fmt::format(R"({{"name": "Button", "active": false, "components": [{{"$type": "RectTransform", "size": [400, 80]}}, "Image", "Button"],
                                             "children": [{}]}})",
                        label);
        // The alternative is visible at the same place until the button appears.
        StageObject& card = Make(
            fmt::format(R"({{"name": "Card", "components": ["RectTransform"], "children": [{}, {}]}})", Text("Other", "Instead", 0, 360), button));
        std::string problems;
        for (const App::LongText& found : App::FindLongTexts(card)) problems += found.path + ": " + found.problem + "\n";
        DestroyNow(&card);
        return problems;
    };
    EXPECT_EQ(problemsOf("Shop/Manage"), "");
    // Only the width is too large: 444 is more than 360, while 29 fits into 80. The label is
    // measured although its button is inactive.
    EXPECT_EQ(problemsOf("Shop/Open the management of subscriptions"),
              "Card(Clone)(Clone)/Button/Label: 'Shop/Open the management of subscriptions' needs 444 x 29 and has 360 x 80\n");
}

// A template whose texts are empty until the game shows the shards of a skin and a remaining time.
TEST_F(CrowdedTexts, AreFoundInNamesOfSkinsAndInTimes) {
    App::ContentCopy game;
    std::string title = Text("Title", "", 0, 100, R"(}, {"$type": "LocalizeStringEvent")");
    std::string time =
        Text("Time", "", 0, 100, R"(}, {"$type": "SimpleTimerView", "timeText": "#Cell/Time", "displayFormatter": "data/formatters/duration")");
    // Neither text has content of its own. The title is reached through a switcher that targets
    // its LocalizeStringEvent, the time through the timeText of its SimpleTimerView.
    std::string shards = R"({"$type": "GachaSkinCurrencyDisplay", "visual": {"switchers": [{"$type": "StringVisualSwitcher",
                             "elements": [{"target": "#Cell/Title:LocalizeStringEvent", "id": "data/visuals/title"}]}]}})";
    game.Write("templates/cell",
               fmt::format(R"({{"name": "Cell", "components": ["RectTransform", {}], "children": [{}, {}]}})", shards, title, time));
    // A set, because neither the order of the reports nor their number for one text matters.
    std::set<std::string> paths;
    for (const App::LongText& found : App::FindLongTexts(*Assets::Load<StageObject>("templates/cell"))) paths.insert(found.path);
    EXPECT_EQ(paths, (std::set<std::string>{"Cell(Clone)/Time", "Cell(Clone)/Title"}));
}

}  // namespace
