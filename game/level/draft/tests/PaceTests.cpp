/*
 * Checks what governs the pace of a run: the selectable game speeds, auto play and the tally of
 * player power. Speeds and auto play depend on the level context wrapped in a RunInstance, so the
 * tests swap a campaign stage for a context that belongs to no campaign mode. Campaign supplies
 * the stage progress as a game service. The power monitor is used through static calls, so its
 * state outlives a test and is reset at both ends.
 */
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/draft/tests/SkillTest.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/pace/GameSpeedConfig.h"
#include "game/level/fight/pace/PowerMonitors.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/stages/IWorldProgress.h"

namespace Entities::Level {
namespace {

// A campaign in which the player has won the first `won` stages in normal mode.
class Campaign : public Engine::Tracked, public IWorldProgress {
public:
    // Registers itself as a service, so the game must be started first and the object must live as
    // long as anything may look up the progress.
    explicit Campaign(int won) : _won(won) { Orvo::Core::AGame::RegisterService<IWorldProgress>(this); }
    std::shared_ptr<StageInstance> GetStageInstance(int) override { return nullptr; }
    AStageDefinition* GetStageDefinition(int, StageDiffMode) override { return nullptr; }
    void SetCurrentStage(const std::shared_ptr<StageInstance>&, StageDiffMode) override {}
    std::string CurrentStageGroupID() const override { return ""; }
    int TakeNextRunIndex() override { return 0; }
    int LastUsedSpeedIndex() const override { return 0; }
    void SetLastUsedSpeedIndex(int) override {}
    // Stage indexes start at 0: with three wins, stages 0 to 2 count as cleared in normal mode,
    // and none do in the other modes.
    bool IsStageCleared(int stageIndex, StageDiffMode mode) const override { return mode == StageDiffMode::Normal && stageIndex < _won; }
    bool IsStageDiffModeUnlocked(StageDiffMode, int) const override { return true; }
    bool RecordResult(const StageResult&) override { return false; }

private:
    int _won;
};

// A stage context without a campaign mode, which speed overrides and the stage filter of auto play
// must not treat as a campaign stage.
class Challenge : public StageLevelContext {
public:
    using StageLevelContext::StageLevelContext;
    std::optional<StageDiffMode> CampaignMode() const override { return std::nullopt; }
};

class Pace : public SkillTest {
protected:
    static std::string Speeds(const GameSpeedConfig& config, std::shared_ptr<ALevelContext> context) {
        // The temporary run lives until the end of the full expression, so it is still there while
        // the speeds are joined.
        return fmt::format("{}", fmt::join(config.GetSpeeds(*std::make_shared<RunInstance>(std::move(context))), " "));
    }
};

TEST_F(Pace, GameSpeedsDependOnStageDifficultyAndCompletion) {
    // The overrides count stages from 1, the contexts from 0. Index 1 in normal mode is stage 2
    // and matches both entries, yet gets 1.5, so the first match wins. In hard mode the first
    // entry drops out and the second, which lists no modes, gives 3. Index 2 in normal mode and
    // index 0 in hard mode match neither and use the default definition.
    content.Write("data/speeds.json",
                  R"({"$type": "GameSpeedConfig", "defaultGameSpeedDefinition": {"defaultSpeed": 1.5, "afterCompletionSpeed": 1.5},
        "gameSpeedOverrides": [{"minStageNumber": 1, "maxStageNumber": 2, "diffModes": ["Normal"], "speedDefinition": {}},
                               {"minStageNumber": 2, "maxStageNumber": 2, "speedDefinition": {"defaultSpeed": 3}}]})");
    content.Write("data/bonus.json", R"({"$type": "GameSpeedConfig", "bonusSpeedRequirement": {"$type": "ConstantBooleanRequirement"}})");
    Start();
    Campaign campaign(3);
    auto& config = *Engine::Assets::Load<GameSpeedConfig>("data/speeds");
    struct Case {
        int stage;
        StageDiffMode mode;
        const char* speeds;
    };
    for (const Case& testCase :
         {Case{0, StageDiffMode::Normal, "1 1.5"}, Case{1, StageDiffMode::Normal, "1 1.5"}, Case{1, StageDiffMode::Hard, "1 3"},
          Case{2, StageDiffMode::Normal, "1 1.5"}, Case{0, StageDiffMode::Hard, "1 1.5"}}) {
        EXPECT_EQ(Speeds(config, std::make_shared<StageLevelContext>(nullptr, testCase.stage, testCase.mode)), testCase.speeds)
            << "Stage " << testCase.stage;
    }
    // This config names no speeds itself, so the result rests on the defaults and the bonus
    // requirement.
    auto& bonus = *Engine::Assets::Load<GameSpeedConfig>("data/bonus");
    EXPECT_EQ(Speeds(bonus, std::make_shared<StageLevelContext>(nullptr, 0, StageDiffMode::Normal)), "1 2");
    EXPECT_EQ(Speeds(config, std::make_shared<Challenge>(nullptr, 1)), "1 1.5") << "Only stages have speeds of their own";
}

TEST_F(Pace, AutoPlayChoosesTheRarestSkillWithoutAVideoAd) {
    content.Write("data/auto.json", R"({"$type": "AutoPlayConfig", "allowedRunFilters": [{"$type": "StageRunFilter"}]})");
    content.Write("templates/auto.json", R"({"components": [{"$type": "AutoPlayManager", "config": "data/auto"}]})");
    std::string rare = R"("$type": "InstantActionSkillDefinition", "rarity": "data/rare")";
    StartWith({{"a", R"("$type": "InstantActionSkillDefinition", "rarity": "data/common")"}, {"b", rare}, {"c", rare}}, R"("records": [])");
    auto* autoPlay = Engine::Instantiate(Engine::Assets::GetTemplate("templates/auto")).GetComponent<AutoPlayManager>();
    SkillInstances offer;
    for (const char* id : {"a", "b", "c"}) offer.push_back(Skill(id).TryGenerateSkillInstance(nullptr));
    // The last two skills are equally rare, but the ad rules out the third, leaving the second to
    // beat the common one. Once all of them need an ad, nothing is chosen.
    offer[2]->OverrideAdRequirement(true);
    EXPECT_EQ(autoPlay->GetAutoChoiceSkill(offer), offer[1]);
    for (const auto& skill : offer) skill->OverrideAdRequirement(true);
    EXPECT_EQ(autoPlay->GetAutoChoiceSkill(offer), nullptr);

    auto stage = std::make_shared<RunInstance>(std::make_shared<StageLevelContext>());
    auto challenge = std::make_shared<RunInstance>(std::make_shared<Challenge>());
    // Auto play starts switched off. Switching it on is not enough by itself: the run must also
    // pass the configured filter, which the challenge does not.
    EXPECT_FALSE(autoPlay->IsAutoPlayActiveForRun(stage.get()));
    autoPlay->SetAutoPlayActive(true);
    EXPECT_TRUE(autoPlay->IsAutoPlayActiveForRun(stage.get()));
    EXPECT_FALSE(autoPlay->IsAutoPlayActiveForRun(challenge.get()));
    EXPECT_FALSE(autoPlay->IsAvailableForCurrentRun()) << "There is no current run";
}

TEST_F(Pace, PlayerPowerIsSummedUpAndKeepsALimitedHistory) {
    using Monitor = RuntimePlayerPowerMonitor;
    Monitor::Reset();
    Monitor::NotifySkillSelected(4, true);
    EXPECT_EQ(Monitor::PlayerPower().Power, 20);
    // These two selections add 2 and 25, taking the power from 20 through 22 to 47.
    Monitor::NotifySkillSelected(0, false);
    Monitor::NotifySkillSelected(9, false);
    EXPECT_EQ(Monitor::PlayerPower().Power, 47);
    // Clears the current power but keeps the peak and the history, as the checks below rely on.
    Monitor::NotifyReset();
    EXPECT_EQ(Monitor::PlayerPower().Peak, 47);
    // Three selections and 254 additions make 257 entries in a ring of 256. The last one wraps
    // round and overwrites slot 0 with the power since the reset, 254, and the head moves to 1.
    // Slot 1 still holds 22 from the second selection.
    for (int i = 3; i < 257; ++i) Monitor::Add(1);
    EXPECT_EQ(Monitor::PlayerPower().HistoryHead, 1);
    EXPECT_EQ(Monitor::PlayerPower().History[0], 254);
    EXPECT_EQ(Monitor::PlayerPower().History[1], 22);
    Monitor::Reset();
}

}  // namespace
}  // namespace Entities::Level
