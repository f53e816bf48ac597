#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Entities::Level {

// The game speeds that the player can choose in addition to 1.
class GameSpeedDefinition {
public:
    static void Describe(Engine::TypeBuilder<GameSpeedDefinition>& type);

    float DefaultSpeed = 1;
    float BaseAfterCompletionSpeed = 1.5f;  // additional speed that can be chosen after the stage has been won
    float BonusDefaultSpeed = 2;            // replaces defaultSpeed while the bonus requirement is met
    float BonusAfterCompletionSpeed = 2;    // replaces baseAfterCompletionSpeed while the bonus requirement is met
};

// Other speeds for the stages from minStageNumber to maxStageNumber.
class StageGameSpeedOverride {
public:
    static void Describe(Engine::TypeBuilder<StageGameSpeedOverride>& type);
    bool AppliesTo(int stageNumber, StageDiffMode mode) const;

    int MinStageNumber = 0;
    int MaxStageNumber = 0;
    std::vector<StageDiffMode> DiffModes{StageDiffMode::Normal, StageDiffMode::Hard};
    GameSpeedDefinition SpeedDefinition;
};

class GameSpeedConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<GameSpeedConfig>& type);

    bool IsBonusSpeedActive() const;
    const std::shared_ptr<Orvo::Unlockables::IRequirement>& BonusSpeedRequirement() const { return _bonusSpeedRequirement; }
    // Returns the speeds of the first override for the stage, or the default ones. Only stages of the campaign have overrides.
    const GameSpeedDefinition& GetSpeedDefinitionForRun(const RunInstance& run) const;
    float GetDefaultSpeed(const RunInstance& run) const;
    float GetAfterCompletionSpeed(const RunInstance& run) const;
    // Returns all speeds that the player can choose, in ascending order. Never empty.
    std::vector<float> GetSpeeds(const RunInstance& run) const;

private:
    GameSpeedDefinition _defaultGameSpeedDefinition;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _bonusSpeedRequirement;
    std::vector<StageGameSpeedOverride> _gameSpeedOverrides;
};

}  // namespace Entities::Level
