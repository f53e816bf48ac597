/*
 * Checks that a list inside a content file can be edited as tab-separated text and written back
 * without disturbing the rest of the file. Each test writes an armoury into a content folder,
 * opens one of its racks by an address such as data/armoury:racks/new, and compares the whole file
 * after an import. Comments, spaces and the order of fields therefore count as well.
 */
#include "engine/objects/DataSheet.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "workshop/DataTable.h"

namespace App {
namespace {

enum class Rarity { Common, Rare };
struct Sword {
    static void Describe(Engine::TypeBuilder<Sword>& type) { type.Fields<&Sword::name, &Sword::damage, &Sword::rarity, &Sword::weight>(); }
    std::string name = "?";
    int damage = 1;
    Rarity rarity = Rarity::Common;
    float weight = 2;
};

class Armoury : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<Armoury>& type) { type.Fields<&Armoury::racks, &Armoury::smith>(); }
    std::map<std::string, std::vector<Sword>> racks;
    std::string smith;
};

static const Engine::Described<Armoury> armoury;

TEST(DataTable, ExportsAndImportsAListOfADataSheet) {
    Engine::ContentFolder content;
    // The comment that contains "racks": [ and the name with a bracket and an escaped quote would
    // mislead a search for brackets that ignores comments and strings.
    content.Write("data/armoury.json", R"({
  "$type": "Armoury", // "racks": [ isn't here
  "racks": {
    "old": [{ "name": "a]\"" }],
    "new": [{ "name": "7", "damage": 3 }, { "rarity": "Rare" }] /* these are for sale */
  },
  "smith": "Wayland"
}
)");
    // The string smith gets no address. The lists come in the order of the file, although the map
    // would sort new before old.
    EXPECT_EQ(DataTable::AddressesIn("data/armoury"), (std::vector<std::string>{"data/armoury:racks/old", "data/armoury:racks/new"}));
    DataTable table("data/armoury:racks/new");
    // An unset field becomes an empty cell rather than its default, so the first row shows no
    // rarity instead of Common. No row of this rack sets a weight, so that column is missing.
    EXPECT_EQ(table.Export(), "name\tdamage\trarity\n7\t3\t\n\t\tRare\n");

    // An empty cell removes the field, here the damage of the first row. A missing column leaves
    // the field alone, so the second row keeps its rarity.
    table.Import("name\tdamage\tweight\n8\t\t1.5\nEdge\t4\n\t5\n");
    std::string written = *Engine::ReadFile(Engine::Content::Find("data/armoury"));
    EXPECT_EQ(written, R"({
  "$type": "Armoury", // "racks": [ isn't here
  "racks": {
    "old": [{ "name": "a]\"" }],
    "new": [
      { "name": "8", "weight": 1.5 },
      { "rarity": "Rare", "name": "Edge", "damage": 4 },
      { "damage": 5 }
    ] /* these are for sale */
  },
  "smith": "Wayland"
}
)");
    EXPECT_THROW(table.Import("damage\nmuch"), std::runtime_error);
    EXPECT_THROW(table.Import("price\n4"), std::runtime_error);
    EXPECT_EQ(*Engine::ReadFile(Engine::Content::Find("data/armoury")), written) << "A value that the class can't read must not be written";
    EXPECT_THROW(DataTable("data/armoury:smith").Export(), std::invalid_argument);
}

TEST(DataTable, KeepsCommentsAndRefusesAnEmptyTable) {
    Engine::ContentFolder content;
    const std::string written = R"({ "$type": "Armoury", "racks": { "new": [
  // The first one is for beginners.
  { "name": "Edge", "damage": 3 }, // sold out
  { "name": "Thorn", /* blunt */ "damage": 4 }
  // more to come
] } })";
    content.Write("data/armoury.json", written);
    const DataTable table("data/armoury:racks/new");
    auto read = [] { return *Engine::ReadFile(Engine::Content::Find("data/armoury")); };
    // Importing an unchanged table must leave the file as it was, to the last space.
    table.Import(table.Export());
    EXPECT_EQ(read(), written);
    EXPECT_THROW(table.Import("name\tdamage\n"), std::invalid_argument);
    EXPECT_EQ(read(), written);
    table.Import("name\tdamage\nEdge\t3\nThorn\t5\nRust\t1\n");
    EXPECT_EQ(read(), R"({ "$type": "Armoury", "racks": { "new": [
  // The first one is for beginners.
  { "name": "Edge", "damage": 3 }, // sold out
  { "name": "Thorn", /* blunt */ "damage": 5 },
  { "name": "Rust", "damage": 1 }
  // more to come
] } })");
}

TEST(DataTable, KeepsCommentsBesideTheirRowsIfOthersAreDeletedOrMoved) {
    Engine::ContentFolder content;
    content.Write("data/armoury.json", R"({ "$type": "Armoury", "racks": { "new": [
  { "name": "Edge" }, // sold out
  // for beginners
  { "damage": 3, "name": "Thorn" },
  { "name": /* old */ "Rust", "damage": 1 }, { "name": "Claw" } // sharp
] } })");
    // Rows are recognised by name here, not by position: Claw brings its comment to the top and
    // Thorn keeps the one above it, while the comment of the deleted Edge vanishes with its row.
    DataTable("data/armoury:racks/new").Import("name\tdamage\nClaw\t\nFang\t2\nThorn\t4\nRust\t1\n");
    EXPECT_EQ(*Engine::ReadFile(Engine::Content::Find("data/armoury")), R"({ "$type": "Armoury", "racks": { "new": [ { "name": "Claw" }, // sharp
  { "damage": 2, "name": "Fang" },
  // for beginners
  { "damage": 4, "name": "Thorn" },
  { "name": /* old */ "Rust", "damage": 1 }
] } })");
}

TEST(DataTable, NeverChangesSharedParts) {
    Engine::ContentFolder content;
    content.Write("parts/racks.json", R"({ "old": [{ "name": "7" }] })");
    content.Write("parts/rack.json", R"([{ "name": "7" }])");
    for (std::string racks : {R"({ "$from": "parts/racks" })", R"({ "old": { "$from": "parts/rack" } })"}) {
        // The second "old", outside racks, is a decoy with the same key. It must be neither
        // exported nor changed.
        std::string written = R"({ "$type": "Armoury", "racks": )" + racks + R"(, "old": [{ "name": "a" }] })";
        content.Write("data/armoury.json", written);
        DataTable table("data/armoury:racks/old");
        EXPECT_EQ(table.Export(), "name\n7\n");
        EXPECT_THROW(table.Import("name\n8\n"), std::invalid_argument);
        EXPECT_EQ(*Engine::ReadFile(Engine::Content::Find("data/armoury")), written);
    }

    content.Write("parts/edge.json", R"({ "name": "Edge", "damage": 4 })");
    content.Write("data/armoury.json", R"({ "$type": "Armoury", "racks": { "new": [{ "$from": "parts/edge" }, { "$from": "parts/edge" }] } })");
    // Both rows come from one part with damage 4. The first still equals it and stays a reference.
    // The second now differs, so it becomes an object of its own, with the part's name copied and
    // damage 5.
    DataTable("data/armoury:racks/new").Import("damage\n4\n5\n");
    EXPECT_EQ(*Engine::ReadFile(Engine::Content::Find("data/armoury")), R"({ "$type": "Armoury", "racks": { "new": [
  { "$from": "parts/edge" },
  { "name": "Edge", "damage": 5 }
] } })");
}

}  // namespace
}  // namespace App
