#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::UniversalOffers {

// Something that the player can buy for currencies.
class IBaseOffer {
public:
    virtual ~IBaseOffer() = default;

    virtual const std::string& OfferID() const = 0;
    // All of them are paid.
    virtual const std::vector<Currencies::CurrencyAmount>& Prices() const = 0;
    // False also while the player could get nothing for his money, such as a thing that is his already.
    virtual bool IsAvailable() const = 0;
    // Made anew each time.
    virtual Rewards::Reward GenerateReward() const = 0;
};

// An offer as designers set it up. Features refer to it, and ask it what is on sale now.
class ABaseOfferDefinitionProvider : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseOfferDefinitionProvider>& type) { type.Base<SavedDefinition>(); }
    // None while there is nothing to sell.
    virtual IBaseOffer* GetCurrentBaseOffer() = 0;
};

}  // namespace Orvo::UniversalOffers
