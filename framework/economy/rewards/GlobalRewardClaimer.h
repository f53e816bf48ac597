#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/RewardClaimers.h"

namespace Orvo::Rewards {

// The claimer of the game. Designers list what can be claimed, and the windows that show it.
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

    std::string _claimSound;  // with what comes to the counters
    MultiRewardClaimer::Claimers _claimers;
    MultiRewardClaimer _claimer;
    Engine::Ref<View::WindowDefinition> _claimWindow;
    Engine::Ref<View::WindowDefinition> _simpleClaimWindow;
    std::shared_ptr<Conditions::ICondition> _simpleClaimWindowCondition;
};

// Opens a claim window when its turn comes, as for a chest in a reward.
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

// Opens chests: what is in them is rolled and claimed at once, and shown in a window of its own.
class ChestRewardClaimer : public ARewardClaimer<ChestRewardInstance> {
protected:
    bool CanClaim(const ChestRewardInstance& reward) const override;
    bool Claim(ChestRewardInstance& reward, ClaimResultContext& result) override;
};

}  // namespace Orvo::Rewards
