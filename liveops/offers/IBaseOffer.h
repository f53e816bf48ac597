#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/time/DateTime.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "liveops/offers/OfferNotification.h"
#include "liveops/offers/OfferVisualBundle.h"

namespace Orvo::UniversalOffers {

// How often an offer can still be bought, and the maximum. Limit is 0 if there is no limit.
struct OfferUses {
    int Remaining = 0;
    int Limit = 0;
};

// An offer that the player can buy.
class IBaseOffer {
public:
    virtual ~IBaseOffer() = default;

    // The ID by which purchases are counted.
    virtual const std::string& OfferID() const = 0;
    virtual const PricingData& Pricing() const = 0;
    const std::vector<Currencies::CurrencyAmount>& Prices() const;
    // Returns the usual price during a sale, otherwise null.
    virtual const PricingData* FullPricing() const { return nullptr; }

    // Returns true if the offer is for sale. Returns false if the player would gain nothing, for example because the player already owns the reward.
    virtual bool IsAvailable() const = 0;
    // Returns true if an offer that the player has seen can still be bought. Unlike IsAvailable, ignores the price and the reward, because another
    // random reward may be generated than the one that was shown.
    virtual bool IsStillForSale() const { return IsAvailable(); }
    // Creates a new reward each time, except in an OfferInstance. So random rewards may differ from the one that was shown. To get the shown reward,
    // use GenerateFullReward.
    virtual Rewards::Reward GenerateReward() const = 0;
    // Returns true if the next purchase gives twice the reward.
    virtual bool IsDoubled() const { return false; }
    // Returns what a purchase gives now: the reward, with doubled currencies if IsDoubled().
    Rewards::Reward GenerateFullReward() const;
    // Returns how many units are sold at once.
    virtual int Units() const { return 1; }

    virtual OfferVisualBundle VisualBundle() const { return {}; }
    virtual Rewards::ClaimMetaData ClaimMetaData() const { return nullptr; }
    // The ID of the timer that counts down to the end of the offer, or to the time when it can be bought again. Empty if there is no such timer.
    virtual std::string DurationTimerID() const { return ""; }
    virtual OfferUses Uses() const { return {}; }

    // Returns true if a purchase that began at this time still counts. A store may take hours, and a daily offer may have been renewed since.
    virtual bool CountsPurchaseFrom(const DateTime& begun) const { return true; }
    // Adds `count` to the number of purchases. A negative number removes them again if the purchase fails. The data that this changes are saved
    // together with the purchase.
    virtual void CountPurchase(int count) {}
};

// An offer as designers define it, with all its variants. Features refer to it and ask it for the current offer.
class ABaseOfferDefinitionProvider : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseOfferDefinitionProvider>& type);

    // Returns the offer to show now, or null if there is none.
    virtual IBaseOffer* GetCurrentBaseOffer() = 0;
    // Returns all offers, including those that aren't for sale now. The list may contain null.
    virtual std::vector<IBaseOffer*> GetAllOffers() { return {GetCurrentBaseOffer()}; }
    IBaseOffer* TryGetOffer(std::string_view offerID);

    bool IsRequirementMet() const { return Conditions::ConditionExtensions::TryEvaluate(_requirement); }
    // Sent when the current offer may have been replaced, or may no longer be available.
    Utils::SafeSignal<> OnStateChangedSignal;
    void DispatchStateChanged();

    // The following functions are for OfferManager. They add and remove the listeners to everything on which the offers depend.
    virtual void Initialize();
    virtual void Disable();
    virtual void OnSaveReplaced() { DispatchStateChanged(); }
    // Called when the player has won a new stage (night), because some rewards and prices depend on the highest won stage.
    virtual void OnFrontierMoved() { DispatchStateChanged(); }

protected:
    // Removes the variants from remote data that have no ID or no valid price, and logs an error.
    template <class Variant>
    void RemoveIncomplete(std::vector<std::shared_ptr<Variant>>& variants) const {
        auto removed = std::erase_if(variants, [](const auto& variant) { return !variant || !variant->IsComplete(); });
        if (removed > 0) LogRemovedVariants(removed);
    }

    Core::Subscriptions _subscriptions;  // active from Initialize to Disable

private:
    void LogRemovedVariants(std::size_t count) const;

    std::shared_ptr<Unlockables::IRequirement> _requirement;  // the offer is only available while this is met
    OfferNotification _notification;                          // the badge that is shown while the offer can be bought
};

// Replaces an offer that saves refer to, but that this version of the game doesn't know.
class InvalidatedOfferDefinitionProvider : public ABaseOfferDefinitionProvider {
public:
    IBaseOffer* GetCurrentBaseOffer() override { return nullptr; }
};

class OfferDefinitionsTranslator
    : public Saving::DefinitionsTranslator<ABaseOfferDefinitionProvider, OfferDefinitionsTranslator, InvalidatedOfferDefinitionProvider> {
public:
    // The following functions also work if the game has no offers.
    static std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> AllProviders();
    // Finds the provider by the ID of any of its offers.
    static ABaseOfferDefinitionProvider* TryGetOfferProvider(std::string_view offerID);
    // Returns the first offer that is sold as this product of the store.
    static IBaseOffer* TryGetOfferByProductID(std::string_view productID);
};

}  // namespace Orvo::UniversalOffers
