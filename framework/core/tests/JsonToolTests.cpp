/*
 * Checks the JSON helpers: two converters that write maps and lists as objects, one that shortens
 * whole numbers, a comparer, a formatter and the import and export of data sheets. The converter
 * tests populate objects that already exist, because what matters is which of them survive. The
 * asset tests work on a map of quests, where an import first creates the sheets that aren't there
 * and then fills them all. A listener counts log entries, which is how the tests notice rejected
 * input.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/json/JsonSerializer.h"
#include "framework/core/json/DoubleFormatConverter.h"
#include "framework/core/json/JsonAssetUtils.h"
#include "framework/core/json/JsonComparer.h"
#include "framework/core/json/JsonUtils.h"
#include "framework/core/json/ListAsDictionaryConverter.h"

namespace Orvo::Utils {
namespace {

using Engine::Json;
using Engine::JsonSerializer;

struct Module {
    static void Describe(Engine::TypeBuilder<Module>& type) { type.Both<&Module::id, &Module::a, &Module::b>(); }
    std::string ID() const { return id; }

    std::string id;
    int a = 1, b = 1;
};
using Modules = std::map<std::string, std::shared_ptr<Module>>;
using ModuleList = std::vector<std::shared_ptr<Module>>;

struct Season {
    static void Describe(Engine::TypeBuilder<Season>& type) {
        type.Saved<&Season::modules>().Convert(std::make_shared<DictionaryConverter<Modules>>());
        type.Saved<&Season::list>().Convert(std::make_shared<ListAsDictionaryConverter<ModuleList>>());
    }
    Modules modules;
    ModuleList list;
};

TEST(DictionaryConverter, UpdatesExistingEntriesAndAddsNewEntries) {
    Season season;
    auto x = season.modules["x"] = std::make_shared<Module>();
    auto y = season.modules["y"] = std::make_shared<Module>();
    JsonSerializer().Populate(R"({"modules":{"x":{"a":5},"z":{}}})", season);
    // The shared pointers are compared, not the contents: x has to be filled in place, since other
    // code may hold the same object.
    EXPECT_EQ(season.modules["x"], x);
    EXPECT_EQ(season.modules["y"], y);
    EXPECT_EQ(x->a, 5);
    // The JSON doesn't mention y, which stays, so x, y and the new z make three entries.
    EXPECT_EQ(season.modules.size(), 3);

    try {
        JsonSerializer().Populate(R"({"modules":[1]})", season);
        ADD_FAILURE();
    } catch (const Engine::JsonError& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("Unexpected token StartArray at the start of JSON."));
    }
    // Null empties the map, whereas an object only adds to it or updates it.
    JsonSerializer().Populate(R"({"modules":null})", season);
    EXPECT_TRUE(season.modules.empty());
}

TEST(ListAsDictionaryConverter, MergesById) {
    Season season;
    auto x = season.list.emplace_back(std::make_shared<Module>(Module{"x", 2, 2}));
    auto y = season.list.emplace_back(std::make_shared<Module>(Module{"y", 2, 2}));
    // Entries are matched by id and not by position. The new z comes last, and y, which the JSON
    // leaves out, stays as it was.
    JsonSerializer().Populate(R"({"list":{"x":{"id":"x","a":5},"z":{"id":"z"}}})", season);
    EXPECT_EQ(season.list[0], x);
    EXPECT_EQ(x->a, 5);
    // x keeps its identity but not its old values: b was 2, isn't in the JSON and is back at the
    // default 1.
    EXPECT_EQ(x->b, 1);
    EXPECT_EQ(JsonSerializer().Write(season),
              R"({"modules":{},"list":{"x":{"id":"x","a":5,"b":1},"y":{"id":"y","a":2,"b":2},"z":{"id":"z","a":1,"b":1}}})");
    // A second y would give the written object the same key twice, so writing has to throw instead
    // of losing an entry.
    season.list.push_back(y);
    EXPECT_THROW(JsonSerializer().Write(season), std::invalid_argument);
}

TEST(DoubleFormatConverter, WritesWholeNumbersWithoutAFraction) {
    JsonSerializer serializer;
    serializer.settings.AddConverter(std::make_shared<DoubleFormatConverter>());
    // Negative zero loses its sign. Numbers with a fraction or an exponent keep their short form.
    EXPECT_EQ(serializer.Write(std::vector{3.0, -0.0, 2.5, 1e-7, 1e300}), "[3,0,2.5,1e-07,1e+300]");
    EXPECT_EQ(serializer.Read<double>("3"), 3);
}

TEST(JsonComparer, ComparesValuesIgnoringMemberOrder) {
    struct Case {
        std::string_view first, second;
        bool equal;
    } cases[] = {
        {R"({"a":1,"b":[1.00001,"x"]})", R"({"b":[1.0,"x"],"a":1})", true},
        {R"({"a":1})", R"({"a":1.0})", false},
        {R"({"a":1})", R"({"b":1})", false},
        {R"([1,2])", R"([2,1])", false},
        {R"([1])", R"([1,2])", false},
        {R"([null,true])", R"([null,false])", false},
    };
    // The first case shows that fractions are compared with a tolerance, as 1.00001 equals 1.0.
    // The second shows that the integer 1 and the fraction 1.0 still differ. Order counts in
    // arrays but not among members.
    for (const Case& test : cases) EXPECT_EQ(JsonComparer::DeepEquals(Json::parse(test.first), Json::parse(test.second)), test.equal) << test.first;
}

class JsonToolTest : public testing::Test {
protected:
    // The listener holds a pointer to this fixture, so it must go before the fixture does.
    ~JsonToolTest() override { Engine::Log::RemoveListener(key); }

    int logged = 0;
    int key = Engine::Log::AddListener([this](const Engine::LogEntry&) { ++logged; });
};

TEST_F(JsonToolTest, ReformatsJsonAndReturnsInvalidTextUnchanged) {
    EXPECT_EQ(JsonUtils::SimplifyJsonString("{ \"a\": [1.50, 2] }"), R"({"a":[1.5,2]})");
    EXPECT_EQ(JsonUtils::PrettifyJsonString(R"({"a":1})"), "{\n  \"a\": 1\n}");
    EXPECT_EQ(logged, 0);
    // Text that can't be parsed comes back as it is, with one log entry and no exception.
    EXPECT_EQ(JsonUtils::PrettifyJsonString("{a"), "{a");
    EXPECT_EQ(logged, 1);
}

// Counts the constructor calls of Secret, to show that a class of the wrong kind is turned down
// before an object of it is made.
int created = 0;

class Quest : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<Quest>& type) { type.SaveName("quest").Saved<&Quest::reward>(); }
    int reward = 1;
};
class DailyQuest : public Quest {
public:
    static void Describe(Engine::TypeBuilder<DailyQuest>& type) { type.SaveName("daily").Base<Quest>(); }
};
class Secret : public Engine::DataSheet {
public:
    Secret() { ++created; }
    static void Describe(Engine::TypeBuilder<Secret>& type) { type.SaveName("secret"); }
};
const Engine::Described<DailyQuest> daily;
const Engine::Described<Secret> secret;

class JsonAssetTest : public JsonToolTest {
protected:
    Quest* Find(const std::string& key) {
        auto found = quests.find(key);
        return found == quests.end() ? nullptr : found->second;
    }
    // The order matters: PopulateAssets looks each quest up by its key, so new ones must be in the
    // map before it runs.
    void Import(std::string_view text) {
        Json items = Json::parse(text);
        JsonAssetUtils::CreateMissingAssets(
            serializer, items, type, [&](const std::string& key) { return Find(key) != nullptr; },
            [&](const std::string& key, Engine::DataSheet& asset) { quests[key] = &dynamic_cast<Quest&>(asset); });
        JsonAssetUtils::PopulateAssets(serializer, items, [&](const std::string& key) { return Find(key); });
    }

    JsonSerializer serializer;
    const Engine::Type& type = Engine::Type::Of<Quest>();
    std::map<std::string, Quest*> quests = {{"old", &Engine::DataSheet::Create<Quest>()}};
};

TEST_F(JsonAssetTest, ImportCreatesMissingAssetsAndUpdatesAll) {
    Quest* old = quests["old"];
    // Only entries that are objects become quests. The values of "number" and "list" are skipped,
    // which leaves old, new and plain.
    Import(R"({"old":{"reward":5},"new":{"$type":"daily","reward":6},"plain":{},"number":1,"list":[]})");
    EXPECT_EQ(quests["old"], old);
    EXPECT_EQ(old->reward, 5);
    EXPECT_TRUE(dynamic_cast<DailyQuest*>(quests["new"]));
    EXPECT_EQ(quests.size(), 3);

    std::vector<Engine::DataSheet*> sheets = {old, nullptr, quests["new"], quests["plain"]};
    // A sheet without a key is left out, like the null pointer in the list. The type is written
    // just for the daily quest, because its class differs from the Quest that was asked for.
    Json written = JsonAssetUtils::SerializeAssets(serializer, sheets, type, [&](const Engine::DataSheet& sheet) {
        return &sheet == quests["plain"] ? std::nullopt : std::optional<std::string>(&sheet == old ? "old" : "new");
    });
    EXPECT_EQ(written.dump(), R"({"old":{"reward":5},"new":{"$type":"daily","reward":6}})");
}

TEST_F(JsonAssetTest, ImportRejectsUnsuitableClasses) {
    // The three types are a known class that is no Quest, an unknown name and a value that isn't a
    // string. Together they give three log entries and no new quest.
    Import(R"({"a":{"$type":"secret"},"b":{"$type":"unknown"},"c":{"$type":5}})");
    EXPECT_EQ(created, 0);
    EXPECT_EQ(quests.size(), 1);
    EXPECT_EQ(logged, 3);
}

}  // namespace
}  // namespace Orvo::Utils
