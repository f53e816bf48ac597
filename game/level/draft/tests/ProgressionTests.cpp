/*
 * Checks how experience turns into hero levels and how attributes grow with a level. Costs come
 * from an InGameLevelDefinition, and PlayerLevelController spends the run's currency on them,
 * partly when money arrives and partly frame by frame. The controller tests load the skill manager
 * before creating the hero, then initialize the hero with a run and read the level back from that
 * run.
 */
#include "engine/json/JsonSerializer.h"
#include "framework/economy/tests/EconomyTest.h"
#include "game/level/draft/progression/InGameLevelDefinition.h"
#include "game/level/draft/progression/PlayerLevelController.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/attributes/LevelableAttributeFields.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"

namespace Entities::Level {
namespace {

class Progression : public Orvo::Currencies::EconomyTest {
protected:
    Progression() {
        Write("data/line", R"({"$type": "NormalizedScalingPresetSO"})");
        Write("data/skills", R"({"$type": "SkillConfig"})");
        Write("templates/skills", R"({"components": [{"$type": "SkillManager", "config": "data/skills"}]})");
    }
    // Returns the costs of all levels for a stage with 1000 experience.
    std::vector<int> Costs(const std::string& id, const std::string& settings) {
        // The settings close a list of JSON members, so they must not be empty or end with a
        // comma. Each call passes its own id and thus writes its own asset.
        Write("data/" + id, R"({"$type": "InGameLevelDefinition", "currencyDefinition": "data/runXP", )" + settings + "}");
        auto* levels = Engine::Assets::Load<InGameLevelDefinition>("data/" + id);
        std::vector<int> costs;
        // Starts one below the first level to cover a negative level, which costs 0. A maximal
        // level of 5 therefore yields six values.
        for (int level = -1; level < levels->MaximalLevel(); ++level) costs.push_back(levels->GetRequiredXpForLevel(level, 1000).Value());
        return costs;
    }
};

TEST_F(Progression, CalculatesTheExperienceCostOfEachLevel) {
    std::string curve = R"("maximalLevel": 5, "scalingPreset": "data/line")";
    // The fixed values come first, and the curve then starts from the last of them, which is why
    // 100 appears twice. By default costs come out as multiples of 50; an xpRoundValue of 0 leaves
    // 266 and 432 as they are. Without fixed values the line rises from 0 to 400 and adds up to
    // the 1000 experience of the stage. Without a preset, levels past the fixed values cost 0.
    EXPECT_THAT(Costs("usual", R"("firstDefaultValues": [50, 100], )" + curve), testing::ElementsAre(0, 50, 100, 100, 250, 450));
    EXPECT_THAT(Costs("exact", R"("firstDefaultValues": [50, 101], "xpRoundValue": 0, )" + curve), testing::ElementsAre(0, 50, 101, 101, 266, 432));
    EXPECT_THAT(Costs("none", R"("firstDefaultValues": [], )" + curve), testing::ElementsAre(0, 0, 100, 200, 300, 400));
    EXPECT_THAT(Costs("one", R"("firstDefaultValues": [1, 2, 3, 50], )" + curve), testing::ElementsAre(0, 1, 2, 3, 50, 50)) << "One value per curve";
    EXPECT_THAT(Costs("flat", R"("firstDefaultValues": [50], "maximalLevel": 2)"), testing::ElementsAre(0, 50, 0));
}

// The first increment applies from level 1 on, no matter at which level its entry begins.
TEST(LevelableAttributes, GrowByTheIncrementOfEachLevelRange) {
    auto values = [](const char* data) {
        auto field = Engine::JsonSerializer().Read<std::shared_ptr<FloatLevelableAttributeField>>(
            fmt::format(R"({{"$type": "FloatLvlAttrFld", "LevelData": {}}})", data));
        std::vector<float> all;
        for (int level = 0; level <= 6; ++level) all.push_back(field->GetTypedValue(level));
        return all;
    };
    // An entry's increment already counts for the step that reaches its level: level 2 has 20, and
    // level 3 adds 2 to make 22. In the second case the 10 is used from level 1 up to level 4,
    // giving 40, and level 5 adds 2.
    EXPECT_THAT(values(R"([{"Lv": 1, "Inc": 10}, {"Lv": 3, "Inc": 2}])"), testing::ElementsAre(0, 10, 20, 22, 24, 26, 28));
    EXPECT_THAT(values(R"([{"Lv": 3, "Inc": 10}, {"Lv": 5, "Inc": 2}])"), testing::ElementsAre(0, 10, 20, 30, 40, 42, 44));
    EXPECT_THAT(values("[]"), testing::Each(0));
}

TEST_F(Progression, TheHeroGainsAtMostOneLevelPerFrame) {
    Write("data/levels",
          R"({"$type": "InGameLevelDefinition", "currencyDefinition": "data/runXP", "firstDefaultValues": [50, 100, 100, 200], "maximalLevel": 4})");
    Write(
        "templates/level",
        R"({"components": [{"$type": "PlayerLevelController", "defaultInGameLevelDefinition": "data/levels", "playerXpCurrencyDefinition": "data/runXP"}]})");
    auto* skills = Engine::Instantiate(Engine::Assets::GetTemplate("templates/skills")).GetComponent<SkillManager>();
    skills->Load({});
    auto* hero = Engine::Instantiate(Engine::Assets::GetTemplate("templates/level")).GetComponent<PlayerLevelController>();
    auto run = std::make_shared<RunInstance>(std::make_shared<StageLevelContext>());
    hero->Initialize(*run);

    Money().AddCurrency({runXP, 20});
    // The run starts at level 0, whose cost is 50, so 20 fill 0.4 of the bar.
    EXPECT_EQ(hero->XpProgress(), 0.4f);
    Money().AddCurrency({runXP, 250});
    // Of 270 experience, the first level-up takes 50 at once, within AddCurrency. The next two
    // cost 100 each and need a frame apiece, leaving 20 of the 200 for level 4, a progress of 0.1.
    EXPECT_EQ(run->PlayerInGameLevel, 1);
    Frame();
    EXPECT_EQ(run->PlayerInGameLevel, 2);
    Frame(), Frame(), Frame();
    EXPECT_EQ(run->PlayerInGameLevel, 3);
    EXPECT_EQ(hero->XpProgress(), 0.1f);
    // True although 20 experience cannot pay for the next level: it tells that the maximum of 4 is
    // not reached yet.
    EXPECT_TRUE(hero->CanLevelUp());
    Money().AddCurrency({runXP, 1000});
    Frame(), Frame();
    EXPECT_EQ(hero->PlayerLevel(), 4);
    EXPECT_FALSE(hero->CanLevelUp());
    // 1270 were added and 50 + 100 + 100 + 200 spent; at the maximal level the rest stays in the
    // balance.
    EXPECT_EQ(Balance(runXP), 820);

    auto next = std::make_shared<RunInstance>(std::make_shared<StageLevelContext>());
    hero->Initialize(*next);
    // One point could not pay the 50 by itself; the balance left from the previous run does.
    // Enough remains for another level, so only Terminate keeps the following frames from granting
    // it.
    Money().AddCurrency({runXP, 1});
    EXPECT_EQ(next->PlayerInGameLevel, 1);
    hero->Terminate();
    Frame(), Frame();
    EXPECT_EQ(next->PlayerInGameLevel, 1) << "No level-up after the level has ended";
}

TEST_F(Progression, TheExperienceBarIsFullOnlyWhenTheNextLevelStarts) {
    Write(
        "data/levels",
        R"({"$type": "InGameLevelDefinition", "currencyDefinition": "data/runXP", "firstDefaultValues": [10, 10, 10, 10], "maximalLevel": 4, "secondsBetweenLevels": 15})");
    Write(
        "templates/level",
        R"({"components": [{"$type": "PlayerLevelController", "defaultInGameLevelDefinition": "data/levels", "playerXpCurrencyDefinition": "data/runXP"}]})");
    Engine::Instantiate(Engine::Assets::GetTemplate("templates/skills")).GetComponent<SkillManager>()->Load({});
    auto* hero = Engine::Instantiate(Engine::Assets::GetTemplate("templates/level")).GetComponent<PlayerLevelController>();
    auto run = std::make_shared<RunInstance>(std::make_shared<StageLevelContext>());
    hero->Initialize(*run);
    // The first level takes 10 and leaves 90, far more than the next one costs. From here on only
    // the 15 seconds between levels hold the hero back, and a bar showing experience alone would
    // be full all that time.
    Money().AddCurrency({runXP, 100});
    EXPECT_EQ(run->PlayerInGameLevel, 1) << "The first level-up has no delay";
    float shown = 0, full = 0, seconds = 0;
    // The limit of 30 seconds ends the loop if the level never comes, and the check on the elapsed
    // time then fails.
    for (; run->PlayerInGameLevel < 2 && seconds < 30; seconds += 0.05f) {
        application->Frame(0.05);
        // Leaves before the comparison, because the bar may start again from a lower value at the
        // new level. The last frame is then not added to the time, which the tolerance of 0.2
        // covers.
        if (run->PlayerInGameLevel > 1) break;
        EXPECT_GE(hero->XpProgress(), shown);
        shown = hero->XpProgress();
        if (shown >= 0.99f) full += 0.05f;
    }
    EXPECT_NEAR(seconds, 15, 0.2f);
    // Fewer than about six frames of 0.05 seconds may show a bar that is at least 99% full.
    EXPECT_LT(full, 0.3f);
}

}  // namespace
}  // namespace Entities::Level
