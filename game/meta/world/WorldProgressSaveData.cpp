#include "game/meta/world/WorldProgressSaveData.h"

#include "engine/types/Type.h"

namespace Entities::WorldProgress {

void ModeSaveData::SetFlag(Flags& flags, int index, bool value) {
    if (index < 0) return;
    if (index >= std::ssize(flags)) flags.resize(index + 1);
    flags[index] = value;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void ModeSaveData::Describe(Engine::TypeBuilder<ModeSaveData>& type) {
    type.Saved("bH", &ModeSaveData::_bestHealth).Between(0, 1);
    type.Saved("lostCount", &ModeSaveData::_lostCount).AtLeast(0);
    type.Saved("cRI", &ModeSaveData::_claimedRewardStates).Replace();
    type.Saved("sRI", &ModeSaveData::_seenRewardStates).Replace();
    type.Saved("bT", &ModeSaveData::_longestSurvivedTime);
}

ModeSaveData& StageSaveData::GetModeSaveData(StageDiffMode mode) {
    std::unique_ptr<ModeSaveData>& data = _modeSaveData[std::string(Engine::EnumText(mode))];
    if (!data) {
        data = std::make_unique<ModeSaveData>();
        RegisterNode(data.get());
    }
    return *data;
}

void StageSaveData::ReadClaimed(std::optional<ModeSaveData::Flags> flags) {
    if (flags) Old()._claimedRewardStates = *flags;
}
void StageSaveData::ReadSeen(std::optional<ModeSaveData::Flags> flags) {
    if (flags) Old()._seenRewardStates = *flags;
}
void StageSaveData::ReadTime(std::optional<Orvo::DataStructures::UTimeSpan> time) {
    if (time) Old()._longestSurvivedTime = time;
}
void StageSaveData::ReadHealth(float health) {
    if (health != 0) Old()._bestHealth = health;
}
void StageSaveData::ReadLostCount(int count) {
    if (count != 0) Old()._lostCount = count;
}

void StageSaveData::Describe(Engine::TypeBuilder<StageSaveData>& type) {
    type.Saved("md", &StageSaveData::_modeSaveData);
    type.Read("cRI", &StageSaveData::ReadClaimed);
    type.Read("sRI", &StageSaveData::ReadSeen);
    type.Read("bT", &StageSaveData::ReadTime);
    type.Read("bH", &StageSaveData::ReadHealth);
    type.Read("lostCount", &StageSaveData::ReadLostCount);
}

void WorldProgressSaveData::WriteDefaults() {
    _highestCompletedStageIndex = -1;
    _stageSaveData.clear();
}

int WorldProgressSaveData::TakeNextRunIndex() {
    int index = _nextRunIndex;
    Set(_nextRunIndex, index + 1);
    return index;
}

StageSaveData* WorldProgressSaveData::TryGetStageSaveData(int stageIndex) const {
    auto found = _stageSaveData.find(stageIndex);
    return found == _stageSaveData.end() ? nullptr : found->second.get();
}

StageSaveData& WorldProgressSaveData::GetOrCreateStageSaveData(int stageIndex) {
    std::unique_ptr<StageSaveData>& data = _stageSaveData[stageIndex];
    if (!data) {
        data = std::make_unique<StageSaveData>();
        RegisterNode(data.get());
        SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    return *data;
}

// Further than anybody comes, and as many as can be made while the game loads.
static constexpr int LastStage = 9999;

void WorldProgressSaveData::Describe(Engine::TypeBuilder<WorldProgressSaveData>& type) {
    type.Saved("currWI", &WorldProgressSaveData::_currentStageIndex).Between(0, LastStage);
    type.Saved("hcWI", &WorldProgressSaveData::_highestCompletedStageIndex).Between(-1, LastStage);
    type.Saved("nRI", &WorldProgressSaveData::_nextRunIndex).AtLeast(0);
    type.Saved("worldData", &WorldProgressSaveData::_stageSaveData);
    type.Saved("speed", &WorldProgressSaveData::_lastUsedSpeedIndex).AtLeast(0);
    type.Saved("lostRuns", &WorldProgressSaveData::_lostRunsCount).AtLeast(0);
}

static const Engine::Described<WorldProgressSaveDataVariable> variable;

}  // namespace Entities::WorldProgress
