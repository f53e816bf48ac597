#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/economy/currencies/Wallet.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"

namespace Orvo::Rewards {

// Passes each part of a reward to the first claimer that accepts it. Rejected parts stay unclaimed and can be claimed later.
class MultiRewardClaimer : public IRewardClaimer {
public:
    using Claimers = std::vector<std::shared_ptr<IRewardClaimer>>;
    explicit MultiRewardClaimer(Claimers claimers = {}) : RewardClaimers(std::move(claimers)) {}

    Claimers RewardClaimers;

    void Initialize() override;
    bool IsFullyClaimable(const Reward& reward) const override;
    bool TryClaim(const Reward& reward, ClaimResultContext& result) override;
    using IRewardClaimer::TryClaim;
};

// The pending updates of displayed balances after a silent claim.
class DisplayValueContextPart : public AClaimResultContextPart {
public:
    explicit DisplayValueContextPart(std::vector<Currencies::CurrencyUpdate> displayValues) : _displayValues(std::move(displayValues)) {}
    const std::vector<Currencies::CurrencyUpdate>& DisplayValues() const { return _displayValues; }

    bool TryMerge(AClaimResultContextPart& other) override;
    void PerformVisualClaim(const VisualSourcePosition& source) override;
    void PerformInstantClaim() override;

private:
    std::vector<Currencies::CurrencyUpdate> _displayValues;
};

// Adds claimed currencies to a wallet. If ClaimSilently is true, the displayed balance changes only when the claim is shown.
class AWalletRewardClaimer : public ARewardClaimer<ACurrencyRewardInstance> {
public:
    static void Describe(Engine::TypeBuilder<AWalletRewardClaimer>& type);

    bool ClaimSilently = false;

protected:
    virtual Currencies::Wallet* TargetWallet() const = 0;
    bool CanClaim(const ACurrencyRewardInstance& reward) const override;
    bool Claim(ACurrencyRewardInstance& reward, ClaimResultContext& result) override;
};

class GlobalWalletRewardClaimer : public AWalletRewardClaimer {
public:
    explicit GlobalWalletRewardClaimer(bool claimSilently = false) { ClaimSilently = claimSilently; }

protected:
    Currencies::Wallet* TargetWallet() const override;
};

class CustomWalletRewardClaimer : public AWalletRewardClaimer {
public:
    static void Describe(Engine::TypeBuilder<CustomWalletRewardClaimer>& type);
    CustomWalletRewardClaimer() = default;
    CustomWalletRewardClaimer(Currencies::Wallet& targetWallet, bool claimSilently)
        : _targetWallet(&targetWallet), _walletID(targetWallet.WalletID()) {
        ClaimSilently = claimSilently;
    }
    void Initialize() override { TrySetWallet(_walletID); }
    // Sets the wallet that receives the currencies. Returns false and changes nothing if there is no wallet with this ID.
    bool TrySetWallet(const std::string& walletID);

protected:
    Currencies::Wallet* TargetWallet() const override { return _targetWallet.Get(); }

private:
    Engine::Ref<Currencies::Wallet> _targetWallet;
    std::string _walletID;
};

// Adds claimed currencies only to the displayed balance of a wallet. The real balance doesn't change.
class FakeWalletRewardClaimer : public ARewardClaimer<ACurrencyRewardInstance> {
public:
    FakeWalletRewardClaimer(Currencies::Wallet& targetWallet, bool claimSilently) : ClaimSilently(claimSilently), _targetWallet(&targetWallet) {}

    bool ClaimSilently;

protected:
    bool CanClaim(const ACurrencyRewardInstance& reward) const override;
    bool Claim(ACurrencyRewardInstance& reward, ClaimResultContext& result) override;

private:
    Engine::Ref<Currencies::Wallet> _targetWallet;
};

// Claims rewards that contain only currencies, for callers that show the claimed currencies in their own way.
class IGlobalCurrencyClaimer : public Core::IService {
public:
    using Updates = std::vector<Currencies::CurrencyUpdate>;

    virtual bool CanBeFullyClaimed(const Reward& reward) const = 0;
    virtual bool TryClaim(const Reward& reward) = 0;
    // Claims the reward without changing the displayed balances. The caller must apply updatedCurrencies to show the change. If claimAllCondition is
    // true, claims either the whole reward or nothing.
    virtual bool TryClaimSilently(const Reward& reward, bool claimAllCondition, Updates& updatedCurrencies) = 0;
};

class GlobalCurrencyClaimer : public Core::AServiceManager<IGlobalCurrencyClaimer>, public IGlobalCurrencyClaimer {
public:
    bool CanBeFullyClaimed(const Reward& reward) const override { return _claimer.IsFullyClaimable(reward); }
    bool TryClaim(const Reward& reward) override;
    bool TryClaimSilently(const Reward& reward, bool claimAllCondition, Updates& updatedCurrencies) override;

private:
    bool HasCurrencies() const;

    MultiRewardClaimer _claimer{{std::make_shared<GlobalWalletRewardClaimer>()}};
    MultiRewardClaimer _silentClaimer{{std::make_shared<GlobalWalletRewardClaimer>(true)}};
};

}  // namespace Orvo::Rewards
