/*
 * Makes values of the campaign available to requirements and conditions. The requirements first
 * wait for the WorldManager and then listen to the signals that can change their value. The value
 * functions look the manager up again on each call, and report false or no value while it is
 * missing. The Describe functions at the end give the types and their fields to the type system.
 */
#include "game/meta/world/WorldRequirements.h"

#include "engine/types/Type.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "game/level/fight/run/LevelPlayHelper.h"
#include "game/level/fight/stages/AStageDefinition.h"
#include "game/meta/world/WorldManager.h"
#include "game/meta/world/WorldProgressSaveData.h"

namespace Entities::WorldProgress {

using Orvo::Core::AGame;

// Base is a template parameter, so the call needs both "this->" and "template" to compile. The
// body is visible only in this file, so a subclass elsewhere with another Base wouldn't link.
template <class Base>
void FollowsProgress<Base>::RegisterListeners() {
    this->template WhenService<WorldManager>([this](WorldManager& world) { this->ListenTo(world.WorldProgressChangedSignal); });
}

// No value differs from 0 here: with 0, a condition that asks for no lost runs would be met before
// the manager exists.
static std::optional<int> LostRuns() {
    auto* world = AGame::Service<WorldManager>();
    return world ? std::optional(world->LostRunsCount()) : std::nullopt;
}

bool HardModeUnlockedRequirement::GetValue() const {
    auto* world = AGame::Service<WorldManager>();
    // Stage 0 is the first to open in Hard mode, because it has no previous stage to complete. It
    // needs a victory in stage number 3, which has the index 2.
    return world && world->IsStageDiffModeUnlocked(StageDiffMode::Hard, 0);
}

std::optional<int> StageIndexUnlockedRequirement::TryGetValue() const {
    auto* world = AGame::Service<WorldManager>();
    // The stage after the highest completed one is unlocked: -1 gives 0, and 4 gives 5.
    return world ? std::optional(world->HighestStageIndexCompleted() + 1) : std::nullopt;
}

void WorldProgressRequirement::RegisterListeners() {
    // The value is the selected stage, which can change without a victory, so this follows the
    // selection instead of the progress.
    WhenService<WorldManager>([this](WorldManager& world) { ListenTo(world.CurrentStageChangedSignal); });
}

std::optional<WorldProgress> WorldProgressRequirement::TryGetValue() const {
    auto* world = AGame::Service<WorldManager>();
    return world ? std::optional(WorldProgress{world->SaveData().CurrentStageIndex()}) : std::nullopt;
}

// Met if the player has enough energy to play the current stage.
class CanPayNightCondition : public Orvo::Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        auto* world = AGame::Service<WorldManager>();
        auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
        return world && currencies && currencies->HasEnoughCurrency(Level::LevelPlayHelper::GetCostOfStage(world->SaveData().CurrentStageIndex()));
    }
};

void CurrentStageLostCountRequirement::RegisterListeners() {
    // The count belongs to one stage and one mode, so a new loss, another stage or another mode
    // can each change it. Without one of these signals, the requirement could keep an outdated
    // count.
    WhenService<WorldManager>([this](WorldManager& world) {
        ListenTo(world.LostCountChangedSignal);
        ListenTo(world.CurrentStageChangedSignal);
        ListenTo(world.StageModeChangedSignal);
    });
}

std::optional<int> CurrentStageLostCountRequirement::TryGetValue() const {
    auto* world = AGame::Service<WorldManager>();
    return world ? std::optional(world->CurrentStageLostCount()) : std::nullopt;
}

void MatchesLostRequirement::RegisterListeners() {
    // The total doesn't depend on the selected stage or mode, so one signal is enough.
    WhenService<WorldManager>([this](WorldManager& world) { ListenTo(world.LostCountChangedSignal); });
}

std::optional<int> MatchesLostRequirement::TryGetValue() const { return LostRuns(); }
class LostRunsCountCondition : public Orvo::Conditions::AIntCondition {
protected:
    std::optional<int> TryGetValue() const override { return LostRuns(); }
};

bool NthLostRunCondition::GetValue() const {
    std::optional<int> lostRuns = LostRuns();
    // Modulo 0 is handled apart because a remainder by 0 is undefined. With modulo 5 and offset 2,
    // 7 lost runs match and 8 don't. With a positive modulo, an offset that isn't below it never
    // matches.
    return lostRuns && (_moduloValue == 0 ? *lostRuns : *lostRuns % _moduloValue) == _offsetValue;
}

void HardModeUnlockedRequirement::Describe(Engine::TypeBuilder<HardModeUnlockedRequirement>& type) {
    type.SaveName("HardModeUnlckReq").Base<Orvo::Unlockables::ABoolRequirement>();
}
void StageIndexUnlockedRequirement::Describe(Engine::TypeBuilder<StageIndexUnlockedRequirement>& type) {
    type.SaveName("WorldUnlckReq").FormerName("WorldIndexUnlockedRequirement").Base<Unlockables::AStageIndexRequirement>();
}
void WorldProgress::Describe(Engine::TypeBuilder<WorldProgress>& type) {
    type.BothCapitalized<&WorldProgress::StageIndex>().field.FormerName("worldIndex");
}
void WorldProgressRequirement::Describe(Engine::TypeBuilder<WorldProgressRequirement>& type) {
    type.SaveName("WorldProgressRequirement").Base<Orvo::Unlockables::AComparingRequirement<WorldProgress>>();
    type.BothCapitalized<&WorldProgressRequirement::_value>();
}
void NthLostRunCondition::Describe(Engine::TypeBuilder<NthLostRunCondition>& type) {
    type.Base<Orvo::Conditions::ABoolCondition>();
    // If the data sets neither field, both are 0, and the condition is met only while there are no
    // lost runs.
    type.Fields<&NthLostRunCondition::_moduloValue, &NthLostRunCondition::_offsetValue>();
}
static const Engine::Described<CanPayNightCondition, CurrentStageLostCountRequirement, MatchesLostRequirement, LostRunsCountCondition> described;

}  // namespace Entities::WorldProgress
