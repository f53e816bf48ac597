/*
 * Keeps the campaign in the save as a tree: the root holds stages by index, and each stage holds
 * its modes by name. Results are written through setters that mark the save as dirty until the end
 * of the frame, and new nodes are registered as they are created. On reading, fields of older
 * saves move into Normal mode, and then modes without a result are removed.
 */
#include "game/meta/world/WorldProgressSaveData.h"

#include "engine/types/Type.h"
#include "framework/saving/SaveSerializer.h"

namespace Entities::WorldProgress {

// Ignores a negative index and lengthens the list as needed. Setting index 2 in an empty list
// makes three flags, of which the first two are false.
void ModeSaveData::SetFlag(Flags& flags, int index, bool value) {
    if (index < 0) return;
    if (index >= std::ssize(flags)) flags.resize(index + 1);
    flags[index] = value;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

// Clears the list of seen rewards when all of them are claimed, because only claimable ones can be new.
void ModeSaveData::ForgetSeenRewards() {
    for (int i = 0; i < std::ssize(_seenRewardStates); ++i) {
        // One seen but unclaimed reward keeps the whole list. With two seen rewards and only the
        // first claimed, the second has no claimed flag, counts as unclaimed and ends the method
        // here.
        if (_seenRewardStates[i] && !IsStarRewardClaimed(i)) return;
    }
    _seenRewardStates.clear();
}

// Data of a newer version also count as a result, so that they aren't lost.
bool ModeSaveData::HasResult() const {
    // Seen rewards alone aren't a result, nor is a claimed list that holds only false.
    if (_bestHealth > 0 || _lostCount > 0 || LongestSurvivedTime() > Orvo::TimeSpan::zero() || GetStarRewardsClaimed() > 0) return true;
    return !Orvo::Saving::SaveSerializer::UnknownMembersOf(*this).empty();
}

// A save contains thousands of these objects, so empty lists and missing times are left out.
void ModeSaveData::Describe(Engine::TypeBuilder<ModeSaveData>& type) {
    using Self = ModeSaveData;
    type.Saved("bH", &Self::_bestHealth).Between(0, 1);
    type.Saved<&Self::_lostCount>().AtLeast(0);
    type.Saved("cRI", &Self::_claimedRewardStates).Replace().SkipNone();
    type.Saved("sRI", &Self::_seenRewardStates).Replace().SkipNone();
    type.Saved("bT", &Self::_longestSurvivedTime).SkipNone();
    type.BeforeWrite(&Self::ForgetSeenRewards);
}

// The key is the text of the enum value, so renaming a mode would hide its saved results.
ModeSaveData* StageSaveData::TryGetModeSaveData(StageDiffMode mode) const {
    auto found = _modeSaveData.find(std::string(Engine::EnumText(mode)));
    return found == _modeSaveData.end() ? nullptr : found->second.get();
}

ModeSaveData& StageSaveData::GetOrCreateModeSaveData(StageDiffMode mode) {
    std::unique_ptr<ModeSaveData>& data = _modeSaveData[std::string(Engine::EnumText(mode))];
    // The lookup above inserts an empty pointer for a new mode. The node must be registered here,
    // because OnRegistered covers only the modes that exist when it runs.
    if (!data) {
        data = std::make_unique<ModeSaveData>();
        RegisterNode(data.get());
    }
    return *data;
}

void StageSaveData::ReadClaimed(std::optional<ModeSaveData::Flags> flags) {
    // Calls Old() only if there is a value, because Old() creates Normal mode. The field is set
    // directly, so reading doesn't mark the mode as dirty.
    if (flags) Old()._claimedRewardStates = *flags;
}
void StageSaveData::ReadSeen(std::optional<ModeSaveData::Flags> flags) {
    if (flags) Old()._seenRewardStates = *flags;
}
void StageSaveData::ReadTime(std::optional<Orvo::DataStructures::UTimeSpan> time) {
    if (time) Old()._longestSurvivedTime = time;
}
void StageSaveData::ReadHealth(float health) {
    // 0 is also the default of the field, so skipping it loses nothing and doesn't create the
    // mode.
    if (health != 0) Old()._bestHealth = health;
}
void StageSaveData::ReadLostCount(int count) {
    if (count != 0) Old()._lostCount = count;
}

// Older versions also stored the modes in which the player had only looked at the stage.
void StageSaveData::RemoveModesWithoutResult() {
    // The null check must come first, because HasResult is called through the pointer.
    std::erase_if(_modeSaveData, [](const auto& mode) { return !mode.second || !mode.second->HasResult(); });
}

void StageSaveData::Describe(Engine::TypeBuilder<StageSaveData>& type) {
    using Self = StageSaveData;
    type.Saved("md", &Self::_modeSaveData);
    type.Read("cRI", &Self::ReadClaimed);
    type.Read("sRI", &Self::ReadSeen);
    type.Read("bT", &Self::ReadTime);
    type.Read("bH", &Self::ReadHealth);
    type.Read("lostCount", &Self::ReadLostCount);
    type.AfterRead(&Self::RemoveModesWithoutResult);
}

void WorldProgressSaveData::WriteDefaults() {
    // -1 means no victory yet, so that stage 0 is the highest unlocked one. The field's own
    // default of 0 would count stage 0 as completed.
    _highestCompletedStageIndex = -1;
    // Destroys the stages, so pointers and references to them are invalid from here on.
    _stageSaveData.clear();
}

int WorldProgressSaveData::TakeNextRunIndex() {
    // Returns the index from before the increase, so a new save hands out 0, then 1.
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

void WorldProgressSaveData::Describe(Engine::TypeBuilder<WorldProgressSaveData>& type) {
    using Self = WorldProgressSaveData;
    type.Saved("currWI", &Self::_currentStageIndex).Between(0, LastStage);
    type.Saved("currHard", &Self::_isCurrentStageHard);
    // The limit is one below the last stage, so that the completed index plus 1 is still a valid
    // stage: 19,998 leads to 19,999.
    type.Saved("hcWI", &Self::_highestCompletedStageIndex).Between(-1, LastStage - 1);
    type.Saved("nRI", &Self::_nextRunIndex).AtLeast(0);
    type.Saved("worldData", &Self::_stageSaveData);
    type.Saved("speed", &Self::_lastUsedSpeedIndex).AtLeast(0);
    type.Saved("lostRuns", &Self::_lostRunsCount).AtLeast(0);
    type.Saved("visited", &Self::_visitedStageNumber).AtLeast(0);
}

static const Engine::Described<WorldProgressSaveDataVariable> described;

}  // namespace Entities::WorldProgress
