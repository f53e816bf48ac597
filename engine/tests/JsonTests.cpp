/*
 * Checks JsonSerializer by writing values to text, reading them back and comparing both sides with
 * literal JSON. The types declared here describe their members in a static Describe, which settles
 * names, order, accessors, converters and hooks, and the tests drive that description through
 * Write, Read and Populate. Read yields a new value, while Populate changes an existing one, so
 * many checks are about what survives in it. Settings and converters belong to one serializer,
 * which is why tests that change them keep a local one. The counter made is shared by the tests
 * and has to be reset before it is used.
 */
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <tsl/ordered_map.h>

#include "engine/Application.h"
#include "engine/json/JsonSerializer.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/math/Rect.h"
#include "engine/objects/DataSheet.h"

namespace Engine {
namespace {

using testing::HasSubstr;

// The gap between 0 and 7 leaves numbers such as 4 without a meaning, which the test of rejected
// values needs.
enum class Mood { Calm, Angry = 7 };

// Its defaults are not zero, so an empty object in a list is recognizable as {1, 2} rather than as
// cleared memory.
struct Point {
    int x = 1;
    int y = 2;
    static void Describe(TypeBuilder<Point>& type) { type.Saved<&Point::x, &Point::y>(); }
};

struct Everything {
    bool flag = false;
    std::int8_t small = 0;
    std::uint64_t large = 0;
    float number = 0;
    std::string text;
    Mood mood = Mood::Calm;
    glm::vec3 vector{0, 0, 0};
    std::optional<int> nothing;
    std::vector<Point> points;
    std::vector<bool> bits;
    std::set<std::string> set;
    std::map<Mood, std::string> map;
    std::unordered_map<int, Point> pointsById;
    std::pair<int, double> pair;
    std::unique_ptr<Point> owned;
    Json free;

    static void Describe(TypeBuilder<Everything>& type) {
        using Self = Everything;
        // The order given here is the order of the members in the text, so it has to agree with
        // EverythingWritten.
        type.Saved<&Self::flag, &Self::small, &Self::large, &Self::number, &Self::text, &Self::mood, &Self::vector, &Self::nothing, &Self::points,
                   &Self::bits, &Self::set, &Self::map, &Self::pointsById, &Self::pair, &Self::owned, &Self::free>();
    }
};

// The expected text, character for character. An enum is a number as a value (7) but a name as a
// key ("Angry"), a pair becomes an object with Key and Value, and an empty optional is null.
// Floating-point values without a fraction keep ".0", which tells them from integers.
constexpr std::string_view EverythingWritten =
    R"({"flag":true,"small":-3,"large":18446744073709551615,"number":0.1,"text":"a\"b\n�","mood":7,)"
    R"("vector":{"x":1.0,"y":2.0,"z":3.0},"nothing":null,"points":[{"x":1,"y":2},{"x":5,"y":6}],"bits":[true,false],"set":["a","b"],)"
    R"("map":{"Angry":"!"},"pointsById":{"4":{"x":1,"y":2}},"pair":{"Key":3,"Value":3.0},"owned":{"x":1,"y":2},"free":{"a":[1,2.5]}})";

// After the comparison with the literal, the text is read and written once more. Comparing texts
// instead of objects spares Everything an operator==, which would compare the owned point by
// address.
TEST(JsonSerializer, WritesAndReadsEveryKindOfValue) {
    Everything all;
    all.flag = true;
    all.small = -3;
    // The largest 64-bit value, 2^64 - 1, which would lose its last digits if it passed through a
    // double.
    all.large = 18446744073709551615u;
    // As a double this float is about 0.10000000149, so the expected "0.1" requires digits chosen
    // for the precision of a float.
    all.number = 0.1f;
    all.text = "a\"b\n\xff";  // invalid UTF-8 must not make the file unreadable
    all.mood = Mood::Angry;
    all.vector = {1, 2, 3};
    all.points = {{}, {5, 6}};
    all.bits = {true, false};
    // Given in reverse, because the set sorts its elements and the text must follow the set.
    all.set = {"b", "a"};
    all.map = {{Mood::Angry, "!"}};
    all.pointsById = {{4, {}}};
    all.pair = {3, 3};
    all.owned = std::make_unique<Point>();
    all.free = Json::parse(R"({"a": [1, 2.5]})");

    JsonSerializer serializer;
    std::string text = serializer.Write(all);
    EXPECT_EQ(text, EverythingWritten);
    EXPECT_EQ(serializer.Write(serializer.Read<Everything>(text)), text);
    // The two layouts may differ in whitespace alone, which parsing removes.
    EXPECT_EQ(Json::parse(serializer.Write(all, JsonLayout::Indented)), Json::parse(text));
    EXPECT_EQ(serializer.Write(Point(), JsonLayout::Indented), "{\n  \"x\": 1,\n  \"y\": 2\n}");
}

// The default of end, {5, 6}, differs from that of a new Point, {1, 2}. This shows which of the
// two a left-out member is compared with.
struct Line {
    Point end{5, 6};
    static void Describe(TypeBuilder<Line>& type) { type.Saved<&Line::end>(); }
};

TEST(JsonSerializer, CanLeaveOutMembersThatEqualTheirDefault) {
    JsonSerializer serializer({.skipDefaults = true});
    // x is 1, as in a new Point, and is left out. y is 0 instead of 2 and has to be written.
    EXPECT_EQ(serializer.Write(Point{1, 0}), R"({"y":0})");
    Everything some;
    some.points = {{}, {5, 2}};
    some.owned = std::make_unique<Point>();
    std::string text = serializer.Write(some);
    // Elements of a list and owned objects are written in full, even where they equal a new Point.
    // The other members of Everything still have their defaults and vanish.
    EXPECT_EQ(text, R"({"points":[{"x":1,"y":2},{"x":5,"y":2}],"owned":{"x":1,"y":2}})");
    EXPECT_EQ(JsonSerializer().Write(serializer.Read<Everything>(text)), JsonSerializer().Write(some));
    // The written end is {1, 2}. If x were left out for matching a new Point, reading would start
    // from the 5 of a new Line and keep it.
    EXPECT_EQ(serializer.Read<Line>(serializer.Write(Line{Point()})).end.x, 1) << "A line doesn't begin with the values of a new point";
}

TEST(JsonSerializer, WritesTheShortestNumberThatReadsBackTheSame) {
    JsonSerializer serializer;
    // Each text is the shortest that gives the same double again, with ".0" for whole numbers.
    // JSON has no number for infinity, so it becomes a string, which Read<double> accepts in turn.
    std::pair<double, std::string_view> cases[] = {{3, "3.0"},
                                                   {-0.0, "-0.0"},
                                                   {2.5, "2.5"},
                                                   {100000, "100000.0"},
                                                   {1e-7, "1e-07"},
                                                   {1e300, "1e+300"},
                                                   {1.0 / 3, "0.3333333333333333"},
                                                   {INFINITY, "\"Infinity\""}};
    for (auto [number, text] : cases) {
        EXPECT_EQ(serializer.Write(number), text);
        // Since -0.0 equals 0.0, this comparison doesn't notice a lost sign; the check of the text
        // above does.
        EXPECT_EQ(serializer.Read<double>(text), number);
    }
    // NaN is unequal even to itself, so it can't be a row of the table.
    EXPECT_TRUE(std::isnan(serializer.Read<double>(serializer.Write(NAN))));
}

TEST(JsonSerializer, WritesAnyString) {
    std::string ascii;
    // Stops before 127, because a signed char can't be raised beyond it. That character is
    // appended separately below.
    for (char c = 1; c != 127; ++c) ascii += c;
    // Covers the last ASCII character, text that looks like JSON, a zero byte, characters of
    // several bytes and invalid UTF-8. The zero byte needs the explicit length 2, or the string
    // would end before it.
    std::vector<std::string> texts{ascii + '\x7f', "\"{\\\"a\\\":1}\"", std::string("\0z", 2), "Größe 字 🎲", "\xff\"\xc0\x80"};
    // Each suffix begins one character later, so quotes, backslashes and control characters turn
    // up at many distances from the start.
    for (std::size_t i = 1; i < ascii.size(); ++i) texts.push_back(ascii.substr(i));
    for (const std::string& text : texts) {
        std::string written = JsonSerializer().Write(text);
        // The library's own output is the reference: no indentation, characters beyond ASCII kept
        // as they are, and invalid bytes replaced.
        EXPECT_EQ(written, Json(text).dump(-1, ' ', false, Json::error_handler_t::replace));
        // Compares the written forms, because replaced bytes can't return to what they were in the
        // original text.
        EXPECT_EQ(JsonSerializer().Write(JsonSerializer().Read<std::string>(written)), written);
    }
}

TEST(JsonSerializer, RejectsValuesOfTheWrongTypeOrRange) {
    // The message is a part of the expected error, so a case may name just the detail it is about,
    // such as the path.
    struct Case {
        std::string_view text, message;
    } cases[] = {
        {R"({"small": 2.0})", "Expected a whole number, found Float: 2.0. Path 'small'."},
        {R"({"small": 128})", "128 is too large or too small. Path 'small'."},
        {R"({"large": -1})", "Path 'large'"},
        {R"({"flag": "maybe"})", "found String"},
        {R"({"points": {}})", "found StartObject"},
        {R"({"points": [{}, {"x": []}]})", "found StartArray: []. Path 'points[1].x'."},
        {R"({"map": {"Bored now": ""}})", "Path 'map['Bored now']'"},
        {R"({"mood": 4})", "'4' is no Mood. Path 'mood'."},
        {R"({"mood": "Calm, 4"})", "'Calm, 4' is no Mood."},
    };
    for (const Case& bad : cases) {
        try {
            JsonSerializer().Read<Everything>(bad.text);
            // Reached only if nothing was thrown. It notes the failure and lets the remaining
            // cases run.
            ADD_FAILURE() << bad.text;
        } catch (const JsonError& error) {
            EXPECT_THAT(error.what(), HasSubstr(bad.message));
        }
    }
    // Strings and numbers convert into each other if the content fits, in contrast to the cases
    // above.
    EXPECT_EQ(JsonSerializer().Read<int>("\"5\""), 5);
    EXPECT_EQ(JsonSerializer().Read<std::string>("5"), "5");
    // The values are single bits. 5 is 1 + 4, so Fire and Storm joined, but 9 contains 8, which
    // has no name. In the same way 4 is no Mood, as it can't be joined from 0 and 7.
    enum class Runes { None, Fire = 1, Ice = 2, Storm = 4 };
    EXPECT_EQ(JsonSerializer().Read<Runes>("5"), Runes(5)) << "flags may be joined";
    EXPECT_THROW(JsonSerializer().Read<Runes>("9"), JsonError);
}

// Counts constructed swords and intruders, which reveals whether an object was created before its
// type was refused.
int made = 0;

// The virtual destructor is required, since lists of std::unique_ptr<Item> also delete swords
// through it.
struct Item {
    int count = 0;
    virtual ~Item() = default;
    static void Describe(TypeBuilder<Item>& type) { type.SaveName("Item").Saved<&Item::count>(); }
};
struct Sword : Item {
    int edge = 0;
    Sword() { ++made; }
    static void Describe(TypeBuilder<Sword>& type) {
        // Naming Item as the base puts its members first, so count comes before edge in the text.
        type.Name("Game.Items.Sword").Base<Item>();
        type.Saved<&Sword::edge>();
    }
};
// No code refers to this object. It is there for its construction, as Read gets the class merely
// as a name in the text.
const Described<Sword> sword;
// Has a described name but doesn't derive from Item, so it is the wrong type wherever an Item is
// expected.
struct Intruder {
    virtual ~Intruder() = default;
    Intruder() { ++made; }
    static void Describe(TypeBuilder<Intruder>& type) { type.Name("Game.Intruder"); }
};
const Described<Intruder> intruder;

// Nearly every member tries another option of Describe, and the initial values make it visible
// whether reading adds, replaces or leaves alone.
struct Bag {
    std::vector<std::unique_ptr<Item>> items;
    std::vector<int> numbers{1};
    std::vector<int> fresh{1};
    std::map<std::string, int> counts{{"a", 1}, {"b", 2}};
    std::shared_ptr<Item> best = std::make_shared<Item>();
    std::string name = "bag";
    int halves = 2;
    std::vector<std::string> calls;

    int Half() const { return halves / 2; }
    void SetHalf(int half) { halves = 2 * half; }
    // Takes the length of the text, so "abc" gives 3. The result can't be mistaken for one of
    // SetHalf, which yields even numbers.
    void SetOldHalves(const std::string& text) { halves = static_cast<int>(text.size()); }

    static void Describe(TypeBuilder<Bag>& type) {
        type.Saved<&Bag::items, &Bag::numbers>();
        // Reading starts with an empty list: [2] turns {1} into {2}, whereas numbers, without this
        // option, becomes {1, 2}.
        type.Saved<&Bag::fresh>().Replace();
        type.Saved<&Bag::counts>();
        // A null pointer leaves the member out of the text instead of writing null.
        type.Saved<&Bag::best>().SkipNone();
        // "title" is accepted when reading, but the text is written with "name".
        type.Saved<&Bag::name>().FormerName("title");
        // Goes through the accessors: a "half" of 4 stores 8 in halves, and a stored 2 is written
        // as 1.
        type.Saved("half", &Bag::Half, &Bag::SetHalf);
        // Exists for reading alone, and the next entry, "size", for writing alone. A "size" in the
        // text is ignored.
        type.Read("old", &Bag::SetOldHalves);
        type.Written("size", [](const Bag& bag) { return bag.items.size(); });
        // The hooks act on the very object that is read or written, so even Write leaves entries
        // in the calls of the bag.
        type.BeforeWrite(&Bag::Call<'w'>).AfterWrite(&Bag::Call<'W'>).BeforeRead(&Bag::Call<'r'>).AfterRead(&Bag::Call<'R'>);
    }
    // The letter is a template argument, so one function can serve as four different hooks: w and
    // W around writing, r and R around reading.
    template <char Moment>
    void Call() {
        calls.push_back({Moment});
    }
};

TEST(JsonSerializer, PopulatesExistingObjects) {
    Bag bag;
    // Kept to show that reading fills the existing item instead of putting a new one in its place.
    Item* best = bag.best.get();
    // The null for "title" leaves the name unchanged, and the unknown "what" is ignored because
    // failOnUnknownMembers isn't set.
    JsonSerializer().Populate(
        R"({"numbers": [2], "fresh": [2], "counts": {"b": 3, "c": 4}, "best": {"count": 5}, "title": null, "half": 4, "size": 9, "what": 1})", bag);
    EXPECT_EQ(bag.numbers, (std::vector{1, 2}));
    EXPECT_EQ(bag.fresh, (std::vector{2}));
    // Entries are merged by key: a stays, b is overwritten and c is added.
    EXPECT_EQ(bag.counts, (std::map<std::string, int>{{"a", 1}, {"b", 3}, {"c", 4}}));
    EXPECT_EQ(bag.best.get(), best);
    EXPECT_EQ(best->count, 5);
    EXPECT_EQ(bag.name, "bag");
    EXPECT_EQ(bag.halves, 8);
    EXPECT_EQ(bag.calls, (std::vector<std::string>{"r", "R"}));

    // An Item can't turn into a Sword, so best gets a new object. The bag was the sole owner of
    // the old one, so the local pointer best must not be used from here on.
    JsonSerializer().Populate(R"({"title": "old", "old": "abc", "best": {"$type": "Game.Items.Sword, Game", "edge": 1}})", bag);
    EXPECT_EQ(bag.name, "old");
    EXPECT_EQ(bag.halves, 3);
    EXPECT_TRUE(Is<Sword>(bag.best.get())) << "an item can't become a sword";
}

TEST(JsonSerializer, WritesTypeNamesOfDerivedClasses) {
    Bag bag;
    bag.items.push_back(std::make_unique<Item>());
    bag.items.push_back(std::make_unique<Sword>());
    bag.best = nullptr;
    JsonSerializer serializer;
    // The type name appears just where the object differs from the declared element type, thus for
    // the sword but not for the plain item. The null best is missing, as are calls, which isn't
    // described, and "old".
    EXPECT_EQ(serializer.Write(bag), R"({"items":[{"count":0},{"$type":"Game.Items.Sword, Game","count":0,"edge":0}],"numbers":[1],"fresh":[1],)"
                                     R"("counts":{"a":1,"b":2},"name":"bag","half":1,"size":2})");
    EXPECT_EQ(bag.calls, (std::vector<std::string>{"w", "W"}));

    const Item& item = *bag.items[1];
    // Write takes the actual class for granted and needs no type name, yet still writes the
    // members of Sword. WriteAs<Item> treats Item as the declared type, so the difference has to
    // be named.
    EXPECT_EQ(serializer.Write(item), R"({"count":0,"edge":0})");
    EXPECT_EQ(serializer.WriteAs<Item>(item), R"({"$type":"Game.Items.Sword, Game","count":0,"edge":0})");
    serializer.settings.typeNames = JsonSettings::TypeNames::All;
    EXPECT_EQ(serializer.Write(*bag.items[0]), R"({"$type":"Item","count":0})");
    // Without names the text no longer tells that this was a Sword, even if Item is the declared
    // type.
    serializer.settings.typeNames = JsonSettings::TypeNames::None;
    EXPECT_EQ(serializer.WriteAs<Item>(item), R"({"count":0,"edge":0})");
}

TEST(JsonSerializer, DoesNotCreateObjectsOfUnsuitableTypes) {
    // Swords made by other tests have raised the counter, so it has to start again here.
    made = 0;
    using Owned = std::unique_ptr<Item>;
    // An unsuitable or unknown name must be refused before a constructor runs, which the count of
    // 0 below confirms.
    EXPECT_THROW(JsonSerializer().Read<Owned>(R"({"$type": "Game.Intruder"})"), TypeNameError);
    EXPECT_THROW(JsonSerializer().Read<Owned>(R"({"$type": "Game.Missing"})"), TypeNameError);
    EXPECT_EQ(made, 0);
    // The part after the comma, which Write adds, isn't needed for reading.
    EXPECT_TRUE(Is<Sword>(JsonSerializer().Read<Owned>(R"({"$type": "Game.Items.Sword"})").get()));
    EXPECT_EQ(JsonSerializer().Read<Owned>("null"), nullptr);
}

TEST(JsonSerializer, ReportsEachErrorOnceWithItsPath) {
    std::vector<std::string> problems;
    JsonSerializer serializer;
    serializer.settings.failOnUnknownMembers = true;
    // Returning true accepts the problem and reading goes on; false lets the error be thrown. Here
    // a bad type name is acceptable within a list, where the entry can be dropped.
    serializer.settings.onError = [&](const JsonProblem& problem) {
        problems.push_back(problem.path);
        return problem.inList && dynamic_cast<const TypeNameError*>(&problem.error);
    };
    Bag bag;
    serializer.Populate(R"({"items": [{"$type": "Item"}, {"$type": "Gone"}, {"count": 3}], "name": "x"})", bag);
    // The entry with the type "Gone" is dropped without leaving a gap, so the third entry of the
    // text ends up at index 1.
    EXPECT_EQ(bag.items.size(), 2);
    EXPECT_EQ(bag.items[1]->count, 3);
    EXPECT_EQ(bag.name, "x");
    EXPECT_THROW(serializer.Populate(R"({"items": [{"counts": 1}]})", bag), UnknownMemberError);
    // The second error leaves an item, a list and a bag on its way out but is reported once. Its
    // path counts the entries of the text, hence items[0], although the bag already holds two
    // items.
    EXPECT_EQ(problems, (std::vector<std::string>{"items[1]", "items[0].counts"}));
}

TEST(JsonSerializer, KeepsAnOptionalUnchangedIfItsValueIsInvalid) {
    JsonSerializer serializer;
    // Accepts every problem, so that the result of skipping an invalid value can be examined.
    serializer.settings.onError = [](const JsonProblem&) { return true; };
    auto read = serializer.Read<Everything>(R"({"nothing": "many", "number": 2})");
    // The failed attempt must not leave an int in the optional, as a 0 would look like a value
    // that was read.
    EXPECT_EQ(read.nothing, std::nullopt);
    EXPECT_EQ(read.number, 2);
    read.nothing = 3;
    serializer.Populate(R"({"nothing": "many"})", read);
    EXPECT_EQ(read.nothing, 3);
}

TEST(JsonSerializer, KeepsValuesReadBeforeASyntaxError) {
    Bag bag;
    // The text breaks off within a name. Nothing is rolled back, so a caller who catches the error
    // has a partly changed bag.
    EXPECT_THROW(JsonSerializer().Populate(R"({"name": "new", "numbers": [5, 6], "best": {"count": 7, "half)", bag), JsonError);
    EXPECT_EQ(bag.name, "new");
    EXPECT_EQ(bag.numbers, (std::vector{1, 5, 6}));
    EXPECT_EQ(bag.best->count, 7);
    EXPECT_THROW(JsonSerializer().Populate("", bag), JsonError);
    // Nesting this deep has to end in a JsonError instead of exhausting the stack.
    EXPECT_THROW(JsonSerializer().Read<Json>(std::string(100000, '[')), JsonError);
}

// Refers to other sheets through Ref, so its text depends on whether a converter turns the
// references into ids.
struct Definition : DataSheet {
    std::string id;
    std::vector<Ref<Definition>> parts;
    static void Describe(TypeBuilder<Definition>& type) { type.Saved<&Definition::id, &Definition::parts>(); }
};
struct SpecialDefinition : Definition {
    static void Describe(TypeBuilder<SpecialDefinition>& type) { type.Name("Game.Special").Base<Definition>(); }
};
const Described<SpecialDefinition> special;

// Writes a definition as its id and finds it again among the known ones, whose pointers it doesn't
// own.
struct Ids : ReferenceConverter<Definition> {
    std::vector<Definition*> known;
    bool skipOne = false;
    int asked = 0;

    // Counts the question in either case. The exchange clears skipOne, so it declines a single
    // value and accepts the next.
    bool CanWrite() override { return ++asked, !std::exchange(skipOne, false); }
    // A null definition stands for a reference whose object was destroyed and is written as an
    // empty string.
    void Write(JsonWriter& writer, Definition* definition) override { writer.Text(definition ? definition->id : ""); }
    Definition* Read(const JsonReader& reader, const ClassInfo&) override {
        // Compares the ids one by one and returns the first match, or null if the id is unknown.
        auto found = std::find_if(known.begin(), known.end(), [&](Definition* definition) { return definition->id == reader.Text(); });
        return found == known.end() ? nullptr : *found;
    }
};

TEST(JsonSerializer, WritesReferencesThroughConverters) {
    Application application;
    auto& a = DataSheet::Create<Definition>();
    auto& b = DataSheet::Create<SpecialDefinition>();
    auto& gone = DataSheet::Create<Definition>();
    a.id = "a";
    b.id = "b";
    a.parts = {&b, &gone, nullptr};
    // The reference in parts remains set but has lost its object, unlike the third entry, which
    // never had one.
    DestroyNow(&gone);

    auto ids = std::make_shared<Ids>();
    ids->known = {&a, &b};
    JsonSerializer serializer;
    EXPECT_TRUE(serializer.settings.AddConverter(ids));
    EXPECT_FALSE(serializer.settings.AddConverter(std::make_shared<Ids>())) << "one of a class";

    Ref<Definition> reference = &a;
    EXPECT_EQ(serializer.Write(reference), "\"a\"");
    // The first Write has already asked once, so the count starts again.
    ids->asked = 0;
    ids->skipOne = true;
    // The converter declines a, which is therefore written as an object. Its parts are offered to
    // the converter again: b gives its id, the destroyed one an empty string, and the unset one is
    // null without a question. This makes three questions: a, b and gone.
    EXPECT_EQ(serializer.Write(reference), R"({"id":"a","parts":["b","",null]})");
    EXPECT_EQ(ids->asked, 3) << "once per value, and not for null";

    std::map<Ref<Definition>, int> counts{{&a, 1}};
    // As a key, the definition is represented by the same id that it has as a value.
    EXPECT_EQ(serializer.Write(counts), R"({"a":1})");
    EXPECT_EQ((serializer.Read<std::map<Ref<Definition>, int>>(R"({"a": 1})")), counts);
    EXPECT_TRUE(serializer.Read<Ref<SpecialDefinition>>("\"b\"") == &b);
    // The id is known, but a is a plain Definition and doesn't fit a reference to a
    // SpecialDefinition.
    EXPECT_THROW(serializer.Read<Ref<SpecialDefinition>>("\"a\""), JsonError);
    serializer.Populate(R"({"parts": ["a"]})", b);
    EXPECT_TRUE(b.parts.at(0) == &a);
}

// Adds entries to the existing map, although maps are usually replaced.
struct MergeItems : ValueConverter<std::map<std::string, std::unique_ptr<Item>>> {
    using Items = std::map<std::string, std::unique_ptr<Item>>;
    // Leaves writing to the serializer's usual form for maps, so the Write below can stay empty.
    bool CanWrite() override { return false; }
    void Write(JsonWriter&, const Items&) override {}
    void Read(const JsonReader& reader, Items& items) override {
        // For a new name, items[name] inserts a null pointer, which Read then fills. For a known
        // name it passes the existing item, so the sword in "a" stays a sword although the text
        // names no type.
        for (const auto& [name, item] : reader.Value().items()) reader.Member(name, item).Read(items[name]);
    }
};

TEST(JsonSerializer, ConvertersCanPopulateExistingValues) {
    JsonSerializer serializer;
    serializer.settings.AddConverter(std::make_shared<MergeItems>());
    MergeItems::Items items;
    items["a"] = std::make_unique<Sword>();
    items["b"] = std::make_unique<Item>();
    // "c" occurs twice, and its empty second object must not undo the count of 3.
    serializer.Populate(R"({"a": {"count": 2}, "c": {"count": 3}, "c": {}})", items);
    EXPECT_EQ(serializer.Write(items), R"({"a":{"$type":"Game.Items.Sword, Game","count":2,"edge":0},"b":{"count":0},"c":{"count":3}})");
}

TEST(JsonSerializer, KeepsTheOrderOfOrderedMaps) {
    using Counts = tsl::ordered_map<std::string, int>;
    // b stands before a, so a map that sorts its keys would change the text.
    constexpr std::string_view text = R"({"b":1,"a":2})";
    EXPECT_EQ(JsonSerializer().Write(JsonSerializer().Read<Counts>(text)), text);
}

struct WholeNumbers : ValueConverter<double> {
    // Leaves reading to the usual code, so the Read below can stay empty.
    bool CanRead() override { return false; }
    void Write(JsonWriter& writer, const double& value) override { writer.Integer(std::lround(value)); }
    void Read(const JsonReader&, double&) override {}
};
struct Money {
    double gold = 3;
    double silver = 4;
    static void Describe(TypeBuilder<Money>& type) {
        // Applies to gold alone. silver has the same type but is still written as 4.0.
        type.Saved<&Money::gold>().Convert(std::make_shared<WholeNumbers>());
        type.Saved<&Money::silver>();
    }
};

TEST(JsonSerializer, UsesConvertersForMembersAndTypes) {
    JsonSerializer serializer;
    EXPECT_EQ(serializer.Write(Money()), R"({"gold":3,"silver":4.0})");
    // Had the converter's empty Read been used, gold would have kept its default of 3.
    EXPECT_EQ(serializer.Read<Money>(R"({"gold": 7})").gold, 7);
    // Added to the settings, the converter covers all values of its type, including the elements
    // of a list.
    serializer.settings.AddConverter(std::make_shared<WholeNumbers>());
    EXPECT_EQ(serializer.Write(std::vector{1.0, 2.0}), "[1,2]");
}

// A class with its own JSON format.
struct Hours {
    int count = 0;
    bool operator==(const Hours&) const = default;
    // This function and the next are friends defined in the class, so they are found through their
    // Hours argument. As they produce and accept plain text, Hours can also be the key of a map.
    friend void WriteJson(JsonWriter& writer, const Hours& hours) { writer.Text(fmt::format("{}h", hours.count)); }
    // std::stoi stops at the first character that isn't a digit, so "2h" gives 2. It throws if the
    // text doesn't begin with a number.
    friend void ReadJson(const JsonReader& reader, Hours& hours) { hours.count = std::stoi(reader.Text()); }
};

TEST(JsonSerializer, SupportsTypesWithTheirOwnStringForm) {
    JsonSerializer serializer;
    // The order comes from the type of the lambda, which has no capture and can therefore be
    // created by the map itself. Comparing the maps later uses operator== instead.
    std::map<Hours, Hours, decltype([](const Hours& a, const Hours& b) { return a.count < b.count; })> hours{{{1}, {2}}};
    EXPECT_EQ(serializer.Write(hours), R"({"1h":"2h"})");
    EXPECT_EQ(serializer.Read<decltype(hours)>(R"({"1h":"2h"})"), hours);
}

struct Spell {
    Mood mood = Mood::Calm;
    std::vector<int> costs{1, 2};
    glm::vec2 reach{1, 1};
    Quaternion turn{1, 0, 0, 0};
    Color color;
    Rect area;
    AnimationCurve curve;
    int power = 0;
    int saved = 0;
    static void Describe(TypeBuilder<Spell>& type) {
        // Fields belong to another form of the data than the members given to Saved, and the
        // serializer's setting decides which of them is used.
        type.Fields<&Spell::mood, &Spell::costs, &Spell::reach, &Spell::turn, &Spell::color, &Spell::area, &Spell::curve>();
        type.Field<&Spell::power>().FormerName("_Power");
        // Has the same name as the field above but belongs to the other form, so both can exist
        // side by side.
        type.Saved("power", &Spell::saved);
        type.AfterLoad(&Spell::Double);
    }
    // Applying it twice, or before power is read, would give a result other than 8.
    void Double() { power *= 2; }
};

TEST(JsonSerializer, ReadsDesignersData) {
    JsonSerializer serializer({.form = DataForm::Fields});
    std::vector<std::string> problems;
    // The comma operator records the path and then returns true, so reading continues after the
    // problem.
    serializer.settings.onError = [&](const JsonProblem& problem) { return problems.push_back(problem.path), true; };
    // Neither "$id" nor the comment counts as a problem. The last entry does: "x" is no number, so
    // it is reported and the 4 from "_Power" stays.
    auto spell = serializer.Read<Spell>(R"({"$id": 1, "mood": "Angry", "costs": [3], "reach": [5, 6], "turn": [0, 90, 0],
        "color": "red", "area": {"size": [2, 3]}, "curve": [{"time": 1, "value": 5}, {}], "_Power": 4, /* why */ "power": "x"})");
    EXPECT_EQ(spell.mood, Mood::Angry);
    // In this form the list replaces the default {1, 2} instead of being appended to it.
    EXPECT_EQ(spell.costs, (std::vector{3}));
    EXPECT_EQ(spell.reach, glm::vec2(5, 6));
    // The three numbers are angles in degrees. A turn of 90 about y has the quaternion component
    // sin(45°), the square root of 0.5.
    EXPECT_NEAR(spell.turn.y, std::sqrt(0.5), 1e-6);
    EXPECT_EQ(spell.color, (Color{1, 0, 0, 1}));
    // The text gives no position, so it keeps its default of zero.
    EXPECT_EQ(spell.area, (Rect{{0, 0}, {2, 3}}));
    EXPECT_EQ(spell.curve.Evaluate(1), 5);
    EXPECT_EQ(serializer.Read<AnimationCurve>(serializer.Write(spell.curve)), spell.curve);
    // The 4 read from "_Power" is doubled once by AfterLoad.
    EXPECT_EQ(spell.power, 8);
    EXPECT_EQ(spell.saved, 0);
    EXPECT_EQ(problems, (std::vector<std::string>{"power"}));
}

}  // namespace
}  // namespace Engine
