/*
 * Measures how long stats take to read, to receive modifiers and to react to changes. The read and
 * spawn benchmarks each have a floor that does similar memory work with plain data, so the
 * difference shows the cost of the stat system. The other benchmarks start from a Battle, in which
 * providers and enemies are already registered with one resolver. Modifiers are numbered, and the
 * number decides which kind of owner and which variable each one targets.
 */
#include <benchmark/benchmark.h>

#include <random>

#include "framework/stats/modifiers/AModifier.h"
#include "framework/stats/modifiers/ModifierResolver.h"

namespace Orvo::Modifiers {
namespace {

// Reads a thousand different stats, in a random order each time. For comparison, StatRead_Floor reads plain floats that are equally far apart in
// memory.
template <class Stat>
void ReadAll(benchmark::State& state) {
    // The filler brings an owner to 64 bytes, for a float 4 + 60, so both variants step through
    // memory equally. Stat has to be smaller than 64 bytes for this to compile.
    struct Owner {
        Stat stat{10};
        char more[64 - sizeof(Stat)];
    };
    std::vector<Owner> owners(1000);
    // The 16 orders are shuffled before the timed loop, so shuffling costs nothing in the result.
    // The generator has its default seed, which gives the same orders in every run with the same
    // library. They hold pointers into owners, which must not be resized from here on.
    std::vector<std::vector<const Stat*>> orders(16);
    std::minstd_rand random;
    for (auto& order : orders) {
        for (const Owner& owner : owners) order.push_back(&owner.stat);
        std::shuffle(order.begin(), order.end(), random);
    }
    std::size_t turn = 0;
    for (auto _ : state) {
        float sum = 0;
        for (const Stat* stat : orders[turn++ % orders.size()]) sum += *stat;
        // Uses the sum, so that the compiler can't drop the reads.
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * std::ssize(owners));
}
void StatRead(benchmark::State& state) { ReadAll<FloatModifiableVariable>(state); }
BENCHMARK(StatRead);
void StatRead_Floor(benchmark::State& state) { ReadAll<float>(state); }
BENCHMARK(StatRead_Floor);

// 100 providers with 5 modifiers each give 500 modifiers, which is 50 for each of the 10 kinds.
constexpr int OwnerKinds = 10, VariableCount = 20, ProviderCount = 100, PerProvider = 5, SpawnCount = 100, ReceiverCount = 500;

template <int Kind>
class IOwner : public virtual IModifierReceiver {
public:
    virtual FloatModifiableVariable& Variable(int index) = 0;
};

// A modifier for one of 10 types of owners. Each type gets one tenth of all modifiers.
template <int Kind>
class KindModifier : public AFloatModifier<IOwner<Kind>, KindModifier<Kind>> {
public:
    int variable = 0;

private:
    FloatModifiableVariable& GetVariable(IOwner<Kind>& owner) const override { return owner.Variable(variable); }
};

// Only modifiers of kind 3 are made for this owner: numbers 3, 13, 23 and so on up to 493. Spread
// over 20 variables, they give three modifiers to each of the variables 0 to 9 and two to each of
// the others.
class Enemy : public Engine::Tracked, public IOwner<3> {
public:
    FloatModifiableVariable& Variable(int index) override { return variables[static_cast<std::size_t>(index)]; }
    // The pointers lead into this object, so an enemy must not move while a resolver uses them.
    std::vector<AModifiableVariable*> GetAllModifiableVariables() override {
        std::vector<AModifiableVariable*> all;
        for (auto& variable : variables) all.push_back(&variable);
        return all;
    }
    std::array<FloatModifiableVariable, VariableCount> variables;
};

template <int Kind>
std::shared_ptr<IModifier> Make(int number, IModifierProvider* provider) {
    auto modifier = std::make_shared<KindModifier<Kind>>();
    // The last digit of the number is the kind, so it is divided away first. Number 213 has kind 3
    // and variable 21 % 20 = 1.
    modifier->variable = number / OwnerKinds % VariableCount;
    modifier->Initialize("Modifier" + std::to_string(number), 1.5f, nullptr, provider);
    return modifier;
}

template <int... Kind>
std::shared_ptr<IModifier> MakeOfKind(int number, IModifierProvider* provider, std::integer_sequence<int, Kind...>) {
    // Turns a number known only at run time into a template argument: the table holds one Make per
    // kind, and 213 picks Make<3>. The sequence needs OwnerKinds entries, or the index could run
    // past the table.
    std::shared_ptr<IModifier> (*make[])(int, IModifierProvider*) = {&Make<Kind>...};
    return make[number % OwnerKinds](number, provider);
}

class Provider : public SimpleModifierProvider {
public:
    // Modifiers get consecutive numbers and a pointer to this provider, so it has to stay at its
    // address. The callers keep providers in unique_ptrs, which allows the vector around them to
    // grow.
    explicit Provider(int first) {
        for (int i = 0; i < PerProvider; ++i) modifiers.push_back(MakeOfKind(first + i, this, std::make_integer_sequence<int, OwnerKinds>()));
    }
    ModifierList GetCurrentModifiers() override { return modifiers; }
    ModifierList modifiers;
};

// StatSpawn and StatSpawn_Floor measure the time to add one receiver, such as a spawned enemy. Removing the receivers isn't measured.
void StatSpawn(benchmark::State& state) {
    ModifierResolver resolver;
    std::vector<std::unique_ptr<Provider>> providers;
    for (int i = 0; i < ProviderCount; ++i) resolver.AddProvider(providers.emplace_back(std::make_unique<Provider>(i * PerProvider)).get());
    for (auto _ : state) {
        state.PauseTiming();
        std::vector<Enemy> wave(SpawnCount);
        state.ResumeTiming();
        for (Enemy& enemy : wave) resolver.AddReceiver(enemy);
        state.PauseTiming();
        // Fails the run if the resolver did nothing. Modifiers 3, 203 and 403 target variable 0,
        // and the read happens while the timer is paused.
        if (wave[0].variables[0] <= 0) state.SkipWithError("nothing applied");
        // The resolver has to let go of the enemies before they are destroyed. Clearing the wave
        // here also keeps their destructors out of the measured time.
        resolver.ClearReceivers();
        wave.clear();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * SpawnCount);
}
BENCHMARK(StatSpawn);

void StatSpawn_Floor(benchmark::State& state) {
    struct Entry {
        std::string id;
        float value;
        const void* provider;
    };
    std::vector<std::pair<std::size_t, Entry>> prepared;
    // Makes 100 * 5 / 10 = 50 entries, as many as there are modifiers for an Enemy, and spreads
    // them over the variables in the same way. What is timed is just copying them into vectors.
    for (int i = 0; i < ProviderCount * PerProvider / OwnerKinds; ++i) {
        prepared.push_back({static_cast<std::size_t>(i % VariableCount), {"Modifier" + std::to_string(i * OwnerKinds), 1.5f, &prepared}});
    }
    using Receiver = std::array<std::vector<Entry>, VariableCount>;
    for (auto _ : state) {
        state.PauseTiming();
        std::vector<Receiver> wave(SpawnCount);
        state.ResumeTiming();
        for (Receiver& receiver : wave) {
            for (const auto& [variable, entry] : prepared) receiver[variable].push_back(entry);
        }
        benchmark::DoNotOptimize(wave.data());
        state.PauseTiming();
        wave.clear();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * SpawnCount);
}
BENCHMARK(StatSpawn_Floor);

// A typical battle: towers and enemies with the bonuses of many skills.
struct Battle {
    Battle() {
        for (int i = 0; i < ProviderCount; ++i) resolver.AddProvider(providers.emplace_back(std::make_unique<Provider>(i * PerProvider)).get());
        for (Enemy& enemy : enemies) {
            resolver.AddReceiver(enemy);
            benchmark::DoNotOptimize(enemy.variables[0].CurrentValue());
        }
    }
    ModifierResolver resolver;
    std::vector<std::unique_ptr<Provider>> providers;
    // Sized once and never resized, because the resolver is given references to the elements.
    std::vector<Enemy> enemies = std::vector<Enemy>(ReceiverCount);
};

// Changes one skill that affects all receivers. Measures the time per receiver.
void StatProviderChange(benchmark::State& state) {
    Battle battle;
    // Provider 50 holds modifiers 250 to 254, and 253 is of kind 3, so enemies are affected. A
    // provider with an odd index holds only kinds 5 to 9 and would change nothing for them.
    Provider& skill = *battle.providers[ProviderCount / 2];
    float value = 1;
    for (auto _ : state) {
        for (auto& modifier : skill.modifiers) dynamic_cast<AFloatValueModifier&>(*modifier).SetValue(value);
        // Alternates between 1 and 2, so each dispatch announces a value that really differs from
        // the last.
        value = 3 - value;
        skill.ModifiersUpdatedSignal().Dispatch(skill);
    }
    state.SetItemsProcessed(state.iterations() * ReceiverCount);
}
BENCHMARK(StatProviderChange);

// Removes one receiver and adds another.
void StatLeaveAndJoin(benchmark::State& state) {
    Battle battle;
    std::size_t turn = 0;
    for (auto _ : state) {
        // 7 and 500 have no common factor, so the steps 0, 7, 14 up to 497 and then 4 reach all
        // enemies before one repeats.
        Enemy& enemy = battle.enemies[turn++ * 7 % ReceiverCount];
        battle.resolver.RemoveReceiver(enemy);
        battle.resolver.AddReceiver(enemy);
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(StatLeaveAndJoin);

// Adds and removes an effect on a unit whose view listens to the changed stat.
void StatModifyReceived(benchmark::State& state) {
    Battle battle;
    FloatModifiableVariable& speed = battle.enemies[0].variables[3];
    int received = 0;
    speed.ValueChanged().AddListener([&] { ++received; });
    for (auto _ : state) {
        speed.SetModifier("Slow", 0.5f, ValueScalingType::Multiplier);
        benchmark::DoNotOptimize(speed.CurrentValue());
        // Removes the effect by the id it was set with, so each pass starts with the same
        // modifiers.
        speed.RemoveModifier("Slow");
    }
    benchmark::DoNotOptimize(received);
}
BENCHMARK(StatModifyReceived);

}  // namespace
}  // namespace Orvo::Modifiers
