/*
 * Checks how attribute fields compute, format, compare and save their values, how sets look them
 * up, and how a display shows them. The expected numbers rest on Growing: its record starts at
 * level 1, so that level already includes one increment, and with 2 per level the values are 12 at
 * level 1 and 16 at level 3. If an attribute occurs twice, AttributeSet reads the first field, but
 * RuntimeAttributeSet keeps the last.
 */
#include "engine/Application.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/NumberFormatterDefinition.h"
#include "framework/core/presentation/Toggles.h"
#include "framework/stats/attributes/AttributeDisplay.h"
#include "framework/stats/attributes/RuntimeAttributeSet.h"

namespace Orvo::Attributes {
namespace {

AttributeDefinition& Define(std::string_view json) {
    auto& definition = Engine::DataSheet::Create<AttributeDefinition>();
    Engine::JsonSerializer({.form = Engine::DataForm::Fields, .failOnUnknownMembers = true}).Populate(json, definition);
    return definition;
}

// Returns a field with the base value 10 that grows by perLevel.
template <class Field, class T>
std::shared_ptr<Field> Growing(AttributeDefinition& definition, T perLevel) {
    auto& scaling = Engine::DataSheet::Create<Utils::ValueScalingDefinition>();
    // The doubled braces are fmt escapes. For perLevel 2 the text becomes
    // {"Recs":[{"Lv":1,"Scale":2}]}.
    Engine::JsonSerializer().Populate(fmt::format(R"({{"Recs":[{{"Lv":1,"Scale":{}}}]}})", perLevel), scaling);
    return std::make_shared<Field>(&definition, typename Field::LevelScaling(10, &scaling));
}

class Tower : public IAttributeSetHolder {
public:
    using IAttributeSetHolder::TryGetAttributeValue;
    const IAttributeSet& GetAttributeSet() const override { return set; }
    std::optional<AttributeValue> TryGetAttributeValue(const AttributeDefinition& definition, std::optional<int> level) const override {
        // An empty optional compares less than any number, so a call without a level passes this
        // check and reads level 1.
        if (level > maxLevel) return std::nullopt;
        return set.TryGetAttributeValue(definition, level.value_or(1));
    }
    AttributeSet set;
    int maxLevel = 5;
};

TEST(AttributeSet, ReturnsTheFirstFieldOfAnAttribute) {
    AttributeDefinition &damage = Define("{}"), &reach = Define(R"({"type":"Float"})"), &speed = Define("{}");
    Tower tower;
    // The null entry must be skipped, while GetAttributes lists damage once for each of its two
    // fields.
    tower.set = AttributeSet({Growing<IntScalableAttributeField>(damage, 2), std::make_shared<IntConstantAttributeField>(&damage, 7), nullptr,
                              std::make_shared<FloatConstantAttributeField>(&reach, 1.5f)});
    EXPECT_EQ(tower.set.GetAttributes(), (std::vector{&damage, &damage, &reach}));
    EXPECT_TRUE(tower.set.IsAttributeScalable(damage));
    EXPECT_FALSE(tower.set.IsAttributeScalable(reach));
    EXPECT_FALSE(tower.set.IsAttributeScalable(speed));
    EXPECT_EQ(tower.TryGetAttributeValue<int>(damage), 12);
    EXPECT_EQ(tower.TryGetAttributeValue<int>(damage, 3), 16);
    EXPECT_EQ(tower.TryGetAttributeValue<float>(reach, 3), 1.5f);
    EXPECT_EQ(tower.TryGetAttributeValue<float>(speed), std::nullopt);
    // Damage has a value, but it holds an int, so this throws instead of returning nullopt as for
    // a missing attribute.
    EXPECT_THROW(tower.TryGetAttributeValue<float>(damage), std::bad_variant_access);
}

TEST(AttributeField, FormatsItsValueAndIncrement) {
    AttributeDefinition& damage = Define("{}");
    auto field = Growing<IntScalableAttributeField>(damage, 2);
    EXPECT_EQ(field->GetLevelIncrementValue(3), 2);
    EXPECT_EQ(field->GetFormatedValue(3), "16");
    EXPECT_EQ(field->GetFormatedIncrementValue(3), "2");
    EXPECT_EQ(Growing<FloatScalableAttributeField>(damage, 0.5f)->GetFormatedValue(1), "10.5");
    EXPECT_THROW(IntScalableAttributeField(&damage).GetValue(1), std::logic_error) << "the field has no scaling";
}

TEST(AttributeField, EqualsFieldsWithTheSameTypeDefinitionAndValue) {
    AttributeDefinition &damage = Define("{}"), &reach = Define("{}");
    IntConstantAttributeField field(&damage, 1);
    EXPECT_TRUE(field == IntConstantAttributeField(&damage, 1));
    EXPECT_FALSE(field == IntConstantAttributeField(&damage, 2));
    EXPECT_FALSE(field == IntConstantAttributeField(&reach, 1));
    EXPECT_FALSE(field == FloatConstantAttributeField(&damage, 1));
}

TEST(AttributeField, IsReadByFormerNames) {
    Engine::JsonSerializer serializer;
    // One name is the plain class name, the other has a namespace and a suffix after a comma. Both
    // can be read, but writing uses the short save names, so old data changes its names when it is
    // saved again.
    auto set = serializer.Read<AttributeSet>(R"({"Attributes":[{"$type":"IntConstantAttributeField","Value":3},)"
                                             R"({"$type":"Entities.Level.Attributes.FloatConstantAttributeField, Game","Value":0.5}]})");
    EXPECT_EQ(serializer.Write(set), R"({"Attributes":[{"$type":"IntConstAttrFld","Definition":null,"Value":3},)"
                                     R"({"$type":"FloatConstAttrFld","Definition":null,"Value":0.5}]})");
}

TEST(AttributeType, AddsValuesOfItsType) {
    EXPECT_EQ(Zero(AttributeType::Float), AttributeValue(0.0f));
    EXPECT_EQ(Add(AttributeType::Int, 2, 3), AttributeValue(5));
    EXPECT_EQ(Add(AttributeType::Float, 0.5f, 0.25f), AttributeValue(0.75f));
    // A number that stands for no attribute type. Add must report it with nullopt instead of a
    // sum.
    auto none = static_cast<AttributeType>(7);
    EXPECT_EQ(Add(none, Zero(none), 1), std::nullopt);
}

TEST(RuntimeAttributeSet, ScalesBaseValues) {
    AttributeDefinition &damage = Define(R"({"uniqueID":"Damage"})"), &reach = Define("{}"), &speed = Define("{}");
    RuntimeAttributeSet set;
    set.SetAttributeValues({std::make_shared<IntConstantAttributeField>(&damage, 1), std::make_shared<IntConstantAttributeField>(&damage, 5),
                            Growing<FloatScalableAttributeField>(reach, 1)},
                           2);
    EXPECT_EQ(set.GetAttributeValue<float>(reach), 12);
    AttributeValuesSnapshot before = set.GetAttributeValuesSnapshot();
    // Both multipliers of reach apply, 12 * 2 * 3 = 72. The one for speed has no effect, because
    // the set lacks that attribute.
    set.ApplyMultipliers(std::array{AttributeMultiplier(&damage, 1.5f), AttributeMultiplier(&reach, 2), AttributeMultiplier(&reach, 3),
                                    AttributeMultiplier(&speed, 3)});
    EXPECT_EQ(set.GetAttributeValue<int>(damage), 8);  // 5 * 1.5 = 7.5, rounded up
    EXPECT_EQ(set.GetAttributeValue<float>(reach), 72);
    EXPECT_EQ(before.GetAttributeValue<int>(damage), 5);

    EXPECT_EQ(damage.GetValue<int>(&set, 1), 8);
    // The last argument is the fallback if the set lacks the attribute or is null.
    EXPECT_EQ(speed.GetValue<int>(&set, 1), 1);
    EXPECT_EQ(speed.GetValue<int>(nullptr, 2), 2);
    // Here a request for the wrong type gives 0, where the holder of an AttributeSet throws. The
    // snapshot does the same.
    EXPECT_EQ(set.GetAttributeValue<float>(damage), 0);
    EXPECT_EQ(before.GetAttributeValue<float>(damage), 0);
}

TEST(AttributeDisplay, ShowsTheValueOfTheNextLevel) {
    Engine::Application application;
    Engine::ContentFolder content;
    content.Write("data/plain.json", R"({"$type":"NumberFormatterDefinition"})");
    content.Write("data/signed.json", R"({"$type":"NumberFormatterDefinition","prefix":"+"})");
    content.Write("data/damage.json", R"({"$type":"AttributeDefinition","defaultFormatter":"data/plain","diffFormatter":"data/signed"})");
    // The toggles share objects with the texts: Now is on while the attribute can be levelled up,
    // and Next is on at the highest level. They don't tell which text is visible.
    content.Write("templates/row.json", R"({"name":"Row","components":[
        {"$type":"AttributeDisplay","valueText":"#Row/Now","nextValueText":"#Row/Next","levelDiffValueText":"#Row/More",
         "levelableToggle":"#Row/Now","maxLevelToggle":"#Row/Next"}],
        "children":[{"name":"Now","components":["Text","ToggleStageObject"]},{"name":"Next","components":["Text","ToggleStageObject"]},
                    {"name":"More","components":["Text"]}]})");
    auto* damage = Engine::Assets::Load<AttributeDefinition>("data/damage");
    AttributeDisplay& display = Engine::Instantiate(*Engine::Assets::Load<AttributeDisplay>("templates/row"));
    auto child = [&](std::string_view name) { return display.GetObject().FindChild(name); };
    auto text = [&](std::string_view name) { return child(name)->GetComponent<Engine::Text>()->GetText(); };
    auto isOn = [&](std::string_view name) { return child(name)->GetComponent<StateControls::ToggleStageObject>()->State(); };

    Tower tower;
    tower.set = AttributeSet({Growing<IntScalableAttributeField>(*damage, 2)});
    display.SetValue(*damage, tower, 3);
    // Level 3 is 10 + 3 * 2 = 16 and level 4 is 18. The signed formatter writes the difference as
    // +2.
    EXPECT_EQ(text("Now") + text("Next") + text("More"), "1618+2");
    EXPECT_TRUE(isOn("Now"));
    EXPECT_FALSE(isOn("Next"));
    display.SetValue(*damage, tower, 5);
    // Level 5 is 20 and the tower has no level 6, so the next value still shows the 18 of the call
    // before.
    EXPECT_EQ(text("Now") + text("Next"), "2018");
    EXPECT_FALSE(isOn("Now"));
    EXPECT_TRUE(isOn("Next"));
    display.SetValue(*damage, tower, 6);
    EXPECT_EQ(text("Now"), "20");

    tower.set = AttributeSet({Growing<IntScalableAttributeField>(*damage, 0)});
    display.SetValue(*damage, tower, 1);
    // With an increment of 0 the next level is 10 again, and the difference is left empty rather
    // than written as +0.
    EXPECT_EQ(text("Next") + text("More"), "10");
    EXPECT_FALSE(isOn("Now"));

    tower.set = AttributeSet({std::make_shared<IntConstantAttributeField>(damage, 7)});
    display.SetValue(*damage, tower, 1);
    // 7 is the constant, while 10 is left over from the previous call, because no next value is
    // written.
    EXPECT_EQ(text("Now") + text("Next"), "710");
    EXPECT_FALSE(display.IsLevelable);
    // The row names no animation, and the call passes if it doesn't throw.
    display.PlayLevelUpAnimation();
}

}  // namespace
}  // namespace Orvo::Attributes
