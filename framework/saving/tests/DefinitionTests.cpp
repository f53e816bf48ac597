/*
 * Tests how references to definitions, objects of derived classes and global data are written and
 * read. The fixture registers a translator that knows a red and a blue skin, so that serializers
 * with the save settings can turn references into IDs and back. Most tests pass a Wardrobe through
 * Write or Read and compare the text, the addresses of the definitions and the logged warnings.
 * The last ones mix definitions with plain objects behind an interface and restart the game with
 * other global data.
 */
#include "engine/Log.h"
#include "engine/json/JsonSerializer.h"
#include "framework/saving/AInterfaceTranslator.h"
#include "framework/saving/tests/SavingTest.h"

namespace Orvo::Saving {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Skin : public SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<Skin>& type) {
        type.Base<SavedDefinition>();
        type.Both<&Skin::price>();
    }
    virtual int Rarity() const = 0;
    int price = 0;
};
class PlainSkin : public Skin {
public:
    int Rarity() const override { return 0; }
};
class RareSkin : public Skin {
public:
    int Rarity() const override { return 1; }
};
// Skin is abstract and can't be created, so PlainSkin is named as the class to use when an object
// is needed for an ID without a definition.
class SkinTranslator : public DefinitionsTranslator<Skin, SkinTranslator, PlainSkin> {};
const Engine::Described<PlainSkin> describedPlain;
const Engine::Described<RareSkin> describedRare;
const Engine::Described<SkinTranslator> describedTranslator;

// Needs the virtual destructor, because a Wardrobe owns rewards through pointers to this base
// class.
struct AReward {
    virtual ~AReward() = default;
    static void Describe(Engine::TypeBuilder<AReward>&) {}
    int amount = 0;
};
struct Coins : AReward {
    static void Describe(Engine::TypeBuilder<Coins>& type) {
        // Objects are written with the save name, while the former names are still understood:
        // {"$type": "GoldRew", "a": 2} becomes Coins with the amount 2.
        type.SaveName("CoinsRew").FormerName("GoldRew").FormerName("Entities.Old.GoldReward");
        type.Saved("a", &Coins::amount);
    }
};
const Engine::Described<Coins> describedCoins;
// Has nothing to do with rewards or skins. It counts its constructions, so a test notices even an
// object that was created and thrown away at once.
struct Stranger {
    static void Describe(Engine::TypeBuilder<Stranger>&) {}
    Stranger() { ++made; }
    static inline int made = 0;
};
const Engine::Described<Stranger> describedStranger;

struct Wardrobe {
    static void Describe(Engine::TypeBuilder<Wardrobe>& type) {
        type.Saved<&Wardrobe::worn>();
        type.Saved<&Wardrobe::owned>().Replace();
        type.Saved<&Wardrobe::uses>().Replace();
        type.Saved<&Wardrobe::rewards>().Replace();
    }
    Engine::Ref<Skin> worn;
    std::vector<Engine::Ref<Skin>> owned;
    std::map<Engine::Ref<Skin>, int> uses;
    std::vector<std::unique_ptr<AReward>> rewards;
};

// Its field accepts only a RareSkin, so the PlainSkin that the translator uses by default wouldn't
// fit.
struct Cabinet {
    static void Describe(Engine::TypeBuilder<Cabinet>& type) { type.Saved<&Cabinet::best>(); }
    Engine::Ref<RareSkin> best;
};

class Definitions : public SavingTest {
protected:
    Definitions() {
        Register("SkinTranslator", translator);
        // The translator and the skins exist already, because members are initialised before the
        // body of the constructor.
        for (Skin* skin : {&red, &blue}) translator.AddDefinition(*skin);
        listener = Engine::Log::AddListener([this](const Engine::LogEntry& entry) {
            // Messages below a warning are dropped, so that a test can demand an empty log.
            if (entry.level >= Engine::LogLevel::Warning) log.push_back(entry.text);
        });
    }
    // Needed because the listener holds a pointer to this fixture.
    ~Definitions() override { Engine::Log::RemoveListener(listener); }

    // Puts an existing sheet into the global data through RuntimeOverride, so no asset has to be
    // loaded for it.
    static void Register(std::string type, Engine::DataSheet& sheet, std::vector<std::string> baseTypes = {}) {
        Data::GlobalDataRecord record(std::move(type), std::move(baseTypes), "");
        record.RuntimeOverride = &sheet;
        Data::GlobalData::Instance()->Register(std::move(record));
    }
    // Only creates the skin; the caller adds it to the translator if it should be found. The name
    // of the sheet differs from the ID, so a text that contained the name instead of the ID would
    // be noticed.
    template <class T = PlainSkin>
    static T& Make(std::string id) {
        auto& skin = Engine::DataSheet::Create<T>("Asset of " + id);
        skin.SetSaveID(id);
        return skin;
    }
    static std::string Write(const Wardrobe& wardrobe) { return Engine::JsonSerializer(SaveSerializer::CreateSettings()).Write(wardrobe); }
    static Wardrobe Read(std::string text) { return Engine::JsonSerializer(SaveSerializer::CreateSettings()).Read<Wardrobe>(text); }

    SkinTranslator& translator = Engine::DataSheet::Create<SkinTranslator>();
    Skin& red = Make("red");
    Skin& blue = Make<RareSkin>("blue");
    std::vector<std::string> log;
    int listener;
};

TEST_F(Definitions, AreSavedAsTheirIds) {
    Wardrobe wardrobe;
    wardrobe.worn = &red;
    // The empty entry must be written as null and not left out, so that blue keeps its place in
    // the list.
    wardrobe.owned = {&red, nullptr, &blue};
    wardrobe.uses = {{&blue, 3}};
    std::string text = Write(wardrobe);
    EXPECT_EQ(text, R"({"worn":"red","owned":["red",null,"blue"],"uses":{"blue":3},"rewards":[]})");
    Wardrobe again = Read(text);
    EXPECT_EQ(again.worn, &red);
    EXPECT_THAT(again.owned, ElementsAre(&red, nullptr, &blue));
    EXPECT_EQ(again.uses.at(&blue), 3);
    EXPECT_THAT(log, IsEmpty());
}

TEST_F(Definitions, ReportKeysWithoutATranslator) {
    Wardrobe wardrobe;
    wardrobe.uses = {{&blue, 3}};
    // This serializer has no save settings and so no translator. Writing still succeeds, but the
    // key causes a warning.
    Engine::JsonSerializer().Write(wardrobe);
    EXPECT_THAT(log, ElementsAre(testing::HasSubstr("Could not find translator for type Skin")));
}

TEST_F(Definitions, KeepAnUnknownIdWhenTheSaveIsWrittenAgain) {
    std::string text = R"({"worn":"gone","owned":["gone"],"uses":{"gone":3},"rewards":[]})";
    // The ID "gone" has no definition. The reference gets an invalid object that carries the ID
    // instead of null, which is why writing gives the same text and the player loses nothing.
    Wardrobe wardrobe = Read(text);
    ASSERT_TRUE(wardrobe.worn);
    EXPECT_FALSE(wardrobe.worn->IsValid());
    // Each use of the same unknown ID shares one object, so the message is logged once for three
    // uses.
    EXPECT_EQ(wardrobe.owned[0], wardrobe.worn);
    EXPECT_EQ(Write(wardrobe), text);
    // The substitute must not count as a definition of the translator.
    EXPECT_FALSE(translator.ContainsDefinition("gone"));
    EXPECT_EQ(std::count_if(log.begin(), log.end(), [](const std::string& line) { return line.ends_with("Creating Invalidated instance"); }), 1);

    // With this switch, the text that was accepted above is rejected. A blank ID is rejected too.
    translator.SetThrowTranslationException(true);
    EXPECT_THROW(Read(text), DefinitionTranslationException);
    EXPECT_THROW(translator.GetDefinition(" "), DefinitionTranslationException);
}

TEST_F(Definitions, KeepAnUnknownIdInAFieldOfADerivedType) {
    std::string text = R"({"best":"gone"})";
    Cabinet cabinet = Engine::JsonSerializer(SaveSerializer::CreateSettings()).Read<Cabinet>(text);
    // The substitute must be a RareSkin here, since it is chosen to fit the field and not only the
    // translator.
    ASSERT_TRUE(cabinet.best);
    EXPECT_FALSE(cabinet.best->IsValid());
    EXPECT_EQ(Engine::JsonSerializer(SaveSerializer::CreateSettings()).Write(cabinet), text);
}

TEST_F(Definitions, FindTheFirstDefinitionIfAnIdIsUsedTwice) {
    Skin& first = Make("twin");
    translator.AddDefinition(first);
    translator.AddDefinition(Make("twin"));
    EXPECT_EQ(translator.GetDefinition("twin"), &first);
    // Removing an unrelated definition must not make the second twin the one that is found.
    translator.RemoveDefinition(red);
    EXPECT_EQ(translator.GetDefinition("twin"), &first);
}

TEST_F(Definitions, ReplaceMigratedIds) {
    translator.AddMigration("crimson", red);
    translator.AddMigration("blue", red);  // ignored, since there is a definition with this ID
    Wardrobe wardrobe = Read(R"({"worn":"crimson","owned":["blue"]})");
    EXPECT_EQ(wardrobe.worn, &red);
    EXPECT_EQ(wardrobe.owned[0], &blue);
    // The reference is written with the new ID, so the old one disappears from a save when it is
    // next written.
    EXPECT_THAT(Write(wardrobe), HasSubstr(R"("worn":"red")"));
    EXPECT_THAT(log, IsEmpty());
}

TEST_F(Definitions, AreCreatedAndPopulatedFromRemoteData) {
    // Covers four cases: "red" exists, "new" has to be created as a RareSkin, "odd" is no object
    // and "evil" names a class that is no Skin. Together with blue, three definitions must result.
    Engine::JsonDocument data(R"({"red": {"price": 5}, "new": {"$type": "RareSkin", "price": 7}, "odd": 3, "evil": {"$type": "Stranger"}})");
    Engine::JsonSerializer serializer(SaveSerializer::CreateSettings());
    // Comes before the next call, so that "new" exists when the values are filled in.
    translator.CreateMissingDefinitions(data.Root(), serializer);
    translator.PopulateDefinitions(data.Root(), serializer);
    ASSERT_EQ(translator.GetDefinitions().size(), 3u);
    EXPECT_EQ(red.price, 5);
    Skin* made = translator.GetDefinition("new");
    EXPECT_EQ(made->price, 7);
    EXPECT_THAT(translator.GetDefinitionsOfType<RareSkin>(), ElementsAre(&blue, made));
}

TEST_F(Definitions, CanBeWrittenInFullOnce) {
    red.price = 5;
    Engine::JsonSerializer serializer(SaveSerializer::CreateSettings());
    Engine::Ref<Skin> skin = &red;
    // Affects only the next write; the second one gives the ID again.
    DefinitionsConverterUtility::DisableOnce();
    EXPECT_NE(serializer.Write(skin), R"("red")");
    EXPECT_EQ(serializer.Write(skin), R"("red")");
}

TEST_F(Definitions, ReadClassesByTheirOldAndNewNames) {
    Wardrobe wardrobe;
    wardrobe.rewards.push_back(std::make_unique<Coins>());
    EXPECT_THAT(Write(wardrobe), HasSubstr(R"({"$type":"CoinsRew","a":0})"));
    // The aliases are static, so they are cleared after reading to keep them out of other tests.
    SaveSerializer::TypeAliases["Money"] = "CoinsRew";
    // Each entry uses another name and has its own amount, so a missing number shows which name
    // wasn't understood. In the third, the part after the comma plays no role.
    Wardrobe read =
        Read(R"({"rewards": [{"$type": "CoinsRew", "a": 1}, {"$type": "GoldRew", "a": 2}, {"$type": "Entities.Old.GoldReward, Anything", "a": 3},
                                         {"$type": "Money", "a": 4}]})");
    SaveSerializer::TypeAliases.clear();
    std::vector<int> amounts;
    for (const auto& reward : read.rewards) amounts.push_back(reward->amount);
    EXPECT_THAT(amounts, ElementsAre(1, 2, 3, 4));
}

// Saves can only create objects of the expected base class. Otherwise, a manipulated save could create objects of any class.
TEST_F(Definitions, ASaveCreatesOnlyClassesOfTheExpectedType) {
    // Some of these are real classes that aren't rewards, such as Stranger and PlainSkin; others,
    // such as "Nobody" and the empty text, name no reward either.
    for (std::string type : {"Stranger", "Orvo.Saving.Stranger, Orvo", "Orvo.Core.DefaultGame", "PlainSkin", "std.string", "Nobody", "", "5"}) {
        Wardrobe wardrobe = Read(R"({"rewards": [{"$type": ")" + type + R"("}, {"$type": "CoinsRew", "a": 1}]})");
        // The rejected entry is left out, but the valid one after it must still be read.
        EXPECT_EQ(wardrobe.rewards.size(), 1u) << type;
    }
    // Checks that the class was rejected before an object was created, not afterwards.
    EXPECT_EQ(Stranger::made, 0);
}

class IPrize {
public:
    virtual ~IPrize() = default;
    virtual int Worth() const = 0;
};
// Is both a definition and a prize, so it is saved as its ID, whereas Cash is written with its
// class and all its values.
class Trophy : public SavedDefinition, public IPrize {
public:
    int Worth() const override { return 0; }
};
struct Cash : IPrize {
    int Worth() const override { return amount; }
    static void Describe(Engine::TypeBuilder<Cash>& type) { type.Saved<&Cash::amount>(); }
    int amount = 0;
};
class PrizeTranslator : public AInterfaceTranslator<IPrize, Trophy> {};
const Engine::Described<Trophy> describedTrophy;
const Engine::Described<Cash> describedCash;
const Engine::Described<PrizeTranslator> describedPrizes;

TEST_F(Definitions, ShareAnInterfaceListWithPlainObjects) {
    using Prizes = std::vector<std::shared_ptr<IPrize>>;
    auto& cup = Make<Trophy>("cup");
    auto& known = Engine::DataSheet::Create<PrizeTranslator>();
    known.AddDefinition(cup);
    auto cash = std::make_shared<Cash>();
    cash->amount = 5;
    Engine::JsonSerializer& serializer = SaveSerializer::Global();
    // The list is a temporary, but cup must outlive it, because the same object is expected again
    // after reading.
    std::string text = serializer.Write(Prizes{InterfaceConverter<IPrize, Trophy>::Borrow(cup), cash, nullptr});
    EXPECT_EQ(text, R"(["cup",{"$type":"Orvo.Saving.Cash, Orvo","amount":5},null])");
    auto read = serializer.Read<Prizes>(text);
    EXPECT_EQ(read[0].get(), &cup);
    EXPECT_EQ(read[1]->Worth(), 5);
    EXPECT_FALSE(read[2]);
    // Unlike an unknown skin, an unknown prize isn't replaced by a substitute; reading fails.
    EXPECT_THROW(serializer.Read<Prizes>(R"(["sold"])"), Engine::JsonError);
    // Without the translator, not even the ID "cup" can be resolved, so the text that was readable
    // before now fails.
    Engine::DestroyNow(&known);
    EXPECT_THROW(serializer.Read<Prizes>(text), Engine::JsonError);
}

// Counts how many times it is notified that it was registered as global data.
class Settings : public Data::AGlobalDataObject<Settings>, public Data::IGlobalDataRegisteredCallback, public Data::IAsyncPostLoadable {
public:
    static void Describe(Engine::TypeBuilder<Settings>& type) { type.Field<&Settings::number>(); }
    void OnRegisteredInGlobalData() override { ++told; }
    // Takes a frame, so the global data can't be completely loaded right after the restart. The
    // test checks the state before and after its frames.
    Engine::Task<> PostLoadAsync() override {
        co_await Engine::NextFrame();
        isReady = true;
    }
    int number = 0;
    int told = 0;
    bool isReady = false;
};
const Engine::Described<Settings> describedSettings;

TEST_F(Definitions, GlobalDataAreFoundByExactType) {
    Engine::WriteFile(folder / "content/settings1.json", R"({"$type": "Settings", "number": 1})");
    Engine::WriteFile(folder / "content/settings2.json", R"({"$type": "Settings", "number": 2})");
    // The type Settings is listed twice and the later entry wins, hence the number 2. The other
    // entries have an unknown type and a missing asset, which must not stop the rest from loading.
    Engine::WriteFile(folder / "content/GlobalData.json", R"({"$type": "GlobalData", "registeredDataSheets": [
        {"type": "Settings", "asset": "settings1"}, {"type": "Settings", "baseTypes": ["EnhancedDataSheet", "PlainSkin"], "asset": "settings2"},
        {"type": "Nonsense", "asset": "settings1"}, {"type": "RareSkin", "asset": "nowhere"}]})");
    Engine::Content::Open(folder / "content");
    Restart();
    EXPECT_TRUE(Settings::HasInstance());
    EXPECT_FALSE(Data::GlobalData::IsRuntimeLoaded());
    Frame();
    Frame();
    EXPECT_TRUE(Data::GlobalData::IsRuntimeLoaded());
    Settings& settings = *Settings::Instance();
    EXPECT_EQ(settings.number, 2);
    EXPECT_EQ(settings.told, 1);
    EXPECT_TRUE(settings.isReady);
    // Settings isn't derived from PlainSkin; it is found by this type only because its entry lists
    // it in baseTypes.
    EXPECT_EQ(Data::GlobalData::Get(typeid(PlainSkin)), &settings);
    // The translator that the fixture registered is gone, because the restart reads only what the
    // new file lists.
    EXPECT_FALSE(Data::GlobalData::Get<SkinTranslator>());
    EXPECT_TRUE(Data::GlobalData::Contains(typeid(RareSkin)));
    EXPECT_EQ(Data::GlobalData::Get<RareSkin>()->UniqueID(), "") << "An empty data sheet replaces an unreadable one";
    EXPECT_THAT(log, testing::Contains("[GlobalData] Unable to find Type 'Nonsense'"));
}

}  // namespace
}  // namespace Orvo::Saving
