/*
 * Measures how long a save of a large town takes to write and to load, and compares each with a
 * floor that does the same kind of work by hand. TownSave prepares the engine, the data and a
 * first save, outside the timed loops. SaveWrite and SaveLoad go through the storage, while the
 * floor versions use WriteByHand and ReadByHand, which convert the fields directly and call
 * OpenSSL. The saved text stays in memory, so disk access isn't part of the timed saves and loads.
 */
#include <benchmark/benchmark.h>

#include <openssl/evp.h>

#include <nlohmann/json.hpp>

#include "engine/Application.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/types/Type.h"
#include "framework/saving/GlobalData.h"
#include "framework/saving/SavingManager.h"

namespace Orvo::Saving {
namespace {

struct Building {
    static void Describe(Engine::TypeBuilder<Building>& type) {
        type.Saved<&Building::id, &Building::level, &Building::earned, &Building::progress>();
        // Saved as "open" rather than under the member's name. The functions that work by hand use
        // the same key.
        type.Saved("open", &Building::isOpen);
        type.Saved<&Building::upgrades, &Building::visitors>();
    }
    std::string id;
    int level = 0;
    std::int64_t earned = 0;
    float progress = 0;
    bool isOpen = false;
    std::vector<int> upgrades;
    std::vector<std::string> visitors;
};

// A save object with about 1 MB of JSON.
class Town : public ASaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<Town>& type) { type.Saved<&Town::buildings>(); }
    void WriteDefaults() override { buildings.clear(); }
    void Fill() {
        for (int i = 0; i < 2000; ++i) {
            auto& building = *buildings.emplace_back(std::make_unique<Building>());
            // The values depend only on i, so each run has the same data. For i = 41, the level is
            // 1, earned is 41000123, progress is about 5.86 and isOpen is false. The two lists
            // start empty and are filled below.
            building = {fmt::format("building_{}", i), i % 40, i * 1'000'003LL, static_cast<float>(i) / 7, i % 3 == 0};
            for (int n = 0; n < 40; ++n) building.upgrades.push_back(i * n % 1000);
            for (int n = 0; n < 14; ++n) building.visitors.push_back(fmt::format("visitor number {}", i * n));
        }
    }
    std::vector<std::unique_ptr<Building>> buildings;
};
const Engine::Described<Town> described;

// Load returns nothing until SaveData was called, and again after DeleteData.
class MemoryProvider : public IPersistenceProvider {
public:
    std::optional<std::string> Load() override { return text; }
    void SaveData(const std::string& newText) override { text = newText; }
    void BackupData() override {}
    void DeleteData() override { text.reset(); }
    std::string FilePath() const override { return "memory"; }
    std::optional<std::string> text;
};

// The members are constructed before the constructor's body runs, so the application and the
// provider exist when the storage needs them. They are destroyed in reverse order, the storage
// first.
struct TownSave {
    TownSave() {
        std::filesystem::path content = std::filesystem::temp_directory_path() / "save-benchmarks";
        // Must be written before the folder is opened and GlobalData is loaded from it.
        Engine::WriteFile(content / "GlobalData.json", R"({"$type": "GlobalData"})");
        Engine::Content::Open(content);
        Data::GlobalData::Instance()->Load();
        storage.emplace("town", AJsonDocDataStorage::Options{.password = "secret", .provider = provider});
        storage->Data().Fill();
        // Gives the provider a text, so that SaveLoad has something to read in its first
        // iteration.
        storage->Save();
    }
    ~TownSave() { Engine::Content::Open("content"); }

    Engine::Application application;
    std::shared_ptr<MemoryProvider> provider = std::make_shared<MemoryProvider>();
    std::optional<JsonDocDataStorageDirty<Town>> storage;
};

std::string Aes(std::string_view input, bool encrypt) {
    const unsigned char key[16] = {1}, vector[16] = {2};
    EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
    // Leaves room for one block of padding. 20 bytes are encrypted to 32, of which the update
    // writes 16 and the final call 16; 16 bytes also become 32, which fills the buffer exactly.
    // The last resize cuts off what wasn't written.
    std::string output(input.size() + 16, '\0');
    auto* out = reinterpret_cast<unsigned char*>(output.data());
    int written = 0, last = 0;
    EVP_CipherInit_ex(context, EVP_aes_128_cbc(), nullptr, key, vector, encrypt);
    EVP_CipherUpdate(context, out, &written, reinterpret_cast<const unsigned char*>(input.data()), static_cast<int>(input.size()));
    EVP_CipherFinal_ex(context, out + written, &last);
    EVP_CIPHER_CTX_free(context);
    output.resize(static_cast<std::size_t>(written + last));
    return output;
}

std::string WriteByHand(const Town& town) {
    Engine::Json buildings = Engine::Json::array();
    for (const auto& building : town.buildings) {
        buildings.push_back({{"id", building->id},
                             {"level", building->level},
                             {"earned", building->earned},
                             {"progress", building->progress},
                             {"open", building->isOpen},
                             {"upgrades", building->upgrades},
                             {"visitors", building->visitors}});
    }
    return Aes(Engine::Json{{"buildings", std::move(buildings)}}.dump(), true);
}

void ReadByHand(const std::string& encrypted, Town& town) {
    Engine::Json tree = Engine::Json::parse(Aes(encrypted, false));
    // Without this, each iteration of the benchmark would append another 2000 buildings.
    town.buildings.clear();
    for (const Engine::Json& saved : tree["buildings"]) {
        auto& building = *town.buildings.emplace_back(std::make_unique<Building>());
        // at throws if a key is missing, so the keys must match those in WriteByHand.
        saved.at("id").get_to(building.id);
        saved.at("level").get_to(building.level);
        saved.at("earned").get_to(building.earned);
        saved.at("progress").get_to(building.progress);
        saved.at("open").get_to(building.isOpen);
        saved.at("upgrades").get_to(building.upgrades);
        saved.at("visitors").get_to(building.visitors);
    }
}

void SaveWrite(benchmark::State& state) {
    TownSave save;
    for (auto _ : state) save.storage->Save();
}
BENCHMARK(SaveWrite)->Unit(benchmark::kMillisecond);

void SaveWrite_Floor(benchmark::State& state) {
    TownSave save;
    // DoNotOptimize keeps the compiler from dropping the unused result.
    for (auto _ : state) benchmark::DoNotOptimize(WriteByHand(save.storage->Data()));
}
BENCHMARK(SaveWrite_Floor)->Unit(benchmark::kMillisecond);

void SaveLoad(benchmark::State& state) {
    TownSave save;
    for (auto _ : state) save.storage->Load();
}
BENCHMARK(SaveLoad)->Unit(benchmark::kMillisecond);

void SaveLoad_Floor(benchmark::State& state) {
    TownSave save;
    // Encrypted once before the loop, so only decrypting, parsing and filling the town are timed.
    std::string encrypted = WriteByHand(save.storage->Data());
    for (auto _ : state) ReadByHand(encrypted, save.storage->Data());
}
BENCHMARK(SaveLoad_Floor)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Orvo::Saving
