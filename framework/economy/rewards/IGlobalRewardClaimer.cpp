/*
 * Collects the visible effects of a claim, shows them once, and keeps a reward from being claimed
 * twice. Claimers add parts to a ClaimResultContext, which merges those that fit together; one of
 * its Perform methods shows them later, and StartShowing refuses further calls. ClaimOnce guards
 * the granting itself, while FittingClaimWindow picks the window for a reward.
 */
#include "framework/economy/rewards/IGlobalRewardClaimer.h"

#include "engine/Log.h"
#include "engine/draw/Camera.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Orvo::Rewards {

// Captures a fixed point, so the effects start there even if the element moves or disappears
// later.
VisualSourcePosition VisualSourcePosition::FromTransformScreenPosition(const Engine::Transform* sourceTransform) {
    if (!Engine::Is<Engine::RectTransform>(sourceTransform)) return {};
    const Engine::Camera* camera = Engine::Canvas::CameraOf(sourceTransform->GetObject());
    if (!camera) return {};
    return camera->WorldToScreen(sourceTransform->Position());
}

void ClaimedRewardContainer::Describe(Engine::TypeBuilder<ClaimedRewardContainer>& type) {
    type.SaveName("ClaimRewCont");
    type.Saved("GenReward", &ClaimedRewardContainer::GeneratedReward);
}

void ClaimResultContext::AddContextPart(Part newContextPart) {
    // The first part that accepts the new one ends the search, so a part is never merged twice.
    for (const Part& part : _contextParts) {
        if (part->TryMerge(*newContextPart)) return;
    }
    _contextParts.push_back(std::move(newContextPart));
}

void ClaimResultContext::Merge(const ClaimResultContext& other) {
    if (other.AlreadyVisuallyClaimed) return Debug::LogError("Attempt to merge already visualised contexts!");
    // Loops over a copy, because adding parts would invalidate the loop if other were this same
    // context.
    for (const Part& part : std::vector(other._contextParts)) AddContextPart(part);
}

bool ClaimResultContext::StartShowing(const char* action) {
    if (AlreadyVisuallyClaimed) {
        Debug::LogError(fmt::format("Attempt to perform {} claim on already visually claimed context!", action));
        return false;
    }
    // Assigns and returns true. The flag is set before the parts are shown, so a part that calls
    // back into this context is refused.
    return AlreadyVisuallyClaimed = true;
}

// Calls `show` for each part. If one call throws, logs the error and continues, so that the other parts are still shown.
void ClaimResultContext::ForEachPart(Engine::FunctionRef<void(AClaimResultContextPart&)> show) const {
    // The copy keeps the loop valid if a part adds another one while it is shown. The added part
    // isn't shown by this call.
    for (const Part& part : std::vector(_contextParts)) Engine::Guarded("Showing a claim", [&] { show(*part); });
}

void ClaimResultContext::PerformVisualClaim(const VisualSourcePosition& source) {
    if (StartShowing("visual")) ForEachPart([&](AClaimResultContextPart& part) { part.PerformVisualClaim(source); });
}

void ClaimResultContext::PerformInstantClaim() {
    if (StartShowing("instant")) ForEachPart([](AClaimResultContextPart& part) { part.PerformInstantClaim(); });
}

void ClaimResultContext::PerformPlainClaim() {
    if (StartShowing("instant"))
        ForEachPart([](AClaimResultContextPart& part) { part.OpensWindow() ? part.PerformVisualClaim({}) : part.PerformInstantClaim(); });
}

std::ptrdiff_t ClaimResultContext::WindowCount() const {
    return std::ranges::count_if(_contextParts, [](const Part& part) { return part->OpensWindow(); });
}

bool IRewardClaimer::TryClaim(const Reward& reward) {
    // The effects are discarded with this context, so the reward is granted without being shown.
    ClaimResultContext unseen;
    return TryClaim(reward, unseen);
}

bool IRewardClaimer::ClaimOnce(IRewardInstance& reward, Engine::FunctionRef<bool()> claim) {
    if (reward.IsClaimed()) return false;
    reward.SetClaimed(true);
    // If claim throws, the assignment below is skipped and this stays false, which then clears the
    // mark.
    bool isClaimed = false;
    Engine::Guarded("Claiming a reward", [&] { isClaimed = claim(); });
    reward.SetClaimed(isClaimed);
    return isClaimed;
}

ClaimMetaData FlyingInFrom(const VisualSourcePosition& source, const ClaimMetaData& metaData) {
    // Changes a copy, so that metadata shared by several claims keeps its own source. An invalid
    // source leaves the position in the copy as it was.
    ClaimMetaData copy = metaData ? metaData->GetCopy() : std::make_shared<FlyInClaimMetaData>();
    auto* flyIn = Engine::As<FlyInClaimMetaData>(copy.get());
    if (flyIn && source.IsValid()) flyIn->SourcePosition = source;
    return copy;
}

void FlyInClaimMetaData::Describe(Engine::TypeBuilder<FlyInClaimMetaData>& type) { type.SaveName("ClaimMetaData"); }

std::shared_ptr<OpenWindowClaimMetaData> FittingClaimWindow(const Reward& reward) {
    constexpr std::size_t MaxBriefParts = 3;
    RewardList parts = CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrenciesToList(reward);
    // Counted after the currencies are simplified. Three currencies are brief; four, or one
    // currency and a chest, are not. An empty list also counts as brief, because all_of is true
    // without elements.
    bool isBrief = parts.size() <= MaxBriefParts &&
                   std::ranges::all_of(parts, [](const Reward& part) { return Engine::Is<ACurrencyRewardInstance>(part.get()); });
    return std::make_shared<OpenWindowClaimMetaData>(isBrief ? ClaimWindowBehavior::ShowSimpleClaimSummary : ClaimWindowBehavior::ShowOnlySummary);
}

void OpenWindowClaimMetaData::Describe(Engine::TypeBuilder<OpenWindowClaimMetaData>& type) {
    using Self = OpenWindowClaimMetaData;
    type.SaveName("OpenWindowClaimMetaData");
    type.Field<&Self::ClaimWindowOverride>();
    type.Field("claimWindowBehavior", &Self::Behavior);
    type.Field<&Self::VisualPreset>();
    type.Field("allowTripleAdRewards", &Self::AllowToTripleRewards);
    // These short names are the keys in the save, separate from the field names above, so renaming
    // one would cut off values already saved. ClaimWindowOverride has no such entry and isn't
    // saved here.
    type.Saved("CWBeh", &Self::Behavior);
    type.Saved("VisPres", &Self::VisualPreset);
    type.Saved("ExtraAdRew", &Self::AllowToTripleRewards);
}
static const Engine::Described<InstantClaimMetaData> described;

}  // namespace Orvo::Rewards
