/*
 * Checks the descriptions that classes give of themselves, and what is built on them: finding
 * types by name, making objects, copying fields and reading or writing JSON. A class lists its
 * names, bases and fields in a static Describe function, and a global Described object makes it
 * known to lookups by name. The sample types below cover the hard cases, such as templates, a
 * second base class, private fields and nested structs. Since the descriptions are shared by the
 * whole program, a name added in one test stays for the others.
 */
#include "engine/types/Type.h"

#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/objects/DataSheet.h"

namespace Engine {
namespace {

enum class Element : std::uint8_t { None, Fire = 1, Ice = 2, Storm = 128 };
enum class Level { Missing = -1, Low, High };

TEST(Enums, ConvertToAndFromNames) {
    EXPECT_EQ(EnumText(Element::Storm), "Storm");
    // 77 has no name and is no sum of named values, so it is written as a number.
    EXPECT_EQ(EnumText(Element(77)), "77");
    // Names in a list are combined as bits: 1 | 2 = 3.
    EXPECT_EQ(ParseEnum<Element>("Fire, Ice"), Element(3));
    EXPECT_EQ(ParseEnum<Element>("128"), Element::Storm);
    EXPECT_EQ(ParseEnum<Element>("fire"), std::nullopt);
    // The negative value comes last, as it does when the values are compared as unsigned numbers.
    EXPECT_EQ(EnumValues<Level>(), (std::vector{Level::Low, Level::High, Level::Missing}));
    // A second name for the value 1 can be read, but the first one is still used for writing.
    EnumNames::Of<Level>().Add("Top", 1);
    EXPECT_EQ(ParseEnum<Level>("Top"), Level::High);
    EXPECT_EQ(EnumText(Level::High), "High");
}

// Has no description, yet its subtypes can be listed. The virtual destructor lets a Burn be
// deleted through this interface.
struct IBurning {
    virtual ~IBurning() = default;
};

class Effect {
public:
    virtual ~Effect() = default;
    virtual int Damage() const = 0;
    static void Describe(TypeBuilder<Effect>& type) { type.Name("Orvo.Test.Effects.Effect").Field<&Effect::_power>(); }

protected:
    int _power = 1;
};

class Burn : public Effect, public IBurning {
public:
    int Damage() const override { return _power; }
    static void Describe(TypeBuilder<Burn>& type) {
        // The former names and the save name also lead to this type, while its full name stays the
        // first one.
        type.Name("Orvo.Test.Effects.Burn").FormerName("Game.OldBurn").FormerName("Singe").SaveName("brn").Base<Effect>();
        type.Field<&Burn::_seconds>();
    }

private:
    float _seconds = 2;
};
const Described<Burn> burn;

template <class T>
struct Scaled : Effect {
    int Damage() const override { return 0; }
    // The name is given without arguments. Lookups use it with the short names of the arguments,
    // as in Scaled<Burn>.
    static void Describe(TypeBuilder<Scaled>& type) { type.Name("Orvo.Test.Effects.Scaled").template Base<Effect>(); }
};
const Described<Scaled<Burn>> scaledBurn;
const Described<Scaled<int>> scaledInt;

TEST(Types, AreFoundByFullShortAndFormerNames) {
    const Type& type = Type::Of<Burn>();
    EXPECT_EQ(type.FullName(), "Orvo.Test.Effects.Burn");
    EXPECT_EQ(type.ShortName(), "Burn");
    // What follows the first comma is ignored, so a name with further details after it finds the
    // same type.
    for (std::string_view name : {"Orvo.Test.Effects.Burn", "Orvo.Test.Effects.Burn, Orvo", "brn", "Singe", "Game.OldBurn, Old, Version=1", "Burn"}) {
        EXPECT_EQ(Type::Find(name), &type) << name;
    }
    EXPECT_EQ(Type::Find("Ice"), nullptr);
    EXPECT_EQ(Type::Find("Orvo.Test.Effects.Scaled<Burn>"), &Type::Of<Scaled<Burn>>());
    EXPECT_EQ(Type::NameOf(Scaled<int>()), "Scaled<int>");
    EXPECT_EQ(Type::NameOf(std::vector<int>()), "vector<int>") << "not described, but named";
}

TEST(Types, ListTheirSubtypes) {
    EXPECT_EQ(Type::Subtypes<IBurning>(), (std::vector{Type::Find("Fighter"), &Type::Of<Burn>()}));
    // The list contains the type itself, although it is abstract and can't be made.
    EXPECT_EQ(Type::Subtypes<Effect>(), (std::vector{&Type::Of<Burn>(), &Type::Of<Effect>(), &Type::Of<Scaled<Burn>>(), &Type::Of<Scaled<int>>()}));
    EXPECT_FALSE(Type::Of<Effect>().CanMake());
    // Scaled<int> doesn't implement the interface, so the result is null and not an exception.
    EXPECT_EQ(Type::Of<Scaled<int>>().New<IBurning>(), nullptr);
    std::unique_ptr<IBurning> made = Type::Of<Burn>().New<IBurning>();
    // IBurning is the second base of Burn, so the cast must find the whole object from a pointer
    // into its middle.
    EXPECT_EQ(As<Burn>(made.get())->Damage(), 1);
}

struct Wound {
    int depth = 0;
    int width = 0;
    static void Describe(TypeBuilder<Wound>& type) { type.Fields<&Wound::depth, &Wound::width>(); }
};

// Has a field of each kind that copying treats differently: plain values, structs, lists,
// references to objects and to an interface, and an owned object.
class Fighter : public Component, public IBurning {
public:
    int health = 10;
    float speed = 1;
    std::string name;
    Wound wound;
    std::vector<Wound> scars;
    std::vector<Ref<Component>> friends;
    Ref<IBurning> burning;
    std::unique_ptr<Effect> effect;
    int frames = 0;
    int loads = 0;

    static void Describe(TypeBuilder<Fighter>& type) {
        type.Fields<&Fighter::health, &Fighter::speed>();
        type.Field<&Fighter::name>().FormerName("_Name");
        type.Fields<&Fighter::wound, &Fighter::scars, &Fighter::friends, &Fighter::burning, &Fighter::effect>();
        // Runs once the fields have been filled in, here after CopyFields.
        type.AfterLoad(&Fighter::CountLoad);
    }

protected:
    void OnFrame() override { ++frames; }

private:
    void CountLoad() { ++loads; }
};
const Described<Fighter> fighter;

class DescribedComponents : public testing::Test {
protected:
    Application application;
};

TEST_F(DescribedComponents, ReceiveFrameUpdatesWhenCreatedByType) {
    // The caller names only Component, so frame updates must come from the described type and not
    // from AddComponent<Fighter>.
    auto& made = static_cast<Fighter&>(StageObject::Create("a").Add(Type::Find("Fighter")->New<Component>()));
    application.Frame(0.1);
    EXPECT_EQ(made.frames, 1);
}

TEST_F(DescribedComponents, CopyTheirDescribedFields) {
    auto& original = StageObject::Create("a").AddComponent<Fighter>();
    auto& other = StageObject::Create("b").AddComponent<Fighter>();
    auto& copy = StageObject::Create("c").AddComponent<Fighter>();
    original.health = 3;
    original.speed = 0.5f;
    original.name = "Original";
    original.wound = {4, 5};
    original.scars = {{1, 2}, {}};
    original.friends = {&original, &other, nullptr};
    original.burning = &original;
    original.effect = std::make_unique<Burn>();
    original.frames = 9;
    // An item that is there beforehand shows that the list is replaced: 2 items afterwards, not 3.
    copy.scars = {{7, 7}};

    struct ToCopy : CopyContext {
        Object *from, *to;
        // References to the original become references to the copy. Other objects and null stay as
        // they are.
        Object* Remap(Object* object) override { return object == from ? to : object; }
    } context;
    context.from = &original;
    context.to = &copy;
    Type::Of<Fighter>().CopyFields(original, copy, context);

    EXPECT_EQ(copy.health, 3);
    EXPECT_EQ(copy.name, "Original");
    EXPECT_EQ(copy.wound.width, 5);
    EXPECT_EQ(copy.scars.size(), 2);
    EXPECT_EQ(copy.friends, (std::vector<Ref<Component>>{&copy, &other, nullptr}));
    EXPECT_TRUE(copy.burning == static_cast<IBurning*>(&copy)) << "an interface that lies elsewhere in the object";
    EXPECT_TRUE(Is<Burn>(copy.effect.get()));
    // Each fighter owns its effect, so the copy needs a new object of the same type.
    EXPECT_NE(copy.effect, original.effect);
    EXPECT_EQ(copy.frames, 0) << "it isn't described";
    EXPECT_EQ(copy.loads, 1);
}

// The odd spellings are deliberate: in JSON, leading underscores are dropped and the first letter
// becomes small, so __count is written as count and Worth as worth.
template <class Key, class Value>
struct Cell {
    Key _theKey{};
    Value Worth{};
    int __count = 7;
    static void Describe(TypeBuilder<Cell>& type) {
        // Fields alone doesn't put a variable into JSON, while Both and Saved do. The output
        // follows the order of those calls: count, worth, theKey.
        type.template Fields<&Cell::_theKey, &Cell::Worth>();
        type.template Both<&Cell::__count>();
        type.template Saved<&Cell::Worth, &Cell::_theKey>();
    }
};

// Variables get the names that they have in the code, also in templates whose arguments contain commas, and if they belong to a base class.
TEST(Descriptions, NameFieldsAfterTheirVariables) {
    struct Wide : Cell<std::map<int, float>, int> {
        bool isWide = true;
        // Names no base, so of the inherited variables only Worth is written.
        static void Describe(TypeBuilder<Wide>& type) { type.Saved<&Wide::isWide, &Wide::Worth>(); }
    };
    EXPECT_EQ(JsonSerializer().Write(Cell<std::map<int, float>, int>()), R"({"count":7,"worth":0,"theKey":{}})");
    EXPECT_EQ(JsonSerializer().Write(Wide()), R"({"isWide":true,"worth":0})");
    struct AsWide : Wide {};  // adds nothing, so it has no Describe of its own
    EXPECT_EQ(JsonSerializer().Write(AsWide()), R"({"isWide":true,"worth":0})");
}

struct March {
    float from = 0, to = 9;
    static void Describe(TypeBuilder<March>& type) { type.Both<&March::from, &March::to>(); }
};

struct Camp {
    int soldiers = 3;
    double hope = 0.5;
    std::vector<float> walls;
    std::map<std::string, int> stocks;
    std::optional<int> cook;
    March march;
    static void Describe(TypeBuilder<Camp>& type) {
        type.Saved<&Camp::soldiers>().Between(1, 100);
        // The range is set here but also holds for the saved value, as both calls describe the
        // same variable.
        type.Field<&Camp::hope>().Between(0, 1);
        type.Saved<&Camp::hope>();
        type.Saved<&Camp::walls>().AtLeast(0);
        type.Saved<&Camp::stocks>().AtLeast(0);
        type.Saved<&Camp::cook>().AtLeast(1);
        // A range on a struct applies to the numbers inside it.
        type.Saved<&Camp::march>().Between(0, 10);
    }
};

// The range of a number is defined once, and applies to saves and to designers' data.
TEST(Descriptions, KeepNumbersWithinTheirRange) {
    JsonSerializer serializer;
    Camp camp;
    // Values outside a range move to its nearest end: -5 becomes 1 and 25 becomes 10. NaN becomes
    // the lower end, and Infinity becomes the largest float where there is no upper end.
    serializer.Populate(
        R"({"soldiers": -5, "hope": "NaN", "walls": [-1, 2, "Infinity"], "stocks": {"corn": -7, "wine": 8}, "cook": 0, "march": {"from": -3, "to": 25}})",
        camp);
    EXPECT_EQ(camp.soldiers, 1);
    EXPECT_EQ(camp.hope, 0);
    EXPECT_EQ(camp.walls, (std::vector{0.0f, 2.0f, std::numeric_limits<float>::max()}));
    EXPECT_EQ(camp.stocks, (std::map<std::string, int>{{"corn", 0}, {"wine", 8}}));
    EXPECT_EQ(camp.cook, 1);
    EXPECT_EQ(camp.march.from, 0);
    EXPECT_EQ(camp.march.to, 10);
    serializer.Populate(R"({"soldiers": 2000000, "hope": 0.25})", camp);
    EXPECT_EQ(camp.soldiers, 100);
    EXPECT_EQ(camp.hope, 0.25);
    // As doubles, 0.01f is slightly below 0.01 and 0.1f slightly above 0.1. Both must still count
    // as lying within the range.
    for (float limit : {0.01f, 0.1f}) EXPECT_FALSE(KindOf<float>().Limit(&limit, {0.01, 0.1})) << limit;
}

}  // namespace
}  // namespace Engine
