#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "liveops/offers/OfferNotification.h"
#include "liveops/offers/OfferVisualBundle.h"
#include "liveops/offers/PricingData.h"

namespace Orvo::UniversalOffers {

// How often an offer can still be bought, of how often in all. Without a limit there is nothing to count.
struct OfferUses {
    int Remaining = 0;
    int Limit = 0;
};

// Something that the player can buy.
class IBaseOffer {
public:
    virtual ~IBaseOffer() = default;

    // Purchases are counted by it.
    virtual const std::string& OfferID() const = 0;
    virtual const PricingData& Pricing() const = 0;
    const std::vector<Currencies::CurrencyAmount>& Prices() const { return Pricing().Prices(); }
    // While it is on sale: what it costs otherwise.
    virtual const PricingData* FullPricing() const { return nullptr; }

    // False also while the player could get nothing for his money, such as a thing that is his already.
    virtual bool IsAvailable() const = 0;
    // The same for a player who was shown it a while ago, at whatever price it stands now.
    virtual bool StillStands() const { return IsAvailable(); }
    // Made anew each time, except by an OfferInstance. So let luck sit in chests: what the player sees is what he buys.
    virtual Rewards::Reward GenerateReward() const = 0;
    // Whether this time it gives twice as much.
    virtual bool IsDoubled() const { return false; }
    // What a purchase gives now: that reward, or twice its currencies.
    Rewards::Reward GenerateFullReward() const;
    // How many units of its goods are sold at once.
    virtual int Units() const { return 1; }

    virtual OfferVisualBundle VisualBundle() const { return {}; }
    virtual Rewards::ClaimMetaData ClaimMetaData() const { return nullptr; }
    // Counts down to its end, or to when it can be bought again; empty for neither.
    virtual std::string DurationTimerID() const { return ""; }
    virtual OfferUses Uses() const { return {}; }

    // Whether what was begun then still counts for it: a store may take a night, and what comes again each day has come since.
    virtual bool Counts(const DateTime& begun) const { return true; }
    // It is being bought, or with -1 after all it isn't. What it has to remember of that is saved with the rest of the
    // purchase.
    virtual void CountPurchase(int by) {}
};

// An offer as designers set it up, in all its forms. Features refer to it, and ask it what is on sale now.
class ABaseOfferDefinitionProvider : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseOfferDefinitionProvider>& type);

    // None while there is nothing to sell.
    virtual IBaseOffer* GetCurrentBaseOffer() = 0;
    // Also those that aren't on sale now.
    virtual std::vector<IBaseOffer*> GetAllOffers() { return {GetCurrentBaseOffer()}; }
    IBaseOffer* TryGetOffer(std::string_view offerID);

    bool IsRequirementMet() const { return Conditions::ConditionExtensions::TryEvaluate(_requirement); }
    // Another offer may be the current one now, or it can no longer be bought.
    Utils::SafeSignal<> OnStateChangedSignal;
    void DispatchStateChanged();

    // These are the offer service's: it begins, and stops, to follow what the offers depend on.
    virtual void Initialize();
    virtual void Disable();
    virtual void OnSaveReplaced() { DispatchStateChanged(); }
    // Called after a victory, because it changes rewards and prices in nights.
    virtual void OnFrontierMoved() { DispatchStateChanged(); }

private:
    std::shared_ptr<Unlockables::IRequirement> _requirement;
    OfferNotification _notification;
};

// What stands for an offer that saves know, and this version doesn't.
class InvalidatedOfferDefinitionProvider : public ABaseOfferDefinitionProvider {
public:
    IBaseOffer* GetCurrentBaseOffer() override { return nullptr; }
};

class OfferDefinitionsTranslator
    : public Saving::DefinitionsTranslator<ABaseOfferDefinitionProvider, OfferDefinitionsTranslator,
                                           InvalidatedOfferDefinitionProvider> {
public:
    // By the ID of any of its offers.
    ABaseOfferDefinitionProvider* TryGetOfferProvider(std::string_view offerID) const;
    // The first that the store sells as this product.
    IBaseOffer* TryGetOfferByProductID(std::string_view productID) const;
};

}  // namespace Orvo::UniversalOffers
