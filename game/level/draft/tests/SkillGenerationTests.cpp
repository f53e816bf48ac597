/*
 * Checks which cards SkillManager offers, what it keeps during a run, and how SkillConfig computes
 * prices and chances. The SkillTest cases write small JSON content through StartWith, drive the
 * manager with Take and Offer, and compare strings of IDs, so an empty string means that no card
 * was found. Where the lists leave more than one result, a test accepts alternatives or repeats
 * the draw.
 */
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/draft/tests/SkillTest.h"

namespace Entities::Level {

// These are members of a JSON object without its braces, because StartWith puts them behind the
// strategy's type. Column 0 can give only a, column 1 b or c, column 2 a or d.
static const std::string ThreeLists =
    R"("records": [{"columnIndexes": [0], "skills": ["data/a"]}, {"columnIndexes": [1], "skills": ["data/b", "data/c"]},
    {"columnIndexes": [2], "skills": ["data/a", "data/d"]}])";

// The third card is d because a is already in the offer. Once b and c are taken, only a and d are
// left for three cards, so the offer shrinks instead of repeating one.
TEST_F(SkillTest, EachCardUsesItsOwnListOrAnotherIfThatIsEmpty) {
    StartWith({{"a", ""}, {"b", ""}, {"c", ""}, {"d", ""}}, ThreeLists);
    EXPECT_THAT(Offer(3), testing::AnyOf("a b d", "a c d"));
    Take("b"), Take("c");
    EXPECT_EQ(Offer(3), "a d");
    Take("a"), Take("d");
    EXPECT_EQ(Offer(3), "");
}

// The list of column 0 holds only a, so d must come from the request. Its delay of 1 lets one
// offer pass, and it is used up afterwards, as the third offer shows.
TEST_F(SkillTest, RequestedSkillsAreOfferedFirstAfterTheirDelay) {
    StartWith({{"a", ""}, {"b", ""}, {"c", ""}, {"d", ""}}, ThreeLists);
    ForcedSkillDefinitionRequest nobody, later;
    later.SkillDefinition = &Skill("d");
    later.ActivationDelay = 1;
    manager->RequestSkill(nobody);
    manager->RequestSkill(later);
    later.ActivationDelay = 0;  // changes nothing, because the manager has copied the request
    EXPECT_EQ(Offer(1), "a");
    EXPECT_EQ(Offer(1), "d");
    EXPECT_EQ(Offer(1), "a");
}

TEST_F(SkillTest, ReplacesOnlyUnknownCardsIfAChoiceContinues) {
    StartWith({{"a", ""}, {"b", ""}, {"c", ""}, {"d", ""}}, ThreeLists);
    auto card = [this](const char* id) { return Skill(id).TryGenerateSkillInstance(nullptr); };
    EXPECT_EQ(IDs(manager->RestoreCards({card("d"), card("a"), card("b")}, SkillGenerationParams())), "d a b");
    // The known cards move up and the new one comes last, not into the gap.
    EXPECT_EQ(IDs(manager->RestoreCards({card("d"), nullptr, card("b")}, SkillGenerationParams())), "d b a");
}

TEST_F(SkillTest, GroupsAndFiltersExcludeSkillsFromAnOffer) {
    content.Write("data/one.json", R"({"$type": "SkillExclusiveGroup"})");
    StartWith({{"a", R"("exclusiveGroup": "data/one")"},
               {"b", R"("exclusiveGroup": "data/one")"},
               {"c", R"("$type": "InstantActionSkillDefinition", "rarity": "data/rare")"},
               {"d", R"("$type": "InstantActionSkillDefinition", "rarity": "data/rare")"}},
              R"("records": [{"columnIndexes": [0], "skills": ["data/a", "data/b"]}])");
    EXPECT_THAT(Offer(2), testing::AnyOf("a", "b"));  // a draft contains only one skill of each group

    SkillGenerationParams params;
    auto filter = std::make_shared<SkillTypeFilterModifier>();
    // The filter lets only instant skills through, and the list has just the passive a and b, so
    // an active filter means an empty offer. It holds after the first increment and not after the
    // second.
    filter->SkillTypes = {SkillDefinitionType::InstantAction};
    filter->RestrictToSkillChoiceRounds = true;
    filter->ToRound = 1;
    params.GenerationModifiers = {filter};
    manager->IncrementSkillChoiceIndex();
    EXPECT_EQ(IDs(manager->GenerateChoiceBundle(1, params)), "");
    manager->IncrementSkillChoiceIndex();
    EXPECT_NE(IDs(manager->GenerateChoiceBundle(1, params)), "");
    manager->AddSkillGenerationModifier(filter);
    // With 0 there is no last round, so the filter holds again. The manager sees the change
    // because it shares the object.
    filter->ToRound = 0;
    EXPECT_EQ(Offer(1), "");
    manager->ResetState();
    EXPECT_NE(Offer(1), "");
}

TEST_F(SkillTest, RecentlyOfferedSkillsAreLessLikely) {
    std::string instant = R"("$type": "InstantActionSkillDefinition")";
    StartWith({{"a", instant}, {"b", instant}}, R"("records": [{"columnIndexes": [0], "skills": ["data/a", "data/b"]}])");
    int repeats = 0;
    for (int i = 0; i < 900; ++i) {
        manager->ResetState();
        // The weights 0.5 and 1 give a repeat the chance 0.5 / 1.5 = 1/3, or 300 of 900. Equal
        // weights would give about 450, far outside the tolerance.
        repeats += Offer(1) == Offer(1);
    }
    EXPECT_NEAR(repeats, 300, 75);  // a skill that was just offered is half as likely as the other one
}

TEST_F(SkillTest, OtherCardsAreNewWhileThereAreEnough) {
    StartWith({{"a", ""}, {"b", ""}, {"c", ""}}, R"("records": [{"columnIndexes": [0], "skills": ["data/a", "data/b", "data/c"]}])");
    SkillGenerationParams others;
    others.GenerationModifiers = {std::make_shared<NewCardsModifier>()};
    for (int i = 0; i < 20; ++i) {
        manager->ResetState();
        std::set<std::string> offered = {Offer(1)};
        // Three draws have to give three different cards. One run could do so by luck, hence the
        // 20 runs.
        for (int reroll = 0; reroll < 2; ++reroll) offered.insert(IDs(manager->GenerateChoiceBundle(1, others)));
        EXPECT_EQ(offered.size(), 3u);
        EXPECT_NE(IDs(manager->GenerateChoiceBundle(1, others)), "") << "All cards were offered, so they can appear again";
    }
}

TEST_F(SkillTest, BehavioursOfTakenSkillsEndWithTheRun) {
    StartWith({{"a", R"("behaviourTemplate": {"$type": "DamageMultiplierBehaviourTemplate", "multiplier": 2})"}, {"b", ""}}, ThreeLists);
    auto rule = [&](int i) { return Engine::As<ISkillInstanceWithModBehaviour>(manager->CurrentSkills()[i].get())->ModBehaviourInstance(); };
    Take("a"), Take("a"), Take("b");
    ASSERT_TRUE(rule(0) && rule(1));
    EXPECT_NE(rule(0)->Definition()->UniqueID(), rule(1)->Definition()->UniqueID());
    EXPECT_FALSE(rule(2));
    // This pointer keeps the skill alive after the reset. Remove then returns false because the
    // reset has already removed its behaviour.
    auto first = manager->CurrentSkills()[0];
    manager->ResetState();
    EXPECT_TRUE(manager->CurrentSkills().empty());
    auto* rules = Orvo::Core::AGame::Service<ModBehaviourManager>();
    EXPECT_FALSE(rules->Remove(*Engine::As<IModBehaviourDefinition>(first.get()), *first));
}

// A stat keeps only one bonus for each ID.
TEST_F(SkillTest, RestoredSkillsKeepTheirBonusesApart) {
    StartWith({{"a", R"("behaviourTemplate": {"$type": "TowerChargeBehaviourTemplate"})"},
               {"b", R"("modifiers": [{"$type": "FloatLevelableModifierTemplate<DamageModifier>", "levelData": [{"level": 1, "increment": 1}]}])"}},
              ThreeLists);
    Engine::StageObject::Create("Bonuses").AddComponent<Orvo::Modifiers::ModifierManager>().AddProvider(manager);
    SkillInstances saved{Skill("a").TryGenerateSkillInstance(nullptr)};
    for (int i = 0; i < 2; ++i) saved.push_back(std::make_shared<UpgradeTowerSkillInstance>(&Skill("b"), nullptr, nullptr));
    manager->Restore(saved, 0);
    std::set<std::string> ids;
    // Both copies of b give a bonus, and equal IDs would merge into one entry of the set.
    for (const auto& bonus : manager->GetCurrentModifiers()) ids.insert(bonus->ID());
    EXPECT_EQ(ids.size(), 2);
}

TEST(SkillConfig, CalculatesRerollPricesAndFreeRevealChances) {
    SkillConfig config;
    config.CurrencyRerollCosts = {1, 2, 5};
    // A count past the end uses the last price, so 9 costs the same as 2.
    for (auto [used, price] : {std::pair(0, 1), {2, 5}, {9, 5}}) EXPECT_EQ(config.GetCurrencyRerollCost(used), price);
    config.CurrencyRerollCosts.clear();
    EXPECT_EQ(config.GetCurrencyRerollCost(0), 1);

    struct Case {
        EliteRevealRule rule;
        int reveals;
        bool wasFree;
        float chance;
    };
    // In these cases a count of 0 guarantees nothing, a count of 5 makes the reveal value 5
    // certain but not 6, and the flag forbids a free reveal right after another, even a certain
    // one.
    for (const Case& testCase : {Case{{0.3f, 0, false}, 5, true, 0.3f}, Case{{0.3f, 5, false}, 5, true, 1}, Case{{0.3f, 5, false}, 6, true, 0.3f},
                                 Case{{0.3f, 5, true}, 5, true, 0}, Case{{0.3f, 5, true}, 5, false, 1}}) {
        EXPECT_FLOAT_EQ(testCase.rule.GetCurrentChanceForFreeReveal(testCase.reveals, testCase.wasFree), testCase.chance)
            << testCase.reveals << testCase.wasFree;
    }
}

}  // namespace Entities::Level
