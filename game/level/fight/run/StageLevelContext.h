/*
 * Declares the contexts through which a run sees a campaign stage or a damage test, and a filter
 * that recognizes campaign levels. A stage context holds only a definition, an index and a mode;
 * the rest is looked up when asked for. The test context inherits this and adds a shortened flow
 * with a pass counter, which take effect once ConfigureSegment has succeeded.
 */
#pragma once

#include "game/level/fight/run/ALevelContext.h"
#include "game/level/fight/run/SkillChoice.h"

namespace Entities::Level {

// A declaration is enough here, because a shared_ptr member accepts an incomplete type. Code that
// uses the flow itself must include its header.
class ClassicLevelFlowDefinition;

// A stage of the campaign.
class StageLevelContext : public ALevelContext {
public:
    static void Describe(Engine::TypeBuilder<StageLevelContext>& type);
    // All parameters have defaults, so a context can exist without a definition. That is why the
    // getters below check _definition before they use it.
    explicit StageLevelContext(AStageDefinition* definition = nullptr, int stageIndex = 0, StageDiffMode mode = StageDiffMode::Normal)
        : _definition(definition), _stageIndex(stageIndex), _mode(mode) {}

    std::string StateID() const override { return "StageLevelContext"; }
    std::string GameModeAnalyticsID() const override { return _mode == StageDiffMode::Hard ? "campaign_hard" : "campaign_normal"; }
    std::string StageGroupAnalyticsID() const override;
    // Counted from 1, while the index starts at 0: index 4 is stage number 5.
    int StageNumber() const override { return _stageIndex + 1; }
    std::shared_ptr<StageInstance> Stage() const override;
    AStageDefinition* StageDefinition() const override { return _definition.Get(); }
    ALevelFlowDefinition* LevelFlowDefinition() const override { return _definition ? _definition->Flow() : nullptr; }
    const LevelSkillChoiceSet& SkillChoices() const override;
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisualBundle() const override;
    BiomeDefinition* Biome() const override { return _definition ? _definition->Biome() : nullptr; }
    Utils::TextureScrollerPreset* GetBackgroundScrollerPreset() const override {
        return _definition ? _definition->BackgroundScrollerPreset() : nullptr;
    }
    RunRewardsState GetCurrentRewardState(const RunInstance& run) const override;
    int EvaluateAchievedStars(const RunInstance& run) const override;

    std::shared_ptr<ALevelContext> CreateNextContext() const override;
    std::optional<StageDiffMode> CampaignMode() const override { return _mode; }
    int CampaignStageIndex() const override { return _stageIndex; }
    bool CanBeContinued() const override { return true; }
    // Depends on the index alone, so each attempt at a stage gets the same seed, in both modes.
    int SpawnSeed() const override { return _stageIndex; }
    // Without a definition, the limit of the base class applies.
    int TowerCountLimit() const override { return _definition ? _definition->TowerCountLimit() : ALevelContext::TowerCountLimit(); }
    std::vector<Engine::Ref<ALevelMutator>> GetLevelMutators() const override;
    // The minimum is 5, so the hint is hidden for indexes 0 to 4, which are stage numbers 1 to 5.
    bool HidesWeaknessHint() const override { return _stageIndex < AStageDefinition::MinStageIndexForWeaknessHint; }

private:
    Engine::Ref<AStageDefinition> _definition;
    int _stageIndex = 0;
    StageDiffMode _mode = StageDiffMode::Normal;
};

// A test stage that measures damage with special rules. It can repeat some of its waves, and doesn't change the progress of the campaign.
class DpsTestLevelContext : public StageLevelContext {
public:
    static void Describe(Engine::TypeBuilder<DpsTestLevelContext>& type);
    using StageLevelContext::StageLevelContext;

    std::string GameModeAnalyticsID() const override { return "dps_test"; }
    ALevelFlowDefinition* LevelFlowDefinition() const override;
    const LevelTestRules& TestRules() const override;
    bool IsTest() const override { return true; }
    bool CanBeContinued() const override { return false; }

    // Plays the waves from firstWave to lastWave passCount times. Must not be called if the waves of the stage never end.
    void ConfigureSegment(int firstWave, int lastWave, int passCount);
    int SegmentPass() const { return _passIndex; }
    // Dispatched by StartNextPass with the index of the finished pass, counted from 0.
    Engine::Signal<int>& SegmentPassCompleted() { return _passCompleted; }
    bool StartNextPass() override;

private:
    // Null until ConfigureSegment has succeeded. While it is null, the stage's whole flow is
    // played and StartNextPass returns false.
    std::shared_ptr<ClassicLevelFlowDefinition> _segment;
    // The wave index to which each further pass returns; -1 until a segment is configured.
    int _firstWave = -1;
    // At least 1, even if ConfigureSegment gets 0 or less.
    int _passCount = 1;
    // Counted from 0 and always less than _passCount.
    int _passIndex = 0;
    Engine::Signal<int> _passCompleted;
};

// Selects levels, for example those that can be played automatically.
class IRunFilter {
public:
    virtual ~IRunFilter() = default;
    virtual bool Matches(const ALevelContext* context) const = 0;
};
// Selects the stages of the campaign.
class StageRunFilter : public IRunFilter {
public:
    static void Describe(Engine::TypeBuilder<StageRunFilter>& type);
    // Tests whether a mode is set, not which one. Normal has the value 0 but still matches, and a
    // null context doesn't.
    bool Matches(const ALevelContext* context) const override { return context && context->CampaignMode(); }
};

}  // namespace Entities::Level
