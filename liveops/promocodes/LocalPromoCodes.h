#pragma once

#include "framework/saving/containers/PersistentVariables.h"
#include "liveops/promocodes/PromoCodeManager.h"

namespace Entities::PromoCodes {

// Takes the place of the server where there is none: codes that the game came with, each redeemed once on this device. How often all players
// together may redeem one it can't know.
class LocalPromoCodes : public Orvo::Core::ABaseServiceManager, public IPromoCodeServer {
public:
    static void Describe(Engine::TypeBuilder<LocalPromoCodes>& type);

    Engine::Task<ValidateAnswer> ValidatePromoCode(std::string promoCode) override;
    Engine::Task<int> ClaimPromoCode(std::string promoCode) override;

protected:
    void RegisterService() override { RegisterAs<IPromoCodeServer>(); }
    void UnregisterService() override { UnregisterAs<IPromoCodeServer>(); }

private:
    const PromotionCodeDefinition* Find(std::string_view code) const;
    int Check(std::string_view code) const;

    Engine::Ref<PromoCodeConfig> _codes;
    Engine::Ref<Orvo::Saving::PersistentStringListVariable> _claimed;
};

}  // namespace Entities::PromoCodes
