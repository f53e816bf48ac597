/*
 * Checks modifiers, the templates that create them, and the variables they change. A Bow offers
 * one float and one int variable, and each of the two modifier types picks one of them. Most tests
 * read a template or modifier with FromDesigners, apply it or ask for its values, and compare the
 * numbers. The rest cover saving, description parameters, constraints and simple modifiers that
 * run in order of priority.
 */
#include "engine/json/JsonSerializer.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/localization/NumberFormatterDefinition.h"
#include "framework/stats/modifiers/AModifierApplyConstraint.h"
#include "framework/stats/modifiers/DescribedModifier.h"
#include "framework/stats/modifiers/SimpleModifiers.h"

namespace Orvo::Modifiers {
namespace {

class Bow : public Engine::Tracked, public IModifierReceiver {
public:
    // The pointers lead into this object, so they are valid only as long as the Bow lives.
    std::vector<AModifiableVariable*> GetAllModifiableVariables() override { return {&reach, &arrows}; }
    // The results below build on these base values of 10 and 1.
    FloatModifiableVariable reach{10};
    IntModifiableVariable arrows{1};
};
// The class passes itself to its base and adds just the choice of variable; reading and applying
// come from the base.
class ReachModifier : public AFloatModifier<Bow, ReachModifier> {
    FloatModifiableVariable& GetVariable(Bow& owner) const override { return owner.reach; }
};
class ArrowsModifier : public AIntModifier<Bow, ArrowsModifier> {
    IntModifiableVariable& GetVariable(Bow& owner) const override { return owner.arrows; }
};
// Registers the modifier along with its templates, so that data can name both "ReachModifier" and
// "FloatSimpleModifierTemplate<ReachModifier>".
const DescribedModifier<ReachModifier> reach;
const DescribedModifier<ArrowsModifier> arrows;

class Only : public NoneModifierApplyConstraint {
public:
    static void Describe(Engine::TypeBuilder<Only>& type) { type.Both<&Only::who>(); }
    // This id becomes the suffix of a template's ID, as in "ReachModifier_Only".
    std::string UniqueID() const override { return "Only"; }
    std::string who;
};
const Engine::Described<Only> only;

template <class T>
std::shared_ptr<T> FromDesigners(std::string_view json) {
    // Unknown members make the read fail, so a misspelt key in the test data cannot go unnoticed.
    return Engine::JsonSerializer({.form = Engine::DataForm::Fields, .failOnUnknownMembers = true}).Read<std::shared_ptr<T>>(json);
}

TEST(LevelableModifierTemplate, SumsUpTheIncrementsOfItsLevels) {
    struct Case {
        std::string_view levels;
        std::vector<std::tuple<int, int, int>> values;  // level, value, increment
    };
    // An entry sets the increment from its level onwards. With [1,5],[4,2], levels 1 to 3 add 5
    // each for 15, level 4 brings 17 and level 6 brings 21. Entries may come in any order, and
    // levels before the first one are worth 0.
    for (const Case& c :
         {Case{"[[1,5],[4,2]]", {{0, 0, 0}, {1, 5, 5}, {3, 15, 5}, {4, 17, 2}, {6, 21, 2}}}, Case{"[[4,2],[1,5]]", {{3, 15, 5}, {6, 21, 2}}},
          Case{"[[3,2]]", {{0, 0, 0}, {2, 0, 0}, {3, 2, 2}, {6, 8, 2}}}, Case{"[[1,5],[3,1],[3,7]]", {{10, 10, 7}}}}) {
        std::string data(c.levels);
        // Turns each pair such as [1,5] into an object with "level" and "increment". The search
        // starts at index 1 to skip the outer bracket, and each pair is replaced from back to
        // front so that the positions found earlier stay right.
        for (std::size_t at = 0; (at = data.find("[", at + 1)) != std::string::npos;) {
            std::size_t comma = data.find(",", at), end = data.find("]", at);
            data.replace(end, 1, "}").replace(comma, 1, R"(,"increment":)").replace(at, 1, R"({"level":)");
        }
        auto modifier =
            FromDesigners<ILevelableModifierTemplate>(R"({"$type":"IntLevelableModifierTemplate<ArrowsModifier>","levelData":)" + data + "}");
        for (auto [level, value, increment] : c.values) {
            EXPECT_EQ(modifier->GetLevelValue<int>(level), value) << c.levels << " at " << level;
            EXPECT_EQ(modifier->GetLevelIncrementValue<float>(level), increment) << c.levels << " at " << level;
        }
    }
    auto empty = FromDesigners<ILevelableModifierTemplate>(R"({"$type":"IntLevelableModifierTemplate<ArrowsModifier>"})");
    // A template without levels cannot make a modifier and throws, but its increment is simply 0.
    EXPECT_THROW(empty->GetModifier("A", 1), std::logic_error);
    EXPECT_EQ(empty->GetLevelIncrementValue<int>(1), 0);
}

TEST(LevelableModifierTemplate, RepeatsItsLastLevelsIfALoopIsSet) {
    // The last three entries repeat without end, while the 100 of level 0 counts once as the
    // start.
    auto loop = FromDesigners<ILevelableModifierTemplate>(R"({"$type":"IntLevelableModifierTemplate<ArrowsModifier>","loop":3,"levelData":[
        {"level":0,"increment":100},{"level":1,"increment":5},{"level":2,"increment":-7},{"level":3,"increment":8}]})");
    for (int level = 1, value = 100; level < 100; ++level) {
        int increment = level % 3 == 1 ? 5 : level % 3 == 2 ? -7 : 8;
        // The sum is carried along inside the check, which evaluates it once: 105, 98, 106, then
        // 111 as the loop begins anew.
        EXPECT_EQ(loop->GetLevelValue<int>(level), value += increment) << level;
        EXPECT_EQ(loop->GetLevelIncrementValue<int>(level), increment) << level;
    }
}

TEST(LevelableModifierTemplate, ReadsOldJsonAndWritesNew) {
    Engine::JsonSerializer serializer;
    // This serializer accepts keys such as "levelData" and "modType" but writes "LevelData" and
    // "Type", so the checks cover both sets of names.
    auto modifier = serializer.Read<std::shared_ptr<ILevelableModifierTemplate>>(
        R"({"$type":"FloatLvlModTmpl<ReachModifier>","constraint":{"$type":"Only","who":"a"},)"
        R"("modType":2,"levelData":[{"level":1,"increment":0.5}]})");
    std::string written = serializer.Write(modifier);
    EXPECT_EQ(written.find("levelData"), std::string::npos);
    EXPECT_NE(written.find(R"("$type":"FloatLvlModTmpl<ReachModifier>")"), std::string::npos) << written;
    EXPECT_NE(written.find(R"("LevelData":[{"Level":1,"Increment":0.5}])"), std::string::npos) << written;
    EXPECT_NE(written.find(R"("Type":2)"), std::string::npos) << written;
    serializer.Populate(written, *modifier);  // must not duplicate the levels
    // One entry of 0.5 from level 1 onwards gives 1 at level 2.
    EXPECT_EQ(modifier->GetLevelValue<float>(2), 1);
}

TEST(ModifierTemplate, CreatesModifiers) {
    auto longer = FromDesigners<ISimpleModifierTemplate>(
        R"({"$type":"FloatSimpleModifierTemplate<ReachModifier>","value":50,"type":"AdditivePercentage","constraint":{"$type":"Only"}})");
    EXPECT_EQ(longer->ID(), "ReachModifier_Only");
    EXPECT_EQ(longer->GetVisuals().size(), 1u);
    Bow bow;
    std::shared_ptr<IModifier> modifier = longer->GetModifier("A");
    EXPECT_EQ(modifier->Constraint(), longer->Constraint());
    modifier->TryApplyTo(bow);
    // Half of the base value is added: 10 + 50% = 15.
    EXPECT_EQ(bow.reach, 15);
    // The modifier was created without a provider, so it is filed under the undefined one and can
    // be removed through it.
    bow.reach.RemoveModifiersFrom(&IModifierProvider::Undefined());
    EXPECT_EQ(bow.reach, 10);
    auto other = std::make_shared<NoneModifierApplyConstraint>();
    // A constraint that is passed in replaces the one from the template.
    EXPECT_EQ(longer->GetModifier("A", other)->Constraint(), other);

    auto more = FromDesigners<ISimpleModifierTemplate>(R"({"$type":"IntSimpleModifierTemplate<ArrowsModifier>","value":2})");
    EXPECT_EQ(more->ID(), "ArrowsModifier");
    more->GetModifier("A")->TryApplyTo(bow);
    EXPECT_EQ(bow.arrows, 3);
}

TEST(Modifier, CanBeDefinedDirectlyInData) {
    // No template is involved here: the data describes the modifier itself, and 10 * 2 = 20.
    auto longer = FromDesigners<AFloatValueModifier>(R"({"$type":"ReachModifier","value":2,"type":"Multiplier","constraint":{"$type":"Only"}})");
    Bow bow;
    longer->TryApplyTo(bow);
    EXPECT_EQ(bow.reach, 20);
    EXPECT_EQ(longer->Constraint()->UniqueID(), "Only");
    FromDesigners<AIntValueModifier>(R"({"$type":"ArrowsModifier","value":2})")->TryApplyTo(bow);
    EXPECT_EQ(bow.arrows, 3);
}

TEST(ModifierTemplate, FillsTheParametersOfDescriptions) {
    auto levelable = FromDesigners<ILevelableModifierTemplate>(R"({
        "$type": "FloatLevelableModifierTemplate<ReachModifier>", "levelData": [{"level": 1, "increment": 5}, {"level": 4, "increment": 2.5}],
        "localizers": [
            {"paramName": "total", "localizer": {"$type": "TotalLevelableModifierLocalizer"}},
            {"paramName": "more", "localizer": {"$type": "IncrementLevelableModifierLocalizer"}},
            {"paramName": "max", "localizer": {"$type": "ExplicitLevelLevelableModifierLocalizer", "level": 4}}, {"paramName": "plain"}]})");
    Localization::LocalizedString text("Skills", "Reach");
    // At level 3 the total is 3 * 5 = 15 and the increment 5. "max" ignores that level and uses
    // its own: 15 + 2.5 = 17.5. "plain" has no localizer and gets the total.
    levelable->PopulateParams(text, 3);
    EXPECT_EQ(text.Variables().at("total")->ToString(), "15");
    EXPECT_EQ(text.Variables().at("more")->ToString(), "5");
    EXPECT_EQ(text.Variables().at("max")->ToString(), "17.5");
    EXPECT_EQ(text.Variables().at("plain")->ToString(), "15");

    auto simple = FromDesigners<FloatSimpleModifierTemplate<ReachModifier>>(
        R"({"value": 1.5, "localizers": [{"paramName": "total", "localizer": {"$type": "SimpleModifierLocalizer"}}]})");
    // Filling the same text again overwrites "total", which was 15 before.
    simple->PopulateParams(text);
    EXPECT_EQ(text.Variables().at("total")->ToString(), "1.5");
    auto& percent = Engine::DataSheet::Create<Localization::NumberFormatterDefinition>();
    percent.Suffix = "%";
    EXPECT_EQ(simple->GetFormatedValue(&percent), "1.5%");

    auto converted = simple->GetLevelableTemplate();
    EXPECT_EQ(&converted->ModifierType(), &typeid(ReachModifier));
    EXPECT_THROW(converted->PopulateParams(text, 1),
                 std::logic_error);  // the localizer needs levels, but the template has none
}

TEST(ModifiableVariable, ReadsNumbersFromDataAndObjectsFromSaves) {
    // Designers may write a bare number in place of an object if only the base value matters.
    EXPECT_EQ(*FromDesigners<FloatModifiableVariable>("12.5"), 12.5f);
    EXPECT_EQ(*FromDesigners<IntModifiableVariable>("12"), 12);
    auto open = FromDesigners<BoolModifiableVariable>(R"({"baseValue":true,"evaluation":"All"})");
    // Under "All" a single false modifier outweighs the true base value.
    open->SetModifier("A", false);
    EXPECT_EQ(*open, false);

    FloatModifiableVariable damage(2);
    damage.SetModifier("A", 3, ValueScalingType::Multiplier);
    // Only the base value is saved. Modifiers are left out and have to be applied again by their
    // owners.
    EXPECT_EQ(Engine::JsonSerializer().Write(damage), R"({"BaseValue":2.0})");
    Engine::JsonSerializer().Populate(R"({"BaseValue":4})", damage);
    // Loading replaces the base but keeps the modifiers already set: 4 * 3 = 12.
    EXPECT_EQ(damage, 12);
}

TEST(Constraint, EqualsOthersWithTheSameFields) {
    Only a, b;
    EXPECT_TRUE(a == b);
    b.who = "b";
    EXPECT_FALSE(a == b);
    // Constraints of different types are never equal here, even though one derives from the other.
    EXPECT_FALSE(a == NoneModifierApplyConstraint());
    EXPECT_TRUE(NoneModifierApplyConstraint() == NoneModifierApplyConstraint());
}

TEST(SimpleModifier, AppliesItsOperationInPriorityOrder) {
    using SimpleModifiers::FloatSimpleModifier, SimpleModifiers::ModificationType;
    DataStructures::PriorityList<std::shared_ptr<FloatSimpleModifier>> steps;
    // The last argument is the priority, and the lowest runs first whatever the order of adding: 5
    // - 2 = 3, times 6 is 18, divided by 4 is 4.5.
    steps.Add(std::make_shared<FloatSimpleModifier>(ModificationType::Division, 4.0f, 3));
    steps.Add(std::make_shared<FloatSimpleModifier>(ModificationType::Subtraction, 2.0f, 1));
    steps.Add(std::make_shared<FloatSimpleModifier>(ModificationType::Multiplication, 6.0f, 2));
    float value = 5;
    for (const auto& step : steps) value = step->ApplyModification(value);
    EXPECT_EQ(value, 4.5f);
    // A default modifier has no valid operation, so applying it throws instead of returning the
    // value unchanged.
    EXPECT_THROW(FloatSimpleModifier().ApplyModification(1), std::out_of_range);
}

}  // namespace
}  // namespace Orvo::Modifiers
