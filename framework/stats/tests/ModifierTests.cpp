/*
 * Exercises modifiable variables on their own, then the resolver that carries modifiers from
 * providers to receivers. A variable starts from a base value, holds records keyed by an ID and
 * signals its listeners when its value changes. Skill plays the provider: it rebuilds its list and
 * dispatches a signal, and the resolver answers by changing the damage of the towers added to it.
 * Tests that count signals depend on when a variable is first read, because that read can itself
 * signal a change.
 */
#include "framework/core/localization/Locale.h"
#include "framework/stats/modifiers/AModifier.h"
#include "framework/stats/modifiers/AModifierApplyConstraint.h"
#include "framework/stats/modifiers/ModifierResolver.h"

namespace Orvo::Modifiers {
namespace {

using Scaling = ValueScalingType;

// Flat values are added to the base first, percentages and fractions are then summed into one
// factor, and multipliers come last. The second case gives (10 + 5) * (1 + 0.2 + 0.5) * 2 = 51;
// applying the 20% and the 0.5 one after the other would give 54.
TEST(FloatModifiableVariable, CombinesItsModifiers) {
    struct Case {
        std::vector<std::pair<Scaling, float>> records;
        float result;
    };
    for (const Case& c :
         {Case{{}, 10},
          Case{{{Scaling::Flat, 5}, {Scaling::AdditivePercentage, 20}, {Scaling::AdditiveFraction, 0.5f}, {Scaling::Multiplier, 2}}, 51},
          Case{{{Scaling::AdditivePercentage, 50}, {Scaling::AdditiveFraction, 0.5f}}, 20},
          Case{{{Scaling::AdditivePercentage, 50}, {Scaling::AdditiveFraction, 0.5f}, {Scaling::Multiplier, 0.5f}}, 10}}) {
        FloatModifiableVariable variable(10);
        int id = 0;
        for (auto [type, value] : c.records) variable.SetModifier(std::to_string(id++), value, type);
        EXPECT_EQ(variable.CurrentValue(), c.result);
    }
}

TEST(FloatModifiableVariable, DoesNotDependOnTheOrderOfItsModifiers) {
    for (std::vector<float> percentages : {std::vector<float>{2, 15, 30}, {30, 2, 15}, {15, 30, 2}}) {
        FloatModifiableVariable variable(200);
        for (float percentage : percentages) variable.SetModifier(std::to_string(percentage), percentage, Scaling::AdditivePercentage);
        EXPECT_EQ(variable.CurrentValue(), 294);
    }
}

TEST(FloatModifiableVariable, ReplacesTheModifierWithTheSameId) {
    FloatModifiableVariable variable(1);
    int changes = 0;
    variable.ValueChanged().AddListener([&] { ++changes; });
    variable.SetModifier("A", 5, Scaling::Flat);
    variable.SetModifier("B", 2, Scaling::Multiplier);
    // Replaces the 5, giving (1 + 7) * 2 = 16; keeping both flat records would give 26.
    variable.SetModifier("A", 7, Scaling::Flat);
    EXPECT_EQ(variable.CurrentValue(), 16);
    EXPECT_EQ(changes, 4);  // the first read also recalculates
    variable.RemoveModifier("C");
    EXPECT_EQ(changes, 4);
    variable.RemoveModifier("A");
    EXPECT_EQ(variable.CurrentValue(), 2);
    EXPECT_EQ(changes, 5);
}

TEST(FloatModifiableVariable, ReplacesModifiersWithTheSameIdAmongHundreds) {
    FloatModifiableVariable variable, copy;
    auto set = [](FloatModifiableVariable& stat, int from, int to, float value) {
        for (int i = from; i < to; ++i) stat.SetModifier(std::to_string(i), value, Scaling::Flat);
    };
    set(variable, 0, 200, 1);
    set(variable, 100, 300, 2);
    EXPECT_EQ(variable.CurrentValue(), 500);
    // The three-digit IDs are 100 to 299. The next call overwrites 50 of the 100 records that
    // remain and adds 200 new ones.
    variable.RemoveModifiers([](const IModifierRecord& record) { return record.ID.size() == 3; });
    set(variable, 50, 300, 1);
    EXPECT_EQ(variable.CurrentValue(), 300);
    set(copy, 300, 400, 1);
    // Assignment drops the copy's own IDs 300 to 399; if they survived, the total below would be
    // 700 instead of 600.
    copy = variable;
    set(copy, 0, 300, 2);
    EXPECT_EQ(copy.CurrentValue(), 600);
    copy.Clear();
    for (int turn = 0; turn < 2; ++turn) set(copy, 0, 100, 1);
    EXPECT_EQ(copy.CurrentValue(), 100);
}

TEST(FloatModifiableVariable, RejectsAnUnknownScalingType) {
    FloatModifiableVariable variable(1);
    EXPECT_EQ(variable, 1);
    EXPECT_THROW(variable.SetModifier("A", 5, static_cast<Scaling>(9)), std::out_of_range);
    EXPECT_EQ(variable, 1);
    variable.RemoveModifier("A");
    variable.SetModifier("B", 5, Scaling::Flat);
    EXPECT_EQ(variable, 6);
}

TEST(OtherModifiableVariables, CombineTheirModifiersAndRejectOverflows) {
    IntModifiableVariable whole(5);
    whole.SetModifier("A", 3);
    whole.SetModifier("B", -2);
    EXPECT_EQ(whole, 6);
    whole.SetModifier("B", 1);
    int before = whole;
    // 5 + INT_MAX + 1 doesn't fit in an int. The last good value, 9, stays readable although the
    // new record for A is kept, which is why adding just 1 in the next call overflows as well.
    EXPECT_THROW(whole.SetModifier("A", std::numeric_limits<int>::max()), std::overflow_error);
    EXPECT_EQ(whole, before);
    EXPECT_THROW(AModifiableVariable::ChangeTogether([&] { whole.SetModifier("C", 1); }), std::overflow_error);
    EXPECT_EQ(whole, before) << "A failed change must not throw again when the value is read";

    // The base takes part like a record: All needs both it and the record to be true, Any needs
    // one of them. Without records the variable shows the base.
    for (auto [evaluation, base, record, result] :
         {std::tuple{BoolEvaluationType::All, false, true, false}, std::tuple{BoolEvaluationType::All, true, false, false},
          std::tuple{BoolEvaluationType::Any, false, true, true}, std::tuple{BoolEvaluationType::Any, false, false, false}}) {
        BoolModifiableVariable variable(base, evaluation);
        EXPECT_EQ(variable, base);
        variable.SetModifier("A", record);
        EXPECT_EQ(variable, result);
    }
}

TEST(FloatModifiableVariable, ShowsItsValueInThePlayersLanguage) {
    for (auto [language, text] : {std::pair("en", "1.5"), std::pair("de", "1,5")}) {
        Localization::Locale::Select(language);
        EXPECT_EQ(FloatModifiableVariable(1.5f).ValueToString(), text);
    }
    EXPECT_EQ(FloatModifiableVariable(2).ValueToString(), "2,0");
    // The selected language is static state, so it has to be put back for tests that run later in
    // the same process.
    Localization::Locale::Select("en");
}

class IDamageOwner : public virtual IModifierReceiver {
public:
    virtual FloatModifiableVariable& Damage() = 0;
};

// Only picks the stat to change. A receiver that isn't an IDamageOwner, such as Tree, must be
// passed over by the resolver.
class DamageModifier : public AFloatModifier<IDamageOwner, DamageModifier> {
    FloatModifiableVariable& GetVariable(IDamageOwner& owner) const override { return owner.Damage(); }
};

class Tower : public Engine::Tracked, public IDamageOwner {
public:
    FloatModifiableVariable& Damage() override { return damage; }
    std::vector<AModifiableVariable*> GetAllModifiableVariables() override { return {&damage}; }
    FloatModifiableVariable damage{10};
};

class Tree : public Engine::Tracked, public IModifierReceiver {
public:
    std::vector<AModifiableVariable*> GetAllModifiableVariables() override { return {&height}; }
    FloatModifiableVariable height{10};
};

// Each Grant builds new modifier objects, even for an unchanged ID and value, so comparing
// addresses can't tell which modifiers stayed. The signal follows once the list is complete.
class Skill : public SimpleModifierProvider {
public:
    void Grant(std::vector<std::pair<std::string, float>> values) {
        granted.clear();
        for (auto& [id, value] : values) {
            auto modifier = std::make_shared<DamageModifier>();
            modifier->Initialize(id, value, nullptr, this);
            granted.push_back(modifier);
        }
        ModifiersUpdatedSignal().Dispatch(*this);
    }
    ModifierList GetCurrentModifiers() override { return granted; }
    ModifierList granted;
};

TEST(ModifierResolver, ConnectsProvidersAndReceiversInEitherOrder) {
    ModifierResolver resolver;
    Tower before, after;
    Tree tree;
    Skill skill;
    // Granted before the resolver knows the skill, so it can't hear this signal and AddProvider
    // has to fetch the list itself.
    skill.Grant({{"A", 5}});
    resolver.AddReceiver(before);
    resolver.AddReceiver(tree);
    resolver.AddProvider(&skill);
    resolver.AddProvider(&skill);
    resolver.AddReceiver(after);
    EXPECT_EQ(before.damage, 15);
    EXPECT_EQ(after.damage, 15);
    EXPECT_EQ(tree.height, 10);

    skill.Grant({{"B", 7}});
    EXPECT_EQ(before.damage, 17);
    EXPECT_EQ(after.damage, 17);
    resolver.RemoveReceiver(after);
    EXPECT_EQ(after.damage, 10);
    resolver.RemoveProvider(&skill);
    EXPECT_EQ(before.damage, 10);
    skill.Grant({{"B", 9}});
    EXPECT_EQ(before.damage, 10);
}

TEST(ModifierResolver, AnIdSharedByTwoProvidersIsAppliedOnce) {
    ModifierResolver resolver;
    Tower tower;
    Skill first, second;
    first.Grant({{"A", 1}});
    second.Grant({{"A", 2}});
    resolver.AddReceiver(tower);
    resolver.AddProvider(&first);
    resolver.AddProvider(&second);
    EXPECT_EQ(tower.damage, 12);
    // The record is removed by its ID, which leaves 10. The first provider's modifier with the
    // same ID returns when that provider signals again, giving 11.
    resolver.RemoveProvider(&second);
    EXPECT_EQ(tower.damage, 10);
    first.ModifiersUpdatedSignal().Dispatch(first);
    EXPECT_EQ(tower.damage, 11);
}

TEST(ModifierResolver, AReceiverCanBeDestroyedWithoutBeingRemoved) {
    ModifierResolver resolver;
    Skill skill;
    resolver.AddProvider(&skill);
    // The temporary tower dies at the end of this statement. The resolver must notice, or the
    // Grant below would apply a modifier to freed memory.
    resolver.AddReceiver(*std::make_unique<Tower>());
    skill.Grant({{"A", 5}});
}

// A modifier that depends on another stat, which changes while the resolver applies modifiers.
TEST(ModifierResolver, AProviderCanChangeWhileModifiersAreApplied) {
    ModifierResolver resolver;
    Tower tower, other;
    Skill skill, dependent;
    resolver.AddProvider(&skill);
    resolver.AddProvider(&dependent);
    resolver.AddReceiver(other);
    EXPECT_EQ(tower.damage, 10);
    tower.damage.ValueChanged().AddListener([&] {
        // Granting changes damage and so calls this listener again. The check ends the recursion,
        // because Grant fills the list before it signals.
        if (dependent.granted.empty()) dependent.Grant({{"Half", tower.damage / 2}});
    });
    skill.Grant({{"A", 10}, {"B", 20}});
    resolver.AddReceiver(tower);
    // The listener sees 10 + 10 + 20 = 40, so Half is 20 and the total 60. Had it been called
    // after A alone, it would have seen 20, and the total would be 50.
    EXPECT_EQ(tower.damage, 60);
    EXPECT_EQ(other.damage, 60);
}

TEST(ModifierResolver, ReplacesAModifierWithoutReportingAnIntermediateValue) {
    ModifierResolver resolver;
    Tower tower;
    Skill skill;
    resolver.AddProvider(&skill);
    resolver.AddReceiver(tower);
    skill.Grant({{"A", 5}, {"B", 5}});
    EXPECT_EQ(tower.damage, 20);
    std::vector<float> received;
    tower.damage.ValueChanged().AddListener([&] { received.push_back(tower.damage); });
    skill.Grant({{"A", 6}, {"B", 5}});
    // A single entry means the swap was signalled as one change, from 20 straight to 21. Removing
    // the old A separately would also have reported 15.
    EXPECT_EQ(received, (std::vector<float>{21}));
}

// Each round destroys or re-registers something while the granted modifier is still being applied:
// the resolver, the tower whose signal is running, the other tower, or the list of receivers.
// There are no expectations, so the test passes by finishing without a crash.
TEST(ModifierResolver, ObjectsCanBeDestroyedByAStatListener) {
    for (int who = 0; who < 4; ++who) {
        auto resolver = std::make_unique<ModifierResolver>();
        auto first = std::make_unique<Tower>(), second = std::make_unique<Tower>();
        auto skill = std::make_unique<Skill>();
        resolver->AddProvider(skill.get());
        resolver->AddReceiver(*first);
        resolver->AddReceiver(*second);
        first->damage.ValueChanged().AddOnce([&, who] {
            if (who == 0) resolver.reset();
            if (who == 1) first.reset();
            if (who == 2) second.reset();
            if (who == 3 && resolver) resolver->RemoveReceiver(*first), resolver->ClearReceivers(), resolver->AddReceiver(*first);
        });
        skill->Grant({{"A", 5}});
    }
}

TEST(FloatModifiableVariable, CopiesItsModifiers) {
    FloatModifiableVariable original(10);
    original.SetModifier("A", 5, Scaling::Flat);
    EXPECT_EQ(original, 15);
    FloatModifiableVariable copy = original, assigned;
    assigned = original;
    for (FloatModifiableVariable* variable : {&copy, &assigned}) {
        EXPECT_EQ(*variable, 15);
        variable->RemoveModifier("A");
        EXPECT_EQ(*variable, 10);
    }
}

class Moody : public AModifierApplyConstraint {
public:
    bool CanApplyTo(IModifierReceiver&) const override { return allows; }
    bool CanConstraint(const IModifier&) const override { return true; }
    std::string UniqueID() const override { return "Moody"; }
    bool allows = true;
};

TEST(Modifier, IsTheSameWithAnotherValueButNotWithAnotherIdClassOrConstraint) {
    class OtherModifier : public DamageModifier {};
    DamageModifier modifier, other;
    OtherModifier ofOtherClass;
    // Two separate objects of one class, so the first comparison passes only if constraints aren't
    // compared by address.
    auto constraint = std::make_shared<NoneModifierApplyConstraint>(), equal = std::make_shared<NoneModifierApplyConstraint>();
    modifier.Initialize("A", 3, constraint, nullptr);
    other.Initialize("A", 5, equal, nullptr);
    EXPECT_TRUE(modifier.IsSameAs(other));
    other.Initialize("B", 3, equal, nullptr);
    EXPECT_FALSE(modifier.IsSameAs(other));
    other.Initialize("A", 3, std::make_shared<Moody>(), nullptr);
    EXPECT_FALSE(modifier.IsSameAs(other));
    ofOtherClass.Initialize("A", 3, constraint, nullptr);
    EXPECT_FALSE(modifier.IsSameAs(ofOtherClass));
}

TEST(Modifier, CopiesKeepTheirConstraintUnlessGivenAnother) {
    DamageModifier original;
    auto constraint = std::make_shared<Moody>();
    original.Initialize("A", 3, constraint, nullptr);
    // A null constraint keeps the original's, and a null provider becomes the shared Undefined
    // one.
    std::shared_ptr<IModifier> copy = original.GetCopy("B", nullptr, nullptr);
    EXPECT_EQ(copy->ID(), "B");
    EXPECT_EQ(copy->Constraint(), constraint);
    EXPECT_EQ(copy->Provider(), &IModifierProvider::Undefined());

    Tower tower;
    // The copy holds the same constraint object as the original, so this switch reaches it too.
    // Refused, the tower stays at 10; allowed, it gets 10 + 3.
    constraint->allows = false;
    copy->TryApplyTo(tower);
    EXPECT_EQ(tower.damage, 10);
    constraint->allows = true;
    copy->TryApplyTo(tower);
    EXPECT_EQ(tower.damage, 13);
    EXPECT_EQ(copy->GetStringValue(), "3");
}

}  // namespace
}  // namespace Orvo::Modifiers
