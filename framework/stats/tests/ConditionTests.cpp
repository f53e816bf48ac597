#include "engine/JsonSerializer.h"
#include "engine/Type.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Orvo::Conditions {
namespace {

using Rule = ComparisonActivationRule;

class LivesCondition : public AIntCondition {
public:
    static void Describe(Engine::TypeBuilder<LivesCondition>& type) { type.SaveName("Lives").Base<AIntCondition>(); }
    static inline std::optional<int> lives;

private:
    std::optional<int> TryGetValue() const override { return lives; }
};
const Engine::Described<LivesCondition> described;

TEST(ComparingCondition, TheGamesValueStandsOnTheLeft) {
    struct Case {
        Rule rule;
        bool less, equal, greater;
    };
    for (const Case& c : {Case{Rule::GreaterOrEqualsTo, false, true, true}, Case{Rule::GreaterThan, false, false, true}, Case{Rule::EqualsTo, false, true, false},
                          Case{Rule::LessOrEqualsTo, true, true, false}, Case{Rule::LessThan, true, false, false}, Case{Rule::NotEqualsTo, true, false, true}}) {
        Engine::JsonSerializer serializer;
        auto condition = serializer.Read<std::unique_ptr<ICondition>>(fmt::format(R"({{"$type":"Lives","_ActivationRule":{},"activationVal":3}})", int(c.rule)));
        for (auto [lives, passes] : {std::pair{2, c.less}, {3, c.equal}, {4, c.greater}}) {
            LivesCondition::lives = lives;
            EXPECT_EQ(condition->Evaluate(), passes) << int(c.rule) << " " << lives;
        }
        LivesCondition::lives = {};
        EXPECT_FALSE(condition->Evaluate());
    }
    EXPECT_THROW(ComparisonActivationRuleExtension::CompareValues(Rule(6), 1, 1), std::out_of_range);
}

}  // namespace
}  // namespace Orvo::Conditions
