/*
 * Checks how conditions compare values, combine with each other, are read from JSON and act on
 * objects that use them. Yes, No and List build conditions directly, and Read builds them from
 * JSON. Much of the checking concerns what an absent part means, and this differs: a null
 * condition is ignored in a compound, lets a finalizer run, but disables an override. Conditions
 * that refer back to themselves must end with a result instead of recursing forever.
 */
#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/content/DataReader.h"
#include "engine/json/JsonSerializer.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/versions/GameVersion.h"
#include "framework/stats/conditions/CompoundCondition.h"
#include "framework/stats/conditions/ConditionComponents.h"
#include "framework/stats/conditions/ConditionEvaluator.h"
#include "framework/stats/conditions/ConditionalMultiLoadFinalizer.h"
#include "framework/stats/conditions/GameVersionCondition.h"
#include "framework/stats/conditions/OverridableField.h"
#include "framework/stats/conditions/SharedCondition.h"

namespace Orvo::Conditions {
namespace {

using Rule = ComparisonActivationRule;
using Conditions = std::vector<std::unique_ptr<ICondition>>;

std::unique_ptr<ICondition> Yes() { return std::make_unique<ConstantBooleanCondition>(); }
std::unique_ptr<ICondition> No() { return std::make_unique<ConstantBooleanCondition>(BoolActivationRule::IsFalse); }

template <class... T>
Conditions List(T... conditions) {
    // The pointers can't be copied out of an initializer list, so they are moved in one at a time,
    // in the order of the arguments. A nullptr argument becomes an empty entry.
    Conditions list;
    (list.push_back(std::move(conditions)), ...);
    return list;
}

// Reads its value from a static that the tests set, where empty means that the game has no value.
// The static outlives each test, so a test must set it before it evaluates.
class LivesCondition : public AIntCondition {
public:
    static void Describe(Engine::TypeBuilder<LivesCondition>& type) { type.SaveName("Lives").Base<AIntCondition>(); }
    static inline std::optional<int> lives;

private:
    std::optional<int> TryGetValue() const override { return lives; }
};
// Without this registration, Read couldn't create the class from the type name Lives.
const Engine::Described<LivesCondition> lives;

std::unique_ptr<ICondition> Read(std::string_view json) { return Engine::JsonSerializer().Read<std::unique_ptr<ICondition>>(json); }

TEST(ComparingCondition, ComparesTheGameValueWithTheActivationValue) {
    struct Case {
        Rule rule;
        bool less, equal, greater;
    };
    for (const Case& c :
         {Case{Rule::GreaterOrEqualsTo, false, true, true}, Case{Rule::GreaterThan, false, false, true}, Case{Rule::EqualsTo, false, true, false},
          Case{Rule::LessOrEqualsTo, true, true, false}, Case{Rule::LessThan, true, false, false}, Case{Rule::NotEqualsTo, true, false, true}}) {
        auto condition = Read(fmt::format(R"({{"$type":"Lives","_ActivationRule":{},"activationVal":3}})", int(c.rule)));
        for (auto [lives, passes] : {std::pair{2, c.less}, {3, c.equal}, {4, c.greater}}) {
            LivesCondition::lives = lives;
            EXPECT_EQ(condition->Evaluate(), passes) << int(c.rule) << " " << lives;
        }
        // Without a value the result is false for each rule, even for NotEqualsTo.
        LivesCondition::lives = {};
        EXPECT_FALSE(condition->Evaluate());
    }
    EXPECT_THROW(ComparisonActivationRuleExtension::CompareValues(Rule(6), 1, 1), std::out_of_range);
}

TEST(ComparingCondition, CanHaveItsOwnOrder) {
    struct PlaceCondition : LivesCondition {  // the first place is the highest
        PlaceCondition() { _activationVal = 3; }
        // The operands are swapped. For place 1 this compares 3 with 1 and gives greater, so the
        // condition holds; for place 4 it compares 3 with 4 and gives less, so it fails.
        std::partial_ordering Compare(const int& value, const int& activationValue) const override { return activationValue <=> value; }
    };
    PlaceCondition atLeastThird;
    for (auto [place, passes] : {std::pair{1, true}, {3, true}, {4, false}}) {
        LivesCondition::lives = place;
        EXPECT_EQ(atLeastThird.Evaluate(), passes) << place;
    }
}

TEST(CompoundCondition, CombinesItsConditionsAndIgnoresNull) {
    auto all = [](auto... conditions) { return CompoundCondition(List(std::move(conditions)...)).Evaluate(); };
    auto any = [](auto... conditions) { return CompoundCondition(List(std::move(conditions)...), ListConditionMatchType::Any).Evaluate(); };
    EXPECT_TRUE(all());
    EXPECT_FALSE(any());
    // A list with only null gives the same result as an empty list: true for all, false for any.
    EXPECT_TRUE(all(nullptr));
    EXPECT_FALSE(any(nullptr));
    EXPECT_FALSE(all(Yes(), No()));
    EXPECT_TRUE(any(No(), nullptr, Yes()));
}

TEST(CompoundCondition, ReadsOldNamesAndWritesNewOnes) {
    auto condition = Read(R"({"$type":"CompoundCondition","activationRule":1,"operator":1,"conditions":[{"$type":"SimpleCondition"}]})");
    // The inner condition is true, so the compound finds a match, and its activation rule 1 turns
    // that into false.
    EXPECT_FALSE(condition->Evaluate());
    EXPECT_EQ(Engine::JsonSerializer().WriteAs<ICondition>(*condition),
              R"({"$type":"CompoundCondition","AtcRl":1,"Op":1,"Conds":[{"$type":"ConstantBooleanCondition","AtcRl":0}]})");
}

TEST(GameVersionCondition, ComparesTheVersionOfTheRunningGame) {
    Engine::Application application;
    auto condition = Read(R"({"$type":"GameVersionCondition","activationRule":4,"Version":{"Maj":1,"Min":2}})");
    // No game exists yet, so there is no version to compare.
    EXPECT_FALSE(condition->Evaluate());
    auto& game = Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
    Engine::ContentFolder content;
    content.Write("version.json", R"({"$type": "GameVersion"})");
    Engine::DataReader("game").Read({{"gameVersion", "version"}}, game);
    // 1.1.9 is below the required 1.2 despite its higher last number, and 1.2 itself isn't older.
    for (auto [running, isOlder] : {std::pair{Core::Version{1, 1, 9}, true}, {Core::Version{1, 2}, false}}) {
        game.GetGameVersion()->SetVersion(running);
        EXPECT_EQ(condition->Evaluate(), isOlder);
    }
}

TEST(VariableCondition, IsFalseWithoutItsVariable) {
    Engine::Application application;
    Engine::ContentFolder content;
    content.Write("data/lives.json", R"({"$type": "IntVariable", "initialValue": 3})");
    for (auto [variable, holds] : {std::pair{R"(, "variable": "data/lives")", true}, {"", false}}) {
        content.Write("data/shared.json", fmt::format(R"({{"$type": "SharedConditionSO",
            "condition": {{"$type": "IntVariableCondition", "activationRule": "LessThan", "activationValue": 9{}}}}})",
                                                      variable));
        // The file was rewritten under the same name, so the asset loaded in the previous round
        // has to be dropped first.
        Engine::Assets::Forget();
        EXPECT_EQ(Engine::Assets::Load<SharedConditionSO>("data/shared")->Condition->Evaluate(), holds);
    }
}

TEST(SharedCondition, IsFalseIfItReferencesItself) {
    Engine::Application application;
    auto& a = Engine::DataSheet::Create<SharedConditionSO>("a");
    auto& b = Engine::DataSheet::Create<SharedConditionSO>("b");
    EXPECT_FALSE(SharedCondition(&a).Evaluate());
    a.Condition = Yes();
    EXPECT_TRUE(SharedCondition(&a).Evaluate());

    auto notB = Read(R"({"$type":"CompoundCondition","AtcRl":1})");
    a.Condition = std::make_unique<SharedCondition>(&b);
    // Evaluating a leads to b, which asks for a twice while a is still being evaluated. Both
    // requests must give false. The second one shows that the first didn't clear the mark of the
    // running evaluation when it returned.
    b.Condition = std::make_unique<CompoundCondition>(List(std::make_unique<SharedCondition>(&a), std::make_unique<SharedCondition>(&a)),
                                                      ListConditionMatchType::Any);
    EXPECT_FALSE(SharedCondition(&a).Evaluate());
    b.Condition = Yes();
    // After the cycle is gone a works again, so the evaluation before must not have left it marked
    // as running.
    EXPECT_TRUE(SharedCondition(&a).Evaluate());
}

TEST(LogicNodeCondition, CombinesConditionsWithGatesAndStopsAtCycles) {
    Engine::Application application;
    Engine::ContentFolder content;
    content.Write("data/yes.json", R"({"$type": "ConditionLogicNode", "condition": {"$type": "ConstantBooleanCondition"}})");
    // A node without a condition counts as false, which the first XOR below relies on.
    content.Write("data/no.json", R"({"$type": "ConditionLogicNode"})");
    auto ask = [&](std::string_view gate, std::string_view inputs) {
        content.Write("data/gate.json", fmt::format(R"({{"$type": "GateLogicNode", "gate": "{}", "inputs": [{}]}})", gate, inputs));
        content.Write("data/shared.json", R"({"$type": "SharedConditionSO", "condition": {"$type": "LogicNodeCondition", "node": "data/gate"}})");
        Engine::Assets::Forget();
        return Engine::Assets::Load<SharedConditionSO>("data/shared")->Condition->Evaluate();
    };
    EXPECT_TRUE(ask("XOR", R"("data/yes", "data/no")"));
    EXPECT_FALSE(ask("XOR", R"("data/yes", "data/yes")"));
    // The gate is its own input. That input counts as false, so only another input can make OR
    // true.
    EXPECT_FALSE(ask("OR", R"("data/gate")"));
    EXPECT_TRUE(ask("OR", R"("data/gate", "data/yes")"));
}

TEST(ConditionComponents, EnableOrDisableTheirObjectWhenItIsActivated) {
    Engine::Application application;
    auto& object = Engine::StageObject::Create("object");
    auto& disabler = object.AddComponent<ConditionalDisabler>();
    // The disabler has no condition yet and switches its object off as soon as it is added.
    EXPECT_FALSE(object.IsActive());
    disabler.EnabledIfTrue = Yes();
    object.SetActive(true);
    application.Frame(0.1);
    EXPECT_TRUE(object.IsActive());
    disabler.EnabledIfTrue = No();
    // The condition is checked on activation, so the object has to be switched off and on again
    // for the new one to count.
    object.SetActive(false);
    object.SetActive(true);
    EXPECT_FALSE(object.IsActive());

    auto& other = Engine::StageObject::Create("other");
    other.AddComponent<AwakeConditionEnabler>();
    // In contrast to the disabler, this component leaves its object active if it has no condition.
    EXPECT_TRUE(other.IsActive());
}

class Finalizer : public Loader::ILoadFinalizer {
public:
    Finalizer(std::string name, std::string& tried, bool opens) : _name(std::move(name)), _tried(tried), _opens(opens) {}
    Engine::Task<bool> TryFinalizeLoad() override {
        // Records the attempt even if it fails, so the text shows which finalizers ran and in
        // which order.
        _tried += _name;
        co_return _opens;
    }

private:
    std::string _name;
    std::string& _tried;
    bool _opens;
};

TEST(ConditionalMultiLoadFinalizer, UsesTheFirstAllowedFinalizerThatSucceeds) {
    std::string tried;
    auto make = [&](std::string name, bool opens) { return std::make_shared<Finalizer>(std::move(name), tried, opens); };
    // A is skipped because its condition is false, and the second entry has no finalizer. B may
    // run but fails, C succeeds, and D is therefore not tried.
    Loader::ConditionalMultiLoadFinalizer finalizer(
        {{No(), make("A", true)}, {}, {nullptr, make("B", false)}, {Yes(), make("C", true)}, {nullptr, make("D", true)}});
    EXPECT_TRUE(finalizer.TryFinalizeLoad().Result());
    EXPECT_EQ(tried, "BC");
    EXPECT_FALSE(Loader::ConditionalMultiLoadFinalizer().TryFinalizeLoad().Result());
}

class Inspector : public Engine::Tracked {
public:
    void Refuse(bool& passes) { passes = false; }
    void Fail(bool&) { throw std::runtime_error("broken"); }
};

TEST(ConditionEvaluator, CombinesRegisteredConditionsWithItsOwn) {
    EXPECT_TRUE(ConditionEvaluator(nullptr, true).Evaluate());
    ConditionEvaluator evaluator(Yes());
    Inspector inspector;
    evaluator.RegisterCondition({&inspector, &Inspector::Refuse});
    EXPECT_FALSE(evaluator.Evaluate());
    // A new pair of the same object and method is enough to find the registered one.
    evaluator.UnregisterCondition({&inspector, &Inspector::Refuse});
    EXPECT_TRUE(evaluator.Evaluate());
    // The exception must not leave Evaluate; a condition that throws counts as false.
    evaluator.RegisterCondition({&inspector, &Inspector::Fail});
    EXPECT_FALSE(evaluator.Evaluate());
}

TEST(OverridableField, UsesTheFirstOverrideWhoseConditionIsTrue) {
    using Field = OverridableField<int>;
    EXPECT_EQ(Field(1), 1);
    Field field(1, {{nullptr, 2}, {No(), 3}, {Yes(), 4}, {Yes(), 5}});
    EXPECT_EQ(field, 4);
    // Four overrides go in, but the one without a condition isn't counted. It isn't used either,
    // or the value would be 2.
    EXPECT_EQ(field.GetOverrideCount(), 3);
    std::string text = Engine::JsonSerializer().Write(field);
    EXPECT_EQ(Engine::JsonSerializer().Read<Field>(text), 4) << text;
}

}  // namespace
}  // namespace Orvo::Conditions
