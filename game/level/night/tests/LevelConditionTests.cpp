/*
 * Evaluates eight conditions outside of a level, in a fresh level and after the hero has lost
 * health. The results become a string with one mark per condition, in the order of the list.
 */
#include "framework/stats/conditions/SharedCondition.h"
#include "game/level/fight/tests/HeroTest.h"

namespace Entities::Level {
namespace {

TEST_F(HeroTest, LevelConditionsCheckTheCurrentLevel) {
    // The entries have no braces of their own; these are added when the asset is written. A new
    // entry shifts the marks in all expected strings.
    const std::vector<std::string> conditions{
        R"("$type": "PlayerHealthPercentageCondition", "activationVal": 0.5)",
        R"("$type": "PlayerHealthPercentageCondition", "activationVal": 0.5, "activationRule": "LessThan")",
        R"("$type": "LevelStateCondition", "states": ["Undefined"])",
        R"("$type": "LevelStateCondition", "states": ["Battle"])",
        R"("$type": "IsLevelOpenCondition", "activationRule": "IsFalse")",
        R"("$type": "IsSpecificTowerSpawnedCondition")",
        R"("$type": "IsSpecificTowerSkillPickedCondition")",
        R"("$type": "IsCurrentStageClearedCondition")",
    };
    std::vector<Orvo::Conditions::SharedConditionSO*> sheets;
    for (std::size_t i = 0; i < conditions.size(); ++i) {
        std::string id = fmt::format("condition{}", i);
        content.Write(id + ".json", R"({"$type": "SharedConditionSO", "condition": {)" + conditions[i] + "}}");
        sheets.push_back(Engine::Assets::Load<Orvo::Conditions::SharedConditionSO>(id));
    }
    auto whatHolds = [&] {
        std::string met;
        for (auto* sheet : sheets) met += sheet->Condition->Evaluate() ? 'x' : '-';
        return met;
    };
    // Without a level, the fifth condition holds, as it asks for no level to be open.
    EXPECT_EQ(whatHolds(), "----x---") << "Outside of a level";
    StartScene(R"(, "stateController": "#Level/States")", R"(, {"name": "States", "components": ["LevelStateController"]})");
    EXPECT_EQ(whatHolds(), "x-x-x---");
    hero->OverrideHealth(400);
    // 400 points are less than half, so the first two conditions swap their results and the others
    // stay the same.
    EXPECT_EQ(whatHolds(), "-xx-x---");
}

}  // namespace
}  // namespace Entities::Level
