/*
 * Checks the listing of content types from both ends. One test writes the page, cuts the JSON out
 * of its script and looks up single types and fields in it. The other feeds a small piece of C++
 * source to the notes reader and compares the comments, bases and enum values that it collected.
 */
#include <nlohmann/json.hpp>

#include "engine/Application.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "workshop/SourceNotes.h"
#include "workshop/TypesPage.h"

namespace {

using namespace Engine;

TEST(TypesPage, DescribesTheFieldsOfEachType) {
    Content::Open("content");
    Application application;
    std::string page = *ReadFile(App::TypesPage::Write());
    // 14 is the length of the marker, so `start` is the first character of the JSON.
    std::size_t start = page.find("const types = ") + 14;
    // A line break inside a JSON string is escaped, so the first ";\n" can only be the end of the
    // statement.
    Json types = Json::parse(page.substr(start, page.find(";\n", start) - start));
    auto find = [](const Json& list, std::string_view name) {
        for (const Json& entry : list) {
            if (entry["name"] == name) return entry;
        }
        // A missing entry gives null, so a nested lookup also ends in null and fails its
        // expectation.
        return Json();
    };
    Json enemy = find(types, "EnemyDefinition");
    EXPECT_EQ(enemy["comment"], "A kind of enemy.");
    EXPECT_FALSE(enemy["uses"].empty());
    EXPECT_EQ(find(enemy["fields"], "healthBarCount")["lowest"], 1);
    EXPECT_EQ(find(enemy["fields"], "behaviours")["kind"], "list of AUnitBehaviourModule");
    EXPECT_FALSE(find(enemy["fields"], "prefab")["comment"].is_null()) << "The comment is found even if the variable has another name";
    EXPECT_EQ(find(find(types, "Button")["fields"], "transition")["values"], Json({"None", "ColorTint", "SpriteSwap"}));
    EXPECT_EQ(find(types, "FloatLevelableModifierTemplate<DamageModifier>")["comment"], "Damage of a hit.");
    EXPECT_FALSE(find(types, "StrongestEnemyResolver").is_null()) << "Types without fields are listed if content uses them";
    EXPECT_EQ(find(types, "WindowController<void>")["also"], Json({"WindowController"})) << "The name that content uses is listed, too";
    EXPECT_EQ(find(find(types, "TimerPreset")["fields"], "duration")["comment"], "seconds");
}

TEST(SourceNotes, AssignCommentsToTheirDeclarations) {
    App::SourceNotes notes;
    notes.Read(R"(
// What is sold.
namespace Shop {

class Elsewhere;

class Offer final : public Base::Sheet<int, Offer>, public IPriced {
public:
    // How it went.
    enum class Answer : std::uint8_t {
        Bought = 3,  // and paid
        Declined,
    };

private:
    float _price = 1;  // in gems, see https://example.com/gems
    // Two lines
    // belong together.
    std::map<int, int> _byDay = {{1, 2}};
    int _plain = 0;
};

}  // namespace Shop
)");
    const auto* offer = notes.Find("Shop::Offer");
    ASSERT_TRUE(offer);
    // The comment stands above the namespace, and neither that line nor the forward declaration of
    // Elsewhere may use it up.
    EXPECT_EQ(offer->comment, "What is sold.");
    // The comma in "Base::Sheet<int, Offer>" must not split the base, which is stored without
    // namespace and arguments.
    EXPECT_EQ(offer->bases, (std::vector<std::string>{"Sheet", "IPriced"}));
    // Names lose their underscore, the "//" in the address does not cut the comment, and `_plain`
    // is absent because it has none.
    EXPECT_EQ(offer->variables,
              (std::map<std::string, std::string>{{"price", "in gems, see https://example.com/gems"}, {"byDay", "Two lines belong together."}}));
    ASSERT_TRUE(notes.Find("Shop::Offer::Answer"));
    EXPECT_EQ(notes.Find("Shop::Offer::Answer")->values, (std::vector<std::string>{"Bought", "Declined"}));
}

}  // namespace
