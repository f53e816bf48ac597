/*
 * Checks that lists of described structs and JSON records survive the way to tab-separated text
 * and back. Sword covers columns with fixed headers, partial tables and error messages. The JSON
 * test feeds each result into the next step, so its order matters.
 */
#include "engine/types/Type.h"
#include "framework/saving/TSVSerializer.h"

namespace Orvo::Serialization {
namespace {

enum class Rarity { Common, Rare };
struct Sword {
    static void Describe(Engine::TypeBuilder<Sword>& type) { type.Fields<&Sword::name, &Sword::damage, &Sword::rarity, &Sword::weight>(); }
    // Pairs each header with a member. weight has no entry, so Serialize leaves it out, but a
    // table can still address it by its member name.
    static TSVColumns ColumnNames() { return {{"Sword", "name"}, {"Damage per hit", "damage"}, {"Rarity", "rarity"}}; }
    std::string name = "?";
    int damage = 1;
    Rarity rarity = Rarity::Common;
    float weight = 2;
};

TEST(Tables, AreWrittenAndReadAsTabSeparatedValues) {
    std::string table = TSVSerializer::Serialize(std::vector<Sword>{{"Edge", 7, Rarity::Rare}, {"", -3}});
    EXPECT_EQ(table, "Sword\tDamage per hit\tRarity\nEdge\t7\tRare\n\t-3\tCommon\n");
    auto read = TSVSerializer::Deserialize<Sword>(table);
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read[0].name, "Edge");
    EXPECT_EQ(read[0].rarity, Rarity::Rare);
    EXPECT_EQ(read[1].damage, -3);
    EXPECT_THROW(TSVSerializer::Serialize(std::vector<Sword>{{"a\tb"}}), std::invalid_argument);
}

TEST(Tables, PopulateOnlyTheirColumnsAndResizeTheList) {
    std::vector<Sword> swords(3, {"old", 5});
    // Unknown columns and the surplus 9 are ignored, and the short second row keeps damage 5. The
    // blank line ends the table, so the row of sevens isn't read and three swords become two.
    TSVSerializer::Populate("weight\tnonsense\tDamage per hit\r\n1.5\tx\t8\t9\r\n2.5\r\n\r\n7\tx\t7", swords);
    ASSERT_EQ(swords.size(), 2u);
    EXPECT_EQ(swords[0].name, "old");
    EXPECT_EQ(swords[0].damage, 8);
    EXPECT_EQ(swords[1].damage, 5);
    EXPECT_EQ(swords[1].weight, 2.5f);
    TSVSerializer::Populate("weight", swords);
    EXPECT_TRUE(swords.empty());
}

TEST(Tables, ReportInvalidInput) {
    auto error = [](std::string_view table) -> std::string {
        try {
            TSVSerializer::Deserialize<Sword>(table);
        } catch (const std::exception& problem) {
            return problem.what();
        }
        return "";
    };
    EXPECT_EQ(error(" \n\t"), "Input cannot be empty!");
    // The member name damage doesn't match, because that member has a header of its own.
    EXPECT_EQ(error("damage\n1"), "No matching headers found! Expected headers:\n\nSword\nDamage per hit\nRarity\nweight");
    EXPECT_EQ(error("weight\nheavy"), "Expected a number, found String: \"heavy\". Path 'weight'.");
}

TEST(Tables, RestoreJsonRecordsWithTheirTypes) {
    const auto records =
        Engine::Json::parse(R"([{"reward": "data/coin", "name": "7"}, {"reward": {"$type": "Chest", "keys": [1, 2.5]}, "isNew": true}])");
    Engine::Json again = records;
    TSVSerializer::Populate(TSVSerializer::Serialize(records), again);
    EXPECT_EQ(again, records);
    // Spreadsheets copy cells in this format.
    TSVSerializer::Populate("name\treward\n\"7\"\t\"{\"\"$type\"\":\"\"Chest\"\",\"\"keys\"\":[1]}\"\n\"\"\"Seven\"\"\"\t1", again);
    EXPECT_EQ(again, Engine::Json::parse(
                         R"([{"reward": {"$type": "Chest", "keys": [1]}, "name": "7"}, {"reward": "1", "isNew": true, "name": "\"Seven\""}])"));
    TSVSerializer::Populate(TSVSerializer::Serialize(again), again);
    EXPECT_EQ(again[1]["name"], "\"Seven\"");
    // The same cell TRUE has to stay text under name and become a boolean under isNew.
    TSVSerializer::Populate("name\tisNew\nTRUE\tTRUE\n\tFALSE", again);
    EXPECT_EQ(again[0]["name"], "TRUE");
    EXPECT_EQ(again[0]["isNew"], true);
    EXPECT_EQ(again[1]["isNew"], false);
}

}  // namespace
}  // namespace Orvo::Serialization
