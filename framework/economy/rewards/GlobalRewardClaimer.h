#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/RewardClaimers.h"

namespace Orvo::Rewards {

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
    MultiRewardClaimer::Claimers _claimers;
    MultiRewardClaimer _claimer;
    Engine::Ref<View::WindowDefinition> _claimWindow;
    Engine::Ref<View::WindowDefinition> _simpleClaimWindow;
    std::shared_ptr<Conditions::ICondition> _simpleClaimWindowCondition;
};

// A pending claim window, for example for the content of a chest. The window is queued when the claim is shown.
class DelayedWindowClaimResultContextPart : public AClaimResultContextPart {
public:
    explicit DelayedWindowClaimResultContextPart(ClaimWindowContext context, bool isChestOpening = false) : WindowContext(std::move(context)) {
        WindowContext.IsChestOpening = isChestOpening;
    }

    ClaimWindowContext WindowContext;

    bool TryMerge(AClaimResultContextPart&) override { return false; }
    void PerformVisualClaim(const VisualSourcePosition& source) override;
    void PerformInstantClaim() override;
    bool OpensWindow() const override { return true; }
};

// Opens chests. Their content is generated and claimed immediately, and shown in a separate window.
class ChestRewardClaimer : public ARewardClaimer<ChestRewardInstance> {
protected:
    bool CanClaim(const ChestRewardInstance& reward) const override;
    bool Claim(ChestRewardInstance& reward, ClaimResultContext& result) override;
};

}  // namespace Orvo::Rewards
