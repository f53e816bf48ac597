/*
 * Derives the state of star chests from saved results and claims them, singly or for several
 * stages at once. A star counts as claimable if the best health meets its requirement, it has a
 * chest and the save doesn't mark it as claimed. InitializeSaveData must link a stage to the save
 * first, since results are dropped without it. Both ways of claiming mark the chests, hand over
 * the reward, take the marks back on failure, and send events only after success.
 */
#include "game/meta/world/StageInstance.h"

#include "framework/core/events/Announce.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "game/meta/world/WorldProgressSaveData.h"

namespace Entities::Level {

using namespace Orvo::Rewards;
using Orvo::Core::AGame;

int StageModeWrapper::StageIndex() const { return _stage.StageIndex(); }
AStageDefinition* StageModeWrapper::Definition() const { return _stage.GetDefinition(_mode); }
// Two lookups can fail: the stage has no save before InitializeSaveData, and the mode has none
// before AddResult creates it.
WorldProgress::ModeSaveData* StageModeWrapper::SaveData() const { return _stage.SaveData() ? _stage.SaveData()->TryGetModeSaveData(_mode) : nullptr; }
float StageModeWrapper::BestHealth() const { return SaveData() ? SaveData()->BestHealth() : 0; }
Orvo::TimeSpan StageModeWrapper::LongestSurvivedTime() const { return SaveData() ? SaveData()->LongestSurvivedTime() : Orvo::TimeSpan::zero(); }
bool StageModeWrapper::IsStarRewardClaimed(int index) const { return SaveData() && SaveData()->IsStarRewardClaimed(index); }
// The claimable test must come first. It needs a best health above 0, which exists only with save
// data, so the pointer is valid on the right side.
bool StageModeWrapper::IsStarRewardUnseen(int index) const { return IsStarRewardClaimable(index) && !SaveData()->IsStarRewardSeen(index); }
int StageModeWrapper::ClaimedStarRewardsCount() const { return SaveData() ? SaveData()->GetStarRewardsClaimed() : 0; }

void StageModeWrapper::AddResult(float remainingHealth, Orvo::TimeSpan survivedTime) {
    if (!_stage.SaveData()) return;
    WorldProgress::ModeSaveData& save = _stage.SaveData()->GetOrCreateModeSaveData(_mode);
    // The two records are independent. With bests of 0.6 and 90 seconds, a result of 0.4 and 120
    // seconds keeps the 0.6 and raises the time to 120.
    if (remainingHealth > save.BestHealth()) save.SetBestHealth(remainingHealth);
    if (survivedTime > save.LongestSurvivedTime()) save.SetLongestSurvivedTime(survivedTime);
}

const StageModeWrapper::Stars& StageModeWrapper::GetStars() const {
    // Static, because the method returns a reference that must stay valid after the call.
    static const Stars empty;
    auto* campaignStage = Engine::As<WorldProgress::CampaignStageDefinition>(Definition());
    // Asks with this wrapper's own mode, so Hard mode can have its own requirements even where it
    // falls back to the definition of Normal mode.
    const auto* requirements = campaignStage ? campaignStage->GetStarChestRequirements(_mode) : nullptr;
    return requirements ? requirements->Entries() : empty;
}

bool StageModeWrapper::IsStarRewardUnlocked(int index) const {
    float best = BestHealth();
    // The range is tested before the list is read, so an invalid index gives false. A best of 0
    // unlocks nothing, even if a star requires 0. With a best of 0.5, a star that requires 0.3 is
    // unlocked and one that requires 0.8 is not.
    return index >= 0 && index < GetTotalStarCount() && best > 0 && best >= GetStars()[index].HealthFractionRequirement;
}

void StageModeWrapper::SetStarRewardSeen(int index) {
    if (SaveData()) SaveData()->SetStarRewardSeen(index, true);
}

void StageModeWrapper::SetAllStarRewardsSeen() {
    for (int i = 0; i < GetTotalStarCount(); ++i) {
        // Skips stars that aren't claimable yet, so that their arrival can still be shown once
        // they are unlocked.
        if (IsStarRewardUnseen(i)) SetStarRewardSeen(i);
    }
}

int StageModeWrapper::Count(bool (StageModeWrapper::*test)(int) const) const {
    int count = 0;
    // Each passed test adds 1, because true converts to 1 and false to 0.
    for (int i = 0; i < GetTotalStarCount(); ++i) count += (this->*test)(i);
    return count;
}

static void NotifyStarChestOpened(int stageIndex, int star) {
    Orvo::Core::Announce("A star's chest was claimed", WorldProgress::EventStarChestClaimed(stageIndex + 1, star + 1));
}

bool StageModeWrapper::TryClaimStarReward(int index) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    if (!claimer || !SaveData() || !IsStarRewardClaimable(index)) return false;
    // Marks the chest as claimed first, because listeners of the reward may try to claim it again.
    SaveData()->SetStarRewardClaimed(index, true);
    if (!claimer->TryClaim(std::make_shared<ChestRewardInstance>(GetStars()[index].ChestDefinition.Get()))) {
        // Takes the mark back, so that the player can try again.
        SaveData()->SetStarRewardClaimed(index, false);
        return false;
    }
    NotifyStarChestOpened(StageIndex(), index);
    return true;
}

namespace {

// Keeps what was generated for one chest until the claim has succeeded. The stage and chest
// pointers are borrowed.
struct ClaimableChestData {
    StageModeWrapper* Stage;
    int Index;
    ChestDefinition* Chest;
    Reward GeneratedReward;
    ChestRewardUnpacker::UnpackResult Opened;
};

void NotifyChestOpened(ChestDefinition* chest, const Reward& content) {
    EventChestClaimed event;
    event.ChestDefinition = chest;
    event.Reward = content;
    Orvo::Core::Announce("A chest was opened", event);
}

}  // namespace

bool StageModeWrapper::TryClaimChestsOf(const std::vector<StageModeWrapper*>& stages, const OpenWindowClaimMetaData* metaDataOverride) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    std::vector<ClaimableChestData> chests;
    auto rewards = std::make_shared<MultiRewardInstance>();
    for (StageModeWrapper* stage : stages) {
        // Without a claimer nothing is collected, and the test for an empty list below ends the
        // method.
        for (int i = 0; claimer && i < stage->GetTotalStarCount(); ++i) {
            ChestDefinition* chest = stage->GetStars()[i].ChestDefinition.Get();
            if (!chest || !stage->IsStarRewardClaimable(i)) continue;
            Reward content = chest->GenerateReward();
            // Unpacks a copy, because the content itself is kept for the event of the outer chest.
            auto opened = ChestRewardUnpacker::GetUnpackResult(content->GetCopy());
            rewards->AddReward(opened.Reward);
            // Moves the unpack result only after its reward was added above.
            chests.push_back({stage, i, chest, content, std::move(opened)});
        }
    }
    if (chests.empty()) return false;

    // Marks the whole batch before the claim, so that a listener can't claim one of these chests a
    // second time. The save data exists, since each chest passed the claimable test.
    for (const ClaimableChestData& chest : chests) chest.Stage->SaveData()->SetStarRewardClaimed(chest.Index, true);
    IGlobalRewardClaimer::Result result;
    if (!claimer->TryClaimSilently(rewards, result)) {
        for (const ClaimableChestData& chest : chests) chest.Stage->SaveData()->SetStarRewardClaimed(chest.Index, false);
        return false;
    }
    for (const ClaimableChestData& chest : chests) chest.Stage->SetStarRewardSeen(chest.Index);
    // Sends the events when all marks are final. Two star chests, one of them with a chest inside,
    // give two star events and three chest events.
    for (const ClaimableChestData& chest : chests) {
        NotifyStarChestOpened(chest.Stage->StageIndex(), chest.Index);
        NotifyChestOpened(chest.Chest, chest.GeneratedReward);
        for (const ChestClaimRecord& nested : chest.Opened.Chests) NotifyChestOpened(nested.Chest, nested.Reward);
    }

    // Works on a copy, because the preset may be filled in below and the caller's object must stay
    // as it is.
    auto metaData = metaDataOverride ? std::make_shared<OpenWindowClaimMetaData>(*metaDataOverride)
                                     : std::make_shared<OpenWindowClaimMetaData>(ClaimWindowBehavior::ShowOnlySummary);
    if (!metaData->VisualPreset) {
        // Without a preset, the window takes the look of the last collected chest. The list can't
        // be empty here.
        metaData->VisualPreset = std::make_shared<Orvo::VisualPresets::VisualPresetBundle>(chests.back().Chest->VisualPreset());
    }
    claimer->OpenClaimWindow({CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(rewards), result, metaData, true});
    return true;
}

// Refers to the entry inside the given save, so results and claims are written directly to it.
void StageInstance::InitializeSaveData(WorldProgress::WorldProgressSaveData& save) { _saveData = &save.GetOrCreateStageSaveData(_stageIndex); }
WorldProgress::StageSaveData* StageInstance::SaveData() const { return _saveData.Get(); }

void StageInstance::SetSelectedDiffMode(StageDiffMode mode) {
    // Selecting the same mode again sends no signal, which also ends a loop of listeners that set
    // the mode in response.
    if (_selectedDiffMode == mode) return;
    _selectedDiffMode = mode;
    SelectedDiffModeChanged.Dispatch();
}

}  // namespace Entities::Level
