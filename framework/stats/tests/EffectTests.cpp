/*
 * Checks how effects expire by uses, turns or triggers, how containers drop them, and how number
 * modifications round and combine. Each triggered Spark appends its priority to one shared string,
 * so the firing order can be compared as text. The fixture clears that string and counts the
 * container's update events.
 */
#include "engine/Application.h"
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"
#include "framework/stats/effects/EffectContainer.h"
#include "framework/stats/effects/Modifications.h"

namespace Orvo::EffectSystem {
namespace {

std::string triggered;

class Spark : public ATriggerEffect {
public:
    Spark(int priority = 0, EffectTriggers triggers = {}) {
        SetItemPriority(priority);
        _triggers = std::move(triggers);
    }
    std::shared_ptr<AEffect> GetCopy() const override {
        // The copy starts as a default Spark, and CopyValuesTo fills in the rest. A new field of
        // Spark itself would have to be copied here.
        auto copy = std::make_shared<Spark>();
        CopyValuesTo(*copy);
        return copy;
    }

protected:
    void OnEffectTriggered(const EffectTriggerDefinition&, Engine::Tracked*, const std::any&) override {
        // There is no separator, so the tests keep to priorities of one digit.
        triggered += std::to_string(ItemPriority());
    }
};

template <class Mod>
std::shared_ptr<Spark> Expiring(Mod mod, int priority = 0, EffectTriggers triggers = {}) {
    auto effect = std::make_shared<Spark>(priority, std::move(triggers));
    AEffect::ExpirationMods mods;
    mods.push_back(std::make_unique<Mod>(std::move(mod)));
    effect->SetExpirationMods(std::move(mods));
    return effect;
}

class EffectTest : public testing::Test {
protected:
    EffectTest() {
        triggered.clear();
        container.OnEffectsUpdatedEvent.AddListener([this](IReadonlyEffectContainer&) { ++updates; });
    }
    Engine::Application application;
    EffectContainer container;
    int updates = 0;
};

TEST_F(EffectTest, AreRemovedFromTheirContainerWhenTheyExpire) {
    auto uses = Expiring(UseCountEffectExpiration(2));
    // The shared pointer is moved into the container below, so this raw pointer may dangle once
    // the effect has expired.
    AEffect* effect = uses.get();
    // Taken before any use, so the copy has two uses of its own: applying it once further down
    // does not expire it.
    auto copy = uses->GetCopy();
    container.AddEffect(std::move(uses));
    EXPECT_EQ(updates, 1);
    // A turn must not cost a use. Of the two uses, the first application returns false and the
    // second returns true and removes the effect.
    EXPECT_FALSE(effect->OnTurnIncrement());
    EXPECT_FALSE(effect->OnEffectApplied());
    EXPECT_TRUE(effect->OnEffectApplied());
    EXPECT_FALSE(container.HasEffects());
    EXPECT_EQ(updates, 2);

    container.AddEffect(copy);
    EXPECT_FALSE(copy->OnEffectApplied());
    copy->Dispose();
    EXPECT_FALSE(container.HasEffects());
}

TEST_F(EffectTest, RemovesAllEntriesOfAnExpiredEffect) {
    auto effect = Expiring(TurnsEffectExpiration(5));
    // The same effect may be held several times. RemoveEffect leaves entries behind, while Expire
    // clears all that remain.
    for (int i = 0; i < 3; ++i) container.AddEffect(effect);
    EXPECT_TRUE(container.RemoveEffect(*effect));
    EXPECT_TRUE(container.HasEffects());
    effect->Expire();
    EXPECT_FALSE(container.HasEffects());
}

TEST_F(EffectTest, VisitsEachEffectEvenIfSomeExpireDuringTheLoop) {
    // The first pass visits all 5 although three expire on the way; the second visits the 2 left,
    // which makes 7.
    for (int turns : {1, 2, 1, 1, 2}) container.AddEffect(Expiring(TurnsEffectExpiration(turns)));
    int had = 0;
    auto turn = [&](const std::shared_ptr<AEffect>& effect) { ++had, effect->OnTurnIncrement(); };
    container.ForEachEffect(turn);
    EXPECT_EQ(had, 5);
    container.ForEachEffect(turn);
    EXPECT_EQ(had, 7);
    EXPECT_FALSE(container.HasEffects());
}

TEST_F(EffectTest, TriggersEffectsOfAllContainersByPriority) {
    auto& hit = Engine::DataSheet::Create<EffectTriggerDefinition>();
    auto& heal = Engine::DataSheet::Create<EffectTriggerDefinition>();
    EffectContainer other;
    EffectContainerGroup group;
    group.AddEffectContainer(container);
    group.AddEffectContainer(other);
    container.AddEffect(std::make_shared<Spark>(1, EffectTriggers{&hit}));
    container.AddEffect(Expiring(TriggerEffectExpiration({&hit}), 3, {&hit}));
    other.AddEffect(std::make_shared<Spark>(2, EffectTriggers{&hit}));
    other.AddEffect(std::make_shared<Spark>(9, EffectTriggers{&heal}));
    group.ActivateTriggerEffects<Spark>(hit, nullptr, {});
    // Higher priorities fire first, across both containers. The effect with priority 9 waits for
    // the other trigger.
    EXPECT_EQ(triggered, "321");
    group.TriggerEffects(hit, nullptr, {});
    // The effect with priority 3 expires by this trigger, so the second round adds just "21".
    EXPECT_EQ(triggered, "32121");
}

TEST(Modifications, MultiplyOverrideAndAddNumbers) {
    using Rounding = Utils::MathHelper::RoundingMode;
    // 7.5 is cut to 7 by default, while Nearest takes the half in 2.5 to the even 2.
    EXPECT_EQ(IntModificationMultiply(1.5f).ApplyToValue(5), 7);
    EXPECT_EQ(IntModificationMultiply(0.5f, Rounding::Nearest).ApplyToValue(5), 2);
    // Only the growth is taken from the base value: 12 + 10 * 0.5 = 17.
    EXPECT_EQ(FloatModificationMultiply(1.5f).ApplyToBaseValue(12, 10), 17);
    EXPECT_EQ(IntModificationOverride(4).ApplyToBaseValue(9, 1), 4);
    EXPECT_EQ(FloatModificationAdd(2).ApplyToBaseValue(9, 1), 11);
    auto read = Engine::JsonSerializer().Read<std::unique_ptr<AIntModification>>(R"({"$type":"IntModMult","V":1.5,"RM":2})");
    // With "RM":2 the same 7.5 goes up to 8.
    EXPECT_EQ(read->ApplyToValue(5), 8);
}

}  // namespace
}  // namespace Orvo::EffectSystem
