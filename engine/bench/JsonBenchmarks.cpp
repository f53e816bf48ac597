/*
 * Times writing and reading a save with JsonSerializer, each beside a floor that uses the JSON
 * library alone. All four benchmarks start from the same constant records. The reading ones first
 * turn them into text outside the timed loop.
 */
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "engine/json/JsonSerializer.h"

namespace {

using Engine::Json;

// A save of one megabyte: 2,000 records with numbers, strings and lists.
struct Record {
    std::string id = "Entities.Level.Towers.CrossbowTower";
    int level = 17;
    double experience = 12345.678;
    float multiplier = 1.25f;
    bool unlocked = true;
    // The note is 300 of the nearly 500 characters that a record takes as compact JSON, and 2,000
    // such records give about one megabyte.
    std::string note = std::string(300, 'n');
    std::vector<int> history = {1, 20, 300, 4000, 50000};
    std::map<std::string, int> counts = {{"wins", 12}, {"losses", 3}};

    static void Describe(Engine::TypeBuilder<Record>& type) {
        type.Saved<&Record::id, &Record::level, &Record::experience, &Record::multiplier, &Record::unlocked, &Record::note, &Record::history,
                   &Record::counts>();
    }
};
const std::vector<Record> save(2000);

void JsonWrite(benchmark::State& state) {
    Engine::JsonSerializer serializer;
    for (auto _ : state) benchmark::DoNotOptimize(serializer.Write(save));
}
BENCHMARK(JsonWrite);

// Does the same work as JsonWrite with the JSON library alone, for comparison.
void JsonWrite_Floor(benchmark::State& state) {
    for (auto _ : state) {
        Json all = Json::array();
        for (const Record& record : save) {
            // The library turns a braced list into an object if each element is a pair that starts
            // with a string. Otherwise it would become an array.
            all.push_back({{"id", record.id},
                           {"level", record.level},
                           {"experience", record.experience},
                           {"multiplier", record.multiplier},
                           {"unlocked", record.unlocked},
                           {"note", record.note},
                           {"history", record.history},
                           {"counts", record.counts}});
        }
        benchmark::DoNotOptimize(all.dump());
    }
}
BENCHMARK(JsonWrite_Floor);

void JsonRead(benchmark::State& state) {
    Engine::JsonSerializer serializer;
    std::string text = serializer.Write(save);
    for (auto _ : state) benchmark::DoNotOptimize(serializer.Read<std::vector<Record>>(text));
}
BENCHMARK(JsonRead);

// Only parses the text that JsonRead reads into objects, with the JSON library alone, for comparison.
void JsonRead_Floor(benchmark::State& state) {
    std::string text = Engine::JsonSerializer().Write(save);
    // The parsed tree is a temporary, so the time includes freeing it in each round.
    for (auto _ : state) benchmark::DoNotOptimize(Json::parse(text));
}
BENCHMARK(JsonRead_Floor);

}  // namespace
