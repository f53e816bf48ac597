/*
 * Grants rewards through the configured claimers and then chooses how the result is shown: at
 * once, as a fly-in or in a window. TryClaim lets TryClaimSilently grant, record and announce the
 * reward, then hands the collected effects to Show. A chest enters this path a second time: its
 * claimer claims the content silently and adds a part that queues a window through OpenClaimWindow
 * once the claim is shown. Granting is therefore complete before anything becomes visible.
 */
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/events/Announce.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/economy/rewards/RewardClaimers.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowSequenceAction.h"

namespace Orvo::Rewards {

using Core::AGame;

// The game's claimer. Designers list the claimers for each type of reward, and the windows that show claims.
class GlobalRewardClaimer : public Loader::ALoadableServiceManager<IGlobalRewardClaimer>, public IGlobalRewardClaimer {
public:
    static void Describe(Engine::TypeBuilder<GlobalRewardClaimer>& type);

    bool CanBeFullyClaimed(const Reward& reward) const override { return _claimer.IsFullyClaimable(reward); }
    bool TryClaim(const Reward& reward, ClaimMetaData metaData, bool requireClaimAll) override;
    bool TryClaimSilently(const Reward& reward, Result& result, bool requireClaimAll) override;
    void PerformVisualClaim(const Result& result, const VisualSourcePosition& source) override;
    void PerformInstantClaim(const Result& result) override;
    void PerformPlainClaim(const Result& result) override;
    void Show(const Reward& reward, const Result& result, const ClaimMetaData& metaData) override;
    bool UseSimpleClaimWindow() const override;
    void OpenClaimWindow(ClaimWindowContext context) override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    void PlayClaimSound(const ClaimResultContext& result) const;

    std::string _claimSound;  // played when a claim is shown
    // The list as configured. LoadRoutine copies it into _claimer, which does the claiming.
    MultiRewardClaimer::Claimers _claimers;
    MultiRewardClaimer _claimer;
    Engine::Ref<View::WindowDefinition> _claimWindow;
    // May be null. UseSimpleClaimWindow then returns false, and OpenClaimWindow falls back to
    // _claimWindow.
    Engine::Ref<View::WindowDefinition> _simpleClaimWindow;
    std::shared_ptr<Conditions::ICondition> _simpleClaimWindowCondition;
};

Engine::Task<> GlobalRewardClaimer::LoadRoutine(Loader::ProgressCallback) {
    _claimer.RewardClaimers = _claimers;
    _claimer.Initialize();
    co_return;
}

bool GlobalRewardClaimer::TryClaimSilently(const Reward& reward, Result& result, bool requireClaimAll) {
    // Cleared first, so that a refusal below leaves null and not the result of an earlier claim.
    result = nullptr;
    if (requireClaimAll && !CanBeFullyClaimed(reward)) {
        Debug::LogError("[GlobalClaimer] Unable to claim entire reward!", this);
        return false;
    }
    // An empty reward doesn't count as granted even if it is marked as claimed, so it can't turn a
    // refusal into a success on its own.
    auto isGranted = [](const Reward& part) { return part->IsClaimed() && !Engine::Is<IEmptyRewardInstance>(part.get()); };
    auto isPartClaimed = [&] { return std::ranges::any_of(RewardUtils::FlattenRewardInstanceToList(reward), isGranted); };
    // Must be read before the claim, because afterwards a part claimed earlier looks the same as
    // one claimed now. If one of two parts was claimed earlier and the claim fails, this is true
    // and the failure is returned as it is.
    bool wasClaimedBefore = requireClaimAll && isPartClaimed();
    result = std::make_shared<ClaimResultContext>();
    // Must run while the grant is still current. Claiming clears the current grant, and this call
    // would then do nothing.
    Grant::BeginClaim();
    // The lambda limits Claiming to the claim itself. Its end makes the grant current again, which
    // Include needs to record anything.
    bool isClaimed = [&] {
        Grant::Claiming claiming;
        return _claimer.TryClaim(reward, *result);
    }();
    // Returns true although a part was refused. Otherwise the caller would retry and grant the claimed parts twice.
    if (!isClaimed && requireClaimAll && !wasClaimedBefore && isPartClaimed()) {
        Debug::LogError("[GlobalClaimer] Part of a reward was refused during the claim and is lost!", this);
        isClaimed = true;
    }
    // Also runs after a failed claim, because Include picks out the parts that are marked as
    // claimed.
    Grant::Include(reward);
    // The first Claiming ended with the lambda, so a second one covers the listeners of the
    // signal. It has to come after Include, because it clears the current grant until this method
    // returns.
    Grant::Claiming outsideOfGrant;
    RewardClaimedSignal.Dispatch(reward, isClaimed, result);
    return isClaimed;
}

// Exceptions while the reward is shown are only logged. The player already owns the reward, so the caller must get the result of the claim.
bool GlobalRewardClaimer::TryClaim(const Reward& reward, ClaimMetaData metaData, bool requireClaimAll) {
    Result result;
    bool isClaimed = TryClaimSilently(reward, result, requireClaimAll);
    auto* action = Engine::As<APerformActionClaimMetadata>(metaData.get());
    // With requireClaimAll off, a claim can return false and still have granted some parts. Their
    // effects are then shown, but a custom action runs only after a claim that returned true.
    if (!isClaimed && (action || !result || result->IsEmpty())) return false;  // nothing was given, so nothing is shown
    Engine::Guarded("Showing a reward", [&] { Show(reward, result, metaData); });
    return isClaimed;
}

void GlobalRewardClaimer::Show(const Reward& reward, const Result& result, const ClaimMetaData& metaData) {
    auto inWindow = std::dynamic_pointer_cast<OpenWindowClaimMetaData>(metaData);
    auto* flyIn = Engine::As<FlyInClaimMetaData>(metaData.get());
    auto* action = Engine::As<APerformActionClaimMetadata>(metaData.get());
    // Each chest and each wheel opens a window of its own. A list is only left out if nothing else would be in it.
    RewardList visibleParts = CurrencyRewardsExtensionMethods::FilterOutHiddenRewards(RewardUtils::FlattenRewardInstanceToList(reward));
    // One window for two visible parts gives 1 >= 2, so the list still appears; two windows for
    // two parts leave it out. The first test stops a reward without windows and visible parts from
    // passing as 0 >= 0.
    bool hasWindows = result->WindowCount() > 0 && result->WindowCount() >= std::ssize(visibleParts);
    bool usesSimpleWindow = UseSimpleClaimWindow() && !(flyIn && flyIn->ForceFlyIn) && !hasWindows;
    // The first branch that fits wins. If the effects bring enough windows of their own, even a
    // requested window is skipped, and the last branch lets the parts open theirs.
    if (action) {
        PerformInstantClaim(result);
        action->PerformAction();
    } else if (Engine::Is<InstantClaimMetaData>(metaData.get())) {
        PerformInstantClaim(result);
    } else if (inWindow && !hasWindows) {
        OpenClaimWindow({reward, result, inWindow});
    } else if (usesSimpleWindow && RewardUtils::HasVisibleParts(reward)) {
        auto window = FittingClaimWindow(reward);
        // The window gets its own metadata instead of flyIn, so the callback has to be carried
        // over.
        if (flyIn) window->CallbackOnClaimWindowOpened = flyIn->CallbackOnClaimWindowOpened;
        OpenClaimWindow({reward, result, window});
    } else {
        PerformVisualClaim(result, flyIn ? flyIn->SourcePosition : VisualSourcePosition());
    }
}

void GlobalRewardClaimer::PlayClaimSound(const ClaimResultContext& result) const {
    // Must be called before the result is shown, because showing sets AlreadyVisuallyClaimed and
    // the sound would be skipped. The same flag keeps a repeated attempt silent.
    if (!result.IsEmpty() && !result.AlreadyVisuallyClaimed) Audio::ISoundManager::Play(_claimSound);
}

void GlobalRewardClaimer::PerformVisualClaim(const Result& result, const VisualSourcePosition& source) {
    if (!result) return;
    PlayClaimSound(*result);
    // Without a valid source, the effects start at the center of the screen: (540, 960) on a
    // screen of 1080 by 1920 pixels.
    result->PerformVisualClaim(source.IsValid() ? source : Engine::Vector3(Engine::Screen::Size() * 0.5f, 0));
}

void GlobalRewardClaimer::PerformInstantClaim(const Result& result) {
    if (!result) return;
    PlayClaimSound(*result);
    result->PerformInstantClaim();
}

void GlobalRewardClaimer::PerformPlainClaim(const Result& result) {
    if (!result) return;
    PlayClaimSound(*result);
    result->PerformPlainClaim();
}

bool GlobalRewardClaimer::UseSimpleClaimWindow() const {
    return _simpleClaimWindow && Conditions::ConditionExtensions::TryEvaluate(_simpleClaimWindowCondition);
}

// Queues the claim window behind windows that are already open. If the claim window can't be opened, updates the currency counters immediately.
void GlobalRewardClaimer::OpenClaimWindow(ClaimWindowContext context) {
    // Filled in here because the next lines read MetaData without a null check.
    if (!context.MetaData) context.MetaData = FittingClaimWindow(context.Reward);
    bool isSimple = context.MetaData->Behavior == ClaimWindowBehavior::ShowSimpleClaimSummary && _simpleClaimWindow;
    Engine::Ref<View::WindowDefinition> window = context.MetaData->ClaimWindowOverride;
    if (!window) window = isSimple ? _simpleClaimWindow : _claimWindow;

    // Holds its own pointer to the effects, because context is moved away before this can run.
    // Effects that were shown in the meantime are left alone, as a second attempt would only log
    // an error.
    auto notOpened = [claimContext = context.ClaimContext] {
        if (claimContext && !claimContext->AlreadyVisuallyClaimed) claimContext->PerformInstantClaim();
    };
    // With a sequencer, the queued action takes notOpened along. Without one, the window opens
    // right now, and a missing window or a failed opening runs notOpened directly.
    if (auto* sequencer = AGame::Service<SequenceActions::IGlobalSequencer>()) {
        sequencer->Append(std::make_shared<View::WindowSequenceAction>(window.Get(), std::move(context), notOpened));
    } else if (!window || !window->OpenWindow(std::move(context))) {
        notOpened();
    }
}

void GlobalRewardClaimer::Describe(Engine::TypeBuilder<GlobalRewardClaimer>& type) {
    using Self = GlobalRewardClaimer;
    type.Base<ABaseServiceManager>();
    // _claimer is left out, because LoadRoutine fills it from _claimers.
    type.Fields<&Self::_claimers, &Self::_claimWindow, &Self::_simpleClaimWindow, &Self::_simpleClaimWindowCondition>();
    type.Field<&Self::_claimSound>().Names("sound");
}

// A pending claim window, for example for the content of a chest. The window is queued when the claim is shown.
class DelayedWindowClaimResultContextPart : public AClaimResultContextPart {
public:
    // Overwrites IsChestOpening in the given context, so the parameter decides and not the value
    // set there.
    explicit DelayedWindowClaimResultContextPart(ClaimWindowContext context, bool isChestOpening = false) : WindowContext(std::move(context)) {
        WindowContext.IsChestOpening = isChestOpening;
    }

    ClaimWindowContext WindowContext;

    // Refuses other parts, so that two pending windows stay separate and WindowCount counts both.
    bool TryMerge(AClaimResultContextPart&) override { return false; }
    void PerformVisualClaim(const VisualSourcePosition&) override {
        if (auto* claimer = AGame::Service<IGlobalRewardClaimer>()) claimer->OpenClaimWindow(WindowContext);
    }
    // Skips the window and updates the counters for its content directly.
    void PerformInstantClaim() override {
        if (WindowContext.ClaimContext) WindowContext.ClaimContext->PerformInstantClaim();
    }
    bool OpensWindow() const override { return true; }
};

// Opens chests. Their content is generated and claimed immediately, and shown in a separate window.
class ChestRewardClaimer : public ARewardClaimer<ChestRewardInstance> {
protected:
    bool CanClaim(const ChestRewardInstance& reward) const override { return reward.Definition() && reward.Definition()->RewardGenerator(); }
    bool Claim(ChestRewardInstance& reward, ClaimResultContext& result) override {
        auto* claimer = AGame::Service<IGlobalRewardClaimer>();
        // CanClaim is repeated here because TryClaim of the base class doesn't call it. Refusing
        // before the chest is unpacked lets ClaimOnce remove the mark, so the chest stays
        // unopened.
        if (!claimer || !CanClaim(reward)) return false;
        ChestRewardUnpacker::UnpackResult opened = ChestRewardUnpacker::GetUnpackResult(reward.GetCopy());
        // Receives the effects of the content. The surrounding claim has cleared the current
        // grant, so Unpacking makes it current again for the silent claim below, and the content
        // is recorded in place of the chest.
        IGlobalRewardClaimer::Result content;
        // Parts that can't be claimed are lost, because the player has already used up the chest.
        if (Grant::Unpacking unpacking; !claimer->TryClaimSilently(opened.Reward, content, false)) {
            Debug::LogError("[GlobalClaimer] Part of a chest can't be claimed!");
        }
        ClaimWindowContext window{CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(opened.Reward), content,
                                  reward.Definition()->OpeningMetaData()};
        // The effects of the content stay in the window's own context. If they were merged into
        // result, the counters could change before the player has seen the chest open.
        result.AddContextPart(std::make_shared<DelayedWindowClaimResultContextPart>(std::move(window), true));
        EventChestClaimed event;
        event.ChestDefinition = reward.Definition();
        event.Reward = opened.Reward;
        event.OpenCount = reward.Amount();
        Core::Announce("A chest was opened", event);
        return true;
    }
};

static const Engine::Described<ChestRewardClaimer> described;

}  // namespace Orvo::Rewards
