/*
 * Claims rewards by offering them to a list of claimers and, if none accepts, by splitting bundles
 * and holders into their parts. Wallet claimers at the end of this path add the currency. A silent
 * claim also records a pending display update in the ClaimResultContext, which is later animated,
 * applied at once, or handed to the caller by GlobalCurrencyClaimer. Each wallet claimer checks
 * CanClaim before it touches its wallet.
 */
#include "framework/economy/rewards/RewardClaimers.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "framework/economy/currencies/ICurrencyManager.h"

namespace Orvo::Rewards {

namespace CurrencyPocketExtensionMethods = Currencies::CurrencyPocketExtensionMethods;
using Currencies::CurrencyUpdate;
using Currencies::ICurrencyManager;
using Saving::DirtyFlag;

void MultiRewardClaimer::Initialize() {
    for (const auto& claimer : RewardClaimers) {
        if (claimer) claimer->Initialize();
    }
}

bool MultiRewardClaimer::IsFullyClaimable(const Reward& reward) const {
    if (!reward) return false;
    if (Engine::Is<IEmptyRewardInstance>(reward.get())) return true;
    // Claimers see the whole reward before it is split, so one of them can accept a bundle as a
    // unit. TryClaim uses the same order, and both must stay in step for this answer to be right.
    if (std::ranges::any_of(RewardClaimers, [&](const auto& claimer) { return claimer && claimer->IsFullyClaimable(reward); })) return true;
    auto isClaimable = [this](const Reward& part) { return IsFullyClaimable(part); };
    // A bundle without parts is claimable, but a single null part makes the whole bundle
    // unclaimable.
    if (auto* multiReward = Engine::As<MultiRewardInstance>(reward.get())) return std::ranges::all_of(multiReward->Rewards(), isClaimable);
    auto* holder = Engine::As<IRewardInstanceHolder>(reward.get());
    return holder && isClaimable(holder->RewardInstance());
}

bool MultiRewardClaimer::TryClaim(const Reward& reward, ClaimResultContext& result) {
    if (!reward) return false;
    bool isClaimed = Engine::Is<IEmptyRewardInstance>(reward.get());
    if (!isClaimed) {
        for (const auto& claimer : RewardClaimers) {
            // Skips the SetClaimed below, so marking the reward is up to the claimer that accepted
            // it.
            if (claimer && claimer->TryClaim(reward, result)) return true;
        }
        if (auto* multiReward = Engine::As<MultiRewardInstance>(reward.get())) {
            isClaimed = true;
            // A rejected part doesn't stop the loop. If the second of three parts is rejected, the
            // first and third are still claimed and the bundle stays unclaimed; when it is split
            // again, only the second is tried, so nothing is paid twice. The loop runs over a copy
            // of the list, so that it stays valid if a claim changes the bundle.
            for (const Reward& part : RewardList(multiReward->Rewards())) isClaimed &= part && (part->IsClaimed() || TryClaim(part, result));
        } else if (auto* holder = Engine::As<IRewardInstanceHolder>(reward.get())) {
            isClaimed = TryClaim(holder->RewardInstance(), result);
        }
    }
    if (isClaimed) reward->SetClaimed(true);
    return isClaimed;
}

// Appends the updates of another part of this type, so that one part can hold those of several
// claims. Returns false for other types and changes nothing.
bool DisplayValueContextPart::TryMerge(AClaimResultContextPart& other) {
    auto* otherPart = Engine::As<DisplayValueContextPart>(&other);
    if (otherPart) _displayValues.insert(_displayValues.end(), otherPart->_displayValues.begin(), otherPart->_displayValues.end());
    return otherPart;
}

void DisplayValueContextPart::PerformVisualClaim(const VisualSourcePosition& source) {
    // A known screen position wins; otherwise it is derived from the transform. If neither gives a
    // valid position, the loop falls back to animating from the transform itself.
    VisualSourcePosition onScreen =
        source.SourceScreenPosition() ? source : VisualSourcePosition::FromTransformScreenPosition(source.SourceTransform());
    // Iterates over a copy, so that the loop stays valid if an animation leads to a change of
    // _displayValues.
    for (const CurrencyUpdate& update : std::vector(_displayValues)) {
        if (onScreen.IsValid()) CurrencyPocketExtensionMethods::AnimateFromScreenPos(update, *onScreen.SourceScreenPosition());
        else CurrencyPocketExtensionMethods::Animate(update, source.SourceTransform());
    }
}

void DisplayValueContextPart::PerformInstantClaim() {
    for (const CurrencyUpdate& update : std::vector(_displayValues)) update->ApplyToDisplayValue();
}

void AWalletRewardClaimer::Describe(Engine::TypeBuilder<AWalletRewardClaimer>& type) { type.Field<&AWalletRewardClaimer::ClaimSilently>(); }

bool AWalletRewardClaimer::CanClaim(const ACurrencyRewardInstance& reward) const {
    Currencies::Wallet* wallet = TargetWallet();
    return wallet && wallet->CanHoldCurrency(reward.CurrencyDefinition());
}

bool AWalletRewardClaimer::Claim(ACurrencyRewardInstance& reward, ClaimResultContext& result) {
    // Also guards the TargetWallet() calls below, which would otherwise dereference null when
    // there is no wallet.
    if (!CanClaim(reward)) return false;
    Currencies::CurrencyAmount amount = reward.CurrencyAmount();
    if (amount.IsNegative()) amount = amount.CopyWithValue(0);  // a reward must not reduce the balance, even if its data is wrong
    if (!ClaimSilently) return TargetWallet()->AddCurrency(amount, DirtyFlag::OnEndOfFrame);
    // The update is kept in two places: on the reward, and in the result for whoever shows the
    // claim.
    reward.UpdateCurrencyDisplayValue = TargetWallet()->AddCurrencySilent(amount, DirtyFlag::OnEndOfFrame);
    result.AddContextPart(std::make_shared<DisplayValueContextPart>(std::vector{reward.UpdateCurrencyDisplayValue}));
    return true;
}

Currencies::Wallet* GlobalWalletRewardClaimer::TargetWallet() const {
    auto* currencies = Core::AGame::Service<ICurrencyManager>();
    return currencies ? &currencies->GlobalWallet() : nullptr;
}

bool CustomWalletRewardClaimer::TrySetWallet(const std::string& walletID) {
    // Lets a wallet passed to the constructor survive Initialize without a lookup, because its ID
    // was stored along with it.
    if (_targetWallet && _targetWallet->WalletID() == walletID) return true;
    auto* currencies = Core::AGame::Service<ICurrencyManager>();
    Currencies::Wallet* wallet = currencies ? currencies->TryGetCustomWallet(walletID) : nullptr;
    if (wallet) _targetWallet = wallet;
    return wallet;
}
void CustomWalletRewardClaimer::Describe(Engine::TypeBuilder<CustomWalletRewardClaimer>& type) {
    type.Base<AWalletRewardClaimer>();
    type.Field<&CustomWalletRewardClaimer::_walletID>().FormerName("_OverrideWalletID");
}

bool FakeWalletRewardClaimer::CanClaim(const ACurrencyRewardInstance& reward) const {
    return _targetWallet && _targetWallet->CanHoldCurrency(reward.CurrencyDefinition());
}

bool FakeWalletRewardClaimer::Claim(ACurrencyRewardInstance& reward, ClaimResultContext&) {
    if (!CanClaim(reward)) return false;
    // The silent update is stored only on the reward. Nothing is added to the result, so the
    // caller must fetch it from there.
    if (ClaimSilently) reward.UpdateCurrencyDisplayValue = _targetWallet->FakeAddCurrency(reward.CurrencyAmount());
    else _targetWallet->AddToCurrencyDisplayValue(reward.CurrencyAmount());
    return true;
}

bool GlobalCurrencyClaimer::HasCurrencies() const {
    bool isRegistered = Core::AGame::IsServiceRegistered<ICurrencyManager>();
    if (!isRegistered) Debug::LogError(Core::Log::I(this) + "ClaimSilentlyCurrencyOnlyReward - ICurrencyManager not found");
    return isRegistered;
}

bool GlobalCurrencyClaimer::TryClaim(const Reward& reward) { return HasCurrencies() && _claimer.TryClaim(reward); }

bool GlobalCurrencyClaimer::TryClaimSilently(const Reward& reward, bool claimAllCondition, Updates& updatedCurrencies) {
    // Cleared first, so that an early return doesn't leave updates of a previous call.
    updatedCurrencies.clear();
    if (!HasCurrencies()) return false;
    // Must be checked before the claim, because TryClaim may claim some parts and still return
    // false.
    if (claimAllCondition && !_silentClaimer.IsFullyClaimable(reward)) {
        Debug::LogError(Core::Log::I(this) +
                        "ClaimSilentlyCurrencyOnlyReward - unable to claim entire reward when claimAllCondition was set to true");
        return false;
    }
    ClaimResultContext result;
    bool isClaimed = _silentClaimer.TryClaim(reward, result);
    // Read even if the claim failed: without claimAllCondition, a bundle of coins and a skin can
    // return false while the coins are already in the wallet, and their update still has to be
    // shown.
    if (auto part = result.TryGetContextPart<DisplayValueContextPart>()) updatedCurrencies = part->DisplayValues();
    return isClaimed;
}

static const Engine::Described<GlobalWalletRewardClaimer, GlobalCurrencyClaimer> described;

}  // namespace Orvo::Rewards
