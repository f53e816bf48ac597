/*
 * Feeds arbitrary bytes to the parsers of saves, variables, type names, tables, links, content and
 * compressed data, and aborts when a round trip doesn't hold. libFuzzer calls
 * LLVMFuzzerTestOneInput many times in one process; the first call starts the game, and Read
 * passes the bytes after the first one to the chosen reader. A broken rule goes through Demand and
 * ends the process, while a std::exception counts as an ordinary rejection. The game outlives
 * every input, so readers destroy the data sheets they made when they finish, and a frame is run
 * after each input.
 */
#include <cstdlib>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Content.h"
#include "engine/content/DataReader.h"
#include "engine/content/Files.h"
#include "engine/content/ObjectReader.h"
#include "engine/content/Paths.h"
#include "framework/core/files/CompressionExtensions.h"
#include "framework/core/text/UriUtils.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/SavingManager.h"
#include "framework/saving/TSVSerializer.h"
#include "framework/saving/containers/PersistentVariables.h"

// Reads random texts with all code that reads files or data from outside. The first letter selects the format. If a text can be read, the
// result must be the same after it was written and read again.
namespace Orvo::Saving {
namespace {

// Aborts instead of throwing, because the entry point catches std::exception and would take a
// thrown failure for a rejected text.
void Demand(bool holds, std::string_view message) {
    if (holds) return;
    fmt::print(stderr, "{}\n", message);
    std::abort();
}

class Item : public SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<Item>& type) {
        type.Base<SavedDefinition>();
        type.Fields<&Item::price, &Item::rival, &Item::names>();
    }
    int price = 0;
    Engine::Ref<Item> rival;
    std::map<std::string, std::vector<float>> names;
};
class ItemTranslator : public DefinitionsTranslator<Item, ItemTranslator> {};
const Engine::Described<Item> describedItem;
const Engine::Described<ItemTranslator> describedTranslator;

// The gap between 0 and 5 means that a number such as 3 fits into the int8 but names no
// enumerator.
enum class Mood : std::int8_t { Calm, Angry = 5 };
// Owns its children, so the text decides how deep a tree gets. The destructor must be virtual,
// because a Leaf is deleted through a unique_ptr<Node>.
struct Node {
    static void Describe(Engine::TypeBuilder<Node>& type) {
        type.Saved("c", &Node::children);
        type.Saved("n", &Node::number).FormerName("num");
    }
    virtual ~Node() = default;
    std::vector<std::unique_ptr<Node>> children;
    std::uint16_t number = 1;
};
struct Leaf : Node {
    static void Describe(Engine::TypeBuilder<Leaf>& type) {
        type.Base<Node>().SaveName("L");
        type.Saved("t", &Leaf::text);
    }
    std::string text = "a";
};
const Engine::Described<Leaf> describedLeaf;

// Has members of many types. Lists and maps start empty, as in all saves, because values that are read are added to them.
class Everything : public ASaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<Everything>& type) {
        using Self = Everything;
        // With keys of one letter, even a very short input can reach a member.
        type.Saved("i", &Self::integer);
        type.Saved("u", &Self::large);
        type.Saved("f", &Self::real);
        type.Saved("b", &Self::flag);
        type.Saved("m", &Self::mood);
        type.Saved("d", &Self::date);
        type.Saved("o", &Self::maybe).SkipNone();
        type.Saved("p", &Self::pair);
        type.Saved("v", &Self::place);
        type.Saved("j", &Self::json);
        type.Saved("s", &Self::set);
        type.Saved("k", &Self::byMood);
        type.Saved("r", &Self::item);
        type.Saved("q", &Self::byItem);
        type.Saved("t", &Self::tree);
    }
    // Resets only the containers and the tree; the other members keep the values they have. The
    // tree becomes a Leaf and not null, so a derived object is written even if the text contains
    // no tree.
    void WriteDefaults() override {
        set.clear();
        byMood.clear();
        byItem.clear();
        tree = std::make_unique<Leaf>();
    }
    std::int64_t integer = 0;
    std::uint64_t large = 0;
    float real = 0;
    bool flag = false;
    Mood mood = Mood::Calm;
    DataStructures::UDateTime date;
    std::optional<double> maybe;
    std::pair<int, std::string> pair;
    glm::vec3 place{};
    Engine::Json json;
    std::set<std::string> set;
    std::map<Mood, int> byMood;
    Engine::Ref<Item> item;
    std::map<Engine::Ref<Item>, std::vector<int>> byItem;
    std::unique_ptr<Node> tree;
};
const Engine::Described<Everything> described;

// Takes the place of a save file. Load always returns a text, so an empty input is still treated
// as an existing save, and DeleteData leaves the text as it is.
class TextInMemory : public IPersistenceProvider {
public:
    explicit TextInMemory(std::string text) : _text(std::move(text)) {}
    std::optional<std::string> Load() override { return _text; }
    void SaveData(const std::string& text) override { _text = text; }
    void BackupData() override {}
    void DeleteData() override {}
    std::string FilePath() const override { return "memory"; }

private:
    std::string _text;
};

struct Row {
    static void Describe(Engine::TypeBuilder<Row>& type) { type.Fields<&Row::name, &Row::number, &Row::mood, &Row::speed>(); }
    // Pairs the heading of a column with the field it fills: the column "Name" belongs to the
    // field name, so the two spellings may differ.
    static Serialization::TSVColumns ColumnNames() { return {{"Name", "name"}, {"number", "number"}, {"mood", "mood"}, {"speed", "speed"}}; }
    std::string name;
    int number = 0;
    Mood mood = Mood::Calm;
    double speed = 0;
};

// Compares the second output with the first and not with the input, because the input may have
// other spacing or another order of keys. The first load uses the password, the second an empty
// one, so what the storage gives out must be readable without the password.
void ReadSave(const std::string& text, const std::string& password) {
    auto& translator = Engine::DataSheet::Create<ItemTranslator>();
    // Added before anything is loaded, so that the ID "sword" in a text leads to a real
    // definition, while other IDs test the handling of unknown ones.
    auto& sword = Engine::DataSheet::Create<Item>("sword");
    sword.SetSaveID("sword");
    translator.AddDefinition(sword);
    auto serializer = std::make_shared<Engine::JsonSerializer>(SaveSerializer::CreateSettings());
    serializer->settings.AddConverter(translator.GetConverter());

    auto load = [&](const std::string& stored, const std::string& key) {
        // Each call builds its own storage, so the second result depends on the written text alone
        // and not on what the first load left behind.
        return JsonDocDataStorage<Everything>("fuzz", {.password = key, .provider = std::make_shared<TextInMemory>(stored), .serializer = serializer})
            .ExternalSaveData(true);
    };
    std::string written = load(text, password);
    std::string again = load(written, "");
    Demand(written == again, written + "\nreads back as\n" + again);
    // Goes through all sheets instead of destroying just sword, so that Items created while
    // reading, for example for unknown IDs, don't pile up over many inputs.
    for (Engine::DataSheet* sheet : Engine::DataSheet::All()) {
        if (Engine::Is<Item>(sheet) || sheet == &translator) Engine::DestroyNow(sheet);
    }
}

template <class T>
void ReadVariable(std::string_view text) {
    auto& variable = Engine::DataSheet::Create<T>();
    // A partly read value is accepted here as well, but what is written from it must then be read
    // as Whole and give the same text again.
    if (variable.TryLoadDataFromExternalString(text, DirtyFlag::NoChange) != SaveRead::Nothing) {
        std::string written = variable.TrySerializeData().value();
        Demand(variable.TryLoadDataFromExternalString(written, DirtyFlag::NoChange) == SaveRead::Whole, "What was written can't be read: " + written);
        Demand(variable.TrySerializeData() == written, "Reads back as something else: " + written);
    }
    Engine::DestroyNow(&variable);
}

void ReadVariables(const std::string& text) {
    ReadVariable<PersistentBoolVariable>(text);
    ReadVariable<PersistentIntVariable>(text);
    ReadVariable<PersistentFloatVariable>(text);
    ReadVariable<PersistentStringVariable>(text);
    ReadVariable<PersistentDateTimeVariable>(text);
    ReadVariable<PersistentStringListVariable>(text);
}

// Compares the address of the type: whatever spelling found it, its full name must lead to the
// same object. A text that names no type is no failure.
void ReadTypeName(const std::string& text) {
    if (const Engine::Type* type = Engine::Type::Find(text)) Demand(Engine::Type::Find(type->FullName()) == type, type->FullName());
}

// Row has no comparison, so the written texts are compared. The input itself isn't, because it may
// be laid out differently from what Serialize writes.
void ReadTable(const std::string& text) {
    auto rows = Serialization::TSVSerializer::Deserialize<Row>(text);
    std::string written = Serialization::TSVSerializer::Serialize(rows);
    Demand(Serialization::TSVSerializer::Serialize(Serialization::TSVSerializer::Deserialize<Row>(written)) == written, written);
}

// Compares the decoded parameters and not the links, because the same value can be escaped in more
// than one way.
void ReadLink(const std::string& text) {
    auto parameters = Core::UriUtils::DecodeParameters(text);
    std::string written = Core::UriUtils::Encode(parameters);
    Demand(Core::UriUtils::DecodeParameters(written) == parameters, written);
}

// There is no round trip here. The document is read once into an existing Item, whatever its root
// is, and then, if the root is an object, into a new stage object.
void ReadContent(const std::string& text) {
    Engine::JsonDocument document(text);
    auto& item = Engine::DataSheet::Create<Item>();
    Engine::DataReader("fuzz").Read(document.Root(), item);
    Engine::DestroyNow(&item);
    if (!document.Root().is_object()) return;
    Engine::ObjectReader reader("fuzz");
    std::unique_ptr<Engine::StageObject> object = reader.Create(document.Root());
    // The reader works in steps, so reading is complete only when ReadNext returns false.
    while (reader.ReadNext()) {
    }
}

// The result is dropped; the input only has to be unpacked or rejected without a crash.
void ReadPacked(const std::string& text) {
    Core::CompressionExtensions::DecompressFromByteArray({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

// The input "vtrue", for example, gives the text "true" to each variable type. A letter without a
// case does nothing.
void Read(char kind, const std::string& text) {
    switch (kind) {
        case 's': return ReadSave(text, "");
        case 'e': return ReadSave(text, "secret");
        case 'v': return ReadVariables(text);
        case 'n': return ReadTypeName(text);
        case 't': return ReadTable(text);
        case 'l': return ReadLink(text);
        case 'c': return ReadContent(text);
        case 'p': return ReadPacked(text);
    }
}

// Starts a game that can read saves. It exists until the program ends.
Engine::Application& StartGame() {
    // mkdtemp replaces the X letters in place, so this must be a modifiable string; afterwards it
    // holds the real path.
    std::string folder = std::filesystem::temp_directory_path() / "fuzz-XXXXXX";
    Demand(mkdtemp(folder.data()), "There is no folder for temporary files");
    // Must exist before the content is opened and GlobalData is loaded below.
    Engine::WriteFile(folder + "/GlobalData.json", R"({"$type": "GlobalData"})");
    Engine::Content::Open(folder);
    Engine::Paths::SetPersistentData(folder);
    Engine::Log::PrintFrom(Engine::LogLevel(99));
    auto& application = *new Engine::Application;
    Data::GlobalData::Instance()->Load();
    std::filesystem::remove_all(folder);
    return application;
}

}  // namespace
}  // namespace Orvo::Saving

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // Initialised by the first call only, so later inputs share the running game.
    static Engine::Application& application = Orvo::Saving::StartGame();
    // Keeps data[0] below within bounds; libFuzzer doesn't add an input to its corpus if the
    // result is -1.
    if (size == 0) return -1;
    try {
        // Built from a range, so zero bytes stay in the text, and an input of one byte gives an
        // empty text.
        Orvo::Saving::Read(static_cast<char>(data[0]), std::string(data + 1, data + size));
    } catch (const std::exception&) {
        // An exception is no fault, because texts that can't be read may be rejected.
    }
    // Stands after the try block, so that it also runs when a text was rejected.
    application.Frame(0.01);  // frees the memory of destroyed objects
    return 0;
}
